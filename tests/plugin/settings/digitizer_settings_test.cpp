// The settings of digitizers: their default bytes, their external form, and their copies.

#include "framework/runtime/identifiers.h"
#include "plugin/settings/digitizer.h"
#include "tests/allocation_sweep.h"
#include "tests/external_form.h"

#include <algorithm>

namespace {

using namespace nZVHSDR4QLR100;
using tBytes = std::vector<u8>;
using nZVORB100::tValueType;

// A form of 32-bit words and bytes, taken apart. A block is a run of bytes with its length in front.
struct tParsedForm {
    // `at` walks the bytes in step with the reader and stops at the first object tag, so whatever
    // follows that tag is left out. Only u32 and u8 values may come before it, because nothing
    // else moves `at` on.
    explicit tParsedForm(const nZVORB100::iExternalizable& object) {
        const tBytes form = formOf(object);
        i32 status = 0;
        nZVORB100::tByteReader reader(form);
        for (std::size_t at = 0; at < form.size() && form[at] != u8(tValueType::object);) {
            // A word takes 5 bytes, its tag and four of value; a byte takes 2, so a value is never
            // mistaken for a tag.
            if (form[at] == u8(tValueType::u32)) words.push_back(reader.readU32(status)), at += 5;
            tBytes run;
            for (; at < form.size() && form[at] == u8(tValueType::u8); at += 2) run.push_back(reader.readU8(status));
            // The word just before a run is taken as its length only if the two agree, and then it
            // leaves `words`. Otherwise the run is dropped and the word stays. A run therefore
            // needs a word somewhere ahead of it.
            if (!run.empty() && run.size() == words.back()) blocks.push_back(run), words.pop_back();
        }
    }

    std::vector<u32> words;
    std::vector<tBytes> blocks;
};

// Computes a CRC-32 bit by bit, lowest bit first, as one running value over all blocks. Moving a
// boundary between two blocks does not change the result, and no bytes at all give 0.
u32 crcOf(const std::vector<tBytes>& blocks) {
    u32 crc = ~0u;
    for (const tBytes& block : blocks)
        for (const u8 byte : block) {
            crc ^= byte;
            for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320 : 0);
        }
    return ~crc;
}

// Starts the checksum afresh for each block, so a mismatch shows which block has changed.
std::vector<u32> eachCrcOf(const std::vector<tBytes>& blocks) {
    std::vector<u32> crcs;
    for (const tBytes& block : blocks) crcs.push_back(crcOf({block}));
    return crcs;
}

// Gives every byte a value that is not 0, reserved ones too, and no two words the same.
template <class... T> void fill(T&... blocks) {
    // Lives on between calls with the same argument types, so filling the same kind of block again
    // gives other bytes.
    static u32 seed = 1;
    const auto fillOne = [](auto& block) {
        // Covers the whole object representation. The remainder plus 1 lies in 1 to 255: from seed
        // 1 the next seed is 1015568748, its upper half is 15496, 15496 % 255 is 196, and the
        // first byte becomes 197.
        for (u8& byte : std::span(reinterpret_cast<u8*>(&block), sizeof block))
            byte = static_cast<u8>(1 + ((seed = seed * 1664525 + 1013904223) >> 16) % 255);
    };
    (fillOne(blocks), ...);
}

const tGeneralIdentifier kIdentifier({{1, 2, 3}}, "Scope", 7);

// The channel count has to be set before the fill, which writes into channels[0] and channels[1].
tOwned<tGroupedKSettings> filledK() {
    tStatus2 status;
    auto k = createByName<tGroupedKSettings>("nZVHSDR4QLR100::tGroupedKSettings");
    k->setRuntimePrimitiveID(11, status);
    k->setChannelCount(2, status);
    k->setResourceIdentifier(kIdentifier, status);
    fill(k->device, k->memory, k->routing, k->acquisition, k->clocking, k->trigger, k->extension, k->channels[0],
         k->channels[1]);
    k->trailer = 12;
    return k;
}

tOwned<tGroupedUSettings> filledU() {
    tStatus2 status;
    auto u = createByName<tGroupedUSettings>("nZVHSDR4QLR100::tGroupedUSettings");
    u->setRuntimePrimitiveID(21, status);
    u->setIdentityAndChannelCount({{4, 5, 6}}, 2, status);
    fill(u->ris, u->timing, u->fetch, u->acquisition, u->channels[0], u->channels[1]);
    u->configurationPrimitiveId = 22;
    u->ospPrimitiveId = 23;
    return u;
}

tOwned<tOspKSettings> filledOsp() {
    tStatus2 status;
    auto osp = createByName<tOspKSettings>("nZVHSDR4QLR100::tOspKSettings");
    osp->setRuntimePrimitiveID(31, status);
    // Makes one channel and three ddcs, the records that the lines below index.
    osp->setEntryCounts(1, 3, status);
    osp->setResourceIdentifier(kIdentifier, status);
    osp->firstWord = 32;
    osp->channels[0].coefficients = {33, 34};
    // The four coefficient lists have the lengths 2, 4, 1 and 5, so a swap of two lists shows in
    // the words of the form.
    osp->finalStageCoefficients = {35, 36, 37, 38};
    osp->firstStageCoefficients = {39};
    osp->resamplerCoefficients = {40, 41, 42, 43, 44};
    fill(osp->channels[0].entry, osp->ddcs[0], osp->ddcs[1], osp->ddcs[2], osp->filterChain, osp->general,
         osp->trigger);
    return osp;
}

