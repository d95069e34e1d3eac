#pragma once
// Routes a signal that the user chooses to a terminal that the owner chooses. Variants let the user say which edge or
// level of the signal counts, and invert it on its way if need be.

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/triggers.h"
#include "plugin/experts/routes/route_expert.h"

namespace nZVQLX100 {

class tInputRouteExpert : public tRouteExpert {
  public:
    using tTerminalAttribute = tAttribute<tCaseInsensitiveBasicString>;

    // With `onboard`, an empty source and "OnboardClock" stand for the attribute's default.
    tInputRouteExpert(const tRouteContext& context, u32 sourceID, bool onboard, tStatus2& status);

    // The attribute shows the full name of its terminal afterwards.
    virtual void routeFromSource(std::u16string_view destination, u32 signalModifiers, tStatus2& status);

    // Whether the source is the default one: the owner's own clock. False on an error.
    bool isSourceValid(tStatus2& status);
    bool _isValidSource(std::u16string_view terminal, tStatus2& status);

    // The terminal at which the signal comes in; empty for the owner's own clock.
    std::u16string_view getExternalTerminal(tStatus2& status);

    tTerminalAttribute& getSource() { return source; }
    // Chooses a source other than the user's; the next route is made from it.
    void chooseSource(const tCaseInsensitiveBasicString& terminal) {
        source.setActualValue(terminal);
        routeChanged = true;
    }

  protected:
    // Replaces the attribute's terminal name by the full name.
    void _expandSource(tStatus2& status);

  private:
    bool standsForDefault(std::u16string_view terminal) const;
    void resolveSource(tRouteSpecifier& route, tStatus2& status);

    tTerminalAttribute source;
    const bool acceptsOnboard;
};

class tEdgeInvertibleInputRouteExpert final : public tInputRouteExpert {
  public:
    tEdgeInvertibleInputRouteExpert(const tRouteContext& context, u32 sourceID, u32 edgeID, bool onboard,
                                    tStatus2& status);

    // The signal is inverted for the falling edge.
    void routeFromSourceWithEdge(std::u16string_view destination, tStatus2& status);
    void routeToDestinationWithEdge(std::u16string_view newSource, std::u16string_view destination, tStatus2& status);

  private:
    u32 getModifiers(tStatus2& status);

    tAttributeEnum<tEdge> edge;
};

// The route of a pause trigger. The board pauses while its input is low, so everything is inverted on its way there.
class tLevelInvertibleInputRouteExpert final : public tInputRouteExpert {
  public:
    tLevelInvertibleInputRouteExpert(const tRouteContext& context, tStatus2& status);

    void routeToDestination(std::u16string_view newSource, std::u16string_view destination, u32 signalModifiers,
                            tStatus2& status) override;
    void routeFromSource(std::u16string_view destination, u32 signalModifiers, tStatus2& status) override;
    // The signal is routed as it is for the low level, and inverted for the high one.
    void routeFromSourceWithLevel(std::u16string_view destination, tStatus2& status);

  private:
    tAttributeEnum<tLevel> level{kPauseTriggerDigitalLevel};
};

}
