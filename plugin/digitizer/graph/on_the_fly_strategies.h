#pragma once
// The strategies that send a down-converter's frequency and phases, and a channel's onboard gain, to the running
// device. They have the graph compute the hardware words at once.

#include "framework/runtime/control_block.h"
#include "plugin/digitizer/graph/accessible.h"
#include "plugin/digitizer/graph/strategies.h"

#include <optional>

namespace nZVHSDE4QLR100 {

// Each of these names the attributes that a strategy serves and the nodes that it reads.
struct tNcoFrequencyNodes {
    iAccessible<double>& frequency;
    iAccessible<u32>&lowWord, &highWord;
    iAccessible<double>& readerOffset;
};
struct tNcoPhaseNodes {
    iAccessible<double>&phaseI, &phaseQ;
    iAccessible<i32>&wordI, &wordQ;
    iAccessible<double>& readerOffset;
};
struct tChannelGainNodes {
    iAccessible<double>& gain;
    iAccessible<u32>& enable; // kOnboardGainNotEnabled while it is 0
    iAccessible<i32>& word;
    iAccessible<double>& readerOffset;
};

// A commit gives 1, without an error, while the task does not run: the value then comes with the next compile. Raises
// kLocked for a change that needs another offset in the reader, which has the one of the last compile.
template <class Nodes> class tOnTheFlyCommit final : public nZVMEL200::iAttributeCommittalStrategy {
  public:
    void bind(const tStrategyTarget& newTarget, u32 newChannel, const Nodes& newNodes) {
        target = newTarget;
        channel = newChannel;
        nodes.emplace(newNodes);
    }
    u32 commit(nZVMEL200::iAttribute& attribute, tStatus2& status) override;

  private:
    tStrategyTarget target;
    u32 channel = 0;
    std::optional<Nodes> nodes;
};

using tDdcNcoFrequencyCommit = tOnTheFlyCommit<tNcoFrequencyNodes>;
using tDdcNcoPhaseCommit = tOnTheFlyCommit<tNcoPhaseNodes>;
using tChGainCommit = tOnTheFlyCommit<tChannelGainNodes>;

extern template class tOnTheFlyCommit<tNcoFrequencyNodes>;
extern template class tOnTheFlyCommit<tNcoPhaseNodes>;
extern template class tOnTheFlyCommit<tChannelGainNodes>;

}
