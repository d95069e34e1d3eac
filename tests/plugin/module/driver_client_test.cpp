// The front door of a device: what it checks, what it gives out, and what it asks the driver for it.

#include "framework/attributes/catalogue/device.h"
#include "framework/runtime/network_version.h"
#include "plugin/module/driver_client.h"
#include "tests/plugin/module/machine.h"

namespace {

using namespace nSimulation;
using nZVMRL120::iDriverClient;

// The carrier offers fewer interfaces than the plain board and has no calibration manager.
constexpr u32 kPlain = 0x70AF, kCarrier = 0x7269;

// Opens clients on freshly plugged boards. The status is shared by the steps of a test and keeps
// an error until it is cleared, so a test that provokes one has to clear it before it goes on.
class DriverClient : public Machine {
  protected:
    // The caller owns the client, while the board stays with the computer and can still be
    // examined through the pointer once the client is gone.
    tOwned<iDriverClient> open(const tBoardOptions& options) {
        board = &computer.plug(options);
        tStatus2 status;
        auto client = tDriverBroker::createDriverClient(proxyOf(*board), status);
        EXPECT_EQ(status.getCode(), 0);
        // Drops the requests made while opening, so that logs and failure positions in the tests
        // count from the first request after it.
        board->log.clear();
        return client;
    }

    nZVORB100::tObject* query(iDriverClient& client, std::string_view className) {
        return nZVMRL120::queryInterface<nZVORB100::tObject>(client, className, status);
    }

