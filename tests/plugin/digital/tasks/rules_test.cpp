// The rules that plan the transfer of a clocked digital task.

#include "plugin/digital/clocked/rules.h"

#include <gtest/gtest.h>

namespace {

using namespace nZVQLX100;
using enum tDataTransferActiveTransferMode;
using enum tAcquisitionType;

struct tCase {
    bool isOutput;
    tAcquisitionType mode;
    u64 samples;
    std::optional<tCDIOTransfer::tMechanism> mechanism;
    std::optional<u32> condition;
    std::optional<u64> buffer;
    std::optional<double> rate;
    struct {
        tCDIOTransfer::tMechanism mechanism;
        i32 condition;
        u64 buffer;
    } planned;
};

constexpr bool in = false, out = true;
constexpr i32 halfFull = i32(tInputDataTransferCondition::halfFull),
              notEmpty = i32(tInputDataTransferCondition::notEmpty);
constexpr i32 halfEmpty = i32(tOutputDataTransferCondition::halfEmpty),
              notFull = i32(tOutputDataTransferCondition::notFull);

// clang-format off
constexpr tCase kCases[]{
    {in,  continuous, 500,   {},         {},       {},   {},  {dma,        notEmpty,  10000}},
    {in,  continuous, 500,   {},         {},       {},   5e4, {dma,        notEmpty,  50000}},
    {in,  continuous, 20000, {},         halfFull, {},   {},  {dma,        halfFull,  20000}},
    {in,  finite,     20,    {},         halfFull, {},   {},  {dma,        notEmpty,  34}},
    {in,  finite,     1023,  interrupts, {},       {},   {},  {interrupts, notEmpty,  1023}},
    {in,  finite,     1023,  interrupts, halfFull, 7,    {},  {interrupts, notEmpty,  7}},
    {in,  finite,     1024,  interrupts, {},       {},   {},  {interrupts, halfFull,  1024}},
    {in,  finite,     10,    {},         {},       0,    {},  {immediate,  notEmpty,  0}},
    {in,  singlePoint, 10,   {},         {},       {},   {},  {immediate,  notEmpty,  0}},
    {in,  finite, 4294967294, immediate, {},       {},   {},  {immediate,  halfFull,  0}},
    {out, continuous, 10,    {},         {},       {},   {},  {dma,        notFull,   1000}},
    {out, continuous, 10,    interrupts, {},       1024, {},  {interrupts, halfEmpty, 1024}},
    {out, finite,     2047,  interrupts, notFull,  5,    {},  {interrupts, notFull,   5}},
    {out, finite,     10,    {},         {},       0,    {},  {immediate,  halfEmpty, 0}},
};
// clang-format on

tCDIORequest makeRequest(u32 productID) {
    tStatus2 status;
    return {.board = findDeviceDescriptor(productID, status), .timingType = tSampleTimingType::sampleClock};
}

TEST(DigitalRules, ChooseMechanismConditionAndBuffer) {
    for (const tCase& each : kCases) {
        SCOPED_TRACE(&each - kCases);
        tCDIORequest request = makeRequest(0x70AF);
        request.isOutput = each.isOutput;
        request.sampleMode = each.mode;
        request.samplesPerChannel = each.samples;
        request.rate = {each.rate.value_or(1000.0), each.rate.has_value()};
        request.regenerationMode = tRegenerationMode::forbidden;
        request.inputBufferSize = request.outputBufferSize = {each.buffer.value_or(0), each.buffer.has_value()};
        tCDIOPlan plan;
        tCDIOTransfer& transfer = each.isOutput ? plan.output : plan.input;
        transfer.mechanism = {each.mechanism.value_or(immediate), each.mechanism.has_value()};
        if (each.condition) transfer.condition = {i32(*each.condition), true};
        tStatus2 status;
        planTransfer(request, plan, status);
        EXPECT_EQ(status.getCode(), 0);
        EXPECT_EQ(transfer.mechanism.value, each.planned.mechanism);
        EXPECT_EQ(transfer.condition.value, each.planned.condition);
        EXPECT_EQ(plan.bufferSize, each.planned.buffer);
    }
}

TEST(DigitalRules, PlugInBoardsHaveNoUSBRequests) {
    tCDIOPlan plan;
    plan.input.usbRequestBytes.isSet = true;
    tStatus2 status;
    planTransfer(makeRequest(0x70AF), plan, status);
    EXPECT_EQ(status.getCode(), -201262);
}

TEST(DigitalRules, TheRateWarningReplacesNoOther) {
    tCDIORequest request = makeRequest(0x70AF);
    request.rate.value = 2e7;
    tCDIOPlan plan;
    tStatus2 status(4711);
    planTransfer(request, plan, status);
    EXPECT_EQ(status.getCode(), 4711);
}

}
