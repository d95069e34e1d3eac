// What a digitizer's device expert asks of its task and of its board, and what it leaves behind.

#include "plugin/digitizer/experts/lanvex_device_expert.h"
#include "tests/allocation_sweep.h"
#include "tests/board_fixture.h"
#include "tests/plugin/digitizer/experts/scope_fixture.h"

#include <set>

namespace {

using namespace nZVHSDE4QLR100;
using nSimulation::tRequest;
using nZVHSDR4QLR100::tGroupedUSettings;

// Counts what an expert asks for.
class tCountingTask : public tTask {
  public:
    u32 allocateRuntimePrimitiveID(tStatus2& status) override {
        return status.isFatal() ? kNoPrimitive : *ids.insert(tTask::allocateRuntimePrimitiveID(status)).first;
    }
    void releaseRuntimePrimitiveID(u32 id, tStatus2& status) override {
        ids.erase(id);
        tTask::releaseRuntimePrimitiveID(id, status);
    }
    void reservePrimitive(const iPrimitiveSettings& settings, std::string_view supervisor, const tEnvironmentID& where,
                          tStatus2& status) override {
        ++reservations;
        tTask::reservePrimitive(settings, supervisor, where, status);
    }

    std::set<u32> ids;
    u32 reservations = 0;
};

class DeviceExpert : public ScopeFixture {
  protected:
    void create(std::string_view className = "nZVHSDE4QLR100::tLanvexDeviceExpert") {
        expert = createInstanceOf<iDeviceExpert>(className, status);
    }
    void initialize() { expert->initialize(facade, {computer.configuration, board->getGUID()}, status); }
    iChannelExpert* createChannel(std::u16string_view name, std::vector<std::u16string> physical) {
        const tPhysicalChannelConfiguration path[]{{board->getGUID(), std::move(physical)}};
        return expert->createChannel(name, tPhysicalChannelConfigurationItr(path), status);
    }
    iHSDDeviceExpert& getDigitizer() { return *castTo<iHSDDeviceExpert>(task.queryExpert<iDeviceExpert>(status)); }

    // Supervisor and environment of each primitive.
    std::vector<std::string> listPrimitives() const {
        std::vector<std::string> list;
        for (const auto& primitive : facade.getPrimitives())
            list.push_back(primitive.supervisorClass + ' ' + std::to_string(primitive.environment.kind));
        return list;
    }
    // Each operation as the primitive's place in the order of reservation, and its code.
    std::string listOperations(void (iControlProviderExpert::*add)(iControlProviderExpert::tOperations&, tStatus2&)) {
        nZVMEL200::tControlOperations operations;
        (nZVMEL200::queryInterface<iControlProviderExpert>(*expert, status)->*add)(operations, status);
        std::string list;
        for (const auto& [id, kind] : operations.list)
            list += std::to_string(facade.findPrimitive(id) - facade.getPrimitives().data()) + ':' +
                    std::to_string(kind) + ' ';
        return list;
    }

