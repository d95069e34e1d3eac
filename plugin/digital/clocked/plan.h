#pragma once
// What a compile decides about a digital task, and the settings builders turn into runtime settings.

#include "framework/attributes/catalogue/transfer.h"
#include "framework/runtime/primitive_settings.h"
#include "plugin/experts/user_choice.h"

namespace nZVQLX100 {

enum class tStreamBuilderKind : u32 {
    onDemand = 0,
    clocked = 1,
    bufferedChangeDetection = 2,
    unbufferedChangeDetection = 3
};

// How the samples of one direction travel.
struct tCDIOTransfer {
    using tMechanism = tDataTransferActiveTransferMode;

    tUserChoice<tMechanism> mechanism;
    tUserChoice<i32> condition; // a tInputDataTransferCondition or a tOutputDataTransferCondition
    tUserChoice<u32> usbRequests = {}, usbRequestBytes = {};

    bool isImmediate() const { return mechanism.value == tMechanism::immediate; }
    bool usesDMA() const { return mechanism.value == tMechanism::dma || mechanism.value == tMechanism::usb; }
};

struct tCDIOPlan {
    tStreamBuilderKind streamBuilderKind = tStreamBuilderKind::onDemand;
    u64 bufferSize = 0; // samples
    tAcquisitionType sampleMode = tAcquisitionType::finite;
    u32 samplesPerChannel = 0;
    bool regenerationAllowed = false, overwriteAllowed = false;
    double sampleClockRate = 0.0;
    u64 inputBlockSize = 0, outputBlockSize = 0; // 0 for any
    tWaitMode waitMode = tWaitMode::yield;
    u32 sleepMilliseconds = 0;

    tCDIOTransfer input{{tCDIOTransfer::tMechanism::dma}, {i32(tInputDataTransferCondition::notEmpty)}};
    tCDIOTransfer output{{tCDIOTransfer::tMechanism::dma}, {i32(tOutputDataTransferCondition::notFull)}};
    u32 onboardMemoryOnly = 0;
    // A finite output without regeneration that fits into the FIFO, and its samples.
    bool onboardOnlyFinite = false;
    u64 onboardOnlySamples = 0;

    u32 changeDetectionPrimitiveID = kNoPrimitive;
    u32 extraRisingLines = 0, extraFallingLines = 0; // watched lines of port 0 that are in no channel of the task
    u32 linkedPulse = 0xFFFFFFFF;

    bool isFinite() const { return sampleMode == tAcquisitionType::finite; }
    bool isSinglePoint() const { return sampleMode == tAcquisitionType::singlePoint; }
    bool hasTransfer() const {
        return streamBuilderKind == tStreamBuilderKind::clocked ||
               streamBuilderKind == tStreamBuilderKind::bufferedChangeDetection;
    }
};

}
