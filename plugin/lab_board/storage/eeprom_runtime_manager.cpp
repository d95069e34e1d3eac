#include "plugin/lab_board/storage/eeprom_runtime_manager.h"

#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/calibration/calibration_context.h"
#include "framework/calibration/calibration_date.h"
#include "plugin/hardware/eeprom/brackets.h"
#include "plugin/hardware/eeprom/calibration_values.h"
#include "plugin/module/cal_blob_updater.h"

#include <bit>

namespace nZVQLR100 {
namespace {

using namespace nEEPROMRequest;
using nZVQLP100::getHarlo2HeaderItemForContext;

constexpr u32 kRevisionAddress = 4;
constexpr u8 kRevisionWithoutScopeOffsets = 12, kCurrentRevision = 13;
constexpr u32 kExternalBlock = 1536, kSelfBlock = 1856, kBlockSize = 192;

u64 toWholeSeconds(const iValue& date, tStatus2& status) {
    const double seconds = tValue<double>(date, status).get();
    if (status.isNotFatal() && !(std::abs(seconds) < 0x1p63)) raise(status, kDoesNotFit);
    if (status.isFatal()) return 0;
    tFixedTime time = tFixedTime::fromSeconds(seconds);
    roundTimeToWholeSeconds(kLatestDate, kEarliestDate, time, status.plain());
    return static_cast<u64>(time.seconds);
}

}

tHarlo2EEPROMRuntimeManager::~tHarlo2EEPROMRuntimeManager() {
    if (!blobUpdatePending) return;
    tStatus2 dropped;
    if (!isOpen()) open(dropped);
    close(dropped);
}

void tHarlo2EEPROMRuntimeManager::initialize(const tDriverProxy& proxy, tStatus2& status) {
    guarded(status, [&] { tQIOEEPROMRuntimeManager::initialize(proxy, status); });
    if (status.isNotFatal()) contentMap.emplace();
}

void tHarlo2EEPROMRuntimeManager::close(tStatus2& status) {
    if (status.isFatal()) return;
    if (blobUpdatePending && isOpen()) {
        guarded(status, [&] {
            runCalBlobUpdater(getDevice().getDeviceGUID(), getDevice().getHostName(), *this, *getDescriptor(), status);
        });
        blobUpdatePending = status.isFatal();
    }
    always(status, [&](tStatus2& own) { tQIOEEPROMRuntimeManager::close(own); });
}

bool tHarlo2EEPROMRuntimeManager::hasMap(tStatus2& status) const {
    if (status.isNotFatal() && !contentMap) raise(status, kNullPointer);
    return status.isNotFatal();
}

void tHarlo2EEPROMRuntimeManager::setCalibrationArea(u32 area, tStatus2& status) {
    if (status.isNotFatal() && contentMap) contentMap->setArea(area);
}

u32 tHarlo2EEPROMRuntimeManager::getCalibrationArea(tStatus2& status) {
    return hasMap(status) ? contentMap->getArea() : kSelfCalibration;
}

void tHarlo2EEPROMRuntimeManager::commitStagedWrites(tStatus2& status) {
    tQIOEEPROMRuntimeManager::commitStagedWrites(status);
    if (status.isNotFatal()) blobUpdatePending = true;
}

// Both blocks are reached by address, so the area stays as it is.
void tHarlo2EEPROMRuntimeManager::restoreCalibrationArea(tStatus2& status) {
    if (!hasMap(status)) return;
    std::array<u8, kBlockSize> block{};
    guarded(status, [&] { readBytes(block, kExternalBlock, status); });
    if (status.isFatal()) return;
    guarded(status, [&] {
        for (u32 i = 0; i < kBlockSize && status.isNotFatal(); ++i)
            writeByteRequest(kStage, kSelfBlock + i, block[i], status);
    });
    commitStagedWrites(status);
    if (status.isFatal()) return always(status, [&](tStatus2& own) { sendRequest270(own); });
    tQIOEEPROMRuntimeManager::copyExternalToSelfArea(status);
}

void tHarlo2EEPROMRuntimeManager::writeValue(const tContext& context, const iValue& value, tStatus2& status) {
    guarded(status, [&] { write(kWrite, context, value, status); });
}

void tHarlo2EEPROMRuntimeManager::stageValue(const tContext& context, const iValue& value, tStatus2& status) {
    guarded(status, [&] { write(kStage, context, value, status); });
}

void tHarlo2EEPROMRuntimeManager::readValue(const tContext& context, iValue& value, tStatus2& status) {
    guarded(status, [&] { read(kRead, context, value, status); });
}

void tHarlo2EEPROMRuntimeManager::readStagedValue(const tContext& context, iValue& value, tStatus2& status) {
    guarded(status, [&] { read(kReadStaged, context, value, status); });
}

void tHarlo2EEPROMRuntimeManager::write(u32 request, const tContext& context, const iValue& value, tStatus2& status) {
    if (!hasMap(status)) return;
    if (const auto item = getHarlo2HeaderItemForContext(context))
        return writeHeaderItem(request == kWrite ? kWriteItem : kStageItem, *item, value, status);
    if (context.contains(kInformationItem)) {
        context.getValue<i32>(kInformationItem.number, status);
        return raise(status, kInternal);
    }
    const u32 address = contentMap->locateCalibrationItem(context, status).address;
    if (status.isFatal()) return;
    if (request == kWrite) blobUpdatePending = true;

    if (const auto* number = castTo<tValue<float>>(&value)) {
        const auto bytes = tFixedSizeControlParameterBlock::fromFields(std::bit_cast<u32>(number->get()));
        writeAt(request, address, bytes.getBytes(), status);
    } else if (const auto* word = castTo<tValue<u16>>(&value)) {
        writeWord(request, address, word->get(), status);
    } else if (const auto* byte = castTo<tValue<u8>>(&value)) {
        writeByteRequest(request, address, byte->get(), status);
    } else {
        raise(status, kNullPointer);
    }
}

void tHarlo2EEPROMRuntimeManager::writeHeaderItem(u32 request, u32 item, const iValue& value, tStatus2& status) {
    if (item == kCalibrationDate) return sendCalibrationItem64(*this, request, toWholeSeconds(value, status), status);
    if (item != kCalibrationTemperature) return raise(status, kOutOfRange);
    sendCalibrationItemF32(*this, request, item, tValue<float>(value, status).get(), status);
}

void tHarlo2EEPROMRuntimeManager::read(u32 request, const tContext& context, iValue& value, tStatus2& status) {
    if (!hasMap(status)) return;
    if (getHarlo2HeaderItemForContext(context)) return raise(status, kInternal);
    if (context.contains(kInformationItem)) {
        const tText text = readInformationItem(request, context.getValue(kInformationItem, status), status);
        return value.assign(tValue(text), status);
    }
    const u32 address = contentMap->locateCalibrationItem(context, status).address;

    if (castTo<tValue<float>>(&value)) {
        tFixedSizeControlParameterBlock bytes(4);
        readAt(request, address, bytes.getWritableBytes(), status);
        value.assign(tValue(std::bit_cast<float>(bytes.readU32(status))), status);
    } else if (castTo<tValue<u16>>(&value)) {
        value.assign(tValue(readWord(request, address, status)), status);
    } else if (castTo<tValue<u8>>(&value)) {
        u8 byte = 0;
        readAt(request, address, {&byte, 1}, status);
        value.assign(tValue(byte), status);
    } else {
        raise(status, kNullPointer);
    }
}

std::u16string tHarlo2EEPROMRuntimeManager::readInformationItem(u32 request, u32 item, tStatus2& status) {
    if (item != kVendorText && item != kCalibrationPassword) raise(status, kOutOfRange);
    const tEEPROMLocation place = contentMap->infoItemLocation(item, status);
    std::u16string text;
    for (u32 i = 0; i < place.size / 2 && status.isNotFatal(); ++i) {
        const char16_t unit = readWord(request, place.address + 2 * i, status);
        if (unit == u'\0') break;
        text += unit;
    }
    return text;
}

void tHarlo2EEPROMRuntimeManager::updateScopeCalibrationData(tStatus2& status) {
    if (!hasMap(status)) return;
    u8 revision = 0;
    guarded(status, [&] {
        const auto reading = accessStorage(*this, tAccess::reading, status);
        readAt(kRead, kRevisionAddress, {&revision, 1}, status);
    });
    if (revision != kRevisionWithoutScopeOffsets) return;
    guarded(status, [&] {
        const auto writing = accessStorage(*this, tAccess::writing, status);
        copyScopeOffset(u"scopeCh0", status);
        copyScopeOffset(u"scopeCh1", status);
        writeByteRequest(kWrite, kRevisionAddress, kCurrentRevision, status);
        commitStagedWrites(status);
    });
}

void tHarlo2EEPROMRuntimeManager::copyScopeOffset(std::u16string_view channel, tStatus2& status) {
    if (contentMap->getArea() != kSelfCalibration) return raise(status, kUndefined);
    tContext context;
    context.setValue(kCalibrationItem, nInstrumentItem::kScopeAmplifier, status);
    context.setValue(kCoefficientKind, nZVQLP100::tInstrumentConstant::kOffset, status);
    context.setValue(kPhysicalChannel, channel, status);

    tValue<float> offset;
    contentMap->setArea(kExternalCalibration);
    readValue(context, offset, status);
    contentMap->setArea(kSelfCalibration);
    writeValue(context, offset, status);
}

}

REGISTER_CLASS(nZVQLR100, tHarlo2EEPROMRuntimeManager);
