// The map of the lab board's oscilloscope, on the simulated board.

#include "framework/runtime/driver_broker.h"
#include "framework/runtime/usb4471_driver_client.h"
#include "plugin/digitizer/eeprom/driver_eeprom_proxy.h"
#include "plugin/digitizer/eeprom/lanvex_map.h"
#include "simulation/computer.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/digitizer/eeprom/digitizer_settings.h"
#include "tests/plugin/digitizer/eeprom/memory_eeprom.h"

namespace {

using namespace nZVHSDR4QLR100;
using nDriverRequest::kReadDigitizerEEPROM, nDriverRequest::kWriteDigitizerEEPROM;
using namespace nChecksum;
using tImage = std::array<u8, 768>;

constexpr const char* kTrimCap = "TrimCap2;Channel=1;Range=1.000000e+001;";

u32 zipCrcOf(const tImage& image) {
    u32 crc = ~0u;
    for (const u8 byte : image) {
        crc ^= byte;
        for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320 : 0);
    }
    return ~crc;
}

struct tScope {
    tScope(nSimulation::tComputer& computer, nSimulation::tBoardOptions options)
        : board(computer.plug(options)), image(board.digitizerEEPROM->bytes), driver(board.getGUID()), proxy(&driver) {}

    nSimulation::tBoard& board;
    tImage& image;
    const tDriverProxy driver;
    tDriverEepromProxy proxy;
};

struct LanvexMap : testing::Test {
    ~LanvexMap() override { EXPECT_EQ(status.getCode(), 0); }

    const tDigitizerSettings settings;
    nSimulation::tComputer computer;
    tScope scope{computer, {.productID = 0x73E7}};
    const tImage factoryImage = scope.image;
    tStatus2 status;
    tLanvexEepromMap map{0x73E7, status};
};

TEST_F(LanvexMap, WritesTheImageOfANewBoard) {
    for (const u32 product : {0x73E7, 0x7314}) {
        tScope blank(computer, {.productID = product, .blankEEPROM = true});
        EXPECT_EQ(blank.image, tImage{});
        tLanvexEepromMap fresh(product, status);
        open(fresh, blank.proxy, status);
        fresh.resetAllToDefaults(status);
        fresh.commit(status);
        EXPECT_EQ(blank.image, tScope(computer, {.productID = product}).image) << std::hex << product;
        EXPECT_EQ(blank.board.log.getRequests().size(), 2u);
    }
    EXPECT_EQ(zipCrcOf(factoryImage), 0x2CF228DFu);

    open(map, scope.proxy, status);
    map.verifyChecksums(status);
    const std::tuple<std::string_view, u32, u16> checksums[]{{kPrefix1, 729, 0xFD8F},  {kCalTable1, 105, 0x54AF},
                                                             {kExtCal1, 119, 0xC69E},  {kExtCal2, 123, 0x8D7F},
                                                             {kSelfCal1, 137, 0xF08A}, {kSelfCal2, 141, 0xFD5F}};
    for (const auto& [name, address, value] : checksums) {
        EXPECT_EQ(map.getU16Value(name, status), value) << name;
        EXPECT_EQ(scope.image[address] | scope.image[address + 1] << 8, value) << name;
    }
    EXPECT_EQ(map.getEntryStatistics(status).count, 235u);
    EXPECT_EQ(map.getOnboardMemorySize(status), 8388606u);
}

TEST_F(LanvexMap, TellsWhichAreaIsDamaged) {
    open(map, scope.proxy, status);
    for (const auto& [address, code] : {std::pair{16, -200152}, {70, -200152}, {300, -200437}, {500, -200549}}) {
        scope.image = factoryImage;
        scope.image[address] ^= 0xFF;
        map.read(status);
        EXPECT_EQ(CODE_OF(map.verifyChecksums(own)), code) << address;
    }
    map.acceptChecksum(kSelfCal2, status);
    map.verifyChecksums(status);
}

TEST_F(LanvexMap, DumpsADamagedImage) {
    open(map, scope.proxy, status);
    for (const u8 fill : {0xFF, 0xD8}) { // erased, and texts that are no UTF-16
        scope.image.fill(fill);
        map.read(status);
        EXPECT_EQ(std::ranges::count(map.dump(status), '\n'), 159);
    }
}

