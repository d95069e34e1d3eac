#pragma once
// The items of a description: typed values that a translator turns into text.

#include "framework/broker/object_stream.h"
#include "framework/broker/registered.h"
#include "framework/status/status.h"

#include <string>
#include <vector>

namespace nZVMDBG100 {

// Turns the values of report items into text for people. All texts are UTF-16.
class iReportableTranslator {
  public:
    virtual ~iReportableTranslator() = default;
    virtual std::u16string openingText() const { return {}; }
    virtual std::u16string separatorText() const { return u", "; }
    virtual std::u16string emptyListText() const { return u"none"; }
    virtual std::u16string textOf(i64 value) const = 0;
    virtual std::u16string textOf(u64 value) const = 0;
    virtual std::u16string textOf(double value) const = 0;
    virtual std::u16string textOf(std::u16string_view value) const = 0;
    virtual std::u16string textOfAttribute(u32 attributeID) const = 0;
    virtual std::u16string textOfEnumValue(u32 attributeID, u32 value) const = 0;
};

class iVariantReportable : public nZVORB100::tInterface<iVariantReportable, nZVORB100::iCloneableExternalizable> {
  public:
    // Appends the item's text.
    virtual void translate(const iReportableTranslator& translator, std::u16string& output, tStatus2& status) const = 0;
    // Items of different classes are never equal.
    virtual bool equals(const iVariantReportable& other) const = 0;
};

// A list of values; most items hold one.
template <class T> class tIntrinsicTypeReportable final
    : public nZVORB100::tRegistered<tIntrinsicTypeReportable<T>, iVariantReportable> {
  public:
    tIntrinsicTypeReportable() = default;
    explicit tIntrinsicTypeReportable(T value) { values.push_back(std::move(value)); }
    explicit tIntrinsicTypeReportable(std::vector<T> list) : values(std::move(list)) {}

    const std::vector<T>& getValues() const { return values; }

    void translate(const iReportableTranslator& translator, std::u16string& output, tStatus2& status) const override;
    bool equals(const iVariantReportable& other) const override;
    nZVORB100::iCloneable* clone(i32& status) const override;
    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override;
    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override;

  private:
    std::vector<T> values;
};

class tPropertyIDReportable final : public nZVORB100::tRegistered<tPropertyIDReportable, iVariantReportable> {
  public:
    tPropertyIDReportable() = default;
    explicit tPropertyIDReportable(u32 id) : attributeID(id) {}

    u32 getAttributeID() const { return attributeID; }

    void translate(const iReportableTranslator& translator, std::u16string& output, tStatus2& status) const override;
    bool equals(const iVariantReportable& other) const override;
    nZVORB100::iCloneable* clone(i32& status) const override;
    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override;
    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override;

  private:
    u32 attributeID = 0;
};

// A value of an enumerated attribute.
class tEnumPropertyReportable final : public nZVORB100::tRegistered<tEnumPropertyReportable, iVariantReportable> {
  public:
    tEnumPropertyReportable() = default;
    tEnumPropertyReportable(u32 id, u32 enumValue) : attributeID(id), value(enumValue) {}

    u32 getAttributeID() const { return attributeID; }
    u32 getValue() const { return value; }

    void translate(const iReportableTranslator& translator, std::u16string& output, tStatus2& status) const override;
    bool equals(const iVariantReportable& other) const override;
    nZVORB100::iCloneable* clone(i32& status) const override;
    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override;
    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override;

  private:
    u32 attributeID = 0, value = 0;
};

extern template class tIntrinsicTypeReportable<i32>;
extern template class tIntrinsicTypeReportable<u32>;
extern template class tIntrinsicTypeReportable<i64>;
extern template class tIntrinsicTypeReportable<u64>;
extern template class tIntrinsicTypeReportable<double>;
extern template class tIntrinsicTypeReportable<std::u16string>;

}

DECLARE_IDENTITY(nZVMDBG100::iVariantReportable);
DECLARE_IDENTITY(nZVMDBG100::tPropertyIDReportable);
DECLARE_IDENTITY(nZVMDBG100::tEnumPropertyReportable);
DECLARE_IDENTITY(nZVMDBG100::tIntrinsicTypeReportable<i32>);
DECLARE_IDENTITY(nZVMDBG100::tIntrinsicTypeReportable<u32>);
DECLARE_IDENTITY(nZVMDBG100::tIntrinsicTypeReportable<i64>);
DECLARE_IDENTITY(nZVMDBG100::tIntrinsicTypeReportable<u64>);
DECLARE_IDENTITY(nZVMDBG100::tIntrinsicTypeReportable<double>);
DECLARE_IDENTITY(nZVMDBG100::tIntrinsicTypeReportable<std::u16string>);
