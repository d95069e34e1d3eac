// A runtime with one primitive in this process and one on the kernel side: the order of their phases, and what is left
// behind after a failure.

#include "framework/broker/byte_stream.h"
#include "framework/runtime/primitive_supervisor.h"
#include "framework/runtime/runtime.h"
#include "framework/runtime/settings.h"

#include <gtest/gtest.h>

namespace {

using nZVMRL100::iKernel;
using nZVMRL100::iKernelSupervisor;
using nZVMRL100::tPhase;

// Every call that reaches a supervisor is written into one shared list, and the tests compare that
// list with the order they expect. Entries from the supervisor in this process start with
// "process", those from the kernel side with "kernel". The fixture prepares a change list with one
// primitive on each side; a test applies it and takes the runtime through reserve and commit and
// back. On the kernel side the phases arrive as request numbers: 4097 to 4099 going up, 4102 to
// 4104 coming back.
std::vector<std::string> calls; // of both supervisors
// The text of the call that is to fail with -7, for instance "kernel 4097". Empty lets everything
// succeed, since no recorded text is empty.
std::string failingCall;

// A call that comes in with a fatal status leaves no entry, but the call that fails here does,
// because it is recorded after the raise. Expected lists therefore contain the failing call
// itself.
void note(std::string call, tStatus2& status) {
    if (status.isFatal()) return;
    if (call == failingCall) raise(status, -7);
    calls.push_back(std::move(call));
}

struct tTestFields {
    u32 value = 0;
    // This list is what carries the value to the kernel side, where it is read back as the first
    // u32 of the external form.
    template <class List> void external(List& list) { list(value); }
};
class tTestSettings final : public tSettings<tTestSettings, tTestFields> {};
REGISTER_CLASS_AS("tTestSettings", tTestSettings);

class tTestSupervisor final : public nZVORB100::tRegistered<tTestSupervisor, iPrimitiveSupervisor> {
  public:
    // The first settings take the same way as later ones, so both leave an entry "process" with
    // the value.
    void initialize(const iPrimitiveSettings& settings, nZVORB100::tObject&, tStatus2& status) override {
        setSettings(settings, status);
    }
    void setSettings(const iPrimitiveSettings& settings, tStatus2& status) override {
        note("process " + std::to_string(castTo<tTestSettings>(&settings)->value), status);
    }
    void attach(tStatus2& status) override { note("process attach", status); }
    void reserve(tStatus2& status) override { note("process reserve", status); }
    void commit(tStatus2& status) override { note("process commit", status); }
    void uncommit(tStatus2& status) override { note("process uncommit", status); }
    void unreserve(tStatus2& status) override { note("process unreserve", status); }
    void detach(tStatus2& status) override { note("process detach", status); }
    void control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                 tStatus2& status) override {
        // Requests and settings have the same form of entry: "process 1" can be the value 1 or the
        // request 1, and only its place in the list tells which.
        note("process " + std::to_string(request), status);
    }
    void abort(tStatus2& status) override { note("process abort", status); }
    void unwind(tStatus2& status) override { note("process unwind", status); }
};
REGISTER_CLASS_AS("tTestSupervisor", tTestSupervisor);

class tTestKernel final : public iKernel {
    class tSupervisor final : public iKernelSupervisor {
        void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
            nZVORB100::tByteReader reader(externalForm);
            // Reads just the value; the primitive ID comes behind the fields and is not needed
            // here.
            const u32 value = reader.readU32(status.plain());
            note("kernel " + std::to_string(value), status);
        }
        void control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                     tStatus2& status) override {
            note("kernel " + std::to_string(request), status);
        }
        void abort(tStatus2& status) override { note("kernel abort", status); }
        void unwind(tStatus2& status) override { note("kernel unwind", status); }
    };

    nZVMRL100::tDriverClasses getDriverClasses(const nZVORB100::tGUID&, tStatus2&) override { return {}; }
    void controlDriver(const nZVORB100::tGUID&, u32, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                       tStatus2&) override {}
    std::unique_ptr<iKernelSupervisor> createSupervisor(std::string_view className, u32, tStatus2&) override {
        // Only the name of the class crosses over, so the kernel side can answer with a supervisor
        // of its own.
        EXPECT_EQ(className, "tTestSupervisor") << "the kernel side runs its own classes, whatever this side knows";
        return std::make_unique<tSupervisor>();
    }
};

