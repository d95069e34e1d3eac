// What a task refuses and why, and that no history of settings leaves anything behind.

#include "framework/attributes/catalogue/triggers.h"
#include "framework/routing/route_settings.h"
#include "tests/plugin/analog_output/output_task.h"

#include <bit>
#include <cstring>
#include <random>
#include <set>

namespace nZVQLX100 {
namespace {

// Of the task, or else of all its channels.
void change(tMeasurementTask& task, const tUserSetting& setting, tStatus2& status, bool restores = false) {
    if (auto* found = task.getAttribute(setting.id, status)) return setting.change(found, restores, status);
    for (const auto& name : task.getChannelNames())
        setting.change(task.getAttribute(setting.id, name, status), restores, status);
}

const tUserSetting clocked{kTimingType, tSampleTimingType::sampleClock}, buffer{kOutputBufferSize, 1000},
    finite{kAcquisitionType, tAcquisitionType::finite}, singlePoint{kAcquisitionType, tAcquisitionType::singlePoint},
    once{kRegenerationMode, tRegenerationMode::forbidden}, onboard{kAOOnboardMemoryOnly, 1}, mapped{kAOMemoryMapped, 1},
    simultaneous{kSimultaneousUpdate, 1}, dma{kAOTransferMechanism, tMechanism::dma},
    interrupts{kAOTransferMechanism, tMechanism::interrupts}, usb{kAOTransferMechanism, tMechanism::usb},
    immediate{kAOTransferMechanism, tMechanism::immediate}, startTrigger{kStartTriggerType, tTriggerType::digitalEdge},
    pauseTrigger{kPauseTriggerType, tTriggerType::digitalLevel};

using Refusals = OutputBoard;

TEST_F(Refusals, NameTheirAttributesAndEndWithTheLastSetting) {
    const struct {
        std::vector<u32> products;
        std::vector<tUserSetting> settings;
        i32 code;
        std::vector<u32> named;
    } cases[]{
        // clang-format off
        {{kPlugIn, kUSB, kEntry}, {buffer},                            -200217, {kOutputBufferSize, kTimingType}},
        {{kPlugIn, kUSB}, {simultaneous, buffer},                      -200217, {kOutputBufferSize, kTimingType}},
        {{kPlugIn, kUSB}, {clocked, buffer, once, onboard},            -200656, {}},
        {{kPlugIn, kUSB}, {immediate, onboard},                        -200819, {}},
        {{kPlugIn, kUSB}, {clocked, {kOutputBufferSize, 4096}, onboard}, -200341, {}},
        {{kPlugIn, kUSB}, {{kOutputReferenceIsGround, 1}},             -200669,
         {kOutputReferenceIsGround, kOutputReferenceMayBeGround}},
        {{kBest, kBestUSB}, {{kOutputReferenceValue, 5.5}},            -200077, {kOutputReferenceValue}},
        {{kPlugIn, kUSB}, {{kOutputFIFOSize, 8191}},                   -200077, {kOutputFIFOSize}},
        {{kPlugIn, kUSB}, {clocked, buffer, finite, {kSamplesPerChannel, 1}}, -200077, {kSamplesPerChannel}},
        {{kPlugIn, kUSB}, {{kWriteWaitMode, tWaitMode::sleep}},        -200923,
         {kWriteWaitMode, kTimingType, kAcquisitionType, kOutputBufferSize, kAOTransferMechanism}},
        {{kPlugIn, kUSB}, {clocked, buffer, {kOutputTransferBlock, 3}}, -200877, {kOutputTransferBlock}},
        {{kPlugIn, kUSB}, {clocked, {kOutputBufferSize, u64(1) << 32}}, -50175, {kOutputBufferSize}},
        {{kPlugIn, kUSB}, {clocked, simultaneous},                     -200831, {kSimultaneousUpdate, kTimingType}},
        {{kPlugIn, kUSB}, {startTrigger},                              -200262, {kStartTriggerType, kTimingType}},
        {{kPlugIn, kUSB}, {simultaneous, pauseTrigger},                -200262, {kPauseTriggerType, kTimingType}},
        {{kPlugIn, kUSB}, {clocked, {kSampleClockRate, 9e5}},          200040,  {kSampleClockRate}},
        {{kPlugIn, kUSB}, {clocked, {kSampleClockSource, u"100kHzTimebase"}, {kSampleClockRate, 1000}}, -201002, {}},
        {{kPlugIn, kUSB}, {clocked, {kSampleClockSource, u"TXF2"}, {kStartDelay, 2}}, -200436,
         {kSampleClockSource, kStartDelay}},
        {{kPlugIn},       {singlePoint},                               -200997, {kTimingType, kAcquisitionType}},
        {{kPlugIn},       {clocked, singlePoint, dma},                 -200996,
         {kAOTransferMechanism, kAcquisitionType}},
        {{kPlugIn},       {clocked, {kOutputBufferSize, 0}, dma},      -200996,
         {kAOTransferMechanism, kAcquisitionType}},
        {{kPlugIn},       {clocked, singlePoint, buffer},              -200690, {kOutputBufferSize, kAcquisitionType}},
        {{kPlugIn},       {clocked, buffer, immediate},                -200767,
         {kOutputBufferSize, kAOTransferMechanism}},
        {{kPlugIn},       {{kOutputBufferSize, 0}, dma},               -200768,
         {kOutputBufferSize, kAOTransferMechanism}},
        {{kUSB},          {{kOutputBufferSize, 0}, usb},               -200768,
         {kOutputBufferSize, kAOTransferMechanism}},
        {{kPlugIn},       {clocked, interrupts, mapped},               -200169,
         {kAOMemoryMapped, kAOTransferMechanism}},
        {{kPlugIn},       {clocked, buffer, mapped},                   -200169,
         {kAOMemoryMapped, kAOTransferMechanism}},
        {{kPlugIn},       {clocked, mapped},                           -200830, {kAOMemoryMapped}},
        {{kPlugIn},       {clocked, interrupts, once, {kAOTransferCondition, tCondition::halfEmpty}}, -200294,
         {kOutputBufferSize, kAOTransferCondition}},
        {{kUSB},          {{kAOUsbRequestSize, 32768}},                -200454, {kAOUsbRequestSize}},
        {{kUSB},          {clocked, immediate},                        -201026, {kAOTransferMechanism, kTimingType}},
        {{kUSB},          {clocked, {kSampleClockRate, 2.6e6}},        -200332, {kSampleClockRate}},
        {{kUSB},          {clocked, {kSampleClockDivisor, 7}},         -200332, {kSampleClockDivisor}},
        // clang-format on
    };
    for (const auto& [products, settings, code, named] : cases)
        for (const u32 productID : products) {
            SCOPED_TRACE(std::to_string(code) + " on " + std::to_string(productID));
            plug(productID);
            const auto task = makeTask({u"ao0", u"ao1"}, status);
            for (const tUserSetting& setting : settings) change(*task, setting, status);
            tStatus2 refusal;
            task->verify(refusal);
            EXPECT_EQ(refusal.getCode(), code);
            EXPECT_EQ(getAttributesNamedIn(refusal), named);
            change(*task, settings.back(), status, true);
            task->write(std::vector{1.0, 2.0}, 0, status);
            task->start(status);
            EXPECT_EQ(textOf(std::exchange(status, {})), "");
        }
}

TEST_F(Refusals, ChannelsHaveToAgreeAndTakeOverWhatTheUserHasSet) {
    for (const u32 productID : {kPlugIn, kUSB}) {
        plug(productID);
        const auto task = makeTask({u"ao0"}, status);
        const auto verify = [&] {
            tStatus2 own;
            task->verify(own);
            EXPECT_TRUE(own.getCode() == 0 || own.getCode() == -200106) << textOf(own);
            return getAttributesNamedIn(own);
        };
        setClock(*task, 10, 0, status);
        task->set(kAOTransferCondition, u"ao0", tCondition::empty, status);
        task->set(kAOOnboardMemoryOnly, u"ao0", 1u, status);
        verify(); // which chooses a mechanism
        task->addChannel(deviceName + u"/ao1", u"ao1", status);
        EXPECT_EQ(verify(), std::vector<u32>{kAOOnboardMemoryOnly});
        task->set(kAOOnboardMemoryOnly, u"ao1", 1u, status);
        EXPECT_EQ(verify(), std::vector<u32>{});
        task->set(kAOTransferCondition, u"ao1", tCondition::notFull, status);
        EXPECT_EQ(verify(), std::vector<u32>{kAOTransferCondition});
        task->set(kAOTransferCondition, u"ao1", tCondition::empty, status);
        task->set(kAOTransferMechanism, u"ao0", productID == kUSB ? tMechanism::usb : tMechanism::interrupts, status);
        task->set(kAOTransferMechanism, u"ao1", tMechanism::immediate, status);
        EXPECT_EQ(verify(), std::vector<u32>{kAOTransferMechanism});
        EXPECT_EQ(textOf(status), "");
        task->addChannel(deviceName + u"/AO1", u"again", status);
        EXPECT_EQ(std::exchange(status, {}).getCode(), -200371);
    }
}

TEST_F(Refusals, RatesAndSizesShowWhatWasReached) {
    plug(kPlugIn);
    auto task = makeTask({u"ao0", u"ao1"}, status);
    setClock(*task, 1500, 0, status);
    for (const tUserSetting& setting : {interrupts, once, {kSampleClockRate, 20e6 / 29}})
        change(*task, setting, status);
    task->verify(status);
    EXPECT_EQ(task->get(kSampleClockDivisor, status), 29u);
    EXPECT_EQ(task->get(kMaximumSampleRate, status), 20e6 / 24);
    EXPECT_EQ(task->get(kOutputFIFOSize, status), 4095u);
    EXPECT_EQ(task->get(kAOTransferCondition, u"ao1", status), tCondition::empty);

    plug(kUSB);
    task = makeTask({u"ao0"}, status);
    for (const tUserSetting& setting :
         {clocked, usb, {kAOTransferCondition, tCondition::empty}, {kSampleClockSource, u"TXF2"}})
        change(*task, setting, status);
    task->verify(status);
    EXPECT_EQ(task->get(kSampleClockRate, status), 1000.0) << "the default, since nobody has declared one";
    EXPECT_EQ(task->get(kOutputBufferSize, status), 1000u);
    EXPECT_EQ(task->get(kAOTransferCondition, u"ao0", status), tCondition::notFull);

    plug(kEntry);
    EXPECT_FALSE(makeTask({u"ao0"}, status)->getAttribute(kSampleClockRate, status));
    EXPECT_EQ(textOf(status), "");
}

// Routes and the comparator get their IDs when they are first needed, and name no other primitive. Gives their settings
// without the ID.
std::multiset<std::vector<u8>> takeSignals(std::vector<tTask::tPrimitive>& primitives) {
    std::multiset<std::vector<u8>> signals;
    std::erase_if(primitives, [&](const tTask::tPrimitive& primitive) {
        const std::string& name = primitive.supervisorClass;
        if (name != nZVMRU220::kRouteSupervisorClass && name != nBoards::kAnalogTriggerSupervisorClass) return false;
        std::vector<u8> bytes = primitive.settings->bytes;
        const auto id = std::ranges::find_end(bytes, std::bit_cast<std::array<u8, 4>>(primitive.id));
        bytes.erase(id.begin(), id.end());
        signals.insert(bytes);
        return true;
    });
    return signals;
}

// The other IDs of both tasks were allocated in the same order, so they differ by one number throughout.
void expectSamePrimitives(const tTask& used, const tTask& fresh) {
    auto first = used.getPrimitives(), second = fresh.getPrimitives();
    ASSERT_EQ(takeSignals(first), takeSignals(second));
    ASSERT_EQ(first.size(), second.size());
    for (auto* list : {&first, &second}) std::ranges::sort(*list, {}, &tTask::tPrimitive::id);
    const u32 shift = second[0].id - first[0].id;
    for (std::size_t i = 0; i < first.size(); ++i) {
        ASSERT_EQ(first[i].supervisorClass, second[i].supervisorClass);
        std::vector<u8> bytes = first[i].settings->bytes;
        const std::vector<u8>& expected = second[i].settings->bytes;
        ASSERT_EQ(bytes.size(), expected.size()) << first[i].supervisorClass;
        for (std::size_t at = 0; at + 4 <= bytes.size(); ++at) {
            u32 id;
            std::memcpy(&id, &bytes[at], 4);
            id += shift;
            if (std::memcmp(&id, &expected[at], 4) == 0) std::memcpy(&bytes[at], &id, 4);
        }
        ASSERT_EQ(bytes, expected) << first[i].supervisorClass;
    }
}

TEST_F(Refusals, ATaskThatWentThroughAllModesHoldsWhatAFreshOneHolds) {
    for (const u32 productID : {kBest, kBestUSB, kSmallUSB}) {
        plug(productID);
        const bool isPlugIn = product.isPlugIn();
        std::vector<std::vector<tUserSetting>> modes{
            {},
            {simultaneous},
            {clocked},
            {clocked, buffer, finite},
            {clocked, buffer, once, {kWriteWaitMode, tWaitMode::yield}},
            {clocked, buffer, onboard, startTrigger, {kStartTriggerDestinations, tTexts{u"TXF4"}}},
            {clocked, isPlugIn ? interrupts : usb, pauseTrigger, {kSampleClockRate, 0.001}},
            {clocked,
             buffer,
             startTrigger,
             {kStartTriggerDigitalSource, u"TXF4"},
             {kStartTriggerDestinations, tTexts{u"TXF4"}}},
            {clocked, buffer, {kSampleClockSource, u"TXF2"}, {kSampleClockDestinations, tTexts{u"TXF5"}}},
            {{kOutputReferenceMayBeGround, 1}},
            {buffer}}; // which is refused
        if (isPlugIn) modes.insert(modes.end(), {{clocked, singlePoint}, {{kAOMemoryMapped, 0}}});
        if (productID != kSmallUSB) modes.push_back({clocked, {kStartTriggerType, tTriggerType::analogEdge}});

        const auto used = makeTask({u"ao0", u"ao1"}, status);
        std::mt19937 random(productID);
        for (int step = 0; step < 150 && !HasFailure(); ++step) {
            const std::size_t mode = random() % modes.size();
            SCOPED_TRACE(mode);
            const auto fresh = makeTask({u"ao0", u"ao1"}, status);
            tStatus2 verdicts[2];
            for (const auto& task : {used.get(), fresh.get()}) {
                for (const tUserSetting& setting : modes[mode]) change(*task, setting, status);
                task->verify(verdicts[task == fresh.get()]);
            }
            ASSERT_EQ(textOf(status), "");
            ASSERT_EQ(textOf(verdicts[0]), textOf(verdicts[1]));
            ASSERT_EQ(verdicts[0].isFatal(), mode == 10) << textOf(verdicts[0]);
            if (verdicts[0].isNotFatal()) expectSamePrimitives(*used, *fresh);
            for (const tUserSetting& setting : modes[mode]) change(*used, setting, status, true);
        }
    }
}

}
}
