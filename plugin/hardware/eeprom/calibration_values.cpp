#include "plugin/hardware/eeprom/calibration_values.h"

#include <bit>

namespace nZVQLR100 {
namespace {

using tStorage = tQIOEEPROMRuntimeManager;
using tBlock = tFixedSizeControlParameterBlock;

template <class Bits> void sendItem(tStorage& storage, u32 request, u32 item, Bits value, tStatus2& status) {
    auto block = tBlock::fromFields(item, u32{sizeof value}, value);
    storage.control(request, &block, nullptr, status);
}

tBlock readItem(tStorage& storage, u32 item, u32 size, tStatus2& status) {
    auto block = tBlock::fromFields(item, size);
    tBlock answer(size);
    storage.control(nEEPROMRequest::kReadItem, &block, &answer, status);
    return answer;
}

}

void writeCalibrationWord(tStorage& storage, const tCoefficient& constant, float value, tStatus2& status) {
    storage.stageCoefficient(constant, std::bit_cast<u32>(value), status);
}

void writeCalibrationByte(tStorage& storage, u32 group, const tSIRange& range, u32 set, u8 degree, tStatus2& status) {
    storage.stageCoefficient({tCoefficient::kDegree, tCoefficient::kInput, group, range, set}, degree, status);
}

float readCalibrationWord(tStorage& storage, const tCoefficient& constant, tStatus2& status) {
    return std::bit_cast<float>(storage.readCoefficient(constant, status));
}

u8 readCalibrationByte(tStorage& storage, u32 kind, u32 group, u32 set, tStatus2& status) {
    return static_cast<u8>(storage.readCoefficient({tCoefficient::kDegree, kind, group, {}, set}, status));
}

void sendCalibrationItem64(tStorage& storage, u32 request, u64 date, tStatus2& status) {
    sendItem(storage, request, kCalibrationDate, date, status);
}

void sendCalibrationItemF32(tStorage& storage, u32 request, u32 item, float value, tStatus2& status) {
    sendItem(storage, request, item, std::bit_cast<u32>(value), status);
}

u64 readCalibrationDate(tStorage& storage, tStatus2& status) {
    return readItem(storage, kCalibrationDate, 8, status).readU64(status);
}

float readCalibrationItemF32(tStorage& storage, u32 item, tStatus2& status) {
    return std::bit_cast<float>(readItem(storage, item, 4, status).readU32(status));
}

}
