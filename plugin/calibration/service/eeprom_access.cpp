// The exported functions that read and write an EEPROM by address.

#include "framework/broker/instance.h"
#include "framework/status/catalogue/calibration.h"
#include "plugin/calibration/service/named_device.h"
#include "plugin/hardware/eeprom/brackets.h"
#include "plugin/module/lab_board.h"
#include "plugin/public/zvqlru_service.h"

namespace {

using namespace nZVQLR100;
using tStorage = tQIOEEPROMRuntimeManager;

constexpr u64 kAddresses = 65536;

struct tByteAccess {
    tAccess access;
    const u8* bytes;
    u32 address, count;
    bool disconnectsRoute = false; // on a lab board
};

template <class Work> void accessBytes(const tDriverProxy& device, const tDeviceDescriptor& board,
                                       const tByteAccess& wanted, tStatus2& status, Work work) {
    const auto storage = createInstanceOf<tStorage>(board.getEEPROMRuntimeManagerClass(), status);
    if (!storage) return;
    storage->initialize(device, status);
    const auto session = openStorage(*storage, status);

    const bool switchesRoute = wanted.disconnectsRoute && board.isLabBoard();
    const tFinally connect(status, [&](tStatus2& own) {
        if (switchesRoute) connectHarlo2InternalTxf15Route(device.getDeviceGUID(), own);
    });
    if (switchesRoute) disconnectHarlo2InternalTxf15Route(device.getDeviceGUID(), status);

    const bool needsHold = wanted.access == tAccess::writing || !board.isLabBoard();
    const auto hold = holdDevice(device, status, needsHold);
    const auto driverAccess = accessEEPROM(device, status, needsHold);
    const auto storageAccess = accessStorage(*storage, wanted.access, status);
    work(*storage, status);
}

template <class Work> i32 serve(const char* name, const tByteAccess& wanted, Work work) {
    tStatus2 status;
    guarded(status, [&] {
        if (!wanted.bytes && wanted.count != 0) return raise(status, kNullPointer);
        if (u64{wanted.address} + wanted.count > kAddresses) return raise(status, kOutOfRange);
        const tNamedDevice named = findNamedDevice(name, status);
        const tDeviceDescriptor* board = findDeviceDescriptor(named.productID, status);
        if (!board) return;
        if (!board->hasEEPROM()) return raise(status, kNoEEPROM);
        accessBytes(tDriverProxy(named.guid), *board, wanted, status, work);
    });
    return status.getCode();
}

i32 stageAndCommit(const char* name, const tByteAccess& wanted) {
    return serve(name, wanted, [&](tStorage& storage, tStatus2& status) {
        for (u32 i = 0; i < wanted.count && status.isNotFatal(); ++i)
            storage.writeByteRequest(nEEPROMRequest::kStage, wanted.address + i, wanted.bytes[i], status);
        storage.commitStagedWrites(status);
    });
}

}

i32 readEEPROM(const char* device, u32 address, u8* value) { return readEEPROM_MultiByte(device, address, value, 1); }

i32 readEEPROM_MultiByte(const char* device, u32 address, u8* buffer, u32 count) {
    return serve(device, {tAccess::reading, buffer, address, count}, [&](tStorage& storage, tStatus2& status) {
        storage.readBytes({buffer, count}, address, status);
    });
}

i32 writeEEPROM(const char* device, u32 address, u8 value) {
    return serve(device, {tAccess::writing, &value, address, 1, true}, [&](tStorage& storage, tStatus2& status) {
        storage.writeByteRequest(nEEPROMRequest::kWrite, address, value, status);
    });
}

i32 writeEEPROM_MultiByte(const char* device, u32 address, const u8* buffer, u32 count) {
    return stageAndCommit(device, {tAccess::writing, buffer, address, count, true});
}

i32 setEEPROM(const char* device, u32 address, const u8* value) {
    return stageAndCommit(device, {tAccess::writing, value, address, 1});
}