tOwned<tStreamSettings> filledStream() {
    tStatus2 status;
    auto stream = createByName<tStreamSettings>("nZVHSDR4QLR100::tStreamSettings");
    stream->setRuntimePrimitiveID(51, status);
    stream->megaSupervisorId = 52;
    stream->streamIndex = 53;
    // Copies the settings out of a temporary, so the stream must hold them by itself once that is
    // gone.
    stream->userSettings = *filledU();
    return stream;
}

TEST(DigitizerSettings, DefaultBlocksHaveTheirBytes) {
    tStatus2 status;
    tGroupedKSettings k;
    EXPECT_EQ(eachCrcOf(tParsedForm(k).blocks),
              (std::vector<u32>{0xFF46DF29, 0x5BCF401A, 0x1AAE9ED4, 0x7BD5C66F, 0x941F43D4, 0xD2CC329D, 0x370953F6}));
    EXPECT_EQ(crcOf(tParsedForm(k).blocks), 0x24344F60u);
    EXPECT_EQ(tParsedForm(k).words, (std::vector<u32>{kNoPrimitive, 0, 1, 0}));
    k.setChannelCount(4, status);
    fill(k.channels[2]);
    // Going down to no channels and back up to three brings index 2 into use again after it was
    // filled; its old bytes must not come back.
    k.setChannelCount(0, status);
    k.setChannelCount(3, status);
    EXPECT_EQ(crcOf({tParsedForm(k).blocks.back()}), 0xFA057AEAu) << "a new channel, not the dropped one";
    EXPECT_EQ(k.getSerializedSize(), 1272u);

    tGroupedUSettings u;
    EXPECT_EQ(eachCrcOf(tParsedForm(u).blocks), (std::vector<u32>{0xEBF9FFD4, 0x4961102B, 0x29CB3AFD, 0xFF46DF29}));
    EXPECT_EQ(crcOf(tParsedForm(u).blocks), 0x11A3634Au);
    u.setIdentityAndChannelCount({}, 1, status);
    // Parentheses make this 88 bytes of zero; braces would make a single byte with the value 88.
    EXPECT_EQ(tParsedForm(u).blocks.back(), tBytes(88));
    EXPECT_EQ(u.getSerializedSize(), 1108u);

    tOspKSettings osp;
    EXPECT_EQ(crcOf(tParsedForm(osp).blocks), 0xF891B0E7u);
    osp.setEntryCounts(2, 2, status);
    using tEntry = std::array<u32, 4>;
    using tDdc = std::array<u32, 8>;
    // The bit_cast compiles only if an entry is exactly 16 bytes, and the one below only if a ddc
    // is exactly 32.
    EXPECT_EQ(std::bit_cast<tEntry>(osp.channels[1].entry), (tEntry{0, 0, 65535, 0}));
    EXPECT_EQ(std::bit_cast<tDdc>(osp.ddcs[1]), (tDdc{0, 0, 0, 0, 49152, 0, 1, 2}));
    EXPECT_EQ(osp.getSerializedSize(), 328u);
    EXPECT_EQ(filledOsp()->getSerializedSize(), 16 + 24 + 8 + 3 * 36 + 4 * (48 + 10u));
}

TEST(DigitizerSettings, WordsStandInTheirOrder) {
    EXPECT_EQ(tParsedForm(*filledK()).words, (std::vector<u32>{11, 2, 12, 1}));
    EXPECT_EQ(tParsedForm(*filledStream()).words, (std::vector<u32>{51, 52, 53, 21, 2, 22, 23}));
    // After the primitive ID, the first word and the two entry counts come the list lengths 2, 4,
    // 1 and 5. Block lengths are not among the words, as tParsedForm takes them out.
    EXPECT_EQ(tParsedForm(*filledOsp()).words, (std::vector<u32>{31, 32, 1, 3, 2, 4, 1, 5, 1}));
}

template <class T> void expectToSurvive(tOwned<T> source) {
    tStatus2 status;
    const tBytes form = formOf(*source);
    T read;
    EXPECT_EQ(readForm(read, form), 0);
    // Reading into an object that is already full would show entries that are appended instead of
    // replaced.
    EXPECT_EQ(readForm(read, form), 0) << "replaces what the first has left";
    EXPECT_EQ(formOf(read), form);
    expectToSurviveDamage(*source);

    tOwned<T> copy;
    // A run that has not succeeded may leave no copy, so the form is only taken when
    // `hasSucceeded` is true.
    sweepAllocations([&](tStatus2& own) { copy = copyOf(*source, own); },
                     [&](bool hasSucceeded) { EXPECT_TRUE(!hasSucceeded || formOf(*copy) == form); });
    copy = copyOf(*source, status);
    // The source goes first, so that a copy which still leaned on its memory would not pass.
    source.reset();
    EXPECT_EQ(formOf(*copy), form);
}

