#include "host/write.h"

#include "framework/broker/byte_stream.h"
#include "framework/broker/instance.h"
#include "framework/runtime/runtime.h"
#include "framework/runtime/settings.h"
#include "framework/status/report.h"
#include "framework/streaming/stream.h"
#include "host/frequency_output.h"
#include "host/numbers.h"
#include "host/verb.h"
#include "plugin/settings/fields/ao_first_generation.h"

#include <cmath>
#include <iostream>

namespace {

// The plug-in's settings classes are known by name alone, so the fields travel there as they would over a wire.
tOwned<iPrimitiveSettings> makeSettings(const char* className, const iPrimitiveSettings& fields, tStatus2& status) {
    nZVORB100::tByteWriter writer;
    fields.writeExternal(writer, status.plain());
    auto settings = createInstanceOf<iPrimitiveSettings>(className, status);
    if (status.isFatal()) return {};
    nZVORB100::tByteReader reader(writer.getBytes());
    settings->readExternal(reader, status.plain());
    return settings;
}

void writeCode(const nZVORB100::tGUID& device, u32 channel, i16 code, tStatus2& status) {
    const auto runtime = tRuntime::create({}, status);
    if (status.isFatal()) return;
    const u32 id = runtime->allocatePrimitiveID(status);
    tPlainSettings<nZVQLR100::tAOMemoryMappedFields> fields;
    fields.identifier = {device, "AO_DAC", 0};
    fields.channel = channel;
    fields.setRuntimePrimitiveID(id, status);
    const auto settings = makeSettings("nZVQLR100::tAOMemoryMappedSettings", fields, status);
    if (status.isFatal()) return;
    tRuntimeSpecificationChangeList changes;
    changes.reserve(*settings, "nZVQLR100::tGenericAOMemoryMappedSupervisor<nZVQLP100::tTarskAOMemoryMappedWriter>",
                    {tEnvironmentID::kProcess, 0, {}}, status);
    runtime->apply(changes, status);
    runtime->reserve(status);
    runtime->commit(status);
    if (status.isFatal()) return;
    using nZVMSRL100::iOutputStreamPrimitiveSupervisor;
    auto* const supervisor = castTo<iOutputStreamPrimitiveSupervisor>(runtime->getSupervisor(id, status), status);
    if (supervisor)
        supervisor->getOutputStream(status)->write(1, 0, {reinterpret_cast<const u8*>(&code), sizeof code}, status);
}

// Codes go around the middle of the range; outputs without a clock count theirs from its low end.
i16 toCode(const nBoards::tAnalogOutput& output, double value) {
    const double code = value * 65536.0 / (output.highest - output.lowest);
    if (output.isCurrent) return static_cast<i16>(static_cast<u16>(std::min(std::round(code), 65535.0)));
    const i32 rounded = std::min(static_cast<i32>(std::round(code)), 32767);
    return static_cast<i16>(output.hasClock() ? rounded : rounded + 32768);
}

}

double writeOutput(tSimulatedBoard& simulated, const std::string& name, double value, tStatus2& status) {
    const nBoards::tChannel& channel = simulated.getOutput(name);
    const tDeviceDescriptor& product = simulated.getProduct();
    if (!product.isPlugIn()) throw tUsageError("Outputs can be written on plug-in boards only, not over USB");
    const nBoards::tAnalogOutput& output = *product.analogOutput;
    if (value < output.lowest || value > output.highest)
        raise(status, kValueNotAllowed,
              nZVMDBG100::tReport()
                  .refused(value)
                  .between(output.lowest, output.highest)
                  .onChannel(std::u16string(std::u16string_view(channel.name))));
    if (status.isFatal()) return 0.0;
    nSimulation::tBoard& board = simulated.getBoard();
    writeCode(board.getGUID(), channel.index, toCode(output, value), status);
    return board.getAnalog().getOutput(channel.index);
}

namespace {

void write(tWords words, tStatus2& status) {
    const tTaskOptions options(words);
    tSimulatedBoard board(words, status);
    const std::string name = words.take("The output");
    const double value = toNumber(words.take("The value"));
    words.end();
    if (isFrequencyOutput(name)) return writeFrequency(board, value, options, status);
    if (!options.isEmpty()) throw tUsageError("--set and --show are for the frequency output");
    const double seen = writeOutput(board, name, value, status);
    if (status.isNotFatal())
        std::cout << name << " of a simulated " << board.getProduct().getDisplayName() << " puts out " << seen
                  << (board.getProduct().analogOutput->isCurrent ? " A\n" : " V\n");
}

const tVerb verb("write", "PRODUCT OUTPUT VALUE " + std::string(tTaskOptions::kUsage),
                 "writes an output of a simulated board, such as 0x70AF ao0 1.25, and tells what it then puts out;\n"
                 "    freqout takes a frequency in hertz",
                 write);

}
