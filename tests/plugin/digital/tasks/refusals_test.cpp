// Each setting that is refused names what is wrong, and the task works once the last setting is back at its default.

#include "tests/plugin/digital/tasks/digital_fixture.h"

namespace {

struct tRefusal {
    i32 code;
    u32 product;
    bool isOutput;
    std::vector<tUserSetting> settings;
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
    const tUserSetting clocked{kTimingType, tSampleTimingType::sampleClock}, source{kSampleClockSource, u"TXF0"};
    const tUserSetting detects{kTimingType, tSampleTimingType::changeDetection};
    const tUserSetting rising{kChangeDetectionRisingLines, tTexts{u"", u"Dev1/port0/line1"}};
    const tUserSetting finite{kAcquisitionType, tAcquisitionType::finite};
    const tUserSetting singlePoint{kAcquisitionType, tAcquisitionType::singlePoint};
    const tUserSetting inByDMA{kDITransferMechanism, tMechanism::dma}, outByDMA{kDOTransferMechanism, tMechanism::dma};
    const tUserSetting inAtOnce{kDITransferMechanism, tMechanism::immediate};
    const tUserSetting outAtOnce{kDOTransferMechanism, tMechanism::immediate}, onboard{kDOOnboardMemoryOnly, 1u};
    const tUserSetting once{kRegenerationMode, tRegenerationMode::forbidden};
    const auto falling = [](const char16_t* entry) {
        return tUserSetting{kChangeDetectionFallingLines, tTexts{entry}};
    };
    // clang-format off
    const tRefusal refusals[]{
        {-200997, kNarrow, in,  {singlePoint}, {kTimingType, kInputBufferSize}},
        {-200998, kNarrow, out, {clocked, source, singlePoint}, {kTimingType, kInputBufferSize}},
        {-200218, kNarrow, in,  {inByDMA}, {kTimingType, kDITransferMechanism}},
        {-200218, kNarrow, out, {outByDMA}, {kTimingType, kDOTransferMechanism}},
        {-200455, kUSB,    in,  {{kDIUsbRequestCount, 4u}}, {kDIUsbRequestCount}}, // the default
        {-200454, kUSB,    out, {{kDOUsbRequestSize, 2048u}}, {kDOUsbRequestSize}},
        {-200923, kNarrow, in,  {{kReadWaitMode, tWaitMode::poll}},
         {kReadWaitMode, kTimingType, kAcquisitionType, kInputBufferSize}},
        {-200923, kNarrow, out, {clocked, source, outAtOnce, {kWriteWaitMode, tWaitMode::poll}},
         {kWriteWaitMode, kTimingType, kAcquisitionType, kOutputBufferSize}},
        {-201130, kUSB,    in,  {{kDOMemoryMapped, 1u}, {kDIMemoryMapped, 1u}}, {kDIMemoryMapped}, {108, 43}},
        {-201130, kUSB,    out, {{kDOMemoryMapped, 1u}}, {kDOMemoryMapped}},
        {-200106, kNarrow, in,  {{kDITransferCondition, tInputDataTransferCondition::halfFull}},
         {kDITransferCondition}, {43, 1, 0}, {u"port0", u"port1"}},
        {-201062, kNarrow, in,  {{kDIMemoryMapped, 1u}, source, clocked}, {}, {1, 108}, {u"port0", u"port2/line3"}},
        {-200303, kNarrow, out, {clocked}},
        {-201002, kNarrow, in,  {{kSampleClockSource, u"/Dev1/20mhztimebase"}, clocked}, {}, {81, 5}},
        {-201002, kNarrow, out, {{kSampleClockSource, u"MasterTimebase"}, clocked, {kSampleClockRate, 2000.0}}, {}, {81, 5}},
        {-200839, kNarrow, in,  {clocked, source, {kDITristate, 0u}}, {kTimingType, kDITristate}},
        {-200077, kNarrow, in,  {clocked, source, finite, {kSamplesPerChannel, 0u}}, {kSamplesPerChannel}},
        {-200077, kNarrow, out, {clocked, source, finite, {kSamplesPerChannel, 4294967295u}}, {kSamplesPerChannel}},
        {-200077, kNarrow, in,  {detects, rising, inAtOnce, finite, {kSamplesPerChannel, 4294967297ul}},
         {kSamplesPerChannel}},
        {200036,  kNarrow, in,  {clocked, source, {kSampleClockRate, 1.5e6}}},
        {-201026, kUSB,    in,  {clocked, source, inAtOnce}},
        {-200216, kNarrow, in,  {clocked, source, inByDMA, {kInputBufferSize, 0u}},
         {kDITransferMechanism, kInputBufferSize}},
        {-200216, kNarrow, out, {clocked, source, outAtOnce, {kOutputBufferSize, 10u}},
         {kDOTransferMechanism, kOutputBufferSize}},
        {-200341, kNarrow, out, {clocked, source, onboard, {kOutputBufferSize, 2048u}}, {}, {141, 100}},
        {-200341, kNarrow, out, {clocked, source, onboard, finite, {kSamplesPerChannel, 2048u}}, {}, {141, 48}},
        {-200656, kNarrow, out, {clocked, source, onboard, once}},
        {-200294, kNarrow, out, {clocked, source, once, {kOutputBufferSize, 1023u}, {kDOTransferMechanism, tMechanism::interrupts}},
         {kOutputBufferSize}, {43, 25, 100}},
        {-200877, kNarrow, in,  {clocked, source, {kInputBufferSize, 1000u}, {kInputTransferBlock, 300u}},
         {kInputTransferBlock}, {166, 36, 84}},
        {-200877, kUSB,    out, {clocked, source, {kOutputTransferBlock, 300u}}, {kOutputTransferBlock}},
        {-50175,  kNarrow, in,  {clocked, source, {kInputBufferSize, 1ul << 32}}},
        {-200751, kNarrow, in,  {detects},
         {kTimingType, kChangeDetectionRisingLines, kChangeDetectionFallingLines}, {1, 166, 83, 122, 122}},
        {-200751, kNarrow, out, {detects}, {kTimingType, kChangeDetectionRisingLines, kChangeDetectionFallingLines}},
        {-200648, kNarrow, in,  {detects, rising, falling(u"Dev2/port0")}, {}, {1, 108}},
        {-201020, kNarrow, in,  {detects, rising, falling(u"Dev1/port1/line0")}, {}, {1, 108}},
        {-201020, kNarrow, in,  {detects, rising, falling(u"Dev1/ai0")}},
        {-200690, kNarrow, in,  {detects, rising, singlePoint, {kInputBufferSize, 10u}},
         {kInputBufferSize, kAcquisitionType}},
        {-200216, kNarrow, in,  {detects, rising, inAtOnce, {kInputBufferSize, 10u}},
         {kInputBufferSize, kDITransferMechanism}},
        {-200216, kNarrow, in,  {detects, rising, inByDMA, {kInputBufferSize, 0u}},
         {kDITransferMechanism, kInputBufferSize}},
        {-200996, kNarrow, in,  {detects, rising, singlePoint, inByDMA}, {kAcquisitionType, kDITransferMechanism}},
    };
    // clang-format on
    std::map<u32, nSimulation::tBoard*> boards;
    for (const u32 product : {kNarrow, kUSB}) plug(product), boards[product] = board;
    for (const tRefusal& refusal : refusals) {
        SCOPED_TRACE("case " + std::to_string(&refusal - refusals));
        board = boards[refusal.product];
        const auto task = makeTask(refusal.channels, refusal.isOutput);
        const auto change = [&](const tUserSetting& setting, bool restores) {
            auto* const ofTask = task->getAttribute(setting.id, status);
            setting.change(ofTask ? ofTask : task->getAttribute(setting.id, u"port0", status), restores, status);
        };
        for (const tUserSetting& setting : refusal.settings) change(setting, false);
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
