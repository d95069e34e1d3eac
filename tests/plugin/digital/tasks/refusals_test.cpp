// Each setting that is refused names what is wrong, and the task works once the last setting is back at its default.

#include "tests/plugin/digital/tasks/digital_fixture.h"

namespace {

struct tSetting {
    template <class T, class Value> tSetting(tAttributeID<T> typed, Value value) : id(typed) {
        change = [=](nZVMEL200::iAttribute* found, bool restores, tStatus2& status) {
            auto* const attribute = castToAttribute<tAttribute<tStored<T>>>(found, status);
            if (attribute && restores) attribute->restoreDefault(status);
            if (attribute && !restores) attribute->setValue(tAttributeState::byUser, tStored<T>(T(value)), status);
        };
    }

    u32 id;
    std::function<void(nZVMEL200::iAttribute*, bool, tStatus2&)> change;
};

struct tRefusal {
    i32 code;
    u32 product;
    bool isOutput;
    std::vector<tSetting> settings;
    std::vector<u32> named = {};
    std::vector<u32> keys = {}; // of all items, where they are no attributes
    tNames channels = {u"port0"};
};

std::vector<u32> listKeys(const tStatus2& status) {
    std::vector<u32> keys;
    if (const auto* description = status.getDescription())
        for (const auto& item : description->getItems()) keys.push_back(u32(item.key));
    return keys;
}

using Refusals = DigitalFixture;

TEST_F(Refusals, NameTheirCauseAndGoWithIt) {
    constexpr bool in = false, out = true;
    const tSetting clocked{kTimingType, tSampleTimingType::sampleClock}, source{kSampleClockSource, u"TXF0"};
    const tSetting detects{kTimingType, tSampleTimingType::changeDetection};
    const tSetting rising{kChangeDetectionRisingLines, tTexts{u"", u"Dev1/port0/line1"}};
    const tSetting finite{kAcquisitionType, tAcquisitionType::finite};
    const tSetting singlePoint{kAcquisitionType, tAcquisitionType::singlePoint};
    const tSetting inByDMA{kDITransferMechanism, tMechanism::dma}, outByDMA{kDOTransferMechanism, tMechanism::dma};
    const tSetting inAtOnce{kDITransferMechanism, tMechanism::immediate};
    const tSetting outAtOnce{kDOTransferMechanism, tMechanism::immediate}, onboard{kDOOnboardMemoryOnly, 1u};
    const tSetting once{kRegenerationMode, tRegenerationMode::forbidden};
    const auto falling = [](const char16_t* entry) { return tSetting{kChangeDetectionFallingLines, tTexts{entry}}; };
    // clang-format off
    const tRefusal refusals[]{
        {-200997, kNarrow, in,  {singlePoint}, {4935, 6252}},
        {-200998, kNarrow, out, {clocked, source, singlePoint}, {4935, 6252}},
        {-200218, kNarrow, in,  {inByDMA}, {4935, 8803}},
        {-200218, kNarrow, out, {outByDMA}, {4935, 8806}},
        {-200455, kUSB,    in,  {{kDIUsbRequestCount, 2u}}},
        {-200454, kUSB,    out, {{kDOUsbRequestSize, 2048u}}},
        {-200923, kNarrow, in,  {{kReadWaitMode, tWaitMode::poll}}, {8754, 4935, 4864, 6252}},
        {-200923, kNarrow, out, {clocked, source, outAtOnce, {kWriteWaitMode, tWaitMode::poll}}, {8881, 4935, 4864, 6253}},
        {-201130, kUSB,    in,  {{kDOMemoryMapped, 1u}, {kDIMemoryMapped, 1u}}, {10602}, {108, 43}},
        {-201130, kUSB,    out, {{kDOMemoryMapped, 1u}}, {10603}},
        {-200106, kNarrow, in,  {{kDITransferCondition, tInputDataTransferCondition::halfFull}}, {8804}, {43, 1, 0}, {u"port0", u"port1"}},
        {-201062, kNarrow, in,  {{kDIMemoryMapped, 1u}, source, clocked}, {}, {1, 108}, {u"port0", u"port2/line3"}},
        {-200303, kNarrow, out, {clocked}},
        {-201002, kNarrow, in,  {{kSampleClockSource, u"/Dev1/20mhztimebase"}, clocked}, {}, {81, 5}},
        {-200839, kNarrow, in,  {clocked, source, {kDITristate, 0u}}, {4935, 6288}},
        {-200077, kNarrow, in,  {clocked, source, finite, {kSamplesPerChannel, 0u}}, {4880}},
        {-200077, kNarrow, out, {clocked, source, finite, {kSamplesPerChannel, 4294967295u}}, {4880}},
        {-200077, kNarrow, in,  {detects, rising, inAtOnce, finite, {kSamplesPerChannel, 4294967297ul}}, {4880}},
        {200036,  kNarrow, in,  {clocked, source, {kSampleClockRate, 1.5e6}}},
        {-201026, kUSB,    in,  {clocked, source, inAtOnce}},
        {-200216, kNarrow, in,  {clocked, source, inByDMA, {kInputBufferSize, 0u}}, {8803, 6252}},
        {-200216, kNarrow, out, {clocked, source, outAtOnce, {kOutputBufferSize, 10u}}, {8806, 6253}},
        {-200341, kNarrow, out, {clocked, source, onboard, {kOutputBufferSize, 2048u}}, {}, {141, 100}},
        {-200341, kNarrow, out, {clocked, source, onboard, finite, {kSamplesPerChannel, 2048u}}, {}, {141, 48}},
        {-200656, kNarrow, out, {clocked, source, onboard, once}},
        {-200294, kNarrow, out, {clocked, source, once, {kOutputBufferSize, 1023u}, {kDOTransferMechanism, tMechanism::interrupts}}, {6253}, {43, 25, 100}},
        {-200877, kNarrow, in,  {clocked, source, {kInputBufferSize, 1000u}, {kInputTransferBlock, 300u}}, {8980}, {166, 36, 84}},
        {-200877, kUSB,    out, {clocked, source, {kOutputTransferBlock, 300u}}, {8981}},
        {-50175,  kNarrow, in,  {clocked, source, {kInputBufferSize, 1ul << 32}}},
        {-200751, kNarrow, in,  {detects}, {4935, 8597, 8598}, {1, 166, 83, 122, 122}},
        {-200751, kNarrow, out, {detects}, {4935, 8597, 8598}},
        {-200648, kNarrow, in,  {detects, rising, falling(u"Dev2/port0")}, {}, {1, 108}},
        {-201020, kNarrow, in,  {detects, rising, falling(u"Dev1/port1/line0")}, {}, {1, 108}},
        {-201020, kNarrow, in,  {detects, rising, falling(u"Dev1/ai0")}},
        {-200690, kNarrow, in,  {detects, rising, singlePoint, {kInputBufferSize, 10u}}, {6252, 4864}},
        {-200216, kNarrow, in,  {detects, rising, inAtOnce, {kInputBufferSize, 10u}}, {6252, 8803}},
        {-200216, kNarrow, in,  {detects, rising, inByDMA, {kInputBufferSize, 0u}}, {8803, 6252}},
        {-200996, kNarrow, in,  {detects, rising, singlePoint, inByDMA}, {4864, 8803}},
    };
    // clang-format on
    std::map<u32, nSimulation::tBoard*> boards;
    for (const u32 product : {kNarrow, kUSB}) plug(product), boards[product] = board;
    for (const tRefusal& refusal : refusals) {
        SCOPED_TRACE("case " + std::to_string(&refusal - refusals));
        board = boards[refusal.product];
        const auto task = makeTask(refusal.channels, refusal.isOutput);
        const auto change = [&](const tSetting& setting, bool restores) {
            auto* const ofTask = task->getAttribute(setting.id, status);
            setting.change(ofTask ? ofTask : task->getAttribute(setting.id, u"port0", status), restores, status);
        };
        for (const tSetting& setting : refusal.settings) change(setting, false);
        ASSERT_OK(status);
        task->verify(status);
        EXPECT_EQ(getAttributesNamedIn(status), refusal.named);
        if (!refusal.keys.empty()) { EXPECT_EQ(listKeys(status), refusal.keys); }
        EXPECT_EQ(takeCode(), refusal.code);
        change(refusal.settings.back(), true);
        task->start(status);
        ASSERT_OK(status);
    }
}

}
