// The general supervisors and their resources, by class name through a runtime.

#include "framework/runtime/control_operation.h"
#include "framework/runtime/runtime.h"
#include "framework/status/describe.h"
#include "framework/status/report.h"
#include "plugin/primitives/eeprom_settings.h"
#include "simulation/computer.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/primitives/filled_map.h"
#include "tests/plugin/primitives/test_primitive.h"

#include <thread>

namespace {

using namespace nZVGPL4QLR100;
using tCalls = std::vector<std::string>;

constexpr auto kGeneral = "nZVGPL4QLR100::tGeneralPrimitiveSupervisor";
constexpr auto kInput = "nZVGPL4QLR100::tGeneralInputStreamPrimitiveSupervisor";
constexpr auto kOutput = "nZVGPL4QLR100::tGeneralOutputStreamPrimitiveSupervisor";
constexpr auto kDispatcher = "nZVGPL4QLR100::tGeneralAttributesDispatcherSupervisor";
constexpr auto kShared = "nZVGPL4QLR100::tSharedHardwarePrimitiveResource";
constexpr u32 kCommit = tControlOperation::kCommit, kUncommit = tControlOperation::kUncommit;
const tEnvironmentID kProcess{tEnvironmentID::kProcess}, kKernel{tEnvironmentID::kKernel};

tEEPROMSettings settingsFor(const tTestPrimitive& primitive, u32 id, u32 word = 0) {
    tStatus2 status;
    tEEPROMSettings settings;
    settings.setRuntimePrimitiveID(id, status);
    settings.setResourceIdentifier(primitive.identifier, status);
    settings.wordA = word;
    return settings;
}

u32 wordOf(nZVORB100::tObject* settings) { return castTo<tEEPROMSettings>(settings)->wordA; }

// A runtime, and what its user has asked for.
struct tUser {
    void add(const iPrimitiveSettings& settings, const char* supervisor, const tEnvironmentID& environment = kProcess) {
        changes.reserve(settings, supervisor, environment, status);
    }
    void apply() { runtime->apply(std::exchange(changes, {}), status); }
    void reserve() {
        apply();
        runtime->reserve(status);
        runtime->commit(status);
    }
    void send(u32 id, u32 request) { runtime->control(id, request, nullptr, nullptr, status); }
    void update(u32 id, const nZVORB100::iExternalizable& settings) {
        tGrowableControlParameterBlock in;
        in.writeObject(&settings, status);
        runtime->control(id, tGeneralRequest::kUpdateSettings, &in, nullptr, status);
    }
    void updateByList(const iPrimitiveSettings& settings) {
        changes.update(settings, kProcess, status);
        apply();
    }
    tOwned<nZVORB100::iExternalizable> getObject(u32 id) {
        tGrowableControlParameterBlock out;
        runtime->control(id, tGeneralRequest::kGetObject, nullptr, &out, status);
        return out.readObject(status);
    }
    i32 takeCode() { return std::exchange(status, {}).getCode(); }

    tStatus2 status;
    std::unique_ptr<tRuntime> runtime = tRuntime::create("", status);
    tRuntimeSpecificationChangeList changes;
};

class GeneralSupervisor : public testing::Test {
  protected:
    tCalls takeCalls() { return std::exchange(calls, {}); }

