/*
 * Converts between numbers given as doubles and the bits of a channel's lines in a stream's
 * records. createScaler checks the expression's place against the record layout and picks a reader
 * or writer made for the port's width and line order, so that the loops need not decide this for
 * each value. The reader shifts and masks; the writer first checks the values and then ORs them
 * into the port.
 */
#include "framework/digital/line_expression.h"

#include "framework/status/report.h"

#include <cmath>
#include <cstring>

namespace nZVCDX100 {
namespace {

using nZVMSEL200::tRecordLayout;

// Swaps single bits, pairs, nibbles and then bytes, which reverses all 32 bits, and shifts the
// result down: 0b0011 with a count of 4 becomes 0xC0000000 and then 0b1100. The count must be 1 to
// 32, as a shift by 32 is undefined.
constexpr u32 reverseBits(u32 bits, u32 count) {
    bits = (bits & 0x55555555) << 1 | (bits >> 1 & 0x55555555);
    bits = (bits & 0x33333333) << 2 | (bits >> 2 & 0x33333333);
    bits = (bits & 0x0F0F0F0F) << 4 | (bits >> 4 & 0x0F0F0F0F);
    return __builtin_bswap32(bits) >> (32 - count);
}

// One line gives 1 and eight give 255. Shifting all ones down also works for 32 lines, where 1u <<
// 32 would be undefined; a count of 0 is not allowed.
constexpr u32 getLargestValue(const tLinePlace& place) { return ~0u >> (32 - place.lineCount); }

template <u32 bytes> u32 load(const u8* port) {
    u32 bits = 0;
    std::memcpy(&bits, port, bytes);
    return bits;
}

template <u32 bytes, bool isDescending> class tLineReader final : public tInputScaler {
  public:
    tLineReader(const tRecordLayout& records, const tLineInputExpression& expression)
        : tInputScaler(records), lines(expression.place) {}

    void scaleBlock(const u8* records, std::span<double> values) const override {
        const u32 mask = getLargestValue(lines);
        records += lines.byteOffset;
        for (double& value : values) {
            // With a lowest line of 2 and four lines, the port 0xB4 becomes 0x2D and then 13, or
            // 11 when the order is descending.
            const u32 bits = load<bytes>(records) >> lines.lowestLine & mask;
            value = isDescending ? reverseBits(bits, lines.lineCount) : bits;
            records += layout.bytes;
        }
    }

  private:
    const tLinePlace lines;
};

template <u32 bytes, bool isDescending> class tLineWriter final : public tOutputScaler {
  public:
    tLineWriter(const tRecordLayout& records, const tLineOutputExpression& expression)
        : tOutputScaler(records), lines(expression.place), channelName(expression.channelName) {}

    void scale(const nZVMSEL200::tValueColumn& values, u8* records, tStatus2& status) const override {
        records += lines.byteOffset;
        std::size_t done = 0;
        // Blocks need values without gaps and records no wider than the port. A refused block has
        // written nothing, so the loop below goes through it again singly and finds the first bad
        // value.
        if (values.stride == 1 && layout.bytes == bytes)
            while (done + kBlock <= values.count && put<kBlock>(values.first + done, records + done * bytes))
                done += kBlock;
        for (; done < values.count; ++done)
            if (const double value = values[done]; !put<1>(&value, records + done * layout.bytes))
                return refuse(value, status);
    }

  private:
    static constexpr std::size_t kBlock = 64;

    // Adjacent values into adjacent ports, or false when one is refused. The loops have no branch and a fixed length,
    // so that the compiler can use vector instructions.
    template <std::size_t count> bool put(const double* values, u8* ports) const {
        // From 2^52 on a double has no fraction, and the low bits of its form are the whole number that was added.
        constexpr double offset = 0x1p52;
        const u32 shift = lines.lowestLine, width = lines.lineCount;
        u32 numbers[count];
        u64 allBits = 0, fractions = 0;
        for (std::size_t i = 0; i < count; ++i) {
            // For 5.5 the sum rounds to 2^52 + 6, and taking 2^52 and 5.5 away again leaves 0.5,
            // whose bits mark a fraction. A negative value lowers the exponent, so the XOR leaves
            // high bits that fail the width check.
            const double rounded = values[i] + offset;
            const u64 whole = std::bit_cast<u64>(rounded) ^ std::bit_cast<u64>(offset);
            fractions |= std::bit_cast<u64>(rounded - offset - values[i]);
            allBits |= whole;
            numbers[i] = static_cast<u32>(whole);
        }
        // One test covers all the values before any port is written. For eight lines, 255 >> 8 is
        // 0 and passes, while 256 >> 8 is 1 and is refused.
        if (fractions != 0 || allBits >> width != 0) return false;
        for (std::size_t i = 0; i < count; ++i) {
            // The port's present bits are kept because other channels may have lines in it. ORing
            // cannot clear a bit, so this channel's own bits must be 0 beforehand.
            const u32 bits =
                load<bytes>(ports + i * bytes) | (isDescending ? reverseBits(numbers[i], width) : numbers[i]) << shift;
            std::memcpy(ports + i * bytes, &bits, bytes);
        }
        return true;
    }

    [[gnu::cold]] void refuse(double value, tStatus2& status) const {
        tReport report = tReport().refused(value).between(0u, getLargestValue(lines));
        if (value != std::floor(value)) report.add(tReportKey::step, 1u);
        raise(status, kValueNotAllowed, report.onChannel(channelName));
    }

    const tLinePlace lines;
    const std::u16string channelName;
};

// Turns the port's width into a template argument by calling itself with one byte more until it
// fits: a port of three bytes passes through 1 and 2 to 3. The if constexpr ends the recursion at
// four bytes.
template <class Base, template <u32, bool> class Scaler, u32 bytes = 1, class Expression>
std::unique_ptr<Base> create(const tRecordLayout& layout, const Expression& expression, tStatus2& status) {
    const tLinePlace& place = expression.place;
    if (layout.primitive != expression.primitive || place.byteOffset + place.portBytes > layout.bytes)
        raise(status, kOutOfRange);
    if (status.isFatal()) return nullptr;
    if constexpr (bytes < sizeof(u32))
        if (place.portBytes > bytes) return create<Base, Scaler, bytes + 1>(layout, expression, status);
    if (place.isDescending) return std::make_unique<Scaler<bytes, true>>(layout, expression);
    return std::make_unique<Scaler<bytes, false>>(layout, expression);
}

}

std::unique_ptr<tInputScaler> tLineInputExpression::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    return create<tInputScaler, tLineReader>(layout, *this, status);
}

std::unique_ptr<tOutputScaler> tLineOutputExpression::createScaler(const tRecordLayout& layout,
                                                                   tStatus2& status) const {
    return create<tOutputScaler, tLineWriter>(layout, *this, status);
}

}
