// Outputs that are written directly, from the supervisor that the runtime makes by name to the voltage of a simulated
// board.

#include "framework/broker/instance.h"
#include "framework/runtime/control_operation.h"
#include "framework/runtime/runtime.h"
#include "framework/streaming/stream.h"
#include "plugin/settings/ao_first_generation.h"
#include "simulation/computer.h"

#include <gtest/gtest.h>

namespace {

using nZVMSRL100::iOutputStreamPrimitiveSupervisor;

// The order of the members lets the runtime, with its supervisors, go before the computer and the
// board they work on. All calls share one status, so a test that goes on after an expected failure
// has to clear it first.
class DirectWrite : public testing::Test {
  protected:
    // The supervisor of an output, ready to write.
    iOutputStreamPrimitiveSupervisor* reserve(const nSimulation::tBoard& board) {
        runtime = tRuntime::create("", status);
        settings.identifier = {board.getGUID(), "AO_DAC", 0};
        // The settings must carry the ID before they are handed to the change list, because the
        // supervisor is looked up by that same ID after apply has made it.
        id = runtime->allocatePrimitiveID(status);
        settings.setRuntimePrimitiveID(id, status);
        tRuntimeSpecificationChangeList changes;
        changes.reserve(settings, "nZVQLR100::tGenericAOMemoryMappedSupervisor<nZVQLP100::tTarskAOMemoryMappedWriter>",
                        {tEnvironmentID::kProcess, 0, ""}, status);
        runtime->apply(changes, status);
        auto* supervisor = castTo<iOutputStreamPrimitiveSupervisor>(runtime->getSupervisor(id, status), status);
        runtime->reserve(status);
        runtime->commit(status);
        return supervisor;
    }

    u32 write(nZVMSRL100::iOutputStreamPrimitiveSupervisor& supervisor, std::span<const i16> codes) {
        // The stream takes bytes but counts values: two codes are four bytes and a count of 2.
        const std::span bytes(reinterpret_cast<const u8*>(codes.data()), codes.size_bytes());
        return supervisor.getOutputStream(status)->write(static_cast<u32>(codes.size()), 0, bytes, status);
    }

    nSimulation::tComputer computer;
    nSimulation::tBoard& board = computer.plug({.productID = 0x70AF});
    nZVQLR100::tAOMemoryMappedSettings settings;
    tStatus2 status;
    std::unique_ptr<tRuntime> runtime;
    u32 id = 0;
};

TEST_F(DirectWrite, PutsOutTheVoltage) {
    settings.channel = 1;
    auto* supervisor = reserve(board);
    ASSERT_TRUE(supervisor);
    const i16 codes[]{4096, -8192};
    EXPECT_EQ(write(*supervisor, std::span(codes).first(1)), 1u);
    // A code is a 32768th of 10 V: 4096 gives 1.25 V and -8192 gives -2.5 V.
    EXPECT_EQ(board.getAnalog().getOutput(1), 1.25);
    EXPECT_EQ(board.slot->chip.peek(0xC4, 2), 4096u);
    EXPECT_EQ(write(*supervisor, codes), 2u);
    // Of several values written at once, the last one stays on the output. Output 0 keeps its 0 V,
    // as the settings chose channel 1.
    EXPECT_EQ(board.getAnalog().getOutput(1), -2.5);
    EXPECT_EQ(board.getAnalog().getOutput(0), 0.0);
    runtime->unwind(status);
    EXPECT_EQ(supervisor->getOutputStream(status)->getBufferedCount(status), 0u);
    EXPECT_EQ(status.getCode(), 0);

    // After an abort a write of two values still counts both but reports -88709, while a single
    // value goes through.
    supervisor->abort(status);
    EXPECT_EQ(write(*supervisor, codes), 2u);
    EXPECT_EQ(status.getCode(), -88709);
    status.clear();
    EXPECT_EQ(write(*supervisor, std::span(codes).first(1)), 1u) << "one value is not ended";
    runtime->unreserve(status);
    EXPECT_EQ(write(*supervisor, codes), 0u);
    EXPECT_EQ(status.getCode(), kNullPointer);
    // Unreserving has given back the mapping of the board's registers, which is why the write
    // before it finds nothing to write to.
    EXPECT_EQ(board.slot->getMappings(), 0);
}

TEST_F(DirectWrite, RefusesOutputsOutOfReach) {
    reserve(computer.plug({.productID = 0x726F}));
    EXPECT_EQ(status.getCode(), kNoDevice) << "on USB";
    // Without this the code of the first refusal would still be in the status when the second is
    // checked.
    status.clear();
    settings.channel = 16;
    reserve(board);
    EXPECT_EQ(status.getCode(), kOutOfRange);
}

TEST_F(DirectWrite, TellsItsStreamWhenItIsDone) {
    settings.softwareAction = 1;
    // The supervisor is reached through the runtime by its ID here, so the returned pointer is not
    // needed.
    reserve(board);
    EXPECT_FALSE(runtime->takeSoftwareAction(nZVMRL110::iSoftwareActionStreamWritable::kIsDone));
    runtime->control(id, tControlOperation::kStop, nullptr, nullptr, status);
    EXPECT_TRUE(runtime->takeSoftwareAction(nZVMRL110::iSoftwareActionStreamWritable::kIsDone));
    runtime->unreserve(status);
    EXPECT_EQ(status.getCode(), 0);
    runtime->control(id, 99, nullptr, nullptr, status);
    EXPECT_EQ(status.getCode(), kInternal);
}

TEST_F(DirectWrite, NeedsAStreamWithSoftwareActions) {
    const auto supervisor = createInstanceOf<iPrimitiveSupervisor>(
        "nZVQLR100::tGenericAOMemoryMappedSupervisor<nZVQLP100::tTarskAOMemoryMappedWriter>", status);
    // No runtime is involved: the settings are passed for both arguments, so the supervisor gets
    // nothing that could take its software actions.
    supervisor->initialize(settings, settings, status);
    EXPECT_EQ(status.getCode(), kWrongInterface);
}

}
