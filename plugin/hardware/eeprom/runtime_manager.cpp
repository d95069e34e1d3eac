#include "plugin/hardware/eeprom/runtime_manager.h"

#include "framework/status/always.h"
#include "framework/values/byte_order.h"
#include "plugin/settings/eeprom.h"
#include "plugin/support/primitive_names.h"

#include <algorithm>
#include <utility>

namespace nZVQLR100 {
namespace {

using tBlock = tFixedSizeControlParameterBlock;

// The place and size of a constant, with space for as many bytes behind them.
tBlock addressCoefficient(const tCoefficient& wanted, u32 valueSize, tStatus2& status) {
    tBlock block(tCoefficient::kFormSize + 4 + valueSize);
    wanted.write(block, status);
    block.writeU32(wanted.getSize(), status);
    return block;
}

}

tQIOEEPROMRuntimeManager::~tQIOEEPROMRuntimeManager() {
    tStatus2 dropped;
    tQIOEEPROMRuntimeManager::close(dropped);
}

void tQIOEEPROMRuntimeManager::initialize(const tDriverProxy& wanted, tStatus2& status) {
    if (status.isFatal()) return;
    device = wanted;
    wanted.query(nDriverRequest::kIsWithoutHardware, status); // drivers are asked this first; here it changes nothing
    descriptor = findDeviceDescriptor(wanted.query(nDriverRequest::kGetProductID, status), status);
}

void tQIOEEPROMRuntimeManager::open(tStatus2& status) {
    if (status.isFatal()) return;
    if (!device) return raise(status, kNullPointer);
    always(status, [&](tStatus2& own) { close(own); });
    guarded(status, [&] {
        runtime.emplace(device->getHostName(), status);
        tEEPROMSettings settings;
        settings.identifier = tGeneralIdentifier(device->getDeviceGUID(), std::string(nPrimitives::kEEPROM), 0);
        primitiveID = runtime->add(settings, nBoards::kEEPROMSupervisorClass, tEnvironmentID::kKernel, status);
        runtime->commit(status);
        send(nEEPROMRequest::kOpenSession, status);
        sessionOpen = status.isNotFatal();
    });
}

void tQIOEEPROMRuntimeManager::close(tStatus2& status) {
    if (status.isFatal() || !runtime) return;
    if (std::exchange(sessionOpen, false))
        always(status, [&](tStatus2& own) { send(nEEPROMRequest::kCloseSession, own); });
    runtime->close(status);
    runtime.reset();
}

void tQIOEEPROMRuntimeManager::control(u32 request, tBlock* in, tBlock* out, tStatus2& status) {
    if (status.isFatal()) return;
    if (!runtime) return raise(status, kNullPointer);
    runtime->control(primitiveID, request, in, out, status);
}

void tQIOEEPROMRuntimeManager::endAccess(tStatus2& status) {
    if (runtime) send(nEEPROMRequest::kEndAccess, status);
}

void tQIOEEPROMRuntimeManager::setCalibrationArea(u32 area, tStatus2& status) {
    auto block = tBlock::fromFields(area);
    control(nEEPROMRequest::kSetArea, &block, nullptr, status);
}

u32 tQIOEEPROMRuntimeManager::getCalibrationArea(tStatus2& status) {
    tBlock answer(4);
    control(nEEPROMRequest::kGetArea, nullptr, &answer, status);
    return status.isFatal() ? kSelfCalibration : answer.readU32(status);
}

u32 tQIOEEPROMRuntimeManager::queryUnsupported(tStatus2& status) {
    raise(status, kUndefined);
    return 0;
}

u32 tQIOEEPROMRuntimeManager::readU32(tStatus2& status) {
    tBlock answer(4);
    control(nEEPROMRequest::kGetSize, nullptr, &answer, status);
    return status.isFatal() ? 0xFFFFFFFF : answer.readU32(status);
}

void tQIOEEPROMRuntimeManager::writeAt(u32 request, u32 address, std::span<const u8> value, tStatus2& status) {
    tBlock block(8 + value.size());
    block.writeU32(address, status);
    block.writeU32(static_cast<u32>(value.size()), status);
    block.writeBytes(value, status);
    control(request, &block, nullptr, status);
    if (status.isNotFatal()) onAccess(address, value, status);
}

void tQIOEEPROMRuntimeManager::readAt(u32 request, u32 address, std::span<u8> value, tStatus2& status) {
    auto block = tBlock::fromFields(address, static_cast<u32>(value.size()));
    tBlock answer(value.size());
    control(request, &block, &answer, status);
    answer.readBytes(value, status);
    if (status.isNotFatal() && request == nEEPROMRequest::kRead) onAccess(address, value, status);
}

void tQIOEEPROMRuntimeManager::writeByteRequest(u32 request, u32 address, u8 value, tStatus2& status) {
    writeAt(request, address, {&value, 1}, status);
}

void tQIOEEPROMRuntimeManager::writeWord(u32 request, u32 address, u16 value, tStatus2& status) {
    u8 bytes[2];
    writeLittleEndian(bytes, value);
    writeAt(request, address, bytes, status);
}

u16 tQIOEEPROMRuntimeManager::readWord(u32 request, u32 address, tStatus2& status) {
    u8 bytes[2]{};
    readAt(request, address, bytes, status);
    return readLittleEndian<u16>(bytes);
}

void tQIOEEPROMRuntimeManager::readBytes(std::span<u8> target, u32 address, tStatus2& status) {
    auto block = tBlock::fromFields(address, u32{1}, static_cast<u32>(target.size()));
    tBlock answer(target.size());
    control(nEEPROMRequest::kReadRaw, &block, &answer, status);
    answer.readBytes(target, status);
}

u32 tQIOEEPROMRuntimeManager::readCoefficient(const tCoefficient& wanted, tStatus2& status) {
    tBlock block = addressCoefficient(wanted, 0, status), answer(wanted.getSize());
    control(nEEPROMRequest::kReadCoefficient, &block, &answer, status);
    return wanted.getSize() == 1 ? answer.readU8(status) : answer.readU32(status);
}

void tQIOEEPROMRuntimeManager::stageCoefficient(const tCoefficient& wanted, u32 bits, tStatus2& status) {
    tBlock block = addressCoefficient(wanted, wanted.getSize(), status);
    wanted.getSize() == 1 ? block.writeU8(static_cast<u8>(bits), status) : block.writeU32(bits, status);
    control(nEEPROMRequest::kStageCoefficient, &block, nullptr, status);
}

void tQIOEEPROMRuntimeManager::writeStringItem(u32 item, std::u16string_view text, tStatus2& status) {
    writeText(nEEPROMRequest::kWriteText, item, text, status);
}

void tQIOEEPROMRuntimeManager::writeStringBytes(std::u16string_view text, tStatus2& status) {
    writeText(nEEPROMRequest::kWriteInformationText, {}, text, status);
}

// The block has the same size without an item.
void tQIOEEPROMRuntimeManager::writeText(u32 request, std::optional<u32> item, std::u16string_view text,
                                         tStatus2& status) {
    const u32 units = static_cast<u32>(std::min<std::size_t>(text.size() + 1, kLongestText));
    tBlock block(8 + 2 * units);
    if (item) block.writeU32(*item, status);
    block.writeU32(2 * units, status);
    for (u32 i = 0; i < units; ++i) block.writeU16(i < text.size() ? text[i] : u'\0', status);
    control(request, &block, nullptr, status);
}

std::u16string tQIOEEPROMRuntimeManager::readStringItem(u32 item, u32 longest, tStatus2& status) {
    return readText(nEEPROMRequest::kReadText, item, longest, status);
}

std::u16string tQIOEEPROMRuntimeManager::readStringItemAlternate(u32 item, u32 longest, tStatus2& status) {
    return readText(nEEPROMRequest::kReadTextAgain, item, longest, status);
}

std::u16string tQIOEEPROMRuntimeManager::readText(u32 request, u32 item, u32 longest, tStatus2& status) {
    auto block = tBlock::fromFields(item, 2 * longest);
    tBlock answer(2 * longest);
    control(request, &block, &answer, status);
    std::u16string text;
    while (status.isNotFatal() && text.size() < longest) {
        const char16_t unit = answer.readU16(status);
        if (unit == u'\0') break;
        text += unit;
    }
    return text;
}

}

REGISTER_CLASS(nZVQLR100, tQIOEEPROMRuntimeManager);
