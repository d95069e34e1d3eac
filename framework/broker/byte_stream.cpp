#include "framework/broker/byte_stream.h"

#include "framework/broker/instance.h"
#include "framework/status/codes.h"
#include "framework/values/byte_order.h"

#include <limits>

namespace nZVORB100 {
namespace {

// Objects nest a few levels at most; a stream that claims more is damaged.
constexpr int kDeepest = 16;

constexpr bool isNumber32(tValueType type) { return type == tValueType::i32 || type == tValueType::u32; }

}

template <class T> void tByteWriter::append(T value) {
    for (std::size_t i = 0; i < sizeof(T); ++i) bytes.push_back(static_cast<u8>(value >> (8 * i)));
}

template <class T> void tByteWriter::put(tValueType type, T value, i32& status) {
    if (status < 0) return;
    bytes.push_back(static_cast<u8>(type));
    append(value);
}

template void tByteWriter::put(tValueType, u8, i32&);
template void tByteWriter::put(tValueType, u16, i32&);
template void tByteWriter::put(tValueType, u32, i32&);
template void tByteWriter::put(tValueType, u64, i32&);

void tByteWriter::writeText(std::string_view text, i32& status) {
    if (status < 0) return;
    if (text.size() > std::numeric_limits<u32>::max()) return mergeCode(status, kOutOfRange);
    put(tValueType::narrowText, static_cast<u32>(text.size()), status);
    bytes.insert(bytes.end(), text.begin(), text.end());
}

void tByteWriter::writeWideText(std::u16string_view text, i32& status) {
    if (status < 0) return;
    if (text.size() > std::numeric_limits<u32>::max()) return mergeCode(status, kOutOfRange);
    put(tValueType::wideText, static_cast<u32>(text.size()), status);
    for (const char16_t unit : text) append(static_cast<u16>(unit));
}

void tByteWriter::writeObject(const iExternalizable* object, i32& status) {
    if (status < 0) return;
    if (!object) {
        bytes.push_back(static_cast<u8>(tValueType::noObject));
        return;
    }
    const tClass type = object->getClass(status);
    if (status >= 0 && !type) mergeCode(status, kUndefined);
    if (depth >= kDeepest) mergeCode(status, kOutOfRange);
    if (status < 0) return;
    bytes.push_back(static_cast<u8>(tValueType::object));
    writeText(type.getName(), status);
    ++depth;
    object->writeExternal(*this, status);
    --depth;
}

void tByteReader::fail(i32& status) {
    if (failure == 0) failure = kUndefined;
    rest = {};
    mergeCode(status, failure);
}

bool tByteReader::begin(tValueType type, std::size_t size, i32& status) {
    if (status < 0) {
        if (failure == 0) failure = status;
        return false;
    }
    if (failure < 0) {
        mergeCode(status, failure);
        return false;
    }
    if (rest.size() < 1 + size) {
        fail(status);
        return false;
    }
    const auto found = static_cast<tValueType>(rest.front());
    if (found != type && !(isNumber32(found) && isNumber32(type))) {
        fail(status);
        return false;
    }
    rest = rest.subspan(1);
    return true;
}

template <class T> T tByteReader::take() {
    const T value = readLittleEndian<T>(rest);
    rest = rest.subspan(sizeof(T));
    return value;
}

template <class T> T tByteReader::get(tValueType type, i32& status) {
    return begin(type, sizeof(T), status) ? take<T>() : T(0);
}

template u8 tByteReader::get(tValueType, i32&);
template u16 tByteReader::get(tValueType, i32&);
template u32 tByteReader::get(tValueType, i32&);
template u64 tByteReader::get(tValueType, i32&);

std::size_t tByteReader::readLength(tValueType type, std::size_t unitSize, i32& status) {
    if (!begin(type, sizeof(u32), status)) return 0;
    const std::size_t length = take<u32>();
    if (length > rest.size() / unitSize) {
        fail(status);
        return 0;
    }
    return length;
}

std::string tByteReader::readText(i32& status) {
    const std::size_t length = readLength(tValueType::narrowText, 1, status);
    const std::string text(rest.begin(), rest.begin() + static_cast<std::ptrdiff_t>(length));
    rest = rest.subspan(length);
    return text;
}

std::u16string tByteReader::readWideText(i32& status) {
    std::u16string text(readLength(tValueType::wideText, 2, status), u'\0');
    for (char16_t& unit : text) unit = take<u16>();
    return text;
}

iExternalizable* tByteReader::readObject(i32& status) {
    if (status >= 0 && failure == 0 && !rest.empty() && rest.front() == static_cast<u8>(tValueType::noObject)) {
        rest = rest.subspan(1);
        return nullptr;
    }
    if (!begin(tValueType::object, 0, status)) return nullptr;
    const std::string name = readText(status);
    if (status >= 0 && depth >= kDeepest) fail(status);
    const tClass type = tClass::forName(name, status);
    tOwned<tObject> created(type.newInstance(status)); // also destroyed when a read finds no memory
    auto* object = castTo<iExternalizable>(created.get());
    if (status >= 0 && !object) mergeCode(status, kWrongInterface);
    if (object) {
        ++depth;
        object->readExternal(*this, status);
        --depth;
    }
    if (status >= 0) {
        static_cast<void>(created.release());
        return object;
    }
    if (failure == 0) failure = status;
    return nullptr;
}

}

DEFINE_IDENTITY(nZVORB100::iExternalizable);
DEFINE_IDENTITY(nZVORB100::iCloneable);
DEFINE_IDENTITY(nZVORB100::iCloneableExternalizable);
