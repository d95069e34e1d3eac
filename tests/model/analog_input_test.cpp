// Analog-input tasks in the model test. A read that succeeds gives the voltages of this run, in the order of the
// channels.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/values/utf.h"
#include "tests/model/task_model.h"
#include "tests/plugin/module/machine.h"

namespace {

using enum tModelAttribute::tScope;
using tMechanism = tDataTransferActiveTransferMode;

// Takes analog-input tasks through random changes of the attributes listed below and checks what
// they read against the voltages of the simulated inputs. tTaskModel holds the task, its channels
// and the changed settings; the model here drives the inputs, works out from the settings what a
// channel has to show, and compares in transfer. beforeStart has to come before a start, for it
// gives the inputs their voltages and begins the list of those that waiting scans may still carry.
// The test counts the ways in which samples travelled.
std::vector<tModelAttribute> listAttributes() {
    using tCondition = tInputDataTransferCondition;
    const auto timingTypes =
        numbersOf(tSampleTimingType::sampleClock, tSampleTimingType::sampleClock, tSampleTimingType::onDemand);
    return {
        {kTimingType, ofTask, timingTypes},
        {kTimingType, ofTask, timingTypes},
        {kTimingType, ofTask, timingTypes},
        {kAcquisitionType, ofTask,
         numbersOf(tAcquisitionType::finite, tAcquisitionType::continuous, tAcquisitionType::singlePoint)},
        {kSampleClockRate, ofTask, {500.0, 3000.0, 10000.0, 1e6, -1.0}},
        {kSamplesPerChannel, ofTask, {u64(1), u64(5), u64(40), u64(2000)}},
        {kSampleClockDivisor, ofTask, {1u, 4000u}},
        {kConvertClockRate, ofTask, {2e4, 1e5}},
        {kStartDelay, ofTask, {0.0, 5000.0}},
        {kInputBufferSize, ofTask, {u64(0), u64(0), u64(16), u64(1000)}},
        {kReadWaitMode, ofTask, numbersOf(tWaitMode::block, tWaitMode::poll, tWaitMode::sleep)},
        {kOverwriteMode, ofTask, numbersOf(tOverwriteMode::allowed, tOverwriteMode::forbidden)},
        {kMinimum, ofChannel, {-0.2, -1.0, -5.0, 20.0}},
        {kMaximum, ofChannel, {0.2, 1.0, 5.0, 20.0}},
        {kRangeLow, ofChannel, {-0.2, -1.0, -10.0, -3.0}},
        {kRangeHigh, ofChannel, {0.2, 1.0, 10.0}},
        {kRangeLow, ofChannel, {-1.0, -5.0}},
        {kRangeHigh, ofChannel, {1.0, 5.0}},
        {kTerminalConfiguration, ofChannel,
         numbersOf(tTerminalConfiguration::differential, tTerminalConfiguration::groundReferenced)},
        {kPhysicalChannel, ofChannel, {u"ai1", u"ai4", u"ai9", u"_ghost", u"ai99"}},
        {kAITransferMechanism, ofAllChannels,
         numbersOf(tMechanism::dma, tMechanism::interrupts, tMechanism::immediate, tMechanism::usb)},
        {kAITransferCondition, ofAllChannels, numbersOf(tCondition::halfFull, tCondition::notEmpty)},
        {kAIMemoryMapped, ofAllChannels, {0u, 1u}},

        {kAIUsbRequestCount, ofChannel, {0u}, true},
        {kTimebaseRate, ofTask, {0.0}, true},
        {kConvertClockDivisor, ofTask, {0u}, true},
    };
}

class tAnalogInputModel final : public tTaskModel {
  public:
    explicit tAnalogInputModel(const tContext& where)
        : tTaskModel(where, {u"ai0", u"ai1", u"ai2", u"ai3", u"ai7", u"ai8", u"ai10", u"_ghost", u"ai99"},
                     listAttributes()) {
        if (context.device == u"Dev2") context.computer.cable(context.board, 0x44A); // a connection and a CJC expert
        drive();
    }