    nSimulation::tComputer computer;
    tCalls calls;
    tTestPrimitive a{calls, "a"}, b{calls, "b", kShared};
    tUser user;
};

TEST_F(GeneralSupervisor, PassesUpdatesOnOnlyWhileCommitted) {
    user.add(settingsFor(a, 1, 5), kGeneral, kKernel);
    user.reserve();
    EXPECT_TRUE(a.isHeld());
    EXPECT_FALSE(user.getObject(1)) << "not configured yet";
    user.update(1, settingsFor(a, 1, 6));
    EXPECT_EQ(takeCalls(), tCalls{"a object"});

    user.send(1, kCommit);
    EXPECT_EQ(wordOf(a.configuration.get()), 6u);
    user.update(1, settingsFor(a, 1, 7));
    EXPECT_EQ(wordOf(user.getObject(1).get()), 7u);
    user.updateByList(settingsFor(a, 1, 8));
    EXPECT_EQ(wordOf(a.configuration.get()), 8u);

    auto in = tFixedSizeControlParameterBlock::fromFields(u64{1} << 40);
    tFixedSizeControlParameterBlock out(8);
    user.runtime->control(1, 300, &in, &out, user.status);
    EXPECT_EQ(out.readU64(user.status), (u64{1} << 40) + 300);

    takeCalls();
    user.send(1, kUncommit);
    user.update(1, settingsFor(a, 1, 9));
    user.send(1, kCommit);
    user.runtime->abort(user.status);
    EXPECT_EQ(takeCalls(), tCalls{"a configure"}) << "an abort leaves the hardware configured";
    user.runtime->unwind(user.status);
    user.update(1, settingsFor(a, 1, 10));
    EXPECT_EQ(takeCalls(), tCalls{"a unconfigure"});
    EXPECT_EQ(user.takeCode(), 0);

    user.update(1, tEEPROMField());
    EXPECT_EQ(user.takeCode(), -89000);

    user.updateByList(settingsFor(b, 1));
    user.runtime->unreserve(user.status);
    EXPECT_FALSE(a.isHeld()) << "though the settings name another one by now";
    for (const u32 request : {1u, 258u, 300u}) {
        user.send(1, request);
        EXPECT_EQ(user.takeCode(), -50150) << request;
    }
}

TEST_F(GeneralSupervisor, RefusesWhatItCannotUseAndHoldsNothing) {
    const auto reserve = [](const iPrimitiveSettings& settings) {
        tUser other;
        other.add(settings, kGeneral);
        other.reserve();
        return other;
    };
    tTestPrimitive plain(calls, "plain", "nZVGPL4QLR100::tGeneralSingularResource");
    const tUser first = reserve(settingsFor(plain, 1));
    EXPECT_EQ(first.status.getCode(), -89000);
    a.value->setResource(nullptr, user.status);
    const tUser second = reserve(settingsFor(a, 1));
    EXPECT_EQ(second.status.getCode(), -50150);
    EXPECT_FALSE(plain.isHeld() || a.isHeld());

    const auto gone = settingsFor(tTestPrimitive(calls, "gone"), 1);
    EXPECT_EQ(reserve(gone).takeCode(), -50150);
    EXPECT_EQ(reserve(tGeneralPrimitiveSettings()).takeCode(), -50150);
    EXPECT_EQ(reserve(tGeneralAttributesDispatcherSettings()).takeCode(), -89000);
}

TEST_F(GeneralSupervisor, ASingularResourceHasOneUserAtATime) {
    tUser second;
    user.add(settingsFor(a, 1), kGeneral);
    second.add(settingsFor(a, 2), kGeneral);
    user.reserve();
    second.reserve();
    EXPECT_EQ(second.takeCode(), -200022);
    second.runtime->unreserve(second.status);
    EXPECT_TRUE(a.isHeld());
    tResourcePool::instance().removeResource(a.identifier, user.status);
    EXPECT_EQ(user.takeCode(), -200022);

    user.runtime.reset();
    second.reserve();
    EXPECT_EQ(second.takeCode(), 0);
    EXPECT_TRUE(a.isHeld());
}

TEST_F(GeneralSupervisor, StreamVariantsMoveSamples) {
    user.add(settingsFor(b, 1), kOutput);
    user.add(settingsFor(b, 2), kInput, kKernel);
    user.apply();
    for (const u32 id : {1u, 2u}) {
        EXPECT_FALSE(user.runtime->getStream(id, user.status));
        EXPECT_EQ(user.takeCode(), -89000) << "nothing is reserved";
    }
    user.reserve();
    std::array<u8, 3> written{4, 5, 6}, read{};
    castTo<nZVMSRL100::iOutputStream>(user.runtime->getStream(1, user.status))->write(3, 0, written, user.status);
    castTo<nZVMSRL100::iInputStream>(user.runtime->getStream(2, user.status))->read(3, 0, read, nullptr, user.status);
    EXPECT_EQ(read, written);
}

TEST_F(GeneralSupervisor, ADispatcherUpdatesOthersInOrder) {
    tGeneralAttributesDispatcherSettings list;
    list.setRuntimePrimitiveID(9, user.status);
    list.identifiers = {1, 2, 3};
    user.add(list, kDispatcher);
    user.add(settingsFor(a, 1), kGeneral);
    user.add(settingsFor(b, 2), kGeneral, kKernel);
    const auto commitAndDispatch = [&](std::vector<u32> ids, u32 word) {
        user.reserve();
        if (user.runtime->findPrimitive(1)) user.send(1, kCommit);
        user.send(2, kCommit);
        takeCalls();
        tGrowableControlParameterBlock in;
        in.writeU32(static_cast<u32>(ids.size()), user.status);
        for (const u32 id : ids) {
            const auto settings = settingsFor(a, id, word + id);
            in.writeU32(id, user.status);
            in.writeObject(&settings, user.status);
        }
        user.runtime->control(9, tGeneralRequest::kUpdateSettings, &in, nullptr, user.status);
        user.runtime->unreserve(user.status);
        return user.takeCode();
    };

    user.runtime->abort(user.status); // neither leaves a trace in an idle dispatcher
    user.runtime->unwind(user.status);
    EXPECT_EQ(commitAndDispatch({2, 1}, 10), 0);
    EXPECT_EQ(calls, (tCalls{"b configure", "a configure"}));
    EXPECT_EQ(wordOf(a.configuration.get()), 11u);
    EXPECT_EQ(wordOf(b.configuration.get()), 12u);
    for (const u32 unknown : {3u, 4u}) { // listed without a supervisor, and not listed
        EXPECT_EQ(commitAndDispatch({1, unknown, 2}, 20), -50150);
        EXPECT_EQ(calls, tCalls{"a configure"});
    }

    user.runtime->releasePrimitiveID(1, user.status);
    EXPECT_EQ(commitAndDispatch({2, 1}, 30), -50150) << "it has forgotten the one that is gone";
    EXPECT_EQ(calls, tCalls{"b configure"});

    list.identifiers = {4};
    user.updateByList(list);
    user.add(settingsFor(a, 1), kGeneral);
    user.changes.remove(2, kKernel, user.status);
    user.add(settingsFor(b, 2), kGeneral);
    EXPECT_EQ(commitAndDispatch({2}, 40), -50150) << "an update replaces the list";
}

TEST_F(GeneralSupervisor, AnErrorWithoutADescriptionNamesTheDevice) {
    const auto fail = [&] {
        a.callsBeforeFailure = 0;
        user.status.clear();
        user.send(1, kCommit);
        return user.status.getDescription() ? toUtf8(describe(user.status)) : "";
    };
    user.add(settingsFor(a, 1), kGeneral);
    user.reserve();
    EXPECT_NE(fail().find(a.identifier.device.toString()), std::string::npos);
    const tReport own = aboutName("sensor");
    a.failureDescription = &own;
    EXPECT_EQ(fail().find(a.identifier.device.toString()), std::string::npos);
    EXPECT_NE(fail().find("sensor"), std::string::npos);
}

TEST_F(GeneralSupervisor, AnEEPROMMapReachesThePrimitive) {
    user.add(settingsFor(a, 1), kGeneral);
    user.reserve();
    user.send(1, kCommit);
    auto settings = settingsFor(a, 1);
    settings.descriptions->elements[4] = filledMap();
    user.update(1, settings);

    auto* const arrived = castTo<tEEPROMSettings>(a.configuration.get());
    auto* const map = castTo<tEEPROMMap>(arrived->descriptions->elements.at(4).get());
    EXPECT_TRUE(std::ranges::equal(map->getImage(user.status),
                                   std::array{1, 2, 3, 4, 5, 6, 99, 8, 9, 10, 11, 12, 13, 14, 15, 16}));
    EXPECT_EQ(map->getDirtyFieldKeys(user.status), std::vector<u32>{20});
    EXPECT_EQ(map->getFieldAddress(20, 2, user.status), 266u);
}

TEST_F(GeneralSupervisor, EveryFailureComesBackAndLeavesNothingHeld) {
    const auto first = settingsFor(b, 1), second = settingsFor(b, 2);
    auto changed = settingsFor(b, 1, 5);
    changed.descriptions->elements[4] = filledMap();
    const auto flow = [&](tStatus2& status) {
        calls.clear();
        guarded(status, [&] {
            tUser other;
            other.add(first, kOutput);
            other.add(second, kInput, kKernel);
            other.reserve();
            other.send(1, kCommit);
            other.update(1, changed);
            other.updateByList(changed);
            other.getObject(1);
            other.send(1, 300);
            std::array<u8, 1> sample{};
            if (auto* output = castTo<nZVMSRL100::iOutputStream>(other.runtime->getStream(1, other.status)))
                output->write(1, 0, sample, other.status);
            if (auto* input = castTo<nZVMSRL100::iInputStream>(other.runtime->getStream(2, other.status)))
                input->read(1, 0, sample, nullptr, other.status);
            other.runtime->unwind(other.status);
            status.merge(other.status);
        });
    };
    tStatus2 status;
    flow(status);
    ASSERT_EQ(calls.size(), 9u);
    for (int call = 0; call < 9; ++call) {
        b.callsBeforeFailure = call;
        flow(status);
        EXPECT_EQ(std::exchange(status, {}).getCode(), tTestPrimitive::kFailure) << call;
        EXPECT_FALSE(b.isHeld());
        flow(status);
        EXPECT_EQ(status.getCode(), 0) << call;
    }
    sweepAllocations(flow, [&](bool) { EXPECT_FALSE(b.isHeld()); });
}

TEST(Resources, CountTheirHolders) {
    // + reserves, ! is refused, - releases, s sets the value; then whether it is held
    constexpr struct {
        const char *kind, *steps, *held;
    } kCases[] = {{"tGeneralSingularResource", "+!-+s+--+!", "1101010011"},
                  {"tSingularHardwarePrimitiveResource", "+!-+s", "11010"},
                  {"tGeneralSharedResource", "+++----+-", "111110010"},
                  {"tSharedHardwarePrimitiveResource", "-++s+-", "011010"}};
    for (const auto& [kind, steps, held] : kCases) {
        const auto resource = createByName<iLeafResourcePool>(std::string("nZVGPL4QLR100::") + kind);
        for (std::size_t i = 0; steps[i]; ++i) {
            tStatus2 status;
            if (steps[i] == '-')
                resource->release();
            else if (steps[i] != 's')
                EXPECT_EQ(resource->reserve(status), steps[i] == '+');
            else if (auto* untyped = castTo<iTypeSafeResource<void*>>(resource.get()))
                untyped->setResource(&status, status);
            else
                castTo<iTypeSafeResource<iHardwarePrimitive*>>(resource.get())->setResource(nullptr, status);
            EXPECT_EQ(status.getCode(), steps[i] == '!' ? -200022 : 0) << kind << i;
            EXPECT_EQ(resource->isReserved(), held[i] == '1') << kind << i;
        }
    }
}

TEST_F(GeneralSupervisor, ThePoolServesSeveralThreads) {
    int holders = 0; // guarded by the singular resource alone
    const auto work = [&](const char* name) {
        for (int i = 0; i < 300; ++i) {
            const tTestPrimitive own(calls, name);
            tStatus2 status;
            if (!tResourcePool::instance().reserveResource(a.identifier, status)) continue;
            EXPECT_EQ(++holders, 1);
            --holders;
            tResourcePool::instance().releaseResource(a.identifier, status);
        }
    };
    const std::jthread first(work, "first"), second(work, "second");
}

}
