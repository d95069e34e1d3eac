#pragma once
// Routes a signal of the owner to the terminals that the user chooses.

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/routing/terminal_operation_specifier.h"
#include "plugin/experts/routes/route_expert.h"

#include <optional>

namespace nZVQLX100 {

class tOutputRouteExpert : public tRegistered<tOutputRouteExpert, nZVORB100::tObject>, public tRouteExpert {
  public:
    // This is called once, before anything else.
    virtual void initialize(const tRouteContext& context, u32 destinationsID, tStatus2& status);

    // The attribute shows full names afterwards, and no empty ones. The signal may come from outside, through a
    // terminal that is among the destinations too: that terminal is no end of the route, but is switched to an output.
    // Its name is empty when there is none.
    virtual void setDestinationTerminal(std::u16string_view source, u32 signalModifiers,
                                        std::u16string_view operationTerminal, tStatus2& status);

    // The terminal is released, too.
    void releaseRoute(tStatus2& status) override;

    // Commit and uncommit use the same order: the terminal operation comes before the route.
    void addCommitControlOperation(tControlOperationAdder& operations, tStatus2& status) override;
    void addUncommitControlOperation(tControlOperationAdder& operations, tStatus2& status) override;

  private:
    std::optional<tAttribute<tTexts>> destinations; // known by its ID since the initialization
    tTerminalOperationSpecifier terminalOperation;
};

// Lets the user choose the polarity of the signal, too.
class tInvertibleOutputRouteExpert final : public tOutputRouteExpert {
  public:
    tInvertibleOutputRouteExpert(const tRouteContext& context, tStatus2& status);

    void setDestinationTerminalWithPolarity(std::u16string_view source, tStatus2& status);

  private:
    tAttributeEnum<tPolarity> polarity{kHoldCompletePolarity};
};

}