    // Reads that gave values, by the way in which these travelled.
    static inline std::map<std::string, u32> checkedReads;

  private:
    // Each input has a voltage of its own that fits every range, and each run has other ones than the run before.
    double getVolts(u32 input) const { return (input < 8 ? 0.04 : -0.02) + 0.005 * input + 0.002 * (runs % 3); }
    // Sixteen inputs, because a differential channel also needs the input 8 above its own: ai7 is
    // measured against ai15. The signals are constant, so the moment at which a scan is taken
    // within a run doesn't matter.
    void drive() {
        for (u32 input = 0; input < 16; ++input)
            context.board.getAnalog().drive(input, nSimulation::constant(getVolts(input)));
    }

    // Not a number for a channel without samples.
    double getExpected(const tChannel& channel) const {
        // A changed physical channel counts before the one that the channel was created with. The
        // ghost has to leave before the number is parsed: substr(2) makes 10 of ai10, but of the
        // ghost it leaves letters, on which stoul throws.
        const tModelValue* const moved = findSetting(kPhysicalChannel, channel.name);
        const std::u16string physical = moved ? std::get<tText>(*moved).getText() : channel.physical;
        if (physical == u"_ghost") return std::nan("");
        const auto input = static_cast<u32>(std::stoul(toUtf8(physical.substr(2))));
        const tModelValue* const wiring = findSetting(kTerminalConfiguration, channel.name);
        // Without a setting the wiring follows the input that the channel was created with, not
        // the one it was moved to: a channel made for ai10 and moved to ai1 stays
        // ground-referenced.
        const bool isDifferential =
            wiring ? std::get<i32>(*wiring) == i32(tTerminalConfiguration::differential)
                   : channel.physical != u"ai8" && channel.physical != u"ai10" && channel.physical != u"_ghost";
        // In the first run ai1 carries 0.04 + 0.005 + 0.002 = 0.047 V and ai9 -0.02 + 0.045 +
        // 0.002 = 0.027 V, so ai1 has to read 0.047 V ground-referenced and 0.020 V differential.
        return getVolts(input) - (isDifferential ? getVolts(input + 8) : 0.0);
    }

    void beforeStart() override {
        // The count moves before the inputs are driven, since getVolts depends on it. The list is
        // then emptied, because scans of an earlier run may not turn up in this one, and
        // afterLiveChange enters the voltages of the start first.
        ++runs;
        drive();
        earlier.clear();
        afterLiveChange();
    }

    // Scans that wait were taken at the input that a channel had then.
    void afterLiveChange() override {
        for (const tChannel& channel : channels)
            if (isInput(channel)) earlier[channel.name].push_back(getExpected(channel));
    }

    bool isInput(const tChannel& channel) const {
        const tModelValue* const moved = findSetting(kPhysicalChannel, channel.name);
        return !moved || std::get<tText>(*moved) != u"ai99";
    }

    // On the sample clock, with one of the ways in which samples travel.
    void startClocked() {
        // The rows lead to the names that describePath gives: a buffer size other than 0 is the
        // buffer, DMA without one the ring, and immediate transfer goes by registers or kernel as
        // memory mapping is 1 or 0.
        static constexpr struct {
            u64 bufferSize;
            tMechanism mechanism;
            u32 isMemoryMapped;
        } kPaths[]{{1000, tMechanism::dma, 0},
                   {0, tMechanism::immediate, 1},
                   {0, tMechanism::immediate, 0},
                   {0, tMechanism::dma, 1}};
        const auto set = [&](u32 id, const tModelValue& value, const std::u16string& channel = {}) {
            change(id, channel, &value);
        };
        const auto& path = pick(kPaths);
        set(kTimingType, i32(tSampleTimingType::sampleClock));
        set(kAcquisitionType, i32(pick(std::array{tAcquisitionType::finite, tAcquisitionType::continuous,
                                                  tAcquisitionType::singlePoint})));
        set(kInputBufferSize, path.bufferSize);
        // All channels get the same path, which lets describePath ask the first channel alone.
        for (const tChannel& channel : channels) {
            set(kAITransferMechanism, i32(path.mechanism), channel.name);
            set(kAIMemoryMapped, path.isMemoryMapped, channel.name);
        }
        advance("start", &tMeasurementTask::start, tTaskState::running);
    }

