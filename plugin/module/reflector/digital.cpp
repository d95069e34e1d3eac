#include "plugin/module/reflector/digital.h"

#include <algorithm>

#include "framework/attributes/catalogue/device.h"

namespace nZVQLR100 {

using namespace nBoards;
using nMeasurement::digitalInput, nMeasurement::digitalOutput;

// A port or a line that the board's data name and that can do that.
const tDigitalChannel* tDigitalReflector::_findDigitalEntry(u32 measurement, std::u16string_view name,
                                                            tStatus2& status) const {
    const tDigitalChannel* found = status.isFatal() ? nullptr : findDigitalEntry(board.channels, name);
    if (found && supports(found->measurements, measurement)) return found;
    raise(status, kNotAnswered);
    return nullptr;
}

bool tDigitalReflector::_isClockedPort(u32 measurement, std::u16string_view name, tStatus2& status) {
    if (status.isFatal()) return false;
    tStatus2 unknown;
    const tDigitalChannel* entry = _findDigitalEntry(measurement, name, unknown);
    if (!entry) { // a range of lines: the first one tells
        tStatus2 expanding;
        const auto lines = configuration.getDeviceConfiguration().expandPortPhysicalChannel(device, name, expanding);
        if (lines.size() > 1) entry = _findDigitalEntry(measurement, lines.front(), expanding);
    }
    if (entry) return board.digital->isClocked(entry->index);
    status.merge(unknown);
    return false;
}

u32 tDigitalReflector::_getPortLineCount(u32 measurement, std::u16string_view name, tStatus2& status) {
    auto& devices = configuration.getDeviceConfiguration();
    const u32 count = devices.getNumLinesInPort(device, name, status);
    const std::u16string deviceName = devices.getDeviceIdentifier(device, status);
    const auto ports =
        devices.getFilteredDevicePhysicalChannelsFromUsageType(deviceName, usageTypeOf(measurement), status);
    const tCaseInsensitiveBasicString fullName(deviceName + u"/" + std::u16string(name));
    if (count > 1 && std::ranges::any_of(ports, [&](const auto& port) { return fullName == port; })) return count;
    raise(status, kNotAnswered);
    return 0;
}

tAnswer tDigitalReflector::answer(u32 attributeID, std::u16string_view name, tStatus2& status) {
    tAnswer found = _answer(attributeID, name, status);
    return status.isFatal() ? tAnswer() : found; // the caller's value stays
}

tAnswer tDigitalReflector::_answer(u32 attributeID, std::u16string_view name, tStatus2& status) {
    if (!board.digital) return {};
    switch (attributeID) {
    case kDIMaximumRate: return board.clockedDigital ? tAnswer(board.clockedDigital->largestInputRate) : tAnswer();
    case kDOMaximumRate: return board.clockedDigital ? tAnswer(board.clockedDigital->largestOutputRate) : tAnswer();
    case kDIPortWidth: return _getPortLineCount(digitalInput, name, status);
    case kDOPortWidth: return _getPortLineCount(digitalOutput, name, status);
    case kDIHasSampleClock:
    case kOption10662: return u32{_isClockedPort(digitalInput, name, status)};
    case kDOHasSampleClock: return u32{_isClockedPort(digitalOutput, name, status)};
    case kDIAcquisitionTypes:
        return _isClockedPort(digitalInput, name, status) ? tAnswer(getAcquisitionTypes(board)) : tAnswer();
    case kDOAcquisitionTypes:
        return _isClockedPort(digitalOutput, name, status) ? tAnswer(getAcquisitionTypes(board)) : tAnswer();
    case kOption12362:
    case kOption12363: return u32{0};
    default: return {};
    }
}

}
