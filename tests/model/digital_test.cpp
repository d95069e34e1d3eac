// Digital tasks in the model test. Besides the attributes, each compile gives the primitives and settings of a fresh
// task, and what is read or written is what the lines show.

#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/digital.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "simulation/digital/digital_engine.h"
#include "tests/model/task_model.h"
#include "tests/plugin/module/machine.h"

#include <cstring>

namespace {

using enum tModelAttribute::tScope;
using enum tSampleTimingType;
using enum tDataTransferActiveTransferMode;

// Takes digital tasks through random histories and checks two things: that the compiled primitives
// match those of a fresh task, and that values read or written agree with the simulated lines. The
// IDs of primitives differ from task to task, so describePrimitive puts the description of the
// primitive in place of its ID. transfer sets a mode, moves one value per channel and looks it up
// at the lines by means of kLines. The IDs have to be pushed past kFirstID before the first task
// is made.
struct tLines {
    const char16_t* name;
    u32 port, first, count;
};
// A name covers count lines of a port from first on: port0/line4:6 is bits 4 to 6. transfer finds
// a channel here by this text, so each physical name used in the model needs an entry. Some
// overlap, as line2:4 does with line0:2 and line4:6.
constexpr tLines kLines[]{{u"port0/line0:2", 0, 0, 3},
                          {u"port0/line3", 0, 3, 1},
                          {u"port0/line4:6", 0, 4, 3},
                          {u"port0/line2:4", 0, 2, 3},
                          {u"port1/line4:7", 1, 4, 4}};

// Primitive IDs from here on look like no other number in settings.
constexpr u32 kFirstID = 0x1A0000;

// Each ID of the task stands as the description of its primitive.
std::string describePrimitive(const tTask& task, const tTask::tPrimitive& primitive) {
    std::string text = primitive.supervisorClass + '(';
    const std::vector<u8>& bytes = primitive.settings->bytes;
    // Looks for an ID at every byte, not only at aligned places. Near the end fewer than four
    // bytes are left, and the missing ones stay 0.
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        u32 word = 0;
        std::memcpy(&word, &bytes[i], std::min(sizeof word, bytes.size() - i));
        const tTask::tPrimitive* const named = word >= kFirstID ? task.findPrimitive(word) : nullptr;
        // A primitive's own ID adds nothing, or the description would go round without end. For
        // the same reason primitives may not name each other in a circle.
        text += !named ? std::to_string(bytes[i]) + ' ' : named == &primitive ? "" : describePrimitive(task, *named);
        // Together with the step of the loop this passes all four bytes of the ID.
        if (named) i += sizeof word - 1;
    }
    return text + ')';
}

std::multiset<std::string> describePrimitives(const tTask& task) {
    // A multiset ignores the order of the primitives but still counts equal ones.
    std::multiset<std::string> all;
    for (const auto& primitive : task.getPrimitives()) all.insert(describePrimitive(task, primitive));
    return all;
}

class tDigitalModel final : public tTaskModel {
  public:
    explicit tDigitalModel(const tContext& where)
        : tTaskModel(
              where, {kLines[0].name, kLines[1].name, kLines[2].name, kLines[0].name, kLines[3].name, kLines[4].name},
              {{kChannelType, ofAllChannels, numbersOf(tChannelType::digitalInput, tChannelType::digitalOutput)},
               {kTimingType, ofTask, numbersOf(onDemand, sampleClock, changeDetection)},
               {kAcquisitionType, ofTask,
                numbersOf(tAcquisitionType::finite, tAcquisitionType::continuous, tAcquisitionType::singlePoint)},
               {kSamplesPerChannel, ofTask, {u64(5), u64(1500)}},
               {kSampleClockSource, ofTask, {u"TXF0", u"TXF0", u"100kHzTimebase"}},
               {kSampleClockDestinations, ofTask, {tTexts{u"TXF9"}}},
               {kChangeDetectionDestinations, ofTask, {tTexts{u"TXF10"}}},
               {kChangeDetectionRisingLines,
                ofTask,
                {tTexts{where.device + u"/port0/line7"}, tTexts{where.device + u"/port0"}}},
               {kChangeDetectionFallingLines, ofTask, {tTexts{where.device + u"/port0/line3"}}},
               {kInputBufferSize, ofTask, {u64(0), u64(4000)}},
               {kOutputBufferSize, ofTask, {u64(0), u64(1200)}},
               {kRegenerationMode, ofTask, numbersOf(tRegenerationMode::forbidden)},
               {kDITransferMechanism, ofAllChannels, numbersOf(dma, interrupts, immediate)},
               {kDOTransferMechanism, ofAllChannels, numbersOf(dma, interrupts, immediate)},
               {kDITransferCondition, ofAllChannels, numbersOf(tInputDataTransferCondition::halfFull)},
               {kDOTransferCondition, ofAllChannels, numbersOf(tOutputDataTransferCondition::halfEmpty)},
               {kDOOnboardMemoryOnly, ofAllChannels, {1u}},
               {kDITristate, ofChannel, {0u, 1u, 1u}}}) {
        auto& terminals = context.board.terminals;
        terminals.drive(u"TXF0", nSimulation::square(2000.0, 0.0));
        terminals.drive(u"port0/line7", nSimulation::square(500.0, 0.0));
        for (const char16_t* line : {u"port0/line0", u"port0/line3", u"port0/line5", u"TXF6"})
            terminals.setLevel(line, true);
    }

