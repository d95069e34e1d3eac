#include "simulation/eeprom/eeprom.h"

#include "framework/devices/eeprom_requests.h"

#include <algorithm>

namespace nSimulation {

void tEEPROM::readLayout() {
    u32 address = tEEPROMLayout::kHeaderAddress;
    layout.header([&](auto&... words) {
        ((words = static_cast<u32>(bytes[address] | bytes[address + 1] << 8), address += 2), ...);
    });
}

void tEEPROMSession::control(u32 request, tBlock* in, tBlock* out, tStatus2& status) {
    using namespace nEEPROMRequest;
    if (status.isFatal()) return;
    tBlock nothing(0); // a missing block has no field
    tBlock& fields = in ? *in : nothing;
    tBlock& answer = out ? *out : nothing;

    // What follows the place of a value is its size, which has to be the right one.
    const auto sized = [&](tEEPROMLocation place) {
        if (fields.readU32(status) != place.size) raise(status, kOutOfRange);
        return place;
    };
    const auto bytesAt = [&] {
        const u32 address = fields.readU32(status);
        return locateBytes(address, fields.readU32(status), status);
    };
    const auto item = [&] { return sized(locateInArea(locateItem(fields.readU32(status), status), status)); };
    const auto coefficient = [&] {
        return sized(locateInArea(locateCoefficient(tCoefficient::read(fields, status), status), status));
    };
    const auto text = [&](u32 which) {
        const tEEPROMLocation place = eeprom.layout.locateText(which, status);
        const u32 size = fields.readU32(status);
        if (eeprom.isBlank() || size > place.size) raise(status, kOutOfRange);
        return locateBytes(place.address, size, status);
    };

    switch (request) {
    case kSetArea: return setArea(fields.readU32(status), status);
    case kGetArea: return answer.writeU32(area, status);
    case kBeginRead:
    case kBeginWrite:
    case kEndAccess: return;
    case kWrite: return write(bytesAt(), tView::committed, true, fields, status);
    case kStage: return write(bytesAt(), tView::staged, true, fields, status);
    case kRead: return read(bytesAt(), tView::committed, true, answer, status);
    case kReadStaged: return read(bytesAt(), tView::staged, true, answer, status);
    case kReadRaw: {
        const u32 address = fields.readU32(status);
        fields.readU32(status);
        return read(locateBytes(address, fields.readU32(status), status), tView::committed, false, answer, status);
    }
    case kCommit: return commit();
    case kDropStaged: return stagedBytes.clear();
    case kGetSize: return answer.writeU32(static_cast<u32>(eeprom.bytes.size()), status);
    case kCopyExternalToSelf: return copyExternalToSelf(status);
    case kStageCoefficient: return write(coefficient(), tView::staged, false, fields, status);
    case kReadCoefficient: return read(coefficient(), tView::committed, false, answer, status);
    case kWriteItem: return write(item(), tView::committed, false, fields, status);
    case kStageItem: return write(item(), tView::staged, false, fields, status);
    case kReadItem: return read(item(), tView::committed, false, answer, status);
    case kWriteText: return write(text(fields.readU32(status)), tView::committed, false, fields, status);
    case kWriteInformationText: return write(text(kInformationText), tView::committed, false, fields, status);
    case kReadText:
    case kReadTextAgain: return read(text(fields.readU32(status)), tView::committed, false, answer, status);
    case kReadLayoutAnew: return eeprom.readLayout();
    default: raise(status, kOutOfRange);
    }
}

void tEEPROMSession::setArea(u32 wanted, tStatus2& status) {
    if (status.isFatal()) return;
    if (wanted != kSelfCalibration && wanted != kExternalCalibration) return raise(status, kOutOfRange);
    area = wanted;
}

tEEPROMLocation tEEPROMSession::locateInArea(tEEPROMLocation place, tStatus2& status) const {
    if (place.address + place.size > eeprom.layout.getAreaSize(area)) raise(status, kOutOfRange);
    return locateBytes(eeprom.layout.getAreaBase(area) + place.address, place.size, status);
}

tEEPROMLocation tEEPROMSession::locateBytes(u32 address, u32 size, tStatus2& status) const {
    if (address > eeprom.bytes.size() || size > eeprom.bytes.size() - address) raise(status, kOutOfRange);
    return status.isFatal() ? tEEPROMLocation() : tEEPROMLocation{address, size};
}

// Values of four bytes that are written by address lie the other way round than they travel.
void tEEPROMSession::write(tEEPROMLocation place, tView view, bool reversed, tBlock& in, tStatus2& status) {
    std::vector<u8> value(place.size);
    in.readBytes(value, status);
    if (status.isFatal()) return;
    if (reversed && value.size() == 4) std::ranges::reverse(value);
    for (u32 i = 0; i < value.size(); ++i)
        (view == tView::staged ? stagedBytes[place.address + i] : eeprom.bytes[place.address + i]) = value[i];
}

void tEEPROMSession::read(tEEPROMLocation place, tView view, bool reversed, tBlock& out, tStatus2& status) const {
    if (status.isFatal()) return;
    const auto first = eeprom.bytes.begin() + place.address;
    std::vector<u8> value(first, first + place.size);
    if (view == tView::staged)
        for (u32 i = 0; i < value.size(); ++i)
            if (const auto staged = stagedBytes.find(place.address + i); staged != stagedBytes.end())
                value[i] = staged->second;
    if (reversed && value.size() == 4) std::ranges::reverse(value);
    out.writeBytes(value, status);
}

void tEEPROMSession::commit() {
    for (const auto& [address, value] : stagedBytes) eeprom.bytes[address] = value;
    stagedBytes.clear();
}

void tEEPROMSession::copyExternalToSelf(tStatus2& status) {
    const tEEPROMLayout& layout = eeprom.layout;
    const u32 size = std::min(layout.selfSize, layout.externalSize);
    const auto from = locateBytes(layout.externalBase, size, status), to = locateBytes(layout.selfBase, size, status);
    if (status.isNotFatal()) std::copy_n(eeprom.bytes.begin() + from.address, size, eeprom.bytes.begin() + to.address);
}

}
