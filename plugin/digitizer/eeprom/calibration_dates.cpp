// The dates of calibrations in an EEPROM map, in both of the forms in which maps keep them.

#include "framework/calibration/calibration_date.h"
#include "plugin/digitizer/eeprom/map_interface.h"
#include "plugin/support/timestamp_epoch.h"

#include <chrono>

namespace nZVHSDR4QLR100 {
namespace {

using namespace std::chrono;

i64 timestampToUnixSeconds(tFixedTime time, tStatus2& status) {
    shiftTimestampEpoch(tEpochShift::from1904To1970, time, status.plain());
    roundTimeToWholeSeconds(kLatestDate, kEarliestDate, time, status.plain());
    return time.seconds;
}

tFixedTime unixSecondsToTimestamp(i64 count, tStatus2& status) {
    tFixedTime time{count};
    shiftTimestampEpoch(tEpochShift::from1970To1904, time, status.plain());
    return status.isFatal() ? tFixedTime() : time;
}

// The calendar reaches from the year 0 to the last one to which 255 months can be added.
constexpr year kFirstYear{0}, kLastYear = year::max() - years(22);

tCalendarTime splitUnixSeconds(i64 count, tStatus2& status) {
    const sys_seconds time{seconds(count)};
    if (time < sys_days(kFirstYear / 1 / 1) || time >= sys_days((kLastYear + years(1)) / 1 / 1))
        raise(status, kDoesNotFit);
    if (status.isFatal()) return {};
    const year_month_day date(floor<days>(time));
    const hh_mm_ss clock(time - floor<days>(time));
    return {static_cast<u32>(int(date.year())),       static_cast<u8>(unsigned(date.month())),
            static_cast<u8>(unsigned(date.day())),    static_cast<u8>(clock.hours().count()),
            static_cast<u8>(clock.minutes().count()), static_cast<u8>(clock.seconds().count())};
}

// A field beyond its range carries over: month 13 is January of the next year.
i64 composeUnixSeconds(const tCalendarTime& date, tStatus2& status) {
    if (date.year > static_cast<u32>(int(kLastYear))) raise(status, kDoesNotFit);
    if (status.isFatal()) return 0;
    const sys_days month((year(static_cast<int>(date.year)) / January + months(date.month - 1)) / 1);
    return (month + days(date.day - 1) + hours(date.hour) + minutes(date.minute) + seconds(date.second))
        .time_since_epoch()
        .count();
}

constexpr const char* kDateTime = "DateTime;";
constexpr const char* kYear = "Year;";
constexpr std::pair<const char*, u8 tCalendarTime::*> kByteFields[]{{"Month;", &tCalendarTime::month},
                                                                    {"Day;", &tCalendarTime::day},
                                                                    {"Hour;", &tCalendarTime::hour},
                                                                    {"Minute;", &tCalendarTime::minute},
                                                                    {"Second;", &tCalendarTime::second}};

}

void iEepromMap::setCalibrationTimestamp(tCalType type, tFixedTime time, tStatus2& status) {
    if (!checkIsRead(status)) return;
    const std::string name = kDateTime + calTypeKeyPart(type, status);
    const i64 count = timestampToUnixSeconds(time, status);
    if (hasEntry(name)) return setUnsignedValue(name, static_cast<u64>(count), status);
    setCalibrationDateTime(type, splitUnixSeconds(count, status), status);
}

void iEepromMap::setCalibrationDateTime(tCalType type, const tCalendarTime& date, tStatus2& status) {
    if (!checkIsRead(status)) return;
    const std::string qualifier = calTypeKeyPart(type, status);
    if (hasEntry(kDateTime + qualifier))
        return setUnsignedValue(kDateTime + qualifier, static_cast<u64>(composeUnixSeconds(date, status)), status);
    setUnsignedValue(kYear + qualifier, date.year, status);
    for (const auto& [name, field] : kByteFields) setUnsignedValue(name + qualifier, date.*field, status);
}

tFixedTime iEepromMap::getCalibrationTimestamp(tCalType type, tStatus2& status) const {
    if (!checkIsRead(status)) return {};
    const std::string name = kDateTime + calTypeKeyPart(type, status);
    return unixSecondsToTimestamp(hasEntry(name) ? getI64Value(name, status)
                                                 : composeUnixSeconds(getCalibrationDateTime(type, status), status),
                                  status);
}

tCalendarTime iEepromMap::getCalibrationDateTime(tCalType type, tStatus2& status) const {
    if (!checkIsRead(status)) return {};
    const std::string qualifier = calTypeKeyPart(type, status);
    if (hasEntry(kDateTime + qualifier)) return splitUnixSeconds(getI64Value(kDateTime + qualifier, status), status);
    tCalendarTime date{getU32Value(kYear + qualifier, status)};
    for (const auto& [name, field] : kByteFields) date.*field = getU8Value(name + qualifier, status);
    return date;
}

}
