#pragma once
// Brings the sample clock of an analog input to the terminals of the user, as the signal that was chosen for it. The
// table of boards names the class.

#include "plugin/experts/routes/output_route_expert.h"

namespace nZVQLX100 {

class tSampleOutputRouteExpert final : public tRegisteredDerived<tSampleOutputRouteExpert, tOutputRouteExpert> {
  public:
    void initialize(const tRouteContext& context, u32 destinationsID, tStatus2& status) override;

    // `signal` names the signal from which the board makes the exported pulse.
    void setDestinationTerminal(std::u16string_view signal, u32 signalModifiers, std::u16string_view operationTerminal,
                                tStatus2& status) override;

    // Commit and uncommit use the same order: the pulse comes first.
    void addCommitControlOperation(tControlOperationAdder& operations, tStatus2& status) override;
    void addUncommitControlOperation(tControlOperationAdder& operations, tStatus2& status) override;

  private:
    tRouteExpert pulse;
};

}
