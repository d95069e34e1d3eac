/*
 * Gives the defaults and limits of clocked digital lines in separate tables for the device, the
 * timing and the channels. Input and output share each table, so most transfer settings appear
 * once for either direction. Rows that do not suit USB boards, such as the transfer mechanisms and
 * single-point acquisition, are restated by kUSB in changes.h, so a change to one of them here may
 * need its counterpart there.
 */
#pragma once
// The attributes of clocked digital input and output.

#include "framework/attributes/catalogue/digital.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "plugin/boards/attributes/step.h"

namespace nZVQLX100 {

// clang-format off
constexpr tStep kDigitalDeviceSteps[]{
    {kInputBufferSize,  0ul},
    {kInputFIFOSize,    2047ul,                     oneOf(2047ul)},
    {kOverwriteMode,    tOverwriteMode::forbidden,  oneOf(tOverwriteMode::allowed, tOverwriteMode::forbidden)},
    {kOutputBufferSize, 0ul},
    {kOutputFIFOSize,   2047ul,                     oneOf(2047ul)},
    {kRegenerationMode, tRegenerationMode::allowed,
        oneOf(tRegenerationMode::allowed, tRegenerationMode::forbidden, tRegenerationMode{10381})},
    {kReadWaitMode,     tWaitMode::sleep,           oneOf(tWaitMode::poll, tWaitMode::yield, tWaitMode::sleep)},
    {kReadSleepTime,    0.001,                      between(0.0, 4294967.295)},
    {kWriteWaitMode,    tWaitMode::sleep,           oneOf(tWaitMode::poll, tWaitMode::yield, tWaitMode::sleep)},
    {kWriteSleepTime,   0.001,                      between(0.0, 4294967.295)},
};

// Timing starts on demand; a sample clock or change detection has to be chosen. The clock settings
// have usable defaults all the same: 1000 samples per channel at 1000.0 per second last one
// second. The default of kLinkedPulse is the largest 32-bit number, as it is for analog input.
constexpr tStep kDigitalTimingSteps[]{
    {kTimingType,                  tSampleTimingType::onDemand,
        oneOf(tSampleTimingType::sampleClock, tSampleTimingType::onDemand, tSampleTimingType::changeDetection)},
    {kAcquisitionType,             tAcquisitionType::continuous,
        oneOf(tAcquisitionType::finite, tAcquisitionType::continuous, tAcquisitionType::singlePoint)},
    {kSamplesPerChannel,           1000ul},
    {kSampleClockRate,             1000.0,                       between(0.0, 2e7)},
    {kSampleClockSource,           u""},
    {kSampleClockEdge,             tEdge::rising,                oneOf(tEdge::rising, tEdge::falling)},
    {kSampleClockDestinations,     kEmptyText},
    {kInputTransferBlock,          0ul},
    {kOutputTransferBlock,         0ul},
    {kOption12540,                 0u},
    {kLinkedPulseKind,             tSignal{12487},               oneOf(tSignal{12511}, tSignal{12487})},
    {kLinkedPulse,                 4294967295u},
    {kChangeDetectionOverflow,     0u,                           oneOf(1u)},
    {kChangeDetectionRisingLines,  kEmptyText},
    {kChangeDetectionFallingLines, kEmptyText},
    {kChangeDetectionDestinations, kEmptyText},
};

// The two directions look at opposite ends of the FIFO: input moves data once it is not empty,
// output once it is not full, and each can wait for the halfway mark instead. The request counts
// are held to 0 by limits of 0 to 0; kUSB replaces them with 4 out of 1 to 16. It has no row for
// the request sizes, which run from 1024 to 524288.
constexpr tStep kDigitalChannelSteps[]{
    {kDITransferMechanism, tDataTransferActiveTransferMode::immediate,
        oneOf(tDataTransferActiveTransferMode::dma, tDataTransferActiveTransferMode::interrupts,
              tDataTransferActiveTransferMode::immediate)},
    {kDOTransferMechanism, tDataTransferActiveTransferMode::immediate,
        oneOf(tDataTransferActiveTransferMode::dma, tDataTransferActiveTransferMode::interrupts,
              tDataTransferActiveTransferMode::immediate)},
    {kDITransferCondition, tInputDataTransferCondition::notEmpty,
        oneOf(tInputDataTransferCondition::notEmpty, tInputDataTransferCondition::halfFull)},
    {kDOTransferCondition, tOutputDataTransferCondition::notFull,
        oneOf(tOutputDataTransferCondition::notFull, tOutputDataTransferCondition::halfEmpty)},
    {kDOOnboardMemoryOnly, 0u},
    {kDIUsbRequestSize,    32768u,                                     between(1024u, 524288u)},
    {kDOUsbRequestSize,    32768u,                                     between(1024u, 524288u)},
    {kDIUsbRequestCount,   0u,                                         between(0u, 0u)},
    {kDOUsbRequestCount,   0u,                                         between(0u, 0u)},
};
// clang-format on

}