class Runtime : public testing::Test {
  protected:
    Runtime() : connection("", kernel) {
        // Both globals outlive a test, so they are reset before the runtime makes its first call.
        calls.clear();
        failingCall.clear();
        runtime = tRuntime::create("localhost", status);
        for (const u32 environment : {tEnvironmentID::kProcess, tEnvironmentID::kKernel}) {
            tTestSettings settings;
            // The value is the number of the environment, which gives the entries "process 1" and
            // "kernel 2".
            settings.value = environment;
            ids.push_back(runtime->allocatePrimitiveID(status));
            // The ID has to be in the settings before they go into the change list, since the
            // runtime finds the primitive by it later.
            settings.setRuntimePrimitiveID(ids.back(), status);
            changes.reserve(settings, "tTestSupervisor", {environment, 0, ""}, status);
        }
    }

    // Empties the list as it returns it, so the next comparison sees only what came afterwards.
    std::vector<std::string> takeCalls() { return std::exchange(calls, {}); }

    // The order of these members matters: they are destroyed from the last to the first, so the
    // runtime is gone before the connection and the kernel, which it still calls while it gives
    // back its phases.
    tTestKernel kernel;
    nZVMRL100::tKernelConnection connection;
    tStatus2 status;
    std::unique_ptr<tRuntime> runtime;
    tRuntimeSpecificationChangeList changes;
    std::vector<u32> ids;
};

using tCalls = std::vector<std::string>;

TEST_F(Runtime, TakesItsPrimitivesThroughTheirPhasesAndBack) {
    runtime->apply(changes, status);
    runtime->reserve(status);
    runtime->commit(status);
    // Applying sends both settings and then attaches; reserve and commit follow. On the way up the
    // process side goes first in each phase.
    EXPECT_EQ(takeCalls(), (tCalls{"process 1", "kernel 2", "process attach", "kernel 4097", "process reserve",
                                   "kernel 4098", "process commit", "kernel 4099"}));
    EXPECT_EQ(runtime->getState(), tRuntimeState::committed);

    // The ID alone decides which side a request reaches.
    runtime->control(ids[1], 261, nullptr, nullptr, status);
    runtime->control(ids[0], 1, nullptr, nullptr, status);
    EXPECT_EQ(takeCalls(), (tCalls{"kernel 261", "process 1"}));

    EXPECT_TRUE(castTo<tTestSupervisor>(runtime->getSupervisor(ids[0], status)));
    tStatus2 refused;
    EXPECT_FALSE(runtime->getSupervisor(ids[1], refused)) << "the kernel side keeps its own";
    EXPECT_EQ(refused.getCode(), kUndefined);

    runtime->uncommit(status);
    runtime->unreserve(status);
    // Releasing an ID detaches its primitive. Only the one in the process is released, so there is
    // no 4104, and on the way back the kernel side went first.
    runtime->releasePrimitiveID(ids[0], status);
    EXPECT_EQ(takeCalls(),
              (tCalls{"kernel 4102", "process uncommit", "kernel 4103", "process unreserve", "process detach"}));
    EXPECT_EQ(status.getCode(), 0);

    // The ID is unknown once released, which is an error and not a silent skip.
    runtime->control(ids[0], 1, nullptr, nullptr, status);
    EXPECT_EQ(status.getCode(), kUndefined);
}