TEST_F(LanvexMap, RangesOfAGroupShareAField) {
    open(map, scope.proxy, status);
    const double ranges[]{0.04, 0.1, 0.2, 0.4, 1, 2, 4, 10, 20, 40};
    const auto key = [&](const char* base, double range) {
        return base + ("Bandwidth=5.000000e+007;Channel=1;Impedance=1.000000e+006;" + rangeKeyPart(range, status));
    };
    for (int i = 0; i < 10; ++i) { // the last store into a field stays
        map.setUnsignedValue(key("OffsetDac;", ranges[i]), i, status);
        map.setFloatValue(key("OffsetDacRange;", ranges[i]), i, status);
    }
    std::vector<double> dacs, dacRanges;
    for (const double range : ranges) {
        dacs.push_back(map.getDoubleValue(key("OffsetDac;", range), status));
        dacRanges.push_back(map.getDoubleValue(key("OffsetDacRange;", range), status));
    }
    EXPECT_EQ(dacs, (std::vector<double>{0, 7, 8, 9, 7, 8, 9, 7, 8, 9}));
    EXPECT_EQ(dacRanges, (std::vector<double>{3, 3, 3, 3, 6, 6, 6, 9, 9, 9}));
    map.resetEntryToDefault(key("OffsetDac;", 0.4), status);
    EXPECT_EQ(map.getU32Value(key("OffsetDac;", 40), status), 2048u);
}

TEST_F(LanvexMap, ResetsAndRevertsExactlyAnArea) {
    tLanvexEepromMap defaults(0x73E7, status);
    open(defaults, scope.proxy, status);
    scope.image.fill(0x11);
    tLanvexEepromMap asRead(0x73E7, status);
    open(asRead, scope.proxy, status);
    open(map, scope.proxy, status);

    const auto areaOf = [](const std::string& name) -> std::string {
        if (name.starts_with("Reserved;") || name.starts_with("Checksum")) return "";
        if (name.starts_with("OffsetDac;") || name.starts_with("ActualOffset;")) return "kSelfCal;";
        const std::size_t channel = name.find("Channel=");
        return channel == name.npos ? "kFactoryArea;" : "kExtCal;kGainOffset" + name.substr(channel + 8, 2);
    };
    for (const char* area : {"kGainOffset1;", "kExtCal;", "kSelfCal;", "kFactory", "", "kNowhere;"}) {
        const auto expect = [&](const iEepromMap& inArea) {
            for (const std::string& name : map.getEntryNames(status)) {
                const bool isSelected = !areaOf(name).empty() && areaOf(name).find(area) != name.npos;
                EXPECT_TRUE(map.getValue(name, status).equals((isSelected ? inArea : asRead).getValue(name, status)))
                    << name << " after " << area;
            }
        };
        map.resetAreaToDefaults(area, status);
        expect(defaults);
        map.revertAreaToStored(area, status);
        expect(asRead);
    }
    map.resetEntryToDefault("SuffixAddr;", status);
    EXPECT_EQ(map.getU16Value("SuffixAddr;", status), 729);
}

TEST_F(LanvexMap, WithoutAChannelReadsZerosAndCommits) {
    tDriverEepromProxy nowhere(nullptr);
    open(map, nowhere, status);
    EXPECT_EQ(map.getU32Value(kTrimCap, status), 0u);
    map.resetAllToDefaults(status);
    map.commit(status);
    EXPECT_EQ(map.getU32Value(kTrimCap, status), 15u);
}

TEST_F(LanvexMap, NeedsItsSettingsAndALayoutThatFits) {
    for (const char* setting : {"CalibrationPassword", "FactoryPassword", "VendorID"}) {
        const tDigitizerSettings incomplete(setting);
        tStatus2 own;
        tLanvexEepromMap(0x73E7, own).finishDefinition(own);
        EXPECT_EQ(own.getCode(), -50204);
        EXPECT_TRUE(mentions(own, setting));
    }
    EXPECT_EQ(CODE_OF(tLanvexEepromMap({1, 2, 3}, {}, {}, own).finishDefinition(own)), -223426);
    EXPECT_EQ(CODE_OF(tLanvexEepromMap({}, {}, {1, 2, u"123456789"}, own).finishDefinition(own)), -223400);

    map.attachEeprom(&scope.proxy, status);
    map.finishDefinition(status);
    map.declareEntry("Further;", 764, {u32{}, 4, status}, {}, {}, status);
    map.read(status);
    map.setUnsignedValue("Further;", 7, status);
    map.commit(status);
    EXPECT_EQ(scope.image[764], 7);
}

