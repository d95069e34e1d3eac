// The external forms of the plug-in's settings classes.

#include "framework/runtime/settings.h"
#include "plugin/settings/digital_lines.h"
#include "plugin/settings/empty_settings.h"
#include "plugin/settings/parameter_block_check.h"
#include "tests/allocations.h"
#include "tests/copy_of.h"
#include "tests/plugin/settings/recording_writer.h"
#include "tests/plugin/settings/settings_cases.h"

#include <algorithm>
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <set>
#include <sstream>

namespace {

using nZVORB100::iCloneableExternalizable;
using nZVORB100::tByteReader;

constexpr u32 kPrimitive = 777;

tOwned<iCloneableExternalizable> create(const tSettingsCase& settings) {
    tStatus2 status;
    auto object = createInstanceOf<iCloneableExternalizable>("nZVQLR100::" + settings.name, status);
    EXPECT_EQ(status.getCode(), 0);
    return object;
}

tOwned<iCloneableExternalizable> createFilled(const tSettingsCase& settings) {
    auto object = create(settings);
    settings.fill(*object);
    tStatus2 status;
    if (auto* primitive = castTo<iPrimitiveSettings>(object.get()))
        primitive->setRuntimePrimitiveID(kPrimitive, status);
    return object;
}

tRecordingWriter write(const iCloneableExternalizable& object) {
    tRecordingWriter writer;
    i32 status = 0;
    object.writeExternal(writer, status);
    EXPECT_EQ(status, 0);
    return writer;
}

std::string textOf(const tRecordingWriter& writer) {
    std::string text;
    for (const auto& value : writer.values) text += value.text + " ";
    return text;
}

i32 read(iCloneableExternalizable& object, std::span<const u8> bytes) {
    i32 status = 0;
    tByteReader reader(bytes);
    object.readExternal(reader, status);
    EXPECT_TRUE(status < 0 || reader.isAtEnd());
    return status;
}

// The values that a shorthand stands for.
std::string expand(const std::string& sequence, u32 primitive) {
    std::string text;
    std::istringstream words(sequence);
    for (std::string word; words >> word;) {
        const std::string number = word.substr(1);
        const auto guid = [](const std::string& first) {
            std::string bytes = "b" + first;
            for (int i = 1; i < 16; ++i) bytes += " b0";
            return bytes;
        };
        if (word == "#")
            word = primitive == kNoPrimitive ? "x" : std::to_string(primitive);
        else if (word == "@")
            word = guid("0") + " '' i-1";
        else if (word[0] == '@')
            word = guid(number) + " '" + number + "' i" + number;
        else if (word[0] == 'g')
            word = guid(number);
        else if (word[0] == 'n')
            word = number;
        text += word + " ";
    }
    return text;
}

// Where the counts of lists stand in the bytes.
std::vector<std::size_t> findCounts(const std::string& sequence, const tRecordingWriter& writer) {
    std::vector<std::size_t> offsets;
    for (std::size_t at = sequence.find('n'); at != std::string::npos; at = sequence.find('n', at + 1)) {
        const std::string before = expand(sequence.substr(0, at), kPrimitive);
        offsets.push_back(writer.values[std::ranges::count(before, ' ')].offset);
    }
    return offsets;
}

TEST(SettingsClasses, GoOutInTheirOrderAndComeBack) {
    const auto cases = getSettingsCases();
    EXPECT_EQ(cases.size(), 47u);
    for (const tSettingsCase& settings : cases) {
        SCOPED_TRACE(settings.name);
        const auto fresh = create(settings);
        ASSERT_TRUE(fresh);
        EXPECT_EQ(textOf(write(*fresh)), expand(settings.fresh, kNoPrimitive));

        const auto object = createFilled(settings);
        const tRecordingWriter written = write(*object);
        EXPECT_EQ(textOf(written), expand(settings.filled, kPrimitive));

        EXPECT_EQ(read(*fresh, written.getBytes()), 0);
        EXPECT_EQ(write(*fresh).getBytes(), written.getBytes());

        tStatus2 status;
        const auto copy = copyOf(*object, status);
        ASSERT_TRUE(copy);
        i32 code = 0;
        EXPECT_EQ(copy->getClass(code), object->getClass(code));
        EXPECT_EQ(write(*copy).getBytes(), written.getBytes());
    }
}

TEST(SettingsClasses, RefuseDamagedForms) {
    for (const tSettingsCase& settings : getSettingsCases()) {
        SCOPED_TRACE(settings.name);
        const tRecordingWriter written = write(*createFilled(settings));
        const std::span<const u8> bytes = written.getBytes();
        for (const auto& value : written.values)
            EXPECT_EQ(read(*create(settings), bytes.first(value.offset)), kUndefined) << value.offset;

        for (const std::size_t count : findCounts(settings.filled, written)) {
            std::vector<u8> damaged = written.getBytes();
            std::fill_n(damaged.begin() + static_cast<std::ptrdiff_t>(count) + 1, 4, u8(0xFF)); // behind the type mark
            const auto object = create(settings);
            largestAllocation = 0;
            EXPECT_EQ(read(*object, damaged), kUndefined);
            EXPECT_LT(largestAllocation, 10'000u);
        }
    }
}

// Most classes touch neither writer nor reader on a status that holds an error.
TEST(SettingsClasses, MakeTheirCallsOnAnErrorOnlyWhereTheyDo) {
    std::set<std::string> write, read;
    for (const tSettingsCase& settings : getSettingsCases()) {
        const auto object = create(settings);
        i32 status = -1;
        tRecordingWriter writer;
        object->writeExternal(writer, status);
        if (!writer.values.empty()) write.insert(settings.name);

        tByteReader reader(writer.getBytes());
        object->readExternal(reader, status);
        EXPECT_EQ(status, -1);
        status = 0;
        reader.readU8(status);
        if (status == -1) read.insert(settings.name); // the reader remembers the first error that it was shown
    }
    std::set<std::string> expected{"tAOMemoryMappedSettings", "tAO_FIFOSettings", "tCalPWMSettings",
                                   "tChangeDetectionSettings", "tTarskFREQOUTPrimitiveSettings"};
    EXPECT_EQ(write, expected);
    expected.insert("tAOTimingControllerSettings");
    EXPECT_EQ(read, expected);
}

TEST(LineFilterSettings, TakeOverTheirOwnKindAndAppendWhatTheyRead) {
    nZVQLR100::tTarskLineFilterSettings source, target;
    source.filterEntries = {{1, 2, 3}};
    tStatus2 status;
    source.setRuntimePrimitiveID(kPrimitive, status);
    target.assign(source, status);
    EXPECT_EQ(target.getRuntimePrimitiveID(status), kNoPrimitive);
    EXPECT_EQ(read(target, write(source).getBytes()), 0);
    EXPECT_EQ(target.filterEntries.size(), 2u);

    EXPECT_EQ(status.getCode(), 0);
    target.assign(nZVQLR100::tChangeDetectionSettings(), status);
    EXPECT_EQ(status.getCode(), kWrongInterface);
    EXPECT_EQ(target.filterEntries.size(), 2u);
}

TEST(LineFilterIdentifier, TellsDevicesApartThatHashAlike) {
    nZVQLR100::tTarskLineFilterIdentifier one, other;
    EXPECT_EQ(one.getHashCode(), 0u);
    EXPECT_TRUE(one.equalTo(other));
    one.lineFilterCodesB[7] = other.lineFilterCodesB[7] = 1;
    other.deviceGUID.bytes[15] = 1;
    EXPECT_EQ(one.getHashCode(), 5u);
    EXPECT_EQ(one.getHashCode(), other.getHashCode());
    EXPECT_FALSE(one.equalTo(other));
}

TEST(ParameterBlockCheck, RefusesAMissingBlock) {
    using tCheck = nZVQLR100::tParameterBlockValidateHelper;
    const nZVMRL100::tFixedSizeControlParameterBlock empty(0);
    tStatus2 status(50);
    tCheck::checkNotNull(&empty, status);
    EXPECT_EQ(status.getCode(), 50);
    tCheck::checkNotNull(nullptr, status);
    EXPECT_EQ(status.getCode(), kNullPointer);
}

// Other libraries were linked against these names.
TEST(EmptySettings, AreExportedByNameAndSignature) {
    // clang-format off
    for (const char* member : {
             "_ZN9nZVQLR10014tEmptySettingsC1Ev", "_ZN9nZVQLR10014tEmptySettingsC1ERKS0_",
             "_ZN9nZVQLR10014tEmptySettingsaSERKS0_", "_ZN9nZVQLR10014tEmptySettingsD1Ev",
             "_ZNK9nZVQLR10014tEmptySettings5cloneERi",
             "_ZNK9nZVQLR10014tEmptySettings13writeExternalERN9nZVORB10013iObjectWriterERi",
             "_ZN9nZVQLR10014tEmptySettings12readExternalERN9nZVORB10013iObjectReaderERi",
             "_ZNK9nZVQLR10014tEmptySettings8getClassERi", "_ZN9nZVQLR10014tEmptySettings14staticGetClassERi",
             "_ZN9nZVQLR10014tEmptySettings13___CPPKRLCastEPS0_PKPv",
             "_ZN9nZVQLR10014tEmptySettings13___CPPKRLCastEPKS0_PKPv",
             "_ZN9nZVQLR10014tEmptySettings20___CPPKRLDynamicCastEPKPv",
             "_ZNK9nZVQLR10014tEmptySettings20___CPPKRLDynamicCastEPKPv",
             "_ZN9nZVQLR10014tEmptySettings16___ORBGetTObjectEv", "_ZN9nZVQLR10014tEmptySettings10___classIDE",
             "_ZN9nZVQLR10017tEmptyRuntimeDataC1Ev", "_ZN9nZVQLR10017tEmptyRuntimeDataC1ERKS0_",
             "_ZN9nZVQLR10017tEmptyRuntimeDataaSERKS0_", "_ZN9nZVQLR10017tEmptyRuntimeDataD1Ev",
             "_ZNK9nZVQLR10017tEmptyRuntimeData9serializeERN9nZVORB10013iObjectWriterERi",
             "_ZN9nZVQLR10017tEmptyRuntimeData11deserializeERN9nZVORB10013iObjectReaderERi",
             "_ZNK9nZVQLR10017tEmptyRuntimeData11checkStatusERi",
             "_ZNK9nZVQLR10017tEmptyRuntimeData11checkStatusERN10nZVMDBG1008tStatus2E",
             "_ZNK9nZVQLR10017tEmptyRuntimeDataeqERKS0_", "_ZNK9nZVQLR10017tEmptyRuntimeDataneERKS0_"})
        EXPECT_TRUE(dlsym(RTLD_DEFAULT, member)) << member;
    // clang-format on
}

TEST(EmptySettings, KeepTheirPrimitiveIDAndCastToThemselves) {
    using nZVQLR100::tEmptySettings;
    tStatus2 status;
    tEmptySettings source, target;
    source.setRuntimePrimitiveID(kPrimitive, status);
    target = source;
    EXPECT_EQ(target.getRuntimePrimitiveID(status), kPrimitive);
    EXPECT_EQ(std::as_const(target).___CPPKRLDynamicCast(&tEmptySettings::___classID), &target);
    EXPECT_EQ(std::as_const(target).___CPPKRLDynamicCast(&tEmptySettings::___classID + 1), nullptr);
    EXPECT_EQ(castTo<tEmptySettings>(&target.___ORBGetTObject()), &target);
}

TEST(EmptyRuntimeData, TakesNoBytesAndIsAlwaysEqual) {
    nZVQLR100::tEmptyRuntimeData source, target(source);
    i32 code = 0;
    tStatus2 status;
    nZVORB100::tByteWriter writer;
    source.serialize(writer, code);
    EXPECT_TRUE(writer.getBytes().empty());
    tByteReader reader(writer.getBytes());
    (target = source).deserialize(reader, code);
    target.checkStatus(code);
    target.checkStatus(status);
    EXPECT_EQ(std::tuple(code, status.getCode(), source == target, source != target), std::tuple(0, 0, 1u, 0u));
}

}
