// How samples travel: what is chosen for a user who leaves it open, and which of the requested settings don't go
// together.

#include "plugin/analog_input/device/transfer_plan.h"

#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/status/description.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

// The products differ in what the plans below expect: clocked samples go by DMA on kPlugIn and by
// tMechanism::usb on kOnUSB, and only kPlugIn is expected to read on demand in process.
constexpr u32 kPlugIn = 0x70AF, kOnUSB = 0x72DC;
constexpr auto kByDMA = tMechanism::dma, kByInterrupts = tMechanism::interrupts, kImmediate = tMechanism::immediate;

// One request, valid as it stands: 100 samples on demand from kPlugIn. A case names just what it
// changes. An empty optional means that the user left the setting open, which is not the same as
// zero: a buffer of 0 asks for no buffer. Designated initializers have to follow the order of
// declaration, so moving a field here breaks the rows that name it.
struct tRequested {
    u32 product = kPlugIn;
    bool isClocked = false, isContinuous = false, isSinglePoint = false;
    // The rate is known unless a case empties it with .rate = {}, so leaving it out of a row does
    // not test an unknown rate.
    std::optional<double> rate = 1000.0;
    u64 samples = 100, pretrigger = 0;
    std::optional<tMechanism> mechanism = {};
    std::optional<u64> buffer = {};
    std::optional<tWaitMode> wait = {};
    std::optional<u32> memoryMapped = {}, usbRequests = {}, samplesInFIFO = {};
    std::optional<tCondition> condition = {};
    std::optional<tWaitMode> nextSampleWait = {};
};

// Turns a request into the arguments of planTransfer. The status of the caller sees nothing but
// the outcome of the planning, because the lookup of the board reports into one of its own. The
// product must have a descriptor with an analog input, since both pointers are followed unchecked.
tTransferPlan plan(const tRequested& requested, tStatus2& status) {
    tStatus2 known;
    tDeviceDescriptor board = *findDeviceDescriptor(requested.product, known);
    // Copying the descriptor copies just the pointer to its input, so the input needs a copy of
    // its own before it is changed. Both copies live until planTransfer has returned.
    nBoards::tAnalogInput input = *board.analogInput;
    // Replaces what the descriptor says: the board has a threshold exactly when the request
    // involves one. With .samplesInFIFO = 8 or a threshold condition the flag is true, so those
    // rows are judged by the rules on combinations and not by what the product happens to offer.
    input.hasTransferThreshold = requested.condition == tCondition::threshold || requested.samplesInFIFO;
    board.analogInput = &input;

    tScanTiming timing;
    if (requested.isClocked) timing.type = tSampleTimingType::sampleClock;
    timing.isContinuous = requested.isContinuous;
    timing.isSinglePoint = requested.isSinglePoint;
    // An emptied rate becomes a default f64k, which stands for an unknown rate and not for 0.
    timing.sampleRate = requested.rate ? f64k(*requested.rate) : f64k();
    timing.samples = requested.samples;
    timing.pretriggerSamples = requested.pretrigger;

    tInputTaskSettings channels;
    // Marks a value as set beside storing it, converted to the type that the setting holds. A
    // setting that isn't wanted keeps its default and stays unmarked.
    const auto set = [](auto& agreed, const auto& wanted) {
        // Asks whether there is a value, not whether it is nonzero: .memoryMapped = 0 counts as a
        // choice of the user, and "read elsewhere" depends on that.
        if (wanted) agreed = {static_cast<decltype(agreed.value)>(*wanted), true};
    };
    set(channels.transferMechanism, requested.mechanism);
    set(channels.requestCondition, requested.condition);
    set(channels.isMemoryMapped, requested.memoryMapped);
    set(channels.usbRequests, requested.usbRequests);
    set(channels.samplesInFIFO, requested.samplesInFIFO);
    // Buffer and wait modes go in as optionals, so that the planning itself can tell an open
    // choice from a requested one.
    return planTransfer({.board = board,
                         .device = {},
                         .channels = channels,
                         .timing = timing,
                         .bufferSize = requested.buffer,
                         .waitMode = requested.wait,
                         .nextSampleWaitMode = requested.nextSampleWait},
                        status);
}

