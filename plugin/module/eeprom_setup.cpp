#include "plugin/module/eeprom_setup.h"

#include "plugin/hardware/eeprom/brackets.h"
#include "plugin/module/driver_settings.h"

namespace nZVQLR100 {
namespace {

using tStorage = tQIOEEPROMRuntimeManager;

// Opens the storage for one piece of work. How ending and closing go does not matter.
template <class Work>
void inSession(tStorage& storage, void (tStorage::*begin)(tStatus2&), tStatus2& status, Work work) {
    if (status.isFatal()) return;
    storage.open(status);
    (storage.*begin)(status);
    work();
    tStatus2 ending, closing;
    storage.endAccess(ending);
    storage.close(closing);
}

void writeHeader(tStorage& storage, tStatus2& status) {
    storage.writeWord(nEEPROMRequest::kWrite, tEEPROMLayout::kProductAddress,
                      static_cast<u16>(storage.getDescriptor()->productID), status);
    u32 address = tEEPROMLayout::kHeaderAddress;
    tEEPROMLayout().header([&](auto... words) {
        ((storage.writeWord(nEEPROMRequest::kWrite, address, static_cast<u16>(words), status), address += 2), ...);
    });
}

}

bool isEEPROMInitialized(tStorage& storage, tStatus2& status) {
    const auto session = openStorage(storage, status);
    const auto reading = accessStorage(storage, tAccess::reading, status);
    return storage.readWord(nEEPROMRequest::kRead, tEEPROMLayout::kProductAddress, status) != 0;
}

void initializeEEPROM(tStorage& storage, tStatus2& status) {
    // what is missing is found out before anything is written
    const std::u16string password = getDefaultCalibrationPassword(status), maker = getMakerTag(status);
    if (status.isFatal()) return;

    inSession(storage, &tStorage::beginWriteAccess, status, [&] { writeHeader(storage, status); });
    inSession(storage, &tStorage::beginReadAccess, status,
              [&] { storage.control(nEEPROMRequest::kReadLayoutAnew, nullptr, nullptr, status); });
    inSession(storage, &tStorage::beginWriteAccess, status, [&] {
        storage.writeStringItem(kCalibrationPassword, password, status);
        storage.writeStringItem(kVendorText, maker, status);
        storage.commitStagedWrites(status);
    });
    if (status.isNotFatal()) return;

    tStatus2 undoing; // the caller learns what went wrong first
    inSession(storage, &tStorage::beginWriteAccess, undoing,
              [&] { storage.writeWord(nEEPROMRequest::kWrite, tEEPROMLayout::kProductAddress, 0, undoing); });
}

}
