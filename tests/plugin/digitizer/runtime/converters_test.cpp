// Each converter against a plain formula, to the last bit and with every instruction set that the processor has.

#include "framework/platform/instruction_set.h"
#include "plugin/digitizer/runtime/converters.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <random>

namespace {

using namespace nZVHSDR4QLR100;

// Checks the sample converters against slow formulas in double precision. makeRandom fills a
// source, a converter writes into a tElements buffer, and the results are compared exactly with
// rightJustified, leftJustified or a formula in the test. forAllWidths repeats a check for the
// input and output widths under each instruction set that the processor offers. Output of 8 bytes
// is a double, scaled with this gain and offset; narrower output holds integers, which the scaling
// does not touch. The last test passes arguments that do not fit and checks that the output stays
// as it was.
constexpr tScaling kScaling{0.0173, -0.31};
// With 64 elements of one byte in a vector of 512 bits, 307 is 4 * 64 + 51, so both the vector
// loop and the handling of a rest have work to do.
constexpr u32 kCount = 307; // several of the widest vectors, and no multiple of any
// The code of a plain type equals its width in bytes, which is why the tests can write
// tDataType(from) and tDataType(to).
constexpr tDataType kI8{1}, kI16{2}, kI32{4}, kF64{8};

// Elements of 1, 2, 4 or 8 bytes that begin at an odd address. Integers keep the low bits of what they are given.
struct tElements {
    // The one extra byte in front shifts the elements off their alignment. It stays zero, so
    // comparing whole memories also notices a write just before the first element.
    tElements(u32 bytes, std::size_t count) : width(bytes), memory(1 + bytes * count) {}
    std::span<u8> bytes() { return std::span(memory).subspan(1); }

    // Copies the element into the low bytes of raw, which assumes a little-endian processor, and
    // then extends the sign by shifting up and down again. The byte 0xF0 is 240 in raw and comes
    // out as -16.
    double get(std::size_t i) {
        i64 raw = 0;
        std::memcpy(&raw, &bytes()[i * width], width);
        return width == 8 ? std::bit_cast<double>(raw)
                          : static_cast<double>(raw << (64 - 8 * width) >> (64 - 8 * width));
    }
    // The value is cut toward zero and only its low bytes are stored: 200 in one byte reads back
    // as -56. The sums rely on this to wrap as the converters do.
    void set(std::size_t i, double value) {
        const i64 raw = width == 8 ? std::bit_cast<i64>(value) : static_cast<i64>(value);
        std::memcpy(&bytes()[i * width], &raw, width);
    }