    void transfer() override {
        if (task.getState() != tTaskState::running && context.random() % 2 == 0) startClocked();
        const u32 scans = pick(std::array{1u, 1u, 3u, 50u}), timeout = pick(std::array{0u, 1u, 4u});
        std::vector<double> values(scans * channels.size());
        // Taken before the read, as the check below is about the state that the read met: -50006
        // has to come exactly when the task was not committed.
        const bool isCommitted = task.isCommitted();
        tStatus2 status;
        const u32 count = task.read(scans, timeout, values, nullptr, status);
        note("read " + std::to_string(count) + " of " + std::to_string(scans) + " in " + std::to_string(timeout) +
                 " ms",
             status);
        EXPECT_EQ(status.getCode() == -50006, !isCommitted);
        if (status.isFatal()) { EXPECT_TRUE(std::ranges::count(kReadErrors, status.getCode())); }
        if (count > 0) ++checkedReads[describePath()];
        // Goes by the scans that came, not those asked for, so a read that ends early is still
        // checked up to count. Values lie scan by scan: with 3 channels, value 4 belongs to
        // channel 1 of the second scan.
        for (std::size_t i = 0; i < count * channels.size(); ++i) {
            const tChannel& channel = channels[i % channels.size()];
            // NaN equals nothing, itself included, so it needs a test of its own. The tolerance of
            // 0.0005 V lies below the 0.005 V between neighbouring inputs.
            const auto isRight = [&](double volts) {
                return std::isnan(volts) ? std::isnan(values[i]) : std::abs(values[i] - volts) < 5e-4;
            };
            ASSERT_TRUE(isRight(getExpected(channel)) || std::ranges::any_of(earlier[channel.name], isRight))
                << "value " << i << " is " << values[i] << ", not " << getExpected(channel);
        }
    }

    std::string describePath() {
        tStatus2 status;
        // The start enters one voltage for a channel and each live change another, so a second
        // entry means that there was a change.
        const bool hasChanged = std::ranges::any_of(earlier, [](const auto& each) { return each.second.size() > 1; });
        const std::string after = hasChanged ? " after a live change" : "";
        if (task.get(kTimingType, status) == tSampleTimingType::onDemand) return "on demand" + after;
        if (task.get(kInputBufferSize, status) != 0) return "buffer" + after;
        const bool isSinglePoint = task.get(kAcquisitionType, status) == tAcquisitionType::singlePoint;
        const std::u16string& channel = channels.front().name;
        const bool isRing = task.get(kAITransferMechanism, channel, status) == tMechanism::dma;
        // Eight names can come out before the suffix: on demand, buffer, and ring, registers and
        // kernel, each of these three with or without the single-point prefix.
        const char* const path = isRing ? "ring" : task.get(kAIMemoryMapped, channel, status) ? "registers" : "kernel";
        return (isSinglePoint ? "single point, " : "") + (path + after);
    }

    // Not committed, timeout, beyond the end, and the ways of losing samples.
    static constexpr i32 kReadErrors[]{-50006, -200474, -200278, -200010, -200019, -200714};

    u32 runs = 0;
    std::map<std::u16string, std::vector<double>> earlier;
};

using Model = Machine;

TEST_F(Model, AnalogInputTasksSurviveAnyHistory) {
    // Each call makes a new model, so the runs and the list begin afresh, while the static map
    // gathers the reads of them all.
    runTaskModel({0x70AF, 0x70B6, 0x7270},
                 [](const auto& where) { return std::make_unique<tAnalogInputModel>(where); });
    for (const auto& [path, reads] : tAnalogInputModel::checkedReads) std::cout << reads << " reads: " << path << '\n';
    // Eight paths, each with and without a live change.
    if (!std::getenv("MODEL_SEQUENCES")) { EXPECT_EQ(tAnalogInputModel::checkedReads.size(), 16u); }
}

}