    tBoard* board = nullptr;
    tStatus2 status;
};

TEST_F(DriverClient, TellsAnotherBoardFromOneOfTheMakers) {
    struct tCase {
        u16 product;
        std::u16string maker;
        std::string unset;
        i32 code;
    };
    // A matching product ID is enough, whatever the maker text says. With another ID the text must
    // equal one of the two configured tags in full: "TESTS" is too long and "TES" too short.
    const tCase cases[] = {
        {kPlain, u"?", "", 0},
        {0x1234, u"TEST", "", 0},
        {0x1234, u"TT", "", 0},
        {0x1234, u"TESTS", "", -200020},
        {0x1234, u"TES", "", -200020},
        {0x1234, u"", "", -200020},
        {0x1234, u"TEST", "MakerTag", -200020},
        {0x1234, u"", "MakerTag", -200020}, // no tag is not an empty one
    };
    for (const tCase& test : cases) {
        // The settings are replaced before the client is opened, so the client works with the ones
        // of this case from its beginning.
        useSettings(test.unset);
        const auto client = open({.productID = kPlain});
        tEEPROM& eeprom = board->eeprom;
        // Stores the product ID with the low byte first, 0x1234 as 0x34 and 0x12.
        eeprom.bytes[0] = static_cast<u8>(test.product);
        eeprom.bytes[1] = static_cast<u8>(test.product >> 8);
        tStatus2 own;
        const u32 place = eeprom.layout.locateText(kVendorText, own).address;
        // Characters are two bytes apart and only their low bytes are set. The loop runs over the
        // full length and writes zeros behind the text; otherwise "TT" written over "TEST" would
        // read "TTST".
        for (u32 i = 0; i < kLongestText; ++i)
            eeprom.bytes[place + 2 * i] = i < test.maker.size() ? static_cast<u8>(test.maker[i]) : 0;
        // The identity check may only read, so the entire EEPROM is compared with this copy
        // afterwards.
        const std::vector<u8> before = eeprom.bytes;

        client->checkDeviceIdentity(own);
        EXPECT_EQ(own.getCode(), test.code) << "case " << &test - cases;
        EXPECT_EQ(eeprom.bytes, before);
    }
}

TEST_F(DriverClient, ChecksEachKindOfDeviceItsOwnWay) {
    const std::pair<tBoardOptions, std::vector<u32>> cases[] = {
        {{.productID = kPlain}, {19, 11, 35, 5, 12, 13, 6, 35}},
        {{.productID = 0x726F}, {16}},
        {{.productID = kPlain, .withoutHardware = true}, {}},
    };
    for (const auto& [options, requests] : cases) {
        // The client is a temporary that is destroyed at the end of this statement. The expected
        // list therefore also includes what its destruction asks of the driver.
        open(options)->checkDeviceIdentity(status);
        EXPECT_EQ(driverRequests(*board), requests);
    }
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(DriverClient, GivesOutWhatTheDeviceHas) {
    constexpr const char *adapter = "nZVMRL100::iDriverClientCompatibilityAdapter",
                         *calibration = "nZVCAL100::iCalibrationManagerBroker",
                         *storage = "nZVCAL110::iCalibrationStorage", *version = "nZVWQRPCServer100::iNetworkVersion",
                         *attributes = "nZVDCL100::iReadableDeviceAttributes",
                         *powerUp = "nZVMEL200::iDigitalPowerupStatesAccessor",
                         *unknown = "nZVMRL120::iDriverFinalizer";
    // The names that a product should answer to. The one called unknown is in neither set and has
    // to give null.
    const std::pair<u32, std::set<std::string_view>> cases[] = {
        {kPlain, {adapter, calibration, storage, version, attributes, powerUp}},
        {kCarrier, {adapter, version, attributes}},
    };
    for (const auto& [product, answered] : cases) {
        const auto client = open({.productID = product});
        for (const char* name : {adapter, calibration, storage, version, attributes, powerUp, unknown}) {
            auto* answer = query(*client, name);
            EXPECT_EQ(answer != nullptr, answered.contains(name)) << product << ' ' << name;
            // Asking twice must not create a second object, since callers may hold on to the first
            // pointer.
            EXPECT_EQ(query(*client, name), answer) << "the same object every time";
        }
    }
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(DriverClient, NamesItsPowerUpExpertAndServesOnlyItsOwnVersionOverTheNetwork) {
    const auto client = open({.productID = kPlain});
    EXPECT_EQ(castTo<nZVMEL200::iDigitalPowerupStatesAccessor>(client.get())->getPowerupStatesExpertClassName(status),
              "nZVSDDX000::tProgPowerupDeviceExpert");
    const auto* const version =
        castTo<nZVWQRPCServer100::iNetworkVersion>(query(*client, "nZVWQRPCServer100::iNetworkVersion"));
    EXPECT_EQ(version->getOldestCompatibleVersion(status).toString(), "22.8.0f211");
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(DriverClient, TriesAgainAfterAFailedInitialisation) {
    const auto client = open({.productID = kPlain});
    // Position 0 is the first request after opening, so the initialization that the query triggers
    // fails at its very start.
    board->log.failRequest(0, -4711);
    EXPECT_EQ(query(*client, "nZVCAL110::iCalibrationStorage"), nullptr);
    EXPECT_EQ(status.getCode(), -4711);
    // Needed because the old error would otherwise remain and hide the result of the second try,
    // which has to do the initialization over again.
    status.clear();
    EXPECT_NE(query(*client, "nZVCAL110::iCalibrationStorage"), nullptr);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(DriverClient, AnswersAttributesOnceTheyWereAskedFor) {
    const auto client = open({.productID = kPlain});
    // The cast reaches the interface without querying for it by name, so the attributes are not
    // yet ready and the first question goes unanswered.
    auto* attributes = castTo<nZVDCL100::iDeviceAttributes>(client.get());
    nZVAVL100::tValue<u32> value(7u);
    attributes->getAttribute(kHasAnalogTriggers, u"", value, status);
    EXPECT_EQ(status.getCode(), kNotAnswered);
    status.clear();
    ASSERT_NE(query(*client, "nZVDCL100::iDeviceAttributes"), nullptr);
    attributes->getAttribute(kHasAnalogTriggers, u"", value, status);
    EXPECT_EQ(status.getCode(), 0);
    // The 7 has been replaced by a real answer of 0, the same that the reflector gives for this
    // product.
    EXPECT_EQ(value.get(), 0u);
    // Attributes can be read but not set; even one that was just answered is refused.
    castTo<nZVDCL100::iWriteableDeviceAttributes>(client.get())->setAttribute(kHasAnalogTriggers, u"", value, status);
    EXPECT_EQ(status.getCode(), kNotAnswered);
}

TEST_F(DriverClient, ChoosesWhoCalibrates) {
    struct tCase {
        const char* host;
        bool withoutHardware;
        u32 product;
        std::string_view manager;
    };
    // The host decides first: "bench-4" leads to the remoting manager although the device has no
    // hardware. An empty host and "localhost" both count as local, and there missing hardware
    // comes before the product.
    const tCase cases[] = {
        {"", false, kPlain, "nZVQLR100::tDCalCalibrationManager"},
        {"localhost", false, 0x73A6, "nZVQLR100::tHarlo2CalibrationManager"},
        {"", true, kPlain, "nZVQLR100::tSimulatedCalibrationManager"},
        {"bench-4", true, kPlain, "nZVQLR100::tRemotingCalibrationManager"},
    };
    for (const tCase& test : cases) {
        const tDriverProxy proxy({}, test.host);
        EXPECT_EQ(nZVQLR100::chooseCalibrationManagerClass(
                      {proxy, *findDeviceDescriptor(test.product, status), test.withoutHardware}),
                  test.manager);
    }
    const auto carrier = open({.productID = kCarrier});
    // Having no manager is a valid answer and not an error: the pointer is null and the status
    // stays at 0.
    EXPECT_EQ(castTo<nZVCAL100::iCalibrationManagerBroker>(carrier.get())->createCalibrationManager(status), nullptr);
    EXPECT_EQ(status.getCode(), 0);
}

}
