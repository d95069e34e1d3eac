// Loads the plug-in the way a framework does, and unloads it without a trace.

#include "framework/attributes/catalogue/timing.h"
#include "framework/broker/byte_stream.h"
#include "framework/broker/instance.h"
#include "framework/platform/log.h"
#include "framework/platform/module_loader.h"
#include "framework/runtime/control_operation.h"
#include "framework/runtime/driver_broker.h"
#include "framework/runtime/network_version.h"
#include "framework/runtime/runtime.h"
#include "framework/tasks/measurement_task.h"
#include "plugin/settings/fields/digitizer/u_settings.h"
#include "simulation/computer.h"
#include "tests/allocation_sweep.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <thread>

namespace {

using nZVORB100::getRegisteredClassNames;

bool isInMemory(const char* file) {
    void* library = dlopen(file, RTLD_NOW | RTLD_NOLOAD);
    if (library) dlclose(library);
    return library != nullptr;
}

class ModuleLoader : public ::testing::Test {
  protected:
    // The numbers of the package events, each followed by a blank.
    std::string events;
    std::string log;
    tLogCapture capture{[this](const tLogLine& line) {
        if (line.channel == tLogChannel::packageEvent) events += line.text.substr(0, line.text.find(' ')) + ' ';
        if (line.channel == tLogChannel::log) log += line.text;
    }};
    tStatus2 status;
};

TEST_F(ModuleLoader, LeavesNothingBehindAndLoadsAgain) {
    const auto before = getRegisteredClassNames();
    for (int round = 0; round < 2; ++round) {
        events.clear();
        {
            tModule plugin(PLUGIN_FILE, status);
            ASSERT_TRUE(plugin.isLoaded()) << log;
            EXPECT_EQ(events, "0 2 ");
            EXPECT_GT(getRegisteredClassNames().size(), before.size());
            std::thread([&] {
                EXPECT_TRUE(plugin.attachThread());
                plugin.detachThread();
            }).join();
            const auto version =
                createInstanceOf<nZVWQRPCServer100::iNetworkVersion>("nZVQLR100::tNetworkVersion", status);
            ASSERT_TRUE(version);
            EXPECT_EQ(version->getCurrentVersion(status), tSSVersion{0x1680C0D3});
            EXPECT_EQ(version->getProductFamily(status).size(), 6u);
        }
        EXPECT_EQ(events, "0 2 3 1 ");
        EXPECT_EQ(getRegisteredClassNames(), before);
        EXPECT_FALSE(isInMemory(PLUGIN_FILE)) << "a thread_local with a destructor or a unique symbol pins the library";
    }
    EXPECT_EQ(status.getCode(), 0);
}

// Random-interleaved sampling on generated data, whose records never reach the second bin.
TEST_F(ModuleLoader, UnloadsAfterARuntimeHasGoneDuringAnAcquisitionOnAThread) {
    using namespace nZVHSDR4QLR100;
    tPlainSettings<tGroupedUFields> settings;
    settings.timing.simulated = 1;
    settings.timing.acquisitionType = tUserModeSettings::tAcqType::randomInterleaved;
    settings.timing.sampleRate = 1e6;
    settings.ris.binCount = 2;
    settings.ris.threadMode = 1;
    nZVORB100::tByteWriter writer;
    settings.writeExternal(writer, status.plain());
    {
        const nSimulation::tComputer computer;
        const tModule plugin(PLUGIN_FILE, status);
        const auto runtime = tRuntime::create("", status);
        tRuntimeSpecificationChangeList changes;
        tEnvironmentID here;
        here.kind = tEnvironmentID::kProcess;
        changes.reserve(1, {"nZVHSDR4QLR100::tGroupedUSettings", writer.takeBytes()}, "nZVHSDR4QLR100::tMegaSupervisor",
                        here);
        runtime->apply(changes, status);
        for (const u32 request : {tControlOperation::kCommit, tControlOperation::kStart})
            runtime->control(1, request, nullptr, nullptr, status);
        getClock().sleep(2'000'000);
    }
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_FALSE(isInMemory(PLUGIN_FILE));
}

// In a process of its own, since the registries that a task uses have to be made after it.
TEST(GlobalTask, LetsTheProgramEndWell) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto run = [] {
        static tStatus2 status;
        static nSimulation::tComputer computer;
        static tMeasurementTask early; // it outlives the plug-in, without channels
        static const tModule plugin(PLUGIN_FILE, status);
        static tMeasurementTask task;
        tDriverBroker::startDevice(tDriverProxy(computer.plug({.productID = 0x70AF}).getGUID()), status);
        for (tMeasurementTask* each : {&early, &task}) {
            each->addChannel(u"Dev1/ai0", u"input", status);
            each->set(kTimingType, tSampleTimingType::sampleClock, status);
            each->start(status);
            double volts = 0.0;
            each->read(1, 10'000, {&volts, 1}, nullptr, status);
            if (each == &task) break;
            each->stop(status);
            each->removeChannel(u"input", status);
        }
        std::exit(status.getCode() == 0 ? 0 : 1);
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}

TEST_F(ModuleLoader, UnloadsAModuleThatRefuses) {
    tModule module(REFUSING_MODULE_FILE, status);
    EXPECT_EQ(status.getCode(), kCannotOpen);
    EXPECT_FALSE(module.isLoaded());
    EXPECT_FALSE(module.attachThread());
    EXPECT_EQ(events, "1 0 ");
    EXPECT_FALSE(isInMemory(REFUSING_MODULE_FILE));
}

TEST_F(ModuleLoader, SaysWhyAFileIsNoModule) {
    for (const char* file : {"/no/such/module.so", "libm.so.6"}) {
        status.clear();
        log.clear();
        EXPECT_FALSE(tModule(file, status).isLoaded()) << file;
        EXPECT_EQ(status.getCode(), kCannotOpen) << file;
        EXPECT_NE(log.find(file), std::string::npos) << log;
    }
}

TEST(AllocationSweep, ALoadThatFindsNoMemoryLeavesNoClass) {
    const auto before = nZVORB100::getRegisteredClassNames();
    const std::string file = PLUGIN_FILE;
    const std::size_t cases = sweepAllocations([&](tStatus2& status) { const tModule plugin(file, status); },
                                               [&](bool) { EXPECT_EQ(nZVORB100::getRegisteredClassNames(), before); },
                                               13); // each class registers in the same way
    EXPECT_GT(cases, 100u);
}

}
