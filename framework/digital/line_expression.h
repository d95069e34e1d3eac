#pragma once
// Converts between the bits of a port in a record and the value of a channel. The value is a whole number whose bit i
// is the i-th line as the channel names them.

#include "framework/expressions/output_expression.h"

namespace nZVCDX100 {

// Consecutive lines of one port.
struct tLinePlace {
    u32 byteOffset = 0, portBytes = 0; // of the port in a record
    u32 lowestLine = 0, lineCount = 0;
    bool isDescending = false; // as in "port0/line3:0"
};

// For digital lines the raw code and the scaled value are the same.
struct tLineInputExpression final : iInputExpression {
    const nZVMSEL200::tInputDataSpecification* getDataSpecification() const override { return nullptr; }
    std::unique_ptr<tInputScaler> createScaler(const nZVMSEL200::tRecordLayout& layout,
                                               tStatus2& status) const override;

    u32 primitive = 0xFFFFFFFF;
    tLinePlace place;
};

// A value that is negative, fractional or too wide gives kValueNotAllowed.
struct tLineOutputExpression final : iOutputExpression {
    u32 getPrimitive() const override { return primitive; }
    const iOutputExpression* getDataSpecification() const override { return this; }
    std::unique_ptr<tOutputScaler> createScaler(const nZVMSEL200::tRecordLayout& layout,
                                                tStatus2& status) const override;

    u32 primitive = 0xFFFFFFFF;
    tLinePlace place;
    std::u16string channelName; // for the report
};

}
