// The children of a device are switched off and on again, on this computer and on another one.

#include "framework/devices/driver_requests.h"
#include "plugin/hardware/runtime/scoped_runtime.h"
#include "plugin/module/child_devices/remote_disabler.h"
#include "plugin/settings/service.h"
#include "tests/allocations.h"
#include "tests/plugin/calibration/memory/recording_kernel.h"
#include "tests/plugin/module/machine.h"

namespace {

using namespace nSimulation;
using namespace nZVQLR100;

// A parent board with three child boards is plugged into a simulated computer, and its children
// are switched off and on through a disabler or as part of the parent's identity check. The parent
// holds the GUIDs of the children in the same order as the array here, and that order decides the
// sequence of switching. Requests are made to fail one at a time to see what is rolled back and
// that no child stays off. The same is done for a parent in another computer, where the local
// family must remain untouched.
struct tFamily {
    explicit tFamily(tComputer& computer) : parent(computer.plug({.productID = 0x70AF})) {
        for (tBoard*& child : children)
            parent.children.push_back((child = &computer.plug({.productID = 0x70AF}))->getGUID());
    }
    std::size_t countDisabled() const {
        return static_cast<std::size_t>(std::ranges::count_if(children, &tBoard::isDisabled));
    }

    tBoard& parent;
    std::array<tBoard*, 3> children;
};

using ChildDevices = Machine;

TEST_F(ChildDevices, AreSwitchedInOrderAndRolledBack) {
    struct tCase {
        bool isEnabling;
        // Index into the family's children; -1 lets every request succeed.
        int failingChild;
        std::size_t failingRequest; // the client asks twice before the switch
        const char* order;
        i32 code;
    };
    // Switching off runs from the last child to the first and is undone on failure. In the third
    // case B's own switch fails, so C comes back on. In the fourth A fails before its switch, so
    // no "-A" is recorded and B and C return. Switching on does not stop: A fails in the last
    // case, B and C still follow, and the error is kept.
    const tCase cases[]{{false, -1, 0, "-C-B-A", 0},
                        {true, -1, 0, "+A+B+C", 0},
                        {false, 1, 2, "-C-B+C", -4711},
                        {false, 0, 0, "-C-B+B+C", -50002},
                        {true, 0, 2, "+A+B+C", -4711}};
    for (const tCase& test : cases) {
        tFamily family(computer);
        tRecordingKernel kernel(computer);
        if (test.failingChild >= 0) family.children[test.failingChild]->log.failRequest(test.failingRequest, -4711);
        tChildDeviceDisabler disabler(proxyOf(family.parent));
        tStatus2 status;
        test.isEnabling ? disabler.enableChildDevices(status) : disabler.disableChildDevices(status);
        std::string order;
        const auto& guids = family.parent.children;
        // Each switch becomes a sign and a letter, the letter being the child's place in the
        // parent's list. Request 2 is switching off.
        for (const auto& [request, child] : kernel.switched)
            order +=
                {request == 2 ? '-' : '+', static_cast<char>('A' + std::ranges::find(guids, child) - guids.begin())};
        EXPECT_EQ(order, test.order);
        EXPECT_EQ(status.getCode(), test.code) << test.order;
    }
}

TEST_F(ChildDevices, AreEnabledAfterTheIdentityCheckWhateverFails) {
    tComputer other("rack");
    for (const auto& [host, machine] : {std::pair{"rack", &other}, {"", &computer}}) {
        tFamily family(*machine);
        tStatus2 status;
        const auto client = tDriverBroker::createDriverClient(tDriverProxy(family.parent.getGUID(), host), status);
        // Creating the client may already have left requests; the list below must hold only those
        // of the check.
        family.parent.clearRecords();
        client->checkDeviceIdentity(status);
        ASSERT_EQ(status.getCode(), 0);
        EXPECT_EQ(driverRequests(family.parent), (std::vector<u32>{19, 11, 35, 36, 5, 12, 13, 6, 35, 36}));
        // Requests 19 and 11 precede each of the two switches, 2 for off and 3 for on.
        EXPECT_EQ(driverRequests(*family.children[0]), (std::vector<u32>{19, 11, 2, 19, 11, 3}));

        const auto requests = family.parent.log.getRequests();
        const auto endOfHold =
            std::ranges::find(requests, tRequest{tRequest::tReceiver::driver, nDriverRequest::kEndHold}) -
            requests.begin();
        // Fails each request up to the end of the hold, last one first. The index is signed, so
        // the loop can end below 0.
        for (auto i = endOfHold; i >= 0; --i) {
            tStatus2 failed;
            family.parent.log.failRequest(static_cast<std::size_t>(i), -4711);
            client->checkDeviceIdentity(failed);
            EXPECT_EQ(failed.getCode(), -4711) << i;
            // Both counts are unsigned, so the sum is 0 only if no child is off and the parent is
            // not held.
            EXPECT_EQ(family.countDisabled() + family.parent.getHeldCount(), 0u) << i;
        }
    }
}

TEST_F(ChildDevices, AreRefusedBeyond65535BeforeAnythingIsAllocated) {
    tFamily family(computer);
    // One more than the largest count accepted.
    family.parent.children.resize(65'536);
    tChildDeviceDisabler disabler(proxyOf(family.parent));
    tStatus2 disabling, enabling;
    // Reset after the resize above, whose own allocation would otherwise be counted.
    largestAllocation = 0;
    disabler.disableChildDevices(disabling);
    disabler.enableChildDevices(enabling);
    EXPECT_EQ(disabling.getCode(), -50003);
    EXPECT_EQ(enabling.getCode(), -50003);
    // Even one byte per child would take 65,536 bytes, so staying below that shows that no list of
    // this length was allocated.
    EXPECT_LT(largestAllocation, 65'536u);
}

// Counts the supervisors that exist.
struct tCountedSupervisor final : tRegisteredDerived<tCountedSupervisor, tRequestSupervisor> {
    tCountedSupervisor() { ++count; }
    ~tCountedSupervisor() override { --count; }
    void setSettings(const iPrimitiveSettings&, tStatus2&) override {}
    // Fails after the supervisor has been created, so the caller must still destroy it.
    void reserve(tStatus2& status) override { raise(status, -4711); }
    void control(u32, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*, tStatus2&) override {}
    static inline int count = 0;
};
// callRemoteSupervisor finds the class by this name.
REGISTER_CLASS_AS("tCountedSupervisor", tCountedSupervisor);

TEST_F(ChildDevices, OfAnotherComputerAreSwitchedThere) {
    tComputer other("rack");
    // Both families have the same products, so only the logs and states tell which computer was
    // addressed.
    tFamily here(computer), there(other);
    tStatus2 status;
    const auto disabler = createChildDeviceDisabler(tDriverProxy(there.parent.getGUID(), "rack"));
    disabler->disableChildDevices(status);
    EXPECT_EQ(there.countDisabled(), 3u);
    disabler->enableChildDevices(status);
    EXPECT_EQ(there.countDisabled(), 0u);
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_TRUE(here.parent.log.getRequests().empty() && here.children[0]->log.getRequests().empty());
    EXPECT_EQ(proxyOf(here.parent).query(nDriverRequest::kGetProductID, status), 0x70AFu)
        << "this computer is this one again";

    tRemoteChildDeviceDisablerSettings settings;
    // The supervisor does not accept request 432 and must answer with an error.
    callRemoteSupervisor("rack", settings, "nZVQLR100::tRemoteChildDeviceDisablerSupervisor", status,
                         [&](tScopedRuntime& runtime, u32 id) { runtime.send(id, 432, status); });
    EXPECT_EQ(status.getCode(), -50256);
    // Removes the expected -50256, so that the next code can only come from the next call.
    status.clear();
    // reserve fails, so the callback must not run.
    callRemoteSupervisor("rack", settings, "tCountedSupervisor", status, [](tScopedRuntime&, u32) { FAIL(); });
    EXPECT_EQ(status.getCode(), -4711);
    // The destructor lowers the count, so 0 shows that the failed supervisor was not left behind.
    EXPECT_EQ(tCountedSupervisor::count, 0);
}

}