    u32 width;
    std::vector<u8> memory;
};

tElements makeRandom(u32 width, u32 bits, std::size_t count) {
    std::mt19937 random(width);
    tElements elements(width, count);
    // The shift keeps the sign, so 4 bits give values from -8 to 7. The seed is the width, which
    // makes the samples the same in each run. bits must be from 1 to 32, or the shift is
    // undefined.
    for (std::size_t i = 0; i < count; ++i) elements.set(i, static_cast<i32>(random()) >> (32 - bits));
    return elements;
}

double scaled(double value) { return value * kScaling.gain + kScaling.offset; }
double rightJustified(double value, u32 bits, u32 width) {
    // Integers lose low bits only if they have more than the output can hold: 12 bits into one
    // byte divide by 16. floor matches an arithmetic shift, so -100 becomes -7 and not -6. The
    // maximum with 0 keeps wider output unchanged.
    return width == 8 ? scaled(value) : std::floor(value / std::exp2(std::max(0.0, bits - 8.0 * width)));
}
double leftJustified(double value, u32 from, u32 to) {
    // Aligns the top bits of both widths: from 1 to 4 bytes multiplies by 2^24, and from 2 bytes
    // to 1 divides by 256, where floor turns -300 into -2.
    return to == 8 ? scaled(value) : std::floor(value * std::exp2(8.0 * to - 8.0 * from));
}
// Pairs have codes from 1000 on, by the power of two of their element: widths 1, 2, 4 and 8 give
// 1000, 1001, 1002 and 1003.
tDataType pairOf(u32 width) { return tDataType(1000 + static_cast<u32>(std::countr_zero(width))); }

template <class Check> void forAllWidths(Check check) {
    for (const tInstructionSet set : {tInstructionSet::baseline, tInstructionSet::avx2, tInstructionSet::avx512}) {
        // The sets are listed in ascending order, so the first one that the processor lacks ends
        // the loop. At this point the limit of the previous pass is already gone, and the call
        // tells what the processor really has.
        if (set > getInstructionSet()) return;
        const tInstructionSetLimit limit(set);
        // Without this check a limit that had no effect would let the same code be tested three
        // times.
        ASSERT_EQ(getInstructionSet(), set);
        for (const u32 from : {1, 2, 4})
            for (const u32 to : {1, 2, 4, 8}) {
                SCOPED_TRACE(testing::Message()
                             << from << " to " << to << " bytes, instruction set " << static_cast<int>(set));
                tStatus2 status;
                check(from, to, status);
                EXPECT_EQ(status.getCode(), 0);
            }
    }
}

TEST(Converters, PickEveryStrideInBothJustifications) {
    forAllWidths([](u32 from, u32 to, tStatus2& status) {
        for (const u32 stride : {1, 2, 3})
            for (const u32 bits : {8 * from, 8 * from - 4, 8u}) {
                // Starting at stride - 1 makes the last pick the very last element: with a stride
                // of 3 it is 2 + 306 * 3 = 920 of 921. A wrong start or step thus shows at the end
                // of the source.
                const tSelection selection{kCount, stride - 1, stride};
                tElements source = makeRandom(from, bits, kCount * stride), right(to, kCount), left(to, kCount);
                const tSourceSamples raw{source.bytes(), tDataType(from)};
                EXPECT_EQ(
                    interleaveNormalSignExt(kScaling, raw, bits, selection, {right.bytes(), tDataType(to)}, status),
                    kCount);
                EXPECT_EQ(interleaveNormalLeftJustify(kScaling, raw, selection, {left.bytes(), tDataType(to)}, status),
                          kCount);
                for (u32 i = 0; i < kCount; ++i) {
                    const double value = source.get(selection.start + i * stride);
                    ASSERT_EQ(right.get(i), rightJustified(value, bits, to)) << stride << ' ' << bits << ' ' << i;
                    ASSERT_EQ(left.get(i), leftJustified(value, from, to)) << stride << ' ' << bits << ' ' << i;
                }
            }
    });
}

TEST(Converters, KeepOrSplitPairs) {
    forAllWidths([](u32 from, u32 to, tStatus2& status) {
        // Pairs of 4-byte elements are refused by the converters, which the last test checks.
        if (from == 4) return;
        tElements source = makeRandom(from, 8 * from, 2 * kCount);
        tElements pairs(to, 2 * kCount), first(to, kCount), second(to, kCount), whole(2 * from, kCount);
        const tSourceSamples raw{source.bytes(), pairOf(from)};
        // The count is in pairs, so 307 of them fill 614 elements.
        interleaveNormalLeftJustify(kScaling, raw, {kCount}, {pairs.bytes(), pairOf(to)}, status);
        deinterleaveTwoWfmSignExt(kScaling, raw, kCount, {first.bytes(), tDataType(to)}, second.bytes(), status);
        for (u32 i = 0; i < 2 * kCount; ++i) {
            ASSERT_EQ(pairs.get(i), leftJustified(source.get(i), from, to)) << i;
            // In spite of its name, splitting justifies to the left: the even elements go to first
            // and the odd ones to second, with the same values as the pairs that were kept
            // together.
            ASSERT_EQ((i % 2 ? second : first).get(i / 2), pairs.get(i)) << i;
        }
        // Taken as one integer of twice the width, a pair passes unchanged, so the bytes must be
        // equal.
        interleaveNormalSignExt(kScaling, raw, 16 * from, {kCount}, {whole.bytes(), tDataType(2 * from)}, status);
        EXPECT_EQ(whole.memory, source.memory);
    });
}

TEST(Converters, SumIntoEveryNthElementAndWrap) {
    forAllWidths([](u32 from, u32 to, tStatus2& status) {
        for (const u32 stride : {1, 2, 3}) {
            tElements source = makeRandom(from, 8 * from, kCount), sums(to, kCount * stride), expected = sums;
            // Three passes add to what is already there. In one byte, 100 three times is 300,
            // which wraps to 44; doubles get the offset added in each pass.
            for (int pass = 0; pass < 3; ++pass) {
                EXPECT_EQ(interleaveAndSumSignExt(kScaling, {source.bytes(), tDataType(from)}, 8 * from, kCount,
                                                  {sums.bytes(), tDataType(to)}, stride, status),
                          kCount * stride);
                for (u32 i = 0; i < kCount; ++i)
                    expected.set(i * stride, expected.get(i * stride) + rightJustified(source.get(i), 8 * from, to));
            }
            // Comparing the whole memory also shows that the elements between the strides were
            // left alone.
            EXPECT_EQ(sums.memory, expected.memory) << stride;
        }
    });
}

TEST(Converters, AverageByTheHitsOfEachBin) {
    forAllWidths([](u32 from, u32 to, tStatus2& status) {
        // The bin follows the index in the source and not in the output. With a start of 7 the
        // first element belongs to bin 7 % 5 = 2, the one without hits.
        constexpr u32 hits[]{3, 1, 0, 7, 2}, start = 7, count = 301, fullScale = 127;
        tElements sums = makeRandom(from, 8 * from, start + count), averages(to, count), expected(to, 1);
        divideByArrayCorrectly(kScaling, {sums.bytes(), tDataType(from)}, start, count, hits, fullScale,
                               {averages.bytes(), tDataType(to)}, status);
        for (u32 i = 0; i < count; ++i) {
            const double sum = sums.get(start + i), n = hits[(start + i) % 5];
            if (n == 0) {
                ASSERT_TRUE(to == 8 ? std::isnan(averages.get(i)) : averages.get(i) == 0) << i;
                continue;
            }
            // For doubles the gain is divided by the hits first, since another order may round
            // differently in the last bit. For integers, a sum of 100 from 3 hits into 2 bytes is
            // 100 * 32768 / (3 * 128) = 8533.3, cut to 8533.
            expected.set(0, to == 8 ? sum * (kScaling.gain / n) + kScaling.offset
                                    : sum * (std::exp2(8.0 * to - 1) / (n * (fullScale + 1.0))));
            ASSERT_EQ(averages.get(i), expected.get(0)) << i;
        }
    });
}

TEST(Converters, LeftJustifyInPlace) {
    // The returned factor undoes the shift: 6 bits in one byte move up by 2, so it is 2^-2 = 0.25.
    // With all 16 bits in use nothing moves and it is 1.
    for (const auto& [width, bits, scale] : {std::tuple{1u, 6u, 0.25}, {2, 14, 0.25}, {2, 16, 1}, {4, 24, 0x1p-8}}) {
        tElements before = makeRandom(width, bits, kCount), after = before;
        tStatus2 status;
        EXPECT_EQ(convertRightToLeftJustify({after.bytes(), tDataType(width)}, bits, kCount, status), scale);
        for (u32 i = 0; i < kCount; ++i) ASSERT_EQ(after.get(i) * scale, before.get(i));
    }
}

TEST(Converters, RefuseBeforeTheyWrite) {
    // Input of ones and output of zeros, so that samples written by mistake are seen in out.
    std::vector<u8> in(64, 1), out(64, 0);
    const auto small = std::span(out).first(7);
    const u32 hits[]{1};
    const std::function<void(tStatus2&)> cases[]{
        [&](tStatus2& s) {
            // An empty source with a count of zero is an error and not a conversion of nothing.
            interleaveNormalSignExt({}, {{}, kI8}, 8, {0}, {out, kI8}, s);
        },
        [&](tStatus2& s) {
            interleaveNormalSignExt({}, {in, kI8}, 9, {4}, {out, kI8}, s);
        },
        [&](tStatus2& s) {
            interleaveNormalSignExt({}, {in, kF64}, 8, {4}, {out, kF64}, s);
        },
        [&](tStatus2& s) {
            interleaveNormalSignExt({}, {in, pairOf(4)}, 8, {4}, {out, kI32}, s);
        },
        [&](tStatus2& s) {
            interleaveNormalSignExt({}, {in, kI8}, 8, {4}, {out, pairOf(1)}, s);
        },
        [&](tStatus2& s) {
            // Four elements of 2 bytes need 8 bytes, one more than small has.
            interleaveNormalSignExt({}, {in, kI8}, 8, {4}, {small, kI16}, s);
        },
        [&](tStatus2& s) {
            // The last of 33 elements in steps of 2 has the index 64, just past the 64 bytes.
            interleaveNormalSignExt({}, {in, kI8}, 8, {33, 0, 2}, {out, kI8}, s);
        },
        [&](tStatus2& s) {
            interleaveNormalLeftJustify({}, {in, pairOf(1)}, {4}, {out, kI16}, s);
        },
        [&](tStatus2& s) {
            interleaveNormalLeftJustify({}, {in, pairOf(4)}, {2}, {out, pairOf(4)}, s);
        },
        [&](tStatus2& s) {
            interleaveNormalLeftJustify({}, {in, pairOf(8)}, {2}, {out, pairOf(8)}, s);
        },
        [&](tStatus2& s) {
            deinterleaveTwoWfmSignExt({}, {in, kI16}, 4, {out, kI16}, out, s);
        },
        [&](tStatus2& s) {
            deinterleaveTwoWfmSignExt({}, {in, pairOf(1)}, 8, {out, kI8}, small, s);
        },
        [&](tStatus2& s) {
            // The fifth sum would go to the index 4 * 4 = 16, but out holds only 16 elements of 4
            // bytes.
            interleaveAndSumSignExt({}, {in, kI8}, 8, 5, {out, kI32}, 4, s);
        },
        [&](tStatus2& s) {
            divideByArrayCorrectly({}, {in, kI8}, 0, 4, {}, 127, {out, kI8}, s);
        },
        [&](tStatus2& s) {
            // 61 + 4 = 65 passes the end of the 64 sums by one.
            divideByArrayCorrectly({}, {in, kI8}, 61, 4, hits, 127, {out, kI8}, s);
        },
        [&](tStatus2& s) {
            convertRightToLeftJustify({out, kF64}, 8, 4, s);
        },
    };
    for (const auto& refused : cases) {
        tStatus2 status;
        refused(status);
        EXPECT_EQ(status.getCode(), -223400) << &refused - cases;
        EXPECT_EQ(out, std::vector<u8>(64, 0));
    }
}

}