    tCountingTask facade;
    tOwned<iDeviceExpert> expert;
};

const std::string kRouteOnKernelSide = "nZVMRU220::tRouteSupervisor 2", kMega = "nZVHSDR4QLR100::tMegaSupervisor 1",
                  kMacro = "nZVQLR100::tHarlo2LanvexMacroSupervisor 2",
                  kStream = "nZVQLR100::tHarlo2LanvexStreamSupervisor 1";

TEST_F(DeviceExpert, TheFirstCompileReservesAndLaterOnesUpdate) {
    plug();
    create();
    initialize();
    createChannel(u"a", {u"SCOPECH1"});
    expert->compile(status);
    EXPECT_EQ(listPrimitives(), (std::vector{kRouteOnKernelSide, kRouteOnKernelSide, kRouteOnKernelSide, kMega, kMacro,
                                             kStream, kStream}));
    EXPECT_EQ(listOperations(&iControlProviderExpert::addCommitControlOperations), "0:1 1:1 2:1 3:1 ");
    EXPECT_EQ(listOperations(&iControlProviderExpert::addStartControlOperations), "5:2 6:2 3:2 ");
    EXPECT_EQ(listOperations(&iControlProviderExpert::addStopControlOperations), "3:3 ");
    EXPECT_EQ(listOperations(&iControlProviderExpert::addUncommitControlOperations), "3:4 0:4 1:4 2:4 ");
    for (const auto& [id, request] : {std::pair<u32, u32>{kReferenceSoftwareTrigger, 258},
                                      {kArmSoftwareTrigger, 261},
                                      {kStartSoftwareTrigger, 260},
                                      {kAdvanceSoftwareTrigger, 259}}) {
        const u32 key = getActualValue(tAttributeID<u32>{id}, expert->queryDeviceAttributePtr(id, status), status);
        EXPECT_EQ(facade.getSoftwareTriggers().at(key), (tControlOperation{facade.getPrimitives()[3].id, request}));
    }

    const auto before = facade.getPrimitives();
    castTo<tAttribute<double>>(expert->queryDeviceAttributePtr(kSampleClockRate, status))
        ->setValue(tAttributeState::byUser, 1e6, status);
    expert->compile(status);
    EXPECT_EQ(facade.reservations, 7u);
    for (std::size_t i = 3; i < 7; ++i) EXPECT_NE(facade.getPrimitives()[i].settings->bytes, before[i].settings->bytes);
    EXPECT_EQ(takeCode(), 0);

    expert.reset();
    EXPECT_TRUE(facade.ids.empty() && facade.getPrimitives().empty() && facade.getSoftwareTriggers().empty());
}

TEST_F(DeviceExpert, WithoutHardwareThereIsNoBoardToAsk) {
    plug({.withoutHardware = true});
    create();
    initialize();
    auto* const channel = createChannel(u"a", {u"scopeCh0"});
    expert->compile(status);
    EXPECT_EQ(listPrimitives(), (std::vector{kMega, kStream, kStream}));
    EXPECT_EQ(listOperations(&iControlProviderExpert::addCommitControlOperations), "0:1 ");
    EXPECT_TRUE(board->log.getRequests().empty());
    EXPECT_EQ(getActualValue(kDeviceDescription, expert->queryDeviceAttributePtr(kDeviceDescription, status), status),
              u"Simulated Device");
    nZVMEL200::tItemList<nZVMSEL200::tTerminal> terminals;
    castTo<iTerminalProviderExpert>(expert.get())->addTerminals(terminals, status);
    EXPECT_EQ(terminals.list.at(1).rawDataWidth, 2u);
    const tInputDataSpecification& samples = castTo<tYurnChannelExpert>(channel)->getInputDataSpecification();
    EXPECT_EQ(samples.primitive, facade.getPrimitives().at(1).id) << "the stream of the first channel";
    EXPECT_EQ(samples.format, tInputDataSpecification::tFormat::i8) << "whatever width the terminal states";

    using nZVMEL200::iChannelExpertScaler;
    auto* const scaler = castTo<iChannelExpertScaler>(
        channel->queryChannelExpertInterfaceChainToChild(&iChannelExpertScaler::___classID, status), status);
    ASSERT_EQ(takeCode(), 0);
    const auto getLimits = [&] {
        return std::pair{scaler->scale(0, 2, {}, 0, nullptr, status), scaler->scale(0, 1, {}, 0, nullptr, status)};
    };
    EXPECT_EQ(getLimits(), std::pair(127.0, -126.0));
    for (const auto& [bits, highest, lowest, code] : {std::tuple{14.0, 8191.0, -8190.0, 0},
                                                      {32.0, 2147483647.0, -2147483646.0, 0},
                                                      {0.5, 0.0, 0.0, -50003},
                                                      {33.0, 0.0, 0.0, -50003}}) {
        castTo<tAttribute<double>>(channel->queryChannelAttributePtr(kResolution, status))->setActualValue(bits);
        EXPECT_EQ(getLimits(), std::pair(highest, lowest));
        EXPECT_EQ(takeCode(), code);
    }
}

TEST_F(DeviceExpert, TheDescriptionComesFromTheEepromAndTheDriverClient) {
    open({.productID = 0x7314});
    const nZVHSDR4QLR100::iEepromMap& map = *getDigitizer().getEepromMap();
    EXPECT_EQ(map.getWideTextValue("ModuleName;", status), u"USB-3305");
    EXPECT_EQ(toUtf8(task.get(kDeviceDescription, status)),
              "Product code=0x7314;product revision=0;total memory bytes=8388606;product serial=x00000000;"
              "calibration map=0;carrier=7;firmware version=1.2.0f3;");

    EXPECT_EQ(task.get(kOnboardTimebaseRate, status), 5e7);
    task.set(kSampleClockRate, 6e7, status);
    task.verify(status);
    EXPECT_EQ(takeCode(), -200077);
    task.set(kSampleClockRate, 1e6, status);
    task.start(status);
    EXPECT_EQ(board->digitizer->getSettings()->acquisition.timebaseDivisor, 50u);
    const auto sine = read(1000)[0];
    EXPECT_NEAR(sine.at(25), -sine.at(975), kTolerance) << "nine periods and a half later";
    EXPECT_EQ(takeCode(), 0);

    using enum tTestDriverClient::tBehaviour;
    for (const auto& [behaviour, code] : {std::pair{failsToDescribe, 0}, {hasNoCarrier, -89000}, {sound, 0}}) {
        tTestDriverClient::behaviour = behaviour;
        create();
        initialize();
        EXPECT_EQ(takeCode(), code);
    }
}

struct tModelWithoutLimits final : tLanvexDeviceExpert {
    tDeviceLimits initializeDeviceLimits(tStatus2& status) override {
        return tUSB4471DeviceExpert::initializeDeviceLimits(status);
    }
};

TEST_F(DeviceExpert, AModelWithoutLimitsDoesNotOpen) {
    plug();
    tModelWithoutLimits model;
    model.initialize(facade, {computer.configuration, board->getGUID()}, status);
    EXPECT_EQ(takeCode(), -50150);
    model.compile(status);
    EXPECT_EQ(takeCode(), -224209);
}

TEST_F(DeviceExpert, ADamagedChecksumFailsTheCompileUnlessItIsNotVerified) {
    plug();
    board->digitizerEEPROM->bytes[300] ^= 1;
    configure(task, status);
    EXPECT_EQ(takeCode(), 0);
    task.verify(status);
    EXPECT_EQ(takeCode(), -200437);
    task.set(kVerifyChecksums, 0u, status);
    task.verify(status);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(DeviceExpert, AClientGetsFetchSettingsWithoutACompile) {
    open();
    task.start(status);
    iHSDDeviceExpert& digitizer = getDigitizer();
    EXPECT_EQ(task.findPrimitive(digitizer.getAcquisitionPrimitiveId(status))->supervisorClass + " 1", kMega);
    EXPECT_EQ(task.findPrimitive(digitizer.getConfigurationPrimitiveId(status))->supervisorClass + " 2", kMacro);
    tGroupedUSettings fetched;
    task.set(kFetchSampleCount, 77, status);
    digitizer.buildFetchSettings(fetched, status);
    EXPECT_EQ(fetched.fetch.fetchSampleCountA, 77u);
    EXPECT_EQ(fetched.configurationPrimitiveId, digitizer.getConfigurationPrimitiveId(status));
    EXPECT_EQ(fetched.ospPrimitiveId, 0xFFFFFFFF);
    EXPECT_EQ(task.getState(), tTaskState::running);

    task.uncommit(status);
    task.set(kVerifyFetchOnCompile, 0u, status);
    task.set(kFetchSampleCount, 88, status);
    task.set(kScalingOffset, u"b", 3.0, status);
    digitizer.buildFetchSettings(fetched, status);
    EXPECT_EQ(fetched.fetch.fetchSampleCountA, 77u);
    EXPECT_EQ(fetched.channels[1].readScaleOffset, 0.0);
    digitizer.invalidateDeviceAttribute(kFetchSampleCount, status);
    digitizer.invalidateChannelAttribute(kScalingOffset, std::vector<std::u16string>{u"scopeCh0", u"scopeCh1"}, status);
    digitizer.buildFetchSettings(fetched, status);
    EXPECT_EQ(fetched.fetch.fetchSampleCountA, 88u);
    EXPECT_EQ(fetched.channels[1].readScaleOffset, 3.0);
    EXPECT_EQ(takeCode(), 0);

    digitizer.invalidateChannelAttribute(kScalingOffset, std::vector<std::u16string>{u"b"}, status);
    EXPECT_EQ(digitizer.getAcquisitionPrimitiveId(status), 0xFFFFFFFF);
    EXPECT_EQ(takeCode(), -214202);
}

TEST_F(DeviceExpert, CallsOutOfOrderAreRefused) {
    plug();
    create("nZVHSDE4QLR100::tUSB4471DeviceExpert");
    expert->initialize(facade, {}, status);
    EXPECT_EQ(takeCode(), -224201);
    initialize();
    EXPECT_EQ(takeCode(), -50150);
    initialize();
    EXPECT_EQ(takeCode(), -224202);
    expert->compile(status);
    EXPECT_EQ(takeCode(), -224209);
    tGroupedUSettings fetched;
    castTo<iHSDDeviceExpert>(expert.get())->buildFetchSettings(fetched, status);
    EXPECT_EQ(takeCode(), -224209);
    createChannel(u"a", {u"scopeCh0"});
    EXPECT_EQ(takeCode(), -224200);

    create();
    initialize();
    createChannel(u"a", {});
    EXPECT_EQ(takeCode(), -214201);
    createChannel(u"a", {u"scopeCh2"});
    EXPECT_EQ(takeCode(), -214202);
    auto* const channel = createChannel(u"a", {u"scopeCh0"});
    createChannel(u"b", {u"scopeCh0"});
    EXPECT_EQ(listTextItems(status), "0=a 31=b 108=scopeCh0 1=" + board->getGUID().toString());
    EXPECT_EQ(takeCode(), -200072);

    constexpr auto kScaler = &nZVMEL200::iChannelExpertScaler::___classID;
    EXPECT_FALSE(channel->queryChannelExpertInterfaceChainToParent(kScaler, status));
    EXPECT_EQ(takeCode(), -50150);
    tYurnChannelExpert fresh;
    EXPECT_FALSE(fresh.queryChannelExpertInterfaceChainToParent(kScaler, status));
    EXPECT_EQ(takeCode(), -224207);
    EXPECT_FALSE(fresh.queryChannelAttributePtr(kMaximum, status));
    EXPECT_EQ(takeCode(), -224207);
    fresh.setScaling(1, 1.0, 0.0, 12, status);
    EXPECT_EQ(takeCode(), -224200);
}

// Its limits cannot be had, and the first channel expert that it makes cannot be initialized.
class tFailingExpert final : public tLanvexDeviceExpert {
  public:
    bool hasLimits = true;

  private:
    struct tFailingChannel final : tYurnChannelExpert {
        void initialize(std::u16string_view, const tPhysicalChannelConfiguration&, u32, tAttributes&,
                        tStatus2& status) override {
            raise(status, -7);
        }
    };
    tDeviceLimits initializeDeviceLimits(tStatus2& status) override {
        if (!hasLimits) raise(status, -7);
        return tLanvexDeviceExpert::initializeDeviceLimits(status);
    }
    std::unique_ptr<tYurnChannelExpert> createChannelExpert(tStatus2& status) override {
        return created++ == 0 ? std::make_unique<tFailingChannel>() : tLanvexDeviceExpert::createChannelExpert(status);
    }
    u32 created = 0;
};

TEST_F(DeviceExpert, AFailedOpeningOrChannelLeavesNothing) {
    plug();
    {
        tFailingExpert failing;
        failing.hasLimits = false;
        failing.initialize(facade, {computer.configuration, board->getGUID()}, status);
        EXPECT_EQ(takeCode(), -7);
        EXPECT_GE(facade.ids.size(), 4u);
    }
    EXPECT_TRUE(facade.ids.empty());

    tFailingExpert failing;
    failing.initialize(facade, {computer.configuration, board->getGUID()}, status);
    const tPhysicalChannelConfiguration path[]{{board->getGUID(), {u"scopeCh0"}}};
    for (const i32 code : {-7, 0}) {
        failing.createChannel(u"a", tPhysicalChannelConfigurationItr(path), status);
        EXPECT_EQ(takeCode(), code);
    }
}

class ScopeSweep : public ScopeFixture {
  protected:
    // The channels go at the end, and their expert with them.
    void measure(tMeasurementTask& scope, tStatus2& outcome) {
        values = {};
        configure(scope, outcome);
        scope.set(kStartTriggerType, tTriggerType::software, outcome);
        scope.start(outcome);
        scope.sendSoftwareTrigger(scope.get(kStartSoftwareTrigger, outcome), outcome);
        scope.read(4, 1000, values, nullptr, outcome);
        scope.uncommit(outcome);
    }
    std::array<double, 8> values;
};

TEST_F(ScopeSweep, EveryRequestFailsOnce) {
    plug();
    const auto run = [&] {
        tStatus2 outcome;
        measure(task, outcome);
        if (outcome.isNotFatal()) { EXPECT_NEAR(values[7], 0.5, kTolerance); }
        for (const std::u16string& name : task.getChannelNames()) task.removeChannel(name, status);
        EXPECT_EQ(board->getHeldCount() + task.getPrimitives().size() + task.getSoftwareTriggers().size(), 0u);
        return outcome.getCode();
    };
    ASSERT_EQ(run(), 0);
    const std::vector<tRequest> requests = board->log.getRequests();
    ASSERT_GE(requests.size(), 20u);
    for (std::size_t i = 0; i < requests.size(); ++i) {
        // The mega supervisor drops a failed stop, and the runtime a failed detach, which comes with its end.
        const bool isDropped =
            requests[i] == tRequest{tRequest::tReceiver::digitizerPhase, nZVMRL100::tPhase::kDetach} ||
            requests[i] == tRequest{tRequest::tReceiver::digitizer, nZVHSDR4QLR100::nDigitizerRequest::kStop};
        board->log.failRequest(i, -4711);
        EXPECT_EQ(run(), isDropped ? 0 : -4711) << requests[i].toString();
        EXPECT_EQ(run(), 0) << "after " << requests[i].toString();
    }
}

// Opening a device makes thousands of allocations, so the sweep begins with an open one.
TEST_F(ScopeSweep, EveryAllocationOfARunFailsOnce) {
    plug();
    task.addChannel(u"Dev1/scopeCh0", u"a", status);
    sweepAllocations(
        [&](tStatus2& outcome) {
            values = {};
            task.addChannel(u"Dev1/scopeCh1", u"the second channel", outcome);
            task.start(outcome);
            task.read(4, 1000, values, nullptr, outcome);
            task.uncommit(outcome);
        },
        [&](bool hasSucceeded) {
            if (hasSucceeded) { EXPECT_NEAR(values[7], 0.5, 0.05); }
            if (task.getChannelNames().size() == 2) task.removeChannel(u"the second channel", status);
            EXPECT_EQ(board->getHeldCount(), 0u);
            board->log.clear();
        });
    EXPECT_EQ(takeCode(), 0);
}

}
