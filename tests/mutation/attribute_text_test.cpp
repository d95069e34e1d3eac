// Damaged attribute text: a digitizer's pairs of names and values, and the names of terminals and channels in a task.

#include "framework/attributes/attribute_info.h"
#include "tests/board_fixture.h"
#include "tests/mutation/mutation_run.h"
#include "tests/plugin/digitizer/builders/test_digitizer.h"

namespace {

using nZVMEL200::iAttribute;

// Damages valid text and hands it to two users of it: a digitizer that verifies its alignment
// constants, and a task that commits with one of its text attributes changed. Each input goes to
// one of the two at random and yields a status code. An error is an acceptable result, so no code
// is expected for the damaged text; only the preparation of the task has to succeed.
const std::u16string kPairs = u"IOConnectorAnalogDelayInSec=1.5e-8;numberOfJClkPipelineStages=3;"
                              "analogDelaysForBandwidths0=1e-9;analogDelaysForBandwidths1=2e-9;";
const std::u16string kNames[]{u"TXF1",     u"/Dev1/TXF2",       u"/Dev1/ai/SampleClock",  u"OnboardClock", u"Dev1/ai0",
                              u"scopeCh0", u"Dev1/port0/line0", u"//localhost/Dev1/TXF0", u"/Dev2/VRSB0"};

// The delays take part in the timing of a trigger.
i32 tryPairs(tMutator& mutator) {
    // Board and digitizer are new for each input, so damage from one cannot affect the next.
    const tTestBoard board(tModel::synchronized);
    tTestDigitizer digitizer(board);
    if (mutator.oneIn(2))
        digitizer.store(
            {{kReferenceTriggerType, tTriggerType::analogEdge}, {kReferenceTriggerAnalogSource, u"scopeCh0"}});
    return digitizer.verify({{kAlignmentConstants, tText(mutator.mutate(kPairs, kPairs))}}).getCode();
}

class tTaskWithText : public tForOneInput<BoardFixture> {
  public:
    // Any attribute of text that the task or its channel has.
    i32 run(tMutator& mutator) {
        const std::u16string channel = mutator.pick(std::array{u"ai0", u"ao0", u"scopeCh0"});
        // The product follows from the channel, since the scope input is tried on a different
        // board than ai0 and ao0.
        plug(channel == u"scopeCh0" ? 0x73E7 : 0x70AF);
        tMeasurementTask task;
        add(task, channel, status);
        task.set(kTimingType, tSampleTimingType::sampleClock, status);
        // Checked before any damage, so that later errors come from the triggers or the text and
        // not from the setup.
        EXPECT_EQ(status.getCode(), 0);
        for (const auto trigger : {kStartTriggerType, kReferenceTriggerType}) {
            // Not every channel supports both triggers. A refusal ends up in this status and is
            // dropped, so the try goes on without the trigger.
            tStatus2 notSupported;
            if (mutator.oneIn(4))
                task.set(trigger, mutator.oneIn(2) ? tTriggerType::digitalEdge : tTriggerType::analogEdge,
                         notSupported);
        }

        std::vector<iAttribute*> attributes;
        for (const tAttributeInfo& info : getAllAttributes()) {
            if (info.kind != tAttributeInfo::tKind::text) continue;
            // Most lookups may miss, as the list holds the attributes of all kinds of tasks. Their
            // errors are kept away from the status that is returned.
            tStatus2 absent;
            for (iAttribute* found :
                 {task.getAttribute(info.number, absent), task.getAttribute(info.number, channel, absent)})
                if (found) attributes.push_back(found);
        }
        iAttribute* const attribute = mutator.pick(attributes);
        const std::u16string& name = mutator.pick(kNames);
        const tText text(mutator.mutate(name, mutator.pick(kNames)));
        // Attributes of text hold either one text or a list. The first cast is only a question, so
        // its failure must not count as an error of the try.
        tStatus2 isList;
        if (auto* single = castToAttribute<tAttribute<tText>>(attribute, isList))
            single->setValue(tAttributeState::byUser, text, status);
        else if (auto* list = castToAttribute<tAttribute<tTexts>>(attribute, status))
            list->setValue(tAttributeState::byUser, {text, tText(name)}, status);
        task.commit(status);
        // The result is dropped on purpose: building the message is tried too, as it may contain
        // the damaged text.
        describe(status);
        return status.getCode();
    }
};

TEST(Mutation, AttributeText) {
    runMutations({.usualInputs = 60},
                 [](tMutator& mutator) { return mutator.oneIn(2) ? tryPairs(mutator) : tTaskWithText().run(mutator); });
}

}
