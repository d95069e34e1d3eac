#pragma once
// One trigger of a task. Its attributes say what fires it; a compile turns them into routes, and tells the comparator
// what an analog trigger needs. There are two kinds: start and reference triggers fire at an edge, pause triggers last
// as long as a level does.

#include "framework/attributes/attribute_observable.h"
#include "framework/attributes/catalogue/triggers.h"
#include "plugin/experts/routes/input_route_expert.h"
#include "plugin/experts/routes/output_route_expert.h"
#include "plugin/experts/triggers/analog_trigger_sub_expert.h"
#include "plugin/support/terminal_names.h"

namespace nZVQLX100 {

struct tTriggerIDs {
    u32 type, destinations;
    u32 digitalSource, digitalCondition;
    u32 source, condition, level, hysteresis, coupling;
    u32 windowSource, windowCondition, windowTop, windowBottom, windowCoupling;
    u32 terminal;
};

constexpr tTriggerIDs kStartTrigger{
    kStartTriggerType,         kStartTriggerDestinations,     kStartTriggerDigitalSource,
    kStartTriggerDigitalEdge,  kStartTriggerAnalogSource,     kStartTriggerAnalogSlope,
    kStartTriggerAnalogLevel,  kStartTriggerAnalogHysteresis, kStartTriggerAnalogCoupling,
    kStartTriggerWindowSource, kStartTriggerWindowCondition,  kStartTriggerWindowTop,
    kStartTriggerWindowBottom, kStartTriggerWindowCoupling,   kStartTriggerTerminal};
constexpr tTriggerIDs kReferenceTrigger{
    kReferenceTriggerType,         kReferenceTriggerDestinations,     kReferenceTriggerDigitalSource,
    kReferenceTriggerDigitalEdge,  kReferenceTriggerAnalogSource,     kReferenceTriggerAnalogSlope,
    kReferenceTriggerAnalogLevel,  kReferenceTriggerAnalogHysteresis, kReferenceTriggerAnalogCoupling,
    kReferenceTriggerWindowSource, kReferenceTriggerWindowCondition,  kReferenceTriggerWindowTop,
    kReferenceTriggerWindowBottom, kReferenceTriggerWindowCoupling,   kReferenceTriggerTerminal};
constexpr tTriggerIDs kPauseTrigger{
    kPauseTriggerType,         kPauseTriggerDestinations,     kPauseTriggerDigitalSource,
    kPauseTriggerDigitalLevel, kPauseTriggerAnalogSource,     kPauseTriggerAnalogCondition,
    kPauseTriggerAnalogLevel,  kPauseTriggerAnalogHysteresis, kPauseTriggerAnalogCoupling,
    kPauseTriggerWindowSource, kPauseTriggerWindowCondition,  kPauseTriggerWindowTop,
    kPauseTriggerWindowBottom, kPauseTriggerWindowCoupling,   kPauseTriggerTerminal};

class tTriggerTypeAttribute final
    : public nZVORB100::tDerived<tTriggerTypeAttribute, nZVMEL200::tAttributeObservable<i32>> {
  public:
    using nZVORB100::tDerived<tTriggerTypeAttribute, nZVMEL200::tAttributeObservable<i32>>::tDerived;

    tTriggerType getType(tStatus2& status) { return static_cast<tTriggerType>(getActualValue(status)); }

  protected:
    bool _isEnumeration() const override { return true; }
};

// What all triggers look like to a timing expert.
class tTriggerExpert {
  public:
    virtual ~tTriggerExpert() = default;

    tTriggerTypeAttribute& getTriggerType() { return type; }
    // Brings the signal of the trigger to the board's circuit, and from there to the terminals of the user.
    virtual tInputRouteExpert& getInputRouteExpert() = 0;

    // Gives back both routes, in a task that has no use for the trigger.
    void release(tStatus2& status);

    void addCommitControlOperations(tControlOperationAdder& operations, tStatus2& status);
    // The operations come in the reverse order of the commit.
    void addUncommitControlOperations(tControlOperationAdder& operations, tStatus2& status);

  protected:
    explicit tTriggerExpert(u32 typeID) : type(typeID) {}

    tTriggerTypeAttribute type;
    tOutputRouteExpert outputRoute;
};

// What start and reference triggers have of their own.
struct tEdgeKind {
    using tInputRoute = tEdgeInvertibleInputRouteExpert;
    using tCondition = tSlope;
    using tWindowCondition = tWindowTriggerCondition1;