TEST_F(Runtime, TakesOnlyNewPrimitivesAlongOnceItIsCommitted) {
    runtime->apply(changes, status);
    runtime->reserve(status);
    runtime->commit(status);
    takeCalls();

    tTestSettings settings;
    settings.value = 3;
    settings.setRuntimePrimitiveID(runtime->allocatePrimitiveID(status), status);
    // Without this the two older primitives would be in the list a second time.
    changes.clear();
    changes.reserve(settings, "tTestSupervisor", {tEnvironmentID::kKernel, 0, ""}, status);
    runtime->apply(changes, status);
    // The runtime falls back to created for the sake of the new primitive, although the older two
    // remain committed. The following reserve and commit reach the new one alone, so each number
    // appears once.
    EXPECT_EQ(runtime->getState(), tRuntimeState::created);
    tStatus2 refused;
    runtime->releasePrimitiveID(ids[0], refused);
    EXPECT_EQ(refused.getCode(), kWrongState) << "the others are still committed";
    runtime->reserve(status);
    runtime->commit(status);
    EXPECT_EQ(takeCalls(), (tCalls{"kernel 3", "kernel 4097", "kernel 4098", "kernel 4099"}));

    changes.clear();
    // An update sends settings and nothing else, so the state stays committed.
    changes.update(settings, {tEnvironmentID::kKernel, 0, ""}, status);
    runtime->apply(changes, status);
    EXPECT_EQ(runtime->getState(), tRuntimeState::committed);
    runtime->uncommit(status);
    // Two times 4102, one for each primitive on the kernel side, before the one in the process.
    EXPECT_EQ(takeCalls(), (tCalls{"kernel 3", "kernel 4102", "kernel 4102", "process uncommit"}));
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Runtime, KeepsNoPrimitiveOfAListThatFailed) {
    failingCall = "kernel 4097";
    tStatus2 failed;
    runtime->apply(changes, failed);
    EXPECT_EQ(failed.getCode(), -7);
    // The process primitive was attached already and is detached again; the kernel one failed to
    // attach, so it gets no 4104.
    EXPECT_EQ(takeCalls(), (tCalls{"process 1", "kernel 2", "process attach", "kernel 4097", "process detach"}));
    EXPECT_FALSE(runtime->findPrimitive(ids[0]));

    failingCall.clear();
    // The same list with the same IDs can be applied again, which shows that the failed attempt
    // left nothing behind.
    runtime->apply(changes, status);
    takeCalls();
    runtime->findPrimitive(ids[1])->control(261, nullptr, nullptr, status);
    EXPECT_EQ(takeCalls(), tCalls{"kernel 261"});
}

TEST_F(Runtime, AbortsAndUnwindsBothSidesWhateverFails) {
    runtime->apply(changes, status);
    takeCalls();
    failingCall = "process abort";
    runtime->abort(status);
    runtime->unwind(status);
    // Abort goes from the process to the kernel and unwind the other way. Because note records
    // nothing under a fatal status, the later entries show that each supervisor is called without
    // the earlier failure, while the caller's status keeps the -7.
    EXPECT_EQ(takeCalls(), (tCalls{"process abort", "kernel abort", "kernel unwind", "process unwind"}));
    EXPECT_EQ(status.getCode(), -7);
}

TEST_F(Runtime, GivesBackWhatItHoldsAfterAFailure) {
    // The last step of the commit fails, which leaves the process primitive committed and the
    // kernel one only reserved.
    failingCall = "kernel 4099";
    runtime->apply(changes, status);
    runtime->reserve(status);
    runtime->commit(status);
    EXPECT_EQ(status.getCode(), -7);
    EXPECT_EQ(runtime->getState(), tRuntimeState::failed);
    takeCalls();

    failingCall = "kernel 4103"; // must not keep the other one
    // Destroying the runtime takes each primitive back from the phase it had reached: there is no
    // 4102, since the kernel side was never committed. The failing 4103 stops neither the other
    // primitive nor its own 4104.
    runtime.reset();
    EXPECT_EQ(takeCalls(),
              (tCalls{"process uncommit", "kernel 4103", "process unreserve", "kernel 4104", "process detach"}));
}

}
