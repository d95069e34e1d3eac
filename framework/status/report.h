#pragma once
// How a failure says what it is about, in one line:
//
//   raise(status, kValueNotAllowed, about(kSampleClockRate).refused(rate).between(low, high).onChannel(name));
//   raise(status, kTimebaseRateConflict, conflict(kTimebaseSource, source).with(kTimebaseRate, rate));

#include "framework/broker/guid.h"
#include "framework/status/description.h"
#include "framework/values/utf.h"

namespace nZVMDBG100 {

// The number of a value that has a name. As a number alone it would say nothing to a reader.
struct tEnumValue {
    template <class T> explicit constexpr tEnumValue(T number) : value(static_cast<u32>(number)) {}

    u32 value;
};

// The type of a value in a report item: every kind of text becomes plain text.
template <class T> using tShown =
    std::conditional_t<std::is_convertible_v<const T&, std::u16string_view>, std::u16string, T>;

class tReport : public tStatus2Description {
  public:
    // The attribute's value, the value that was refused, the values that would have been taken.
    template <class T> tReport& value(const T& shown) { return add(tReportKey::attributeValue, shown); }
    template <class T> tReport& refused(const T& shown) { return add(tReportKey::refusedValue, shown); }
    template <class T> tReport& allowed(const std::vector<T>& list) { return add(tReportKey::allowedValues, list); }
    template <class T> tReport& between(const T& low, const T& high) {
        return add(tReportKey::upperBound, high).add(tReportKey::lowerBound, low);
    }
    // One more attribute that takes part in a conflict.
    template <class T> tReport& with(u32 attribute, const T& shown) {
        return attributeID(attribute).add(tReportKey::conflictingValue, shown);
    }
    // One of several attributes that don't go together, each on a line of its own.
    template <class T> tReport& listed(u32 attribute, const T& shown) {
        lastAttribute = attribute;
        addReportItem(tReportKey::listedAttributeID, std::make_shared<tPropertyIDReportable>(attribute));
        return value(shown);
    }
    tReport& onChannel(const std::u16string& name) { return add(tReportKey::channelName, name); }
    tReport& ofDevice(const std::u16string& name) { return add(tReportKey::deviceName, name); }
    tReport& ofDevice(const nZVORB100::tGUID& device) {
        const std::string text = device.toString();
        return add(tReportKey::device, std::u16string(text.begin(), text.end()));
    }
    tReport& attributeID(u32 id) {
        lastAttribute = id;
        addReportItem(tReportKey::attributeID, std::make_shared<tPropertyIDReportable>(id));
        return *this;
    }

    template <class T> tReport& add(tReportKey key, const T& shown) {
        if constexpr (std::is_enum_v<T>)
            return add(key, tEnumValue(shown));
        else
            addReportItem(key, std::make_shared<tIntrinsicTypeReportable<tShown<T>>>(tShown<T>(shown)));
        return *this;
    }
    template <class T> tReport& add(tReportKey key, const std::vector<T>& list) {
        const std::vector<tShown<T>> texts(list.begin(), list.end());
        addReportItem(key, std::make_shared<tIntrinsicTypeReportable<tShown<T>>>(texts));
        return *this;
    }
    tReport& add(tReportKey key, tEnumValue shown) {
        addReportItem(key, std::make_shared<tEnumPropertyReportable>(lastAttribute, shown.value));
        return *this;
    }

  private:
    u32 lastAttribute = 0;
};

// Names what is missing or wrong: a class, a file or a setting.
inline tReport aboutName(std::u16string_view name) { return tReport().add(tReportKey::name, name); }
inline tReport aboutName(std::string_view name) { return aboutName(toUtf16(name)); }
// For a code whose own sentence would not tell what is wrong. Like that one, this sentence has no full stop.
inline tReport because(std::u16string_view sentence) { return tReport().add(tReportKey::sentence, sentence); }
inline tReport about(u32 attributeID) { return tReport().attributeID(attributeID); }
inline tReport aboutDevice(const std::u16string& name) { return tReport().ofDevice(name); }
inline tReport aboutDevice(const nZVORB100::tGUID& device) { return tReport().ofDevice(device); }
template <class T> tReport conflict(u32 attributeID, const T& value) { return tReport().with(attributeID, value); }

}

using nZVMDBG100::about;
using nZVMDBG100::aboutDevice;
using nZVMDBG100::aboutName;
using nZVMDBG100::because;
using nZVMDBG100::conflict;
using nZVMDBG100::tEnumValue;
using nZVMDBG100::tReport;
