#include "plugin/hardware/eeprom/runtime_manager.h"

#include "framework/status/always.h"
#include "plugin/support/primitive_names.h"

#include <algorithm>
#include <utility>

namespace nZVQLR100 {

using tBlock = tFixedSizeControlParameterBlock;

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
    createRuntime(status);
    send(nEEPROMRequest::kOpenSession, status);
    sessionOpen = status.isNotFatal();
}

void tQIOEEPROMRuntimeManager::createRuntime(tStatus2& status) {
    runtime = tRuntime::create(device->getHostName(), status);
    if (!runtime) return;
    primitiveID = runtime->allocatePrimitiveID(status);
    settings.identifier = tGeneralIdentifier(device->getDeviceGUID(), std::string(nPrimitives::kEEPROM), 0);
    settings.setRuntimePrimitiveID(primitiveID, status);
    tRuntimeSpecificationChangeList changes;
    changes.reserve(settings, nBoards::kEEPROMSupervisorClass, {tEnvironmentID::kKernel, 0, device->getHostName()},
                    status);
    runtime->apply(changes, status);
    runtime->reserve(status);
    runtime->commit(status);
}

void tQIOEEPROMRuntimeManager::close(tStatus2& status) {
    if (status.isFatal() || !runtime) return;
    if (std::exchange(sessionOpen, false))
        always(status, [&](tStatus2& own) { send(nEEPROMRequest::kCloseSession, own); });
    always(status, [&](tStatus2& own) { runtime->uncommit(own); });
    always(status, [&](tStatus2& own) { runtime->unreserve(own); });
    always(status, [&](tStatus2& own) { runtime->releasePrimitiveID(primitiveID, own); });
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

void tQIOEEPROMRuntimeManager::writeByteRequest(u32 request, u32 address, u8 value, tStatus2& status) {
    auto block = tBlock::fromFields(address, u32{1}, value);
    control(request, &block, nullptr, status);
}

void tQIOEEPROMRuntimeManager::writeWord(u32 request, u32 address, u16 value, tStatus2& status) {
    auto block = tBlock::fromFields(address, u32{2}, value);
    control(request, &block, nullptr, status);
}

u16 tQIOEEPROMRuntimeManager::readWord(u32 request, u32 address, tStatus2& status) {
    auto block = tBlock::fromFields(address, u32{2});
    tBlock answer(2);
    control(request, &block, &answer, status);
    return answer.readU16(status);
}

void tQIOEEPROMRuntimeManager::readBytes(std::span<u8> target, u32 address, tStatus2& status) {
    auto block = tBlock::fromFields(address, u32{1}, static_cast<u32>(target.size()));
    tBlock answer(target.size());
    control(nEEPROMRequest::kReadRaw, &block, &answer, status);
    answer.readBytes(target, status);
}

u32 tQIOEEPROMRuntimeManager::readCoefficient(const tCoefficient& wanted, tStatus2& status) {
    tBlock block(tCoefficient::kFormSize + 4), answer(wanted.getSize());
    wanted.write(block, status);
    block.writeU32(wanted.getSize(), status);
    control(nEEPROMRequest::kReadCoefficient, &block, &answer, status);
    return wanted.getSize() == 1 ? answer.readU8(status) : answer.readU32(status);
}

void tQIOEEPROMRuntimeManager::writeStringItem(u32 item, std::u16string_view text, tStatus2& status) {
    const u32 units = static_cast<u32>(std::min<std::size_t>(text.size() + 1, kLongestText));
    tBlock block(8 + 2 * units);
    block.writeU32(item, status);
    block.writeU32(2 * units, status);
    for (u32 i = 0; i < units; ++i) block.writeU16(i < text.size() ? text[i] : u'\0', status);
    control(nEEPROMRequest::kWriteText, &block, nullptr, status);
}

std::u16string tQIOEEPROMRuntimeManager::readStringItem(u32 item, u32 longest, tStatus2& status) {
    auto block = tBlock::fromFields(item, 2 * longest);
    tBlock answer(2 * longest);
    control(nEEPROMRequest::kReadText, &block, &answer, status);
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
