#include "framework/status/report_item.h"

#include "framework/broker/clone.h"
#include "framework/broker/fields.h"

namespace nZVMDBG100 {
namespace {

using nZVORB100::iObjectReader;
using nZVORB100::iObjectWriter;

std::u16string textOf(const iReportableTranslator& translator, i32 value) { return translator.textOf(i64(value)); }
std::u16string textOf(const iReportableTranslator& translator, u32 value) { return translator.textOf(u64(value)); }
template <class T> std::u16string textOf(const iReportableTranslator& translator, const T& value) {
    return translator.textOf(value);
}

}

template <class T> void tIntrinsicTypeReportable<T>::translate(const iReportableTranslator& translator,
                                                               std::u16string& output, tStatus2& status) const {
    if (status.isFatal()) return;
    output += translator.openingText();
    if (values.empty()) output += translator.emptyListText();
    for (const T& value : values) {
        if (&value != &values.front()) output += translator.separatorText();
        output += textOf(translator, value);
    }
}

template <class T> bool tIntrinsicTypeReportable<T>::equals(const iVariantReportable& other) const {
    const auto* same = castTo<tIntrinsicTypeReportable>(&other);
    return same && same->values == values;
}

template <class T> nZVORB100::iCloneable* tIntrinsicTypeReportable<T>::clone(i32& status) const {
    return cloneOf(*this, status);
}

template <class T> void tIntrinsicTypeReportable<T>::writeExternal(iObjectWriter& writer, i32& status) const {
    writeFields(values, writer, status);
}

template <class T> void tIntrinsicTypeReportable<T>::readExternal(iObjectReader& reader, i32& status) {
    readFields(values, reader, status);
}

void tPropertyIDReportable::translate(const iReportableTranslator& translator, std::u16string& output,
                                      tStatus2& status) const {
    if (status.isNotFatal()) output += translator.textOfAttribute(attributeID);
}

bool tPropertyIDReportable::equals(const iVariantReportable& other) const {
    const auto* same = castTo<tPropertyIDReportable>(&other);
    return same && same->attributeID == attributeID;
}

nZVORB100::iCloneable* tPropertyIDReportable::clone(i32& status) const { return cloneOf(*this, status); }

void tPropertyIDReportable::writeExternal(iObjectWriter& writer, i32& status) const {
    writer.writeU32(attributeID, status);
}

void tPropertyIDReportable::readExternal(iObjectReader& reader, i32& status) { attributeID = reader.readU32(status); }

void tEnumPropertyReportable::translate(const iReportableTranslator& translator, std::u16string& output,
                                        tStatus2& status) const {
    if (status.isNotFatal()) output += translator.textOfEnumValue(attributeID, value);
}

bool tEnumPropertyReportable::equals(const iVariantReportable& other) const {
    const auto* same = castTo<tEnumPropertyReportable>(&other);
    return same && same->attributeID == attributeID && same->value == value;
}

nZVORB100::iCloneable* tEnumPropertyReportable::clone(i32& status) const { return cloneOf(*this, status); }

void tEnumPropertyReportable::writeExternal(iObjectWriter& writer, i32& status) const {
    writer.writeU32(attributeID, status);
    writer.writeU32(value, status);
}

void tEnumPropertyReportable::readExternal(iObjectReader& reader, i32& status) {
    attributeID = reader.readU32(status);
    value = reader.readU32(status);
}

template class tIntrinsicTypeReportable<i32>;
template class tIntrinsicTypeReportable<u32>;
template class tIntrinsicTypeReportable<i64>;
template class tIntrinsicTypeReportable<u64>;
template class tIntrinsicTypeReportable<double>;
template class tIntrinsicTypeReportable<std::u16string>;

}

DEFINE_IDENTITY(nZVMDBG100::iVariantReportable);
DEFINE_IDENTITY(nZVMDBG100::tPropertyIDReportable);
DEFINE_IDENTITY(nZVMDBG100::tEnumPropertyReportable);
DEFINE_IDENTITY(nZVMDBG100::tIntrinsicTypeReportable<i32>);
DEFINE_IDENTITY(nZVMDBG100::tIntrinsicTypeReportable<u32>);
DEFINE_IDENTITY(nZVMDBG100::tIntrinsicTypeReportable<i64>);
DEFINE_IDENTITY(nZVMDBG100::tIntrinsicTypeReportable<u64>);
DEFINE_IDENTITY(nZVMDBG100::tIntrinsicTypeReportable<double>);
DEFINE_IDENTITY(nZVMDBG100::tIntrinsicTypeReportable<std::u16string>);

REGISTER_CLASS(nZVMDBG100, tPropertyIDReportable);
REGISTER_CLASS(nZVMDBG100, tEnumPropertyReportable);
REGISTER_CLASS_AS("nZVMDBG100::tIntrinsicTypeReportable<long>", nZVMDBG100::tIntrinsicTypeReportable<i32>);
REGISTER_CLASS_AS("nZVMDBG100::tIntrinsicTypeReportable<unsigned long>", nZVMDBG100::tIntrinsicTypeReportable<u32>);
REGISTER_CLASS_AS("nZVMDBG100::tIntrinsicTypeReportable<__int64>", nZVMDBG100::tIntrinsicTypeReportable<i64>);
REGISTER_CLASS_AS("nZVMDBG100::tIntrinsicTypeReportable<unsigned __int64>", nZVMDBG100::tIntrinsicTypeReportable<u64>);
REGISTER_CLASS_AS("nZVMDBG100::tIntrinsicTypeReportable<double>", nZVMDBG100::tIntrinsicTypeReportable<double>);
REGISTER_CLASS_AS("nZVMDBG100::tIntrinsicTypeReportable<text>", nZVMDBG100::tIntrinsicTypeReportable<std::u16string>);
