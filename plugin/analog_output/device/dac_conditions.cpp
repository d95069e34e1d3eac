/*
 * Answers reads of two DAC conditions by asking the DAC primitive at the moment a state is read.
 * The answer has one word for each channel: the words are combined into the state, and the names
 * of the channels with a nonzero word are put aside in unread. Reading the names takes them out
 * again, so a state must be read before its names, every time.
 */
#include "plugin/analog_output/device/dac_conditions.h"

#include "framework/runtime/control_block.h"
#include "framework/status/catalogue/channels.h"

#include <utility>

namespace nZVQLX100 {

using nZVQLR100::tAORequest;

tDACConditions::tDACConditions(nZVMEL200::iTaskFacade& owner, u32 dacPrimitive, const tChannels& outputs,
                               tQIOAttributeMap& attributes, tStatus2& status)
    : task(owner), primitive(dacPrimitive),
      channels(outputs), conditions{{tAORequest::kReadConditionA, tAttribute<u32>(kOutputConditionA),
                                     tAttribute<tTexts>(kOutputConditionAChannels)},
                                    {tAORequest::kReadConditionB, tAttribute<u32>(kOutputConditionB),
                                     tAttribute<tTexts>(kOutputConditionBChannels)}} {
    for (tCondition& condition : conditions) {
        attributes.addAttributes({&condition.names, &condition.state}, status);
        condition.names.setDefaultValue({}, status);
        condition.state.setDefaultValue(0, status);
        condition.names.setRetrievalStrategy(this);
        condition.state.setRetrievalStrategy(this);
    }
}

void tDACConditions::retrieve(nZVMEL200::iAttribute& attribute, tStatus2& status) {
    guarded(status, [&] {
        const u32 id = attribute.getID(status);
        for (tCondition& condition : conditions) {
            if (id == condition.state.getID()) return readState(condition, status);
            if (id != condition.names.getID()) continue;
            // An empty list still counts as present, so having no affected channel is no error.
            // The exchange below clears it, and a second read of the names ends here.
            if (!condition.unread) raise(status, kReadStateFirst, about(condition.state.getID()));
            condition.names.setActualValue(std::exchange(condition.unread, {}).value_or(tTexts()));
            return;
        }
        raise(status, kUndefined, about(id));
    });
}

void tDACConditions::readState(tCondition& condition, tStatus2& status) {
    // Dropping the old names first means that a failed read cannot leave names from an earlier
    // one.
    condition.unread.reset();
    tFixedSizeControlParameterBlock answer(sizeof(u32) * channels.size());
    task.control({primitive, condition.request}, nullptr, &answer, status);
    u32 all = 0;
    tTexts names;
    // The words come in the order of the channels. Words 0, 1, 0 for ao0, ao1 and ao2 give the
    // state 1 and the single name of ao1.
    for (const auto& channel : channels) {
        const u32 word = answer.readU32(status);
        all |= word;
        if (word != 0) names.push_back(channel->getName());
    }
    if (status.isFatal()) return;
    condition.state.setActualValue(all);
    condition.unread = std::move(names);
}

}
