// Where the constants of the lab board's instruments lie.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/channel.h"
#include "plugin/boards/instrument_items.h"
#include "plugin/hardware/eeprom/lab_content_map.h"

#include <gtest/gtest.h>

namespace {

using namespace nInstrumentItem;
using namespace nZVQLP100;

// A new map looks in the self-calibration area, whose date is at 64. In the external area the date
// is at 400, and relative to the area it is at 0, so the date opens the area and the coefficient
// at 508 lies 108 bytes into it.
TEST(EEPROMContentMap, CountsFromTheStartOfTheEEPROMOrOfTheArea) {
    tDCalEEPROMContentMap map;
    tStatus2 status;
    EXPECT_EQ(map.headerItemLocation(kCalibrationDate, status).address, 64u);
    map.setArea(kExternalCalibration);
    EXPECT_EQ(map.headerItemLocation(kCalibrationDate, status).address, 400u);
    EXPECT_EQ(map.coefficientLocation({3, 1, 0, {{-1, 0}, {1, 0}}, 0}, status).address, 508u);
    map.setAbsolute(false);
    EXPECT_EQ(map.headerItemLocation(kCalibrationDate, status).address, 0u);
    EXPECT_EQ(map.infoItemLocation(kCalibrationPassword, status).address, 736u);
    EXPECT_EQ(status.getCode(), 0);
}

TEST(EEPROMContentMap, FindsTableItemsWhateverTheAreaAndRefusesOtherLookups) {
    tDCalEEPROMContentMap map;
    map.setArea(kExternalCalibration);
    // Only the first row spells out std::tuple: it settles the element type, and the braces after
    // it convert to that. Kinds 1 and 5 and row 3 of kind 0 are refused with address 0.
    for (const auto& [kind, row, address, code] :
         {std::tuple{0u, 0u, 916u, 0}, {4, 2, 929, 0}, {1, 0, 0, -50003}, {5, 0, 0, -50003}, {0, 3, 0, -50003}}) {
        tStatus2 status;
        EXPECT_EQ(map.tableItemLocation(kind, row, status).address, address);
        EXPECT_EQ(status.getCode(), code);
    }
    // Both lookups have the same signature, so one loop can call them through a pointer to member.
    // They fail for good, with all bits set instead of an address of 0.
    for (const auto lookUp : {&tDCalEEPROMContentMap::unsupportedLocation, &tDCalEEPROMContentMap::unsupportedSize}) {
        tStatus2 status;
        EXPECT_EQ((map.*lookUp)(0, status), 0xFFFFFFFF);
        EXPECT_EQ(status.getCode(), -50256);
    }
    tEEPROMLayout layout;
    layout.auxiliaryWord = 7;
    map.setLayout(layout);
    EXPECT_EQ(map.getAuxiliaryLayoutWord(), 7u);
}

TEST(EEPROMContentMap, FindsTheConstantThatAContextDescribes) {
    struct tCase {
        const char16_t* channel;
        u32 item, kind;
        bool hasRange;
        u32 address;
        i32 code;
    };
    // Item 0 of the dmm needs a measurement type and a range to be found, while its input
    // resistance needs neither. The row with kind 1 lacks a range as well but expects -50003, so
    // the kind is judged before the range. The last row leaves out the channel.
    const tCase cases[]{{u"Dev1/scopeCh1", kScopeAmplifier, kGainCoefficient, false, 1924, 0},
                        {u"Dev1/dmm", 0, kOffsetCoefficient, true, 1976, 0},
                        {u"Dev1/dmm", kInputResistance, kOffsetCoefficient, false, 1792, 0},
                        {u"Dev1/dmm", 0, kOffsetCoefficient, false, 0, -50150},
                        {u"Dev1/dmm", 0, 1, false, 0, -50003},
                        {nullptr, kScopeAmplifier, kGainCoefficient, false, 0, -50150}};
    for (const tCase& test : cases) {
        tStatus2 status;
        tCalibrationContext context;
        if (test.channel) context.setValue(kPhysicalChannel, test.channel, status);
        context.setValue(kCalibrationItem, test.item, status);
        context.setValue(kCoefficientKind, test.kind, status);
        if (test.hasRange) {
            context.setValue(kMeasurementType, tUsageTypeAI::voltage, status);
            context.setValue(kRangeLow, -10.0, status);
            context.setValue(kRangeHigh, 10.0, status);
        }
        // The map is new and no area is chosen, so the addresses are those of self-calibration:
        // 1976 and 1792 are also expected for that area in the next test.
        EXPECT_EQ(tHarloEEPROMContentMap().locateCalibrationItem(context, status).address, test.address)
            << &test - cases;
        EXPECT_EQ(status.getCode(), test.code) << &test - cases;
    }
}

// Only the part after the slash picks the instrument, in upper or lower case. Both ends of a range
// have to match: -10 to 9 finds nothing where -10 to 10 is found. The same constant has its own
// place in each area, such as 1976 and 1656 for the offset of the dmm at 10 V, 320 bytes apart,
// unless it is kept once for both. A lookup that fails gives address 0 along with its code.
TEST(EEPROMContentMap, FindsTheConstantsOfInstruments) {
    constexpr u32 self = kSelfCalibration, external = kExternalCalibration;
    constexpr u32 gain = tInstrumentConstant::kGain, offset = tInstrumentConstant::kOffset;
    constexpr u32 voltage = u32(tUsageTypeAI::voltage), acCurrent = u32(tUsageTypeAI::acCurrent),
                  resistance = u32(tUsageTypeAI::resistance);
    struct tCase {
        tInstrumentConstant wanted;
        u32 area, address;
        i32 code;
    };
    // clang-format off
    const tCase cases[]{
        {{u"Dev1/SCOPECH1", kScopeAmplifier, offset},           external, 1600, 0},
        {{u"Dev1/scopeCh1", kScopeAmplifier, gain},             external, 1604, 0},
        {{u"Dev1/_ai16", kRange, gain},                         self,     1916, 0},
        {{u"Dev1/vpsPos", 14764, offset},                       self,     1832, 0},
        {{u"FGenBench/vpsPos", 14764, offset},                  self,     1832, 0}, // the device's name does not count
        {{u"Dev1/vpsNeg", 14764, offset},                       self,     1816, 0},
        {{u"Dev1/fgen", 14789, gain},                           external, 1588, 0},
        {{u"Dev1/_base", kBaseVoltage, gain},                   external, 1852, 0},
        {{u"Dev1/_base", kBaseVoltage, offset},                 self,     0,    -50003}, // it has gains only
        {{u"Dev1/dmm", 0, offset, voltage, -10.0, 10.0},        self,     1976, 0},
        {{u"Dev1/dmm", 0, gain, acCurrent, -0.5, 0.5},          self,     1800, 0}, // kept for both calibrations
        {{u"Dev1/dmm", 0, offset, voltage, -10.0, 10.0},        external, 1656, 0},
        {{u"Dev1/dmm", 0, offset, resistance, 0.0, 1e8},        self,     1744, 0},
        {{u"Dev1/dmm", kInputResistance, offset},               self,     1792, 0},
        {{u"Dev1/dmm", 0, offset, voltage, -10.0, 9.0},         self,     0,    -50003},
        {{u"Dev1/dmm", 0, offset, 1, -10.0, 10.0},              self,     0,    -50150},
        {{u"Dev1/fgen", 1, gain},                               self,     0,    -50003},
        {{u"Dev1/fgen", 14789, 1},                              self,     0,    -50003},
        {{u"Dev1/fgen", 14789, gain},                           14695,    0,    -50150},
        {{u"vpsPos/ai0", 14764, gain},                          self,     0,    -50003}, // a device of that name
    };
    // clang-format on
    for (const tCase& test : cases) {
        // A new map for each case keeps the area of one from carrying over to the next.
        tHarloEEPROMContentMap map;
        map.setArea(test.area);
        tStatus2 status;
        EXPECT_EQ(map.locateCalibrationItem(test.wanted, status).address, test.address) << "case " << &test - cases;
        EXPECT_EQ(status.getCode(), test.code) << "case " << &test - cases;
    }
}

}
