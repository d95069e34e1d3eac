#pragma once
// Type names of hardware primitives: by these the experts reserve them and runtime managers name them.

#include <string_view>

// clang-format off
namespace nPrimitives {

constexpr std::string_view
    kAnalogTrigger           = "AnalogTrigger",
    kCalibrationPWM          = "CalibrationPWM",
    kEEPROM                  = "tEEPROM",
    kEndpointManager         = "NessardEndpointManager",

    kAIFrontEnd              = "AIScanningFrontEnd",
    kAIConverter             = "AI_ADC",
    kAITimingController      = "AITimingController",
    kAISubsystem             = "AISubsystem",
    kAIFIFO                  = "AIDeviceFIFO",
    kAIImmediateTransfer     = "AIImmediateTransfer",
    kAIImmediateDMATransfer  = "AIImmediateDMATransfer",
    kAIInterruptTransfer     = "AIInterruptTransfer",
    kAIDMATransfer           = "AI_DMATransfer",
    kAIWaitForNextSample     = "AI_WFNSCPrimitive",

    kAOConverter             = "AO_DAC",
    kAOMemoryMappedWriter    = "tAOMemoryMappedWriter",
    kAOGroundReference       = "AOGroundRef",
    kAOFIFO                  = "AO_FIFO",
    kAOTiming                = "AOTiming",

    kClockedInputDMATransfer        = "CDI_DMATransfer",
    kClockedInputFIFO               = "CDI_FIFO",
    kClockedInputInterruptTransfer  = "CDIInterruptTransfer",
    kClockedInputImmediateTransfer  = "CDIImmediateTransfer",
    kClockedOutputDMATransfer       = "CDO_DMATransfer",
    kClockedOutputFIFO              = "CDO_FIFO",
    kClockedOutputInterruptTransfer = "CDOInterruptTransfer",
    kClockedOutputImmediateTransfer = "CDOImmediateTransfer",
    kChangeDetection                = "ChangeDetectionPrim",
    kImmediateDigitalLatching       = "ImmedDigLatchingPrim",
    kLineFilter                     = "tTarskLineFilterPrimitive",
    kFrequencyOutput                = "FREQ OUT",

    kLabGenerator            = "tFGen",
    kLabPowerSupply          = "tVPS",
    kLabMultimeter           = "tDMM",
    kCartridgeMiscellaneous  = "BrovoCartridgeMiscellaneous",
    kCartridgeProcessor      = "BrovoCartridgeProcessor",
    kCartridgeSPI            = "BrovoCartridgeSPI";

}
// clang-format on