TEST(TransferPlan, SuitsWhatTheUserLeavesOpen) {
    using enum tWaitMode;
    using enum tOverwriteMode;
    // The expected plan lists mechanism, buffer size, wait mode, overwrite mode and whether the
    // samples are read in process. Finite scans get a buffer for their 100 samples, yet 10 samples
    // get 34. For endless ones the rate counts instead: 1000 samples at 1 kHz, 100,000 at 100 kHz
    // and 10,000 if the rate is unknown. A buffer of the user's own is taken as it is, even with 7
    // samples.
    const struct {
        const char* name;
        tRequested requested;
        tTransferPlan expected;
    } cases[]{
        {"on demand", {}, {kImmediate, 0, poll, forbidden, true}},
        {"on demand over USB", {.product = kOnUSB}, {kImmediate, 0, poll, forbidden, false}},
        {"finite", {.isClocked = true}, {kByDMA, 100, sleep, forbidden, false}},
        {"finite over USB", {.product = kOnUSB, .isClocked = true}, {tMechanism::usb, 100, sleep, forbidden, false}},
        {"very few", {.isClocked = true, .samples = 10}, {kByDMA, 34, sleep, forbidden, false}},
        {"with pretrigger samples", {.isClocked = true, .pretrigger = 10}, {kByDMA, 100, sleep, allowed, false}},
        {"endless", {.isClocked = true, .isContinuous = true}, {kByDMA, 1000, sleep, allowed, false}},
        {"endless and fast",
         {.isClocked = true, .isContinuous = true, .rate = 1e5},
         {kByDMA, 100'000, sleep, allowed, false}},
        {"endless at an unknown rate",
         {.isClocked = true, .isContinuous = true, .rate = {}},
         {kByDMA, 10'000, sleep, allowed, false}},
        {"one by one",
         {.isClocked = true, .isContinuous = true, .isSinglePoint = true},
         {kByDMA, 0, block, forbidden, true}},
        {"no buffer", {.isClocked = true, .buffer = 0}, {kImmediate, 0, poll, forbidden, true}},
        {"by interrupts",
         {.isClocked = true, .mechanism = kByInterrupts},
         {kByInterrupts, 100, sleep, forbidden, false}},
        {"own buffer", {.isClocked = true, .buffer = 7, .wait = yield}, {kByDMA, 7, yield, forbidden, false}},
        {"read elsewhere", {.memoryMapped = 0}, {kImmediate, 0, poll, forbidden, false}},
    };
    for (const auto& [name, requested, expected] : cases) {
        SCOPED_TRACE(name);
        tStatus2 status;
        const tTransferPlan chosen = plan(requested, status);
        // Zero also rules out a warning: an open choice must be filled in without any remark to
        // the user.
        EXPECT_EQ(status.getCode(), 0);
        EXPECT_EQ(chosen.mechanism, expected.mechanism);
        EXPECT_EQ(chosen.bufferSize, expected.bufferSize);
        EXPECT_EQ(chosen.waitMode, expected.waitMode);
        EXPECT_EQ(chosen.overwriteMode, expected.overwriteMode);
        EXPECT_EQ(chosen.readsInProcess, expected.readsInProcess);
    }
}

// Each request breaks more than one rule where it can, so that the order counts.
TEST(TransferPlan, ReportsTheFirstSettingThatDoesNotFit) {
    using tIDs = std::vector<u32>;
    // The attributes are those the report must name, in its order; an empty list means that it
    // names none. The first three rows belong together: USB requests with samples in FIFO give
    // -200944, with a threshold condition -200943, and all three at once a code of their own,
    // -200945.
    const struct {
        i32 code;
        tRequested requested;
        tIDs attributes;
    } cases[]{
        {-200944, {.usbRequests = 4, .samplesInFIFO = 8}, {}},
        {-200943, {.usbRequests = 4, .condition = tCondition::threshold}, {}},
        {-200945, {.usbRequests = 4, .samplesInFIFO = 8, .condition = tCondition::threshold}, {kAITransferMechanism}},
        {-201262, {.mechanism = kByDMA, .usbRequests = 4}, {kAIUsbRequestCount}},
        {-201025,
         {.product = kOnUSB, .isClocked = true, .buffer = 0, .usbRequests = 4},
         {kTimingType, kInputBufferSize}},
        {-201026, {.product = kOnUSB, .isClocked = true, .mechanism = kImmediate}, {kTimingType, kAITransferMechanism}},
        {-200218, {.mechanism = kByDMA}, {kTimingType, kAITransferMechanism}},
        {-200218,
         {.product = kOnUSB, .mechanism = kByInterrupts, .buffer = 0, .usbRequests = 4},
         {kTimingType, kAITransferMechanism}},
        {-200455, {.product = kOnUSB, .wait = tWaitMode::sleep, .usbRequests = 4}, {kAIUsbRequestCount}},
        {-200260,
         {.isClocked = true, .wait = tWaitMode::block, .memoryMapped = 1},
         {kAIMemoryMapped, kAITransferMechanism, kTimingType, kInputBufferSize}},
        {-200215, {.buffer = 100, .memoryMapped = 1}, {kInputBufferSize, kAIMemoryMapped}},
        {-200217, {.mechanism = kImmediate, .buffer = 100}, {kInputBufferSize, kTimingType}},
        {-200847,
         {.isClocked = true, .isSinglePoint = true, .mechanism = kImmediate, .buffer = 100},
         {kInputBufferSize, kAITransferMechanism}},
        {-200690, {.isClocked = true, .isSinglePoint = true, .buffer = 100}, {kInputBufferSize, kAcquisitionType}},
        {-200845, {.mechanism = kByInterrupts, .buffer = 0}, {kAITransferMechanism, kInputBufferSize}},
        {-200734, {.mechanism = kByDMA, .buffer = 0}, {}},
        {-200691,
         {.isClocked = true, .wait = tWaitMode::block},
         {kReadWaitMode, kTimingType, kAITransferMechanism, kInputBufferSize}},
        {-200924, {.wait = tWaitMode::sleep}, {kReadWaitMode, kTimingType, kAITransferMechanism, kInputBufferSize}},
        {-200077, {.isClocked = true, .pretrigger = 10, .buffer = 0}, {kReferenceTriggerType, kAITransferMechanism}},
        {-200077,
         {.isClocked = true, .pretrigger = 10, .mechanism = kByDMA, .buffer = 0},
         {kReferenceTriggerType, kInputBufferSize, kAITransferMechanism}},
        {-200989,
         {.isClocked = true, .isSinglePoint = true, .wait = tWaitMode::block, .nextSampleWait = tWaitMode::poll},
         {}},
    };
    for (const auto& [code, requested, attributes] : cases) {
        SCOPED_TRACE(code);
        tStatus2 status;
        // The plan itself is dropped, because a refused request is judged by its status alone.
        plan(requested, status);
        EXPECT_EQ(status.getCode(), code);
        // No row expects 0, so the check above has failed already. Skipping the rest avoids
        // following the description of a status that reports nothing, and lets the other rows run.
        if (status.getCode() == 0) continue;
        tIDs shown;
        // A description may hold items of other kinds. Those with the attribute key are picked
        // out, and their order is kept because the comparison below depends on it.
        for (const auto& item : status.getDescription()->getItems())
            if (item.key == tReportKey::attributeID)
                shown.push_back(castTo<nZVMDBG100::tPropertyIDReportable>(item.value.get())->getAttributeID());
        EXPECT_EQ(shown, attributes);
    }
}

}
}