TEST_F(LanvexMap, AFailedRequestLeavesTheOldOrTheNewImage) {
    const auto change = [&](iEepromMap& own, tStatus2& outcome) {
        own.read(outcome);
        own.setUnsignedValue(kTrimCap, 9, outcome);
        own.commit(outcome);
        own.read(outcome);
    };
    open(map, scope.proxy, status);
    change(map, status);
    const tImage changed = scope.image;
    ASSERT_NE(changed, factoryImage);
    for (std::size_t failing = 0; failing < 3; ++failing) {
        scope.image = factoryImage;
        tLanvexEepromMap own(0x73E7, status);
        open(own, scope.proxy, status);
        scope.board.log.failRequest(failing, -50405);
        tStatus2 outcome;
        change(own, outcome);
        EXPECT_EQ(outcome.getCode(), -50405);
        EXPECT_EQ(scope.image, failing < 2 ? factoryImage : changed);
        own.setUnsignedValue(kTrimCap, 9, status); // without another read
        own.commit(status);
        EXPECT_EQ(scope.image, changed);
    }
}

TEST_F(LanvexMap, AFailedAllocationLeavesTheOldOrTheNewImage) {
    open(map, scope.proxy, status);
    sweepAllocations(
        [&](tStatus2& own) {
            guarded(own, [&] {
                map.read(own);
                map.setUnsignedValue(kTrimCap, map.getU32Value(kTrimCap, own) + 1, own);
                map.commit(own);
            });
        },
        [&](bool) {
            EXPECT_EQ(map.getWideTextValue("ModuleName;", status), u"USB-3306");
            map.read(status);
            map.verifyChecksums(status);
            scope.board.clearRecords();
        });
}

TEST_F(LanvexMap, OpeningSurvivesFailedAllocationsAndALookupNeedsNone) {
    sweepAllocations(
        [&](tStatus2& own) {
            guarded(own, [&] {
                tLanvexEepromMap small({}, {}, {0x73E7, 3306, u"USB-3306"}, own);
                open(small, scope.proxy, own);
            });
        },
        [&](bool) { scope.board.clearRecords(); });

    open(map, scope.proxy, status);
    const tFailingAllocation failure(0);
    EXPECT_EQ(map.getF32Value("CalTemperature;CalType=Ext;", status), 25.0f);
}

TEST_F(LanvexMap, IsReachedThroughTheDriverClient) {
    const auto client = tDriverBroker::createDriverClient(scope.driver, status);
    const auto* digitizer =
        nZVMRL120::queryInterface<iUSB4471DriverClient>(*client, "nZVHSDR4QLR100::iUSB4471DriverClient", status);
    ASSERT_NE(digitizer, nullptr);
    tDriverEepromProxy proxy(digitizer->getDriverProxy());
    open(map, proxy, status);
    EXPECT_EQ(map.getU16Value("ProductCode;", status), 0x73E7);
}

TEST_F(LanvexMap, TheSimulatedDriverRefusesBadRequests) {
    using tBlock = tFixedSizeControlParameterBlock;
    const tDriverProxy other(computer.plug({.productID = 0x73A6}).getGUID());
    const auto send = [](const tDriverProxy& device, u32 request, tBlock in, std::size_t answerSize = 0) {
        tBlock out(answerSize);
        return CODE_OF(device.control(request, &in, &out, own));
    };
    EXPECT_EQ(send(scope.driver, kReadDigitizerEEPROM, tBlock::fromFields(768u, 0u)), 0);
    for (const i32 code : {send(scope.driver, kReadDigitizerEEPROM, tBlock::fromFields(767u, 2u), 2),
                           send(scope.driver, kReadDigitizerEEPROM, tBlock::fromFields(0xFFFFFFFFu, 2u), 2),
                           send(scope.driver, kReadDigitizerEEPROM, tBlock::fromFields(0u, 2u), 3),
                           send(scope.driver, kWriteDigitizerEEPROM, tBlock::fromFields(767u, 2u, u16{1})),
                           send(scope.driver, kWriteDigitizerEEPROM, tBlock::fromFields(0u, 1u, u16{1})),
                           send(other, kReadDigitizerEEPROM, tBlock::fromFields(0u, 2u), 2),
                           send(other, kWriteDigitizerEEPROM, tBlock::fromFields(0u, 1u, u8{1}))})
        EXPECT_EQ(code, -50003);
    EXPECT_EQ(scope.image, factoryImage);
}

}