TEST(DigitizerSettings, SurviveCloningTheExternalFormAndDamageToIt) {
    expectToSurvive(filledK());
    expectToSurvive(filledU());
    expectToSurvive(filledOsp());
    expectToSurvive(filledStream());
}

// fill() leaves no zero byte, so each zero counted here was put there in writing the form. The
// counts stand in block order, with the two channels last: 3 zeros each for K, 4 each for U.
TEST(DigitizerSettings, ReservedBytesAreWrittenAsZero) {
    const auto zerosIn = [](const tBytes& block) { return std::ranges::count(block, 0); };
    const auto zerosOf = [&](const auto& settings) {
        std::vector<long> counts;
        for (const tBytes& block : tParsedForm(*settings).blocks) counts.push_back(zerosIn(block));
        return counts;
    };
    EXPECT_EQ(zerosOf(filledK()), (std::vector<long>{24, 2, 16, 0, 0, 0, 0, 3, 3}));
    EXPECT_EQ(zerosOf(filledU()), (std::vector<long>{48, 90, 32, 24, 4, 4}));
}

TEST(DigitizerSettings, ABlockOfAnotherLengthIsRefused) {
    for (const u8 length : tBytes{239, 241}) {
        tBytes form = formOf(tGroupedKSettings());
        // Bytes 0 to 4 are the tag and value of the first word and byte 5 is the next tag, so byte
        // 6 is the low byte of the length. 239 and 241 lie one to either side of the right length.
        form[6] = length; // of the first block
        tGroupedKSettings k;
        EXPECT_EQ(readForm(k, form), -50150);
    }
}

TEST(DigitizerSettings, TriggerListsAreCopiedButDoNotTravel) {
    const auto source = filledU();
    source->triggerLevels = {1, 2};
    source->triggerLowerLimits = {3};
    tGroupedUSettings target = *source;
    EXPECT_EQ(target.triggerLowerLimits, source->triggerLowerLimits);
    target.triggerLevels = {9};
    // Taken while the target already has as many channels as the source, so neither the read nor
    // the assignment below has a reason to move them.
    const auto* const channel = target.channels.data();
    EXPECT_EQ(readForm(target, formOf(*source)), 0);
    EXPECT_EQ(target.triggerLevels, std::vector<u32>{9});

    target = *source;
    EXPECT_EQ(target.channels.data(), channel) << "builders point into the channel records";
    // Has to come after the assignment above, which has already given the target room for lists of
    // these sizes. The repeated assignment has no expectation of its own; it passes by not
    // throwing.
    const tFailingAllocation none(0);
    target = *source;
}

TEST(DigitizerSettings, TheIdentifierStaysWithoutANewOneAndGoesWithAWrongOne) {
    const auto k = filledK();
    const auto osp = filledOsp();
    EXPECT_EQ(readForm(*k, formOf(tGroupedKSettings())), 0);
    EXPECT_EQ(readForm(*osp, formOf(tOspKSettings())), 0);
    EXPECT_TRUE(k->identifier->equalTo(kIdentifier) && osp->identifier->equalTo(kIdentifier));

    // Separate statuses keep the error of the first setter from standing in for that of the
    // second.
    tStatus2 first, second;
    k->setResourceIdentifier(tGroupedUSettings(), first);
    osp->setResourceIdentifier(tGroupedUSettings(), second);
    EXPECT_EQ(first.getCode(), -223430);
    EXPECT_EQ(second.getCode(), -223430);
    EXPECT_FALSE(k->identifier || osp->identifier);
}

// Sizes count all components, so 1001 has 2 components and 4 bytes in all. The refused codes 0, 3,
// 999 and 1004 lie next to or between valid ones and yield 1 along with the error.
TEST(DataType, KnowsItsComponentsAndSize) {
    constexpr struct {
        u32 code, components, size;
        i32 status;
    } kCases[] = {{1, 1, 1, 0},    {2, 1, 2, 0},     {4, 1, 4, 0},  {8, 1, 8, 0},  {1000, 2, 2, 0}, {1001, 2, 4, 0},
                  {1002, 2, 8, 0}, {1003, 2, 16, 0}, {0, 1, 1, -1}, {3, 1, 1, -1}, {999, 1, 1, -1}, {1004, 1, 1, -1}};
    for (const auto& [code, components, size, expected] : kCases) {
        tStatus2 first, second, failed(-7);
        EXPECT_EQ(tDataType(code).getNumComponents(first), components) << code;
        EXPECT_EQ(tDataType(code).getSampleSize(second), size) << code;
        EXPECT_TRUE(first.getCode() == expected && second.getCode() == expected) << code;
        // A status that comes in with an error gives size 1 whatever the code, so even 1003 yields
        // 1 here and not 16.
        EXPECT_EQ(tDataType(code).getSampleSize(failed), 1u);
    }
}

}
