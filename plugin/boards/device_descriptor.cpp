#include "plugin/boards/device_descriptor.h"

namespace nBoards {
namespace {

constexpr u32 inMemoryOrder(const char (&text)[5]) {
    u32 word = 0;
    for (u32 i = 0; i < 4; ++i) word |= static_cast<u32>(static_cast<unsigned char>(text[i])) << (8 * i);
    return word;
}

constexpr std::string_view kSorvathImages[]{"qiousb/PrelFpga.cfg", "qiousb/QMC3Lite.cfg"},
    kTolvoImages[]{"qiousb/PrelFpga.cfg", "qiousb/QMC3LDig.cfg"};

constexpr tInputSupervisors kPlugInSupervisors{.dmaTransfer = "nZVQLR100::tBaseAI_DMATransferSupervisor",
                                               .immediateTransfer = "nZVQLR100::tAIImmediateTransferSupervisor",
                                               .immediateDMATransfer = "nZVQLR100::tAIImmediateDMATransferSupervisor",
                                               .interruptTransfer = "nZVQLR100::tBaseAIInterruptTransferSupervisor",
                                               .waitForNextSampleClock = "nZVQLR100::tBaseAI_WFNSCSupervisor"},
    kUSBSupervisors{.dmaTransfer = "nZVQLR100::tNessardTarskAIBulkTransferSupervisor",
                    .immediateTransfer = "nZVQLR100::tNessardTarskAIImmediateTransferSupervisor"},
    kSmallUSBSupervisors{.dmaTransfer = "nZVQLR100::tNessardTarskAIBulkTransferSupervisor",
                         .immediateTransfer = "nZVQLR100::tNessardTarskAIImmediateDMATransferSupervisor"};

constexpr std::string_view kTriggerTerminals[]{"ATXF0", "ATXF1"};
constexpr tAnalogTrigger kOneTriggerTerminal{std::span(kTriggerTerminals).first(1), -10.0, 10.0},
    kTwoTriggerTerminals{kTriggerTerminals, -10.0, 10.0}, kOnlyChannelsTrigger;

constexpr std::string_view kSourceTerminals[]{"ATXF0", "ATXF1", "ao0", "ao1", "ao2", "ao3"};

}

// Where there are more than 16 inputs, the second terminal does not reach the comparator.
const tAnalogTrigger* tDeviceDescriptor::getAnalogTrigger() const {
    if (!analogInput || !analogInput->hasAnalogTrigger) return nullptr;
    if (isLabBoard()) return &kOnlyChannelsTrigger;
    return inputCount > 16 ? &kOneTriggerTerminal : &kTwoTriggerTerminals;
}

u32 tDeviceDescriptor::getProductKind() const {
    if (!analogInput) return 0;
    if (isLabBoard()) return 23;
    return analogOutput && !analogOutput->hasClock() ? 4 : 2;
}

u32 tDeviceDescriptor::getTopographyTag() const {
    switch (smallUSB) {
    case tSmallUSB::sorvath: return inMemoryOrder("Sorv");
    case tSmallUSB::tolvo: return inMemoryOrder("Tolv");
    default: return 0;
    }
}

std::string_view tDeviceDescriptor::getTopographyClass() const {
    if (!analogInput) return {};
    if (isLabBoard()) return "nharlo2::tTopography";
    if (smallUSB == tSmallUSB::sorvath) return "nUSBSorvath::tTopography";
    if (smallUSB == tSmallUSB::tolvo) return "nUSBTolvo::tTopography";
    const bool isDSub = connector->typeName == "37PinDSub";
    switch (bus) {
    case tBus::pci:
    case tBus::pciExpress: return isDSub ? "nVRSBTessalySeries37Pin::tTopography" : "nVRSBTessalySeries::tTopography";
    case tBus::pxi:
    case tBus::pxiExpress: return isDSub ? "nPXITessalySeries37Pin::tTopography" : "nPXITessalySeries::tTopography";
    default: return "nNoVRSBTessalySeries::tTopography";
    }
}

std::span<const std::string_view> tDeviceDescriptor::getFPGAImages() const {
    switch (smallUSB) {
    case tSmallUSB::sorvath: return kSorvathImages;
    case tSmallUSB::tolvo: return kTolvoImages;
    default: return {};
    }
}

std::string_view tDeviceDescriptor::getEEPROMRuntimeManagerClass() const {
    return isLabBoard() ? "nZVQLR100::tHarlo2EEPROMRuntimeManager" : "nZVQLR100::tQIOEEPROMRuntimeManager";
}

const tInputSupervisors& tDeviceDescriptor::getInputSupervisors() const {
    if (isPlugIn()) return kPlugInSupervisors;
    return smallUSB == tSmallUSB::no ? kUSBSupervisors : kSmallUSBSupervisors;
}

std::string_view tDeviceDescriptor::getCalibrationManagerClass() const {
    return isLabBoard() ? "nZVQLR100::tHarlo2CalibrationManager" : "nZVQLR100::tDCalCalibrationManager";
}

std::span<const std::string_view> tDeviceDescriptor::getReferenceTerminals() const {
    if (!analogOutput || analogOutput->externalReference == 0.0) return {};
    return std::span(kSourceTerminals).first(2 + outputCount);
}

std::span<const std::string_view> tDeviceDescriptor::getOffsetTerminals() const {
    if (!analogOutput || analogOutput->offsets.size() < 2) return {};
    return std::span(kSourceTerminals).first(2 + outputCount);
}

std::string_view tDeviceDescriptor::getExpertClass(const tChannel& channel) const {
    if (!channel.expertClass.empty()) return channel.expertClass;
    switch (channel.kind) {
    case tChannelKind::analogInput: return "nZVQLX100::tAIDeviceExpert";
    case tChannelKind::analogOutput: return "nZVQLX100::tAODeviceExpert";
    case tChannelKind::digital:
        if (clockedDigital) return "nZVQLX100::tCDIODeviceExpert";
        return digital->hasFixedDirections() ? "nZVQLX100::tNonTristatingDigDeviceExpert"
                                             : "nZVQLX100::tQIODigDeviceExpert";
    case tChannelKind::functionGenerator: return "nZVQLX100::tFGENDeviceExpert";
    case tChannelKind::powerSupply: return "nZVQLX100::tVPSDeviceExpert";
    default: return {};
    }
}

std::string_view getBusName(tBus bus) {
    switch (bus) {
    case tBus::pci: return "PCI";
    case tBus::pxi: return "PXI";
    case tBus::usb: return "USB";
    case tBus::pciExpress: return "PCI Express";
    case tBus::pxiExpress: return "PXI Express";
    }
    return {};
}

std::string tDeviceDescriptor::getDisplayName() const {
    std::string name = std::string(getBusName(bus)) + " " + std::string(series);
    if (analogInput) name += std::to_string(inputCount) + "-" + std::to_string(outputCount);
    return name;
}

}
