#pragma once
// A value whose type only its holder knows. Answers of device attributes and entries of calibration contexts travel so:
//
//   tValue<double> rate;
//   attributes.getAttribute(kAIMaximumRate, channel, rate, status);    // there: value.assign(tValue(1.25e6), status)

#include "framework/broker/object_stream.h"
#include "framework/broker/registered.h"
#include "framework/status/status.h"
#include "framework/values/case_insensitive_string.h"

#include <variant>
#include <vector>

namespace nZVAVL100 {

// A single value has one such element, and a list any number.
using tElement = std::variant<i64, u64, double, std::u16string_view>;

class iValue : public nZVORB100::tInterface<iValue, nZVORB100::iCloneableExternalizable> {
  public:
    virtual bool isList() const = 0;
    virtual std::size_t getCount() const = 0;
    virtual tElement getElement(std::size_t index) const = 0;

    // Converts the other value to this value's type. Raises kUndefined and changes nothing when the type cannot hold
    // it: an integer takes no fraction and nothing too large, a number no text, and a single value no list.
    virtual void assign(const iValue& source, tStatus2& status) = 0;
};

// Values are compared by content, whatever their types: numbers by size, text without regard to case.
bool operator==(const iValue& first, const iValue& second);
// An order for maps: single values before lists, shorter lists before longer ones, numbers before text.
std::partial_ordering operator<=>(const iValue& first, const iValue& second);

template <class T> class tValue final : public nZVORB100::tRegistered<tValue<T>, iValue> {
  public:
    tValue() = default;
    explicit tValue(T initial) : value(std::move(initial)) {}
    tValue(const iValue& source, tStatus2& status) { assign(source, status); }

    const T& get() const { return value; }

    bool isList() const override;
    std::size_t getCount() const override;
    tElement getElement(std::size_t index) const override;
    void assign(const iValue& source, tStatus2& status) override;
    nZVORB100::iCloneable* clone(i32& status) const override;
    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override;
    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override;

  private:
    T value{};
};

}

// All types of which there are values, with the names under which they are registered.
#define FOR_EACH_VALUE_TYPE(each)                                                                                      \
    each("unsigned char", u8);                                                                                         \
    each("short", i16);                                                                                                \
    each("unsigned short", u16);                                                                                       \
    each("long", i32);                                                                                                 \
    each("unsigned long", u32);                                                                                        \
    each("unsigned __int64", u64);                                                                                     \
    each("float", float);                                                                                              \
    each("double", double);                                                                                            \
    each("nZVTLXS100::tCaseInsensitiveBasicString", nZVTLXS100::tCaseInsensitiveBasicString);                          \
    each("vector<long>", std::vector<i32>);                                                                            \
    each("vector<unsigned long>", std::vector<u32>);                                                                   \
    each("vector<double>", std::vector<double>);                                                                       \
    each("vector<nZVTLXS100::tCaseInsensitiveBasicString>", std::vector<nZVTLXS100::tCaseInsensitiveBasicString>)

#define DECLARE_VALUE(name, ...)                                                                                       \
    DECLARE_IDENTITY(nZVAVL100::tValue<__VA_ARGS__>);                                                                  \
    extern template class nZVAVL100::tValue<__VA_ARGS__>
DECLARE_IDENTITY(nZVAVL100::iValue);
FOR_EACH_VALUE_TYPE(DECLARE_VALUE);

using nZVAVL100::iValue;
using nZVAVL100::tValue;