    static constexpr tTriggerType kDigital = tTriggerType::digitalEdge, kAnalog = tTriggerType::analogEdge,
                                  kIgnored = tTriggerType::analogLevel;
    static constexpr std::u16string_view kNoTrigger = nTerminals::kSoftware; // what fires in place of a trigger
    static constexpr tWindowCondition kOutside = tWindowCondition::leaving;

    static constexpr tActiveLevel getActiveLevel(tCondition slope) {
        return slope == tCondition::rising ? tActiveLevel::above : tActiveLevel::below;
    }
    static tInputRoute makeInputRoute(const tRouteContext& context, const tTriggerIDs& ids, tStatus2& status) {
        return {context, ids.digitalSource, ids.digitalCondition, false, status};
    }
    static void routeDigital(tInputRoute& route, std::u16string_view destination, tStatus2& status) {
        route.routeFromSourceWithEdge(destination, status);
    }
};

// What pause triggers have of their own. Their input route inverts whatever it is given.
struct tLevelKind {
    using tInputRoute = tLevelInvertibleInputRouteExpert;
    using tCondition = tActiveLevel;
    using tWindowCondition = tWindowTriggerCondition2;

    static constexpr tTriggerType kDigital = tTriggerType::digitalLevel, kAnalog = tTriggerType::analogLevel,
                                  kIgnored = tTriggerType::analogEdge;
    static constexpr std::u16string_view kNoTrigger = nTerminals::kHigh;
    static constexpr tWindowCondition kOutside = tWindowCondition::outside;

    static constexpr tActiveLevel getActiveLevel(tCondition active) { return active; }
    static tInputRoute makeInputRoute(const tRouteContext& context, const tTriggerIDs&, tStatus2& status) {
        return {context, status};
    }
    static void routeDigital(tInputRoute& route, std::u16string_view destination, tStatus2& status) {
        route.routeFromSourceWithLevel(destination, status);
    }
};

template <class Kind> class tAnalogTriggerExpert : public tTriggerExpert {
  public:
    using tTimingAttribute = tAttributeEnum<tSampleTimingType>;

    // The terminal is the one at which the board's circuit gets this trigger. The comparator lives longer than the
    // trigger.
    tAnalogTriggerExpert(const tRouteContext& context, const tTriggerIDs& ids, std::u16string_view terminal,
                         tAnalogTriggerSubExpert& comparator, tStatus2& status);

    tInputRouteExpert& getInputRouteExpert() override { return inputRoute; }

    // The source of an analog trigger that is to watch a channel of the task; else null.
    tChannelNameAttribute* _attributeForTriggerType(tStatus2& status);

    // `channel` describes that source; it is null when the source is a terminal.
    void compile(tTimingAttribute& timing, const tTriggerSource* channel, tStatus2& status);

  private:
    using tCouplingAttribute = tAttributeEnum<tCoupling>;

    std::array<nZVMEL200::tAttributeBase*, 10> getAnalogAttributes();
    void checkComparator(tStatus2& status);
    void compileLevel(const tTriggerSource* channel, tStatus2& status);
    void compileWindow(const tTriggerSource* channel, tStatus2& status);
    void compileDigital(tStatus2& status);

    tAnalogTriggerSubExpert& comparator;
    const std::u16string ownTerminal;
    typename Kind::tInputRoute inputRoute;

    tChannelNameAttribute source;
    tAttributeEnum<typename Kind::tCondition> condition;
    tAttribute<double> level, hysteresis;
    tCouplingAttribute coupling;

    tChannelNameAttribute windowSource;
    tAttributeEnum<typename Kind::tWindowCondition> windowCondition;
    tAttribute<double> windowTop, windowBottom;
    tCouplingAttribute windowCoupling;

    tAttribute<tCaseInsensitiveBasicString> terminal; // shows the full name
};

extern template class tAnalogTriggerExpert<tEdgeKind>;
extern template class tAnalogTriggerExpert<tLevelKind>;

using tAnalogEdgeTriggerExpert = tAnalogTriggerExpert<tEdgeKind>;
using tAnalogLevelTriggerExpert = tAnalogTriggerExpert<tLevelKind>;

}
