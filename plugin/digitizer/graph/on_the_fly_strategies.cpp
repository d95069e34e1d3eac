#include "plugin/digitizer/graph/on_the_fly_strategies.h"

#include "framework/attributes/attribute.h"
#include "framework/attributes/catalogue/digitizer_processing.h"
#include "plugin/settings/fields/digitizer/attribute_requests.h"

namespace nZVHSDE4QLR100 {
namespace {

using tBlock = tFixedSizeControlParameterBlock;

struct tRequest {
    u32 number;
    tBlock in;
};

template <class T> T computeWord(iAccessible<T>& node, tStatus2& status) {
    node.update(status);
    return node.getValue(status);
}

// The node of the attribute that is committed.
tDependency& selectNode(const tNcoFrequencyNodes& nodes, u32, tStatus2&) { return nodes.frequency; }
tDependency& selectNode(const tNcoPhaseNodes& nodes, u32 id, tStatus2&) {
    return id == kNcoPhaseI ? nodes.phaseI : nodes.phaseQ;
}
tDependency& selectNode(const tChannelGainNodes& nodes, u32, tStatus2& status) {
    if (nodes.enable.getValue(status) == 0) raise(status, kOnboardGainNotEnabled);
    return nodes.gain;
}

tRequest makeRequest(const tNcoFrequencyNodes& nodes, u32 channel, u32, tStatus2& status) {
    const u32 low = computeWord(nodes.lowWord, status), high = computeWord(nodes.highWord, status);
    return {tAttributeRequest::kSetNcoFrequency, tBlock::fromFields(channel, high, low)};
}
tRequest makeRequest(const tNcoPhaseNodes& nodes, u32 channel, u32 id, tStatus2& status) {
    const bool isI = id == kNcoPhaseI;
    const i32 word = computeWord(isI ? nodes.wordI : nodes.wordQ, status);
    return {tAttributeRequest::kSetNcoPhase, tBlock::fromFields(channel, u32{isI}, word)};
}
// With the gain back at its default the next run may not need the processing path, and the word is then 0. The running
// board still takes that path.
tRequest makeRequest(const tChannelGainNodes& nodes, u32 channel, u32, tStatus2& status) {
    constexpr i32 kUnityGain = 1 << 16;
    i32 word = computeWord(nodes.word, status);
    if (word == 0 && nodes.gain.getState() == tAttributeState::isDefault) word = kUnityGain;
    return {tAttributeRequest::kSetChannelGain, tBlock::fromFields(channel, word)};
}

}

template <class Nodes> u32 tOnTheFlyCommit<Nodes>::commit(nZVMEL200::iAttribute& attribute, tStatus2& status) {
    const bool isEnabled = target.isEnabled(status);
    if (status.isFatal() || !target.task->isLocked(status)) return 1;
    if (!isEnabled) return status.isFatal();

    const u32 id = attribute.getID(status);
    tDependency& node = selectNode(*nodes, id, status);
    if (!castToAttribute<tAttribute<double>>(&attribute, status)) return 1;
    const double offset = nodes->readerOffset.getValue(status);
    node.invalidate(status);
    guarded(status, [&] {
        tRequest request = makeRequest(*nodes, channel, id, status);
        if (computeWord(nodes->readerOffset, status) != offset) raise(status, kLocked, about(id));
        tBlock reply(1);
        target.send(request.number, &request.in, &reply, status);
    });
    if (status.isNotFatal()) return 0;
    // The attribute gets its old value back, so the words have to be computed again.
    tStatus2 own;
    nodes->readerOffset.setValue(offset, own);
    node.invalidate(own);
    return 1;
}

template class tOnTheFlyCommit<tNcoFrequencyNodes>;
template class tOnTheFlyCommit<tNcoPhaseNodes>;
template class tOnTheFlyCommit<tChannelGainNodes>;

}
