#include "plugin/module/driver_client.h"

#include "framework/platform/host_name.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/devices.h"
#include "plugin/module/identity_check.h"
#include "plugin/module/lab_board.h"
#include "plugin/module/network_version.h"

namespace nZVQLR100 {

using nZVDCL100::iReadableDeviceAttributes, nZVDCL100::iWriteableDeviceAttributes;
using nZVORB100::tObject;

constexpr std::string_view kLabAttributes = "nZVQLR100::tHarlo2WriteableDeviceAttributes";

void tDriverClient::initialize(const tDriverProxy& device, tStatus2& status) {
    guarded(status, [&] {
        proxy = device;
        withoutHardware = device.query(nDriverRequest::kIsWithoutHardware, status) != 0;
        board = findDeviceDescriptor(device.query(nDriverRequest::kGetProductID, status), status);
    });
}

void tDriverClient::checkDeviceIdentity(tStatus2& status) {
    if (!withoutHardware) guarded(status, [&] { nZVQLR100::checkDeviceIdentity(*proxy, *board, status); });
}

void tDriverClient::resetDevice(tStatus2& status) {
    send(nDriverRequest::kReset, status);
    if (board->isLabBoard()) connectHarlo2InternalTxf15Route(proxy->getDeviceGUID(), status);
}

void tDriverClient::compatibilityOpen(tStatus2& status) { send(nDriverRequest::kCompatibilityOpen, status); }
void tDriverClient::compatibilityClose(tStatus2& status) { send(nDriverRequest::kCompatibilityClose, status); }

tObject* tDriverClient::queryInterface(const nZVORB100::tClass& wanted, tStatus2& status) {
    return guarded(status, [&] { return answer(wanted.getName(), status); });
}

tObject* tDriverClient::answer(std::string_view wanted, tStatus2& status) {
    if (wanted == "nZVMRL100::iDriverClientCompatibilityAdapter") return this;
    if (wanted == "nZVCAL100::iCalibrationManagerBroker") return board->calibration ? this : nullptr;
    if (wanted == "nZVCAL100::iCalibrationTemperature")
        return board->calibration ? getPart("nZVQLR100::tLM50CalibrationTemperature", status) : nullptr;
    if (wanted == "nZVCAL110::iCalibrationStorage") return getStorage(status);
    if (wanted == "nZVCAL110::iCalibrationInfoProvider") return getPart("nZVQLR100::tCalInfoProvider", status);
    if (wanted == "nZVWQRPCServer100::iNetworkVersion") {
        static tNetworkVersion version;
        return &version;
    }
    if (wanted == "nZVDCL100::iDeviceAttributes" || wanted == "nZVDCL100::iReadableDeviceAttributes" ||
        wanted == "nZVDCL100::iWriteableDeviceAttributes")
        return getDeviceAttributes(status);
    if (wanted == "nZVHSDR4QLR100::iUSB4471DriverClient") return getPart("nZVQLR100::tDummy4471DriverClient", status);
    if (wanted == "nZVMEL200::iDigitalPowerupStatesAccessor") return board->hasPowerUpStates() ? this : nullptr;
    return nullptr;
}

// A part that could not be initialised is not kept, and the next request tries again.
tObject* tDriverClient::getPart(std::string_view className, tStatus2& status) {
    if (const auto found = parts.find(className); found != parts.end()) return found->second.get();
    auto part = createInstanceOf<iDevicePart>(className, status);
    if (part) part->initialize({*proxy, *board, withoutHardware}, status);
    if (status.isFatal()) return nullptr;
    return parts.emplace(className, std::move(part)).first->second.get();
}

tObject* tDriverClient::getStorage(tStatus2& status) {
    if (storage || !board->hasEEPROM()) return storage.get();
    auto created = createInstanceOf<tQIOEEPROMRuntimeManager>(board->getEEPROMRuntimeManagerClass(), status);
    if (created) created->initialize(*proxy, status);
    if (status.isNotFatal()) storage = std::move(created);
    return storage.get();
}

tObject* tDriverClient::getDeviceAttributes(tStatus2& status) {
    if (!reflector) {
        reflector.emplace().initialize(proxy->getHostName(), proxy->getDeviceGUID(), *board, status);
        if (status.isFatal()) reflector.reset();
    }
    if (board->isLabBoard()) getPart(kLabAttributes, status);
    return status.isFatal() ? nullptr : this;
}

template <class Interface> Interface* tDriverClient::findLabAttributes() {
    const auto found = parts.find(kLabAttributes);
    return found == parts.end() ? nullptr : castTo<Interface>(found->second.get());
}

void tDriverClient::getAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier, iValue& value,
                                 tStatus2& status) {
    guarded(status, [&] {
        if (auto* lab = findLabAttributes<iReadableDeviceAttributes>()) {
            tStatus2 own;
            lab->getAttribute(attributeID, qualifier, value, own);
            if (own.isNotFatal()) return;
            if (own.getCode() != kNotAnswered) return status.merge(own);
        }
        if (!reflector) return raise(status, kNotAnswered);
        reflector->getAttribute(attributeID, qualifier, value, status);
    });
}

void tDriverClient::setAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier, const iValue& value,
                                 tStatus2& status) {
    if (status.isFatal()) return;
    auto* lab = findLabAttributes<iWriteableDeviceAttributes>();
    if (!lab) return raise(status, kNotAnswered);
    lab->setAttribute(attributeID, qualifier, value, status);
}

void tDriverClient::resetAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier, tStatus2& status) {
    if (status.isFatal()) return;
    auto* lab = findLabAttributes<iWriteableDeviceAttributes>();
    if (!lab) return raise(status, kNotAnswered);
    lab->resetAttribute(attributeID, qualifier, status);
}

std::string tDriverClient::getPowerupStatesExpertClassName(tStatus2& status) {
    if (status.isFatal() || !board->hasPowerUpStates()) return {};
    return "nZVSDDX000::tProgPowerupDeviceExpert";
}

std::string_view chooseCalibrationManagerClass(const tDevice& device) {
    if (!isLocalHost(device.proxy.getHostName())) return "nZVQLR100::tRemotingCalibrationManager";
    if (device.withoutHardware) return "nZVQLR100::tSimulatedCalibrationManager";
    return device.board.getCalibrationManagerClass();
}

nZVCAL110::iCalibrationManager* tDriverClient::createCalibrationManager(tStatus2& status) {
    if (status.isFatal() || !board->calibration) return nullptr;
    tStatus2 creating;
    auto manager = createInstanceOf<nZVCAL110::iCalibrationManager>(
        chooseCalibrationManagerClass({*proxy, *board, withoutHardware}), creating);
    if (!manager) {
        raise(status, creating.getCode() == kOutOfMemory ? kOutOfMemory : kCalibrationNotSupported);
        return nullptr;
    }
    return guarded(status, [&] {
        manager->initialize(*proxy, status);
        if (auto* remote = castTo<iRemoteCalibration>(manager.get()))
            remote->setRemoteManagerClass(board->getCalibrationManagerClass());
        return status.isFatal() ? nullptr : calibrationManagers.emplace_back(std::move(manager)).get();
    });
}

void tDriverClient::releaseCalibrationManager(tStatus2&) {
    if (!calibrationManagers.empty()) calibrationManagers.pop_back();
}

}

REGISTER_CLASS(nZVQLR100, tDriverClient);
