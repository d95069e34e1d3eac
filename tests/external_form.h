// The external form of an object as bytes, and what a damaged one must not do.
#pragma once

#include "framework/broker/byte_stream.h"
#include "tests/allocations.h"
#include "tests/copy_of.h"

#include <gtest/gtest.h>

inline std::vector<u8> formOf(const nZVORB100::iExternalizable& object) {
    i32 status = 0;
    nZVORB100::tByteWriter writer;
    object.writeExternal(writer, status);
    EXPECT_EQ(status, 0);
    return writer.takeBytes();
}

// Gives the status code.
inline i32 readForm(nZVORB100::iExternalizable& object, std::span<const u8> form) {
    i32 status = 0;
    nZVORB100::tByteReader reader(form);
    object.readExternal(reader, status);
    EXPECT_TRUE(status < 0 || reader.isAtEnd());
    return status;
}

template <class T> tOwned<T> createByName(std::string_view className) {
    tStatus2 status;
    auto object = createInstanceOf<T>(className, status);
    EXPECT_EQ(status.getCode(), 0) << className;
    return object;
}

// The form cut off at every position gives an error. With any of its 32-bit values made huge it allocates nothing
// large, and gives an error unless that value is plain data. The object can be used after each.
inline void expectToSurviveDamage(const nZVORB100::iCloneableExternalizable& source) {
    const std::vector<u8> form = formOf(source);
    const auto read = [&](std::span<const u8> damaged) {
        i32 code = 0;
        const auto object = createByName<nZVORB100::iCloneableExternalizable>(source.getClass(code).getName());
        largestAllocation = 0;
        code = readForm(*object, damaged);
        EXPECT_LT(largestAllocation, 4096u);
        tStatus2 status;
        EXPECT_EQ(formOf(*copyOf(*object, status)), formOf(*object));
        return std::pair(code, formOf(*object).size());
    };
    for (std::size_t size = 0; size < form.size(); ++size)
        ASSERT_EQ(read(std::span(form).first(size)).first, kUndefined) << size;
    for (std::size_t at = 0; at + 4 < form.size(); ++at) {
        if (form[at] != static_cast<u8>(nZVORB100::tValueType::u32)) continue;
        std::vector<u8> damaged = form;
        damaged[at + 4] = 0xFF;
        const auto [code, size] = read(damaged);
        ASSERT_TRUE(code < 0 || size >= form.size()) << at;
    }
}