    static inline std::set<std::string> supervisors; // that took part in a compile that was compared
    static inline u32 checked = 0;

  private:
    void compareSettings(const tMeasurementTask& fresh) override {
        EXPECT_EQ(describePrimitives(task), describePrimitives(fresh));
        for (const auto& primitive : task.getPrimitives()) supervisors.insert(primitive.supervisorClass);
    }

    void transfer() override {
        if (task.getState() != tTaskState::running) switchMode();
        tStatus2 status;
        const bool isOutput = task.get(kChannelType, channels.front().name, status) == tChannelType::digitalOutput;
        std::vector<double> values(channels.size());
        if (isOutput) {
            const bool wasRunning = task.getState() == tTaskState::running;
            // 0 or 1, so in a channel of several lines only the first can go high.
            for (double& value : values) value = context.random() % 2;
            task.write(values, 0, status);
            note("write", status);
            if (wasRunning && task.get(kTimingType, status) != onDemand) return; // older samples come first
            if (!wasRunning) advance("start", &tMeasurementTask::start, tTaskState::running);
            getClock().sleep(600'000);
        } else {
            if (task.getState() != tTaskState::running) advance("start", &tMeasurementTask::start, tTaskState::running);
            task.read(1, 3, values, nullptr, status);
            note("read", status);
        }
        if (status.isFatal() || task.getState() != tTaskState::running) return;
        context.board.terminals.subsystems.catchUp();
        for (std::size_t i = 0; i < channels.size(); ++i) {
            const tLines& lines = *std::ranges::find(kLines, channels[i].physical, &tLines::name);
            const u32 shown =
                context.board.digital->lines.read(lines.port, 0xFF, context.board.terminals.clock.getNow());
            EXPECT_EQ(values[i], shown >> lines.first & ((1u << lines.count) - 1)) << "channel " << i;
            ++checked;
        }
    }

    // Settings that work only together.
    void switchMode() {
        const auto set = [&](u32 id, const std::u16string& channel, const tModelValue& value) {
            change(id, channel, &value);
        };
        const bool isOutput = context.random() % 2;
        // Change detection is drawn for inputs only; an output has the sample clock in its place,
        // two times in three.
        const tSampleTimingType timing =
            pick(std::array{onDemand, sampleClock, isOutput ? sampleClock : changeDetection});
        // On demand goes with immediate transfer alone; DMA and interrupts are drawn only with the
        // other timings.
        const auto mechanism = timing == onDemand ? immediate : pick(std::array{dma, interrupts, immediate});
        for (const tChannel& channel : channels) {
            set(kChannelType, channel.name, i32(isOutput ? tChannelType::digitalOutput : tChannelType::digitalInput));
            set(isOutput ? kDOTransferMechanism : kDITransferMechanism, channel.name, i32(mechanism));
        }
        set(kTimingType, {}, i32(timing));
        set(kSampleClockSource, {}, u"TXF0");
        // Change detection needs a line to watch, and the constructor drives line7 with a square
        // wave.
        if (timing == changeDetection) set(kChangeDetectionRisingLines, {}, tTexts{context.device + u"/port0/line7"});
    }
};

using DigitalModel = Machine;

TEST_F(DigitalModel, TasksSurviveAnyHistory) {
    // Uses up IDs until kFirstID is reached, so that describePrimitive looks up those of the
    // primitives made from here on. Smaller ones would stay in the text as plain bytes, and equal
    // tasks would seem to differ.
    for (tStatus2 status; tRuntime::allocatePrimitiveID(status) < kFirstID;) {}
    runTaskModel({0x70AF, 0x70AA, 0x72DC}, [](const auto& where) { return std::make_unique<tDigitalModel>(where); });
    // Guards against a run in which no transfer got as far as a comparison.
    EXPECT_GT(tDigitalModel::checked, 0u);
    // Each name has to be part of the class of some primitive that was compared, so a way of
    // transfer that no sequence compiled fails the test.
    for (const char* name : {"CDI_DMA", "CDIInterrupt", "CDIImmediate", "CDO_DMA", "CDOInterrupt", "CDOImmediate",
                             "ChangeDetection", "Combining", "Splitting"})
        EXPECT_TRUE(std::ranges::any_of(tDigitalModel::supervisors, [&](const std::string& seen) {
            return seen.find(name) != seen.npos;
        })) << name;
}

}
