#include "host/write.h"

#include "framework/status/report.h"
#include "framework/streaming/stream.h"
#include "host/device_task.h"
#include "host/numbers.h"
#include "host/verb.h"
#include "plugin/settings/fields/ao_first_generation.h"

#include <cmath>
#include <iostream>

namespace {

// Codes go around the middle of the range; outputs without a clock count theirs from its low end.
i16 toCode(const nBoards::tAnalogOutput& output, double value) {
    const double code = value * 65536.0 / (output.highest - output.lowest);
    if (output.isCurrent) return static_cast<i16>(static_cast<u16>(std::min(std::round(code), 65535.0)));
    const i32 rounded = std::min(static_cast<i32>(std::round(code)), 32767);
    return static_cast<i16>(output.hasClock() ? rounded : rounded + 32768);
}

}

double writeOutput(tSimulatedBoard& simulated, const std::string& name, double value, tStatus2& status) {
    const auto* channel = simulated.findOutput(name, status);
    if (!channel) return 0.0;
    const nBoards::tAnalogOutput& output = *simulated.getProduct().analogOutput;
    if (value < output.lowest || value > output.highest) {
        raise(status, kValueNotAllowed,
              nZVMDBG100::tReport()
                  .refused(value)
                  .between(output.lowest, output.highest)
                  .onChannel(std::u16string(std::u16string_view(channel->name))));
        return 0.0;
    }
    tDeviceTask task(simulated.getBoard().getGUID(), status);
    const u32 id = task.add({"AO_DAC", "nZVQLR100::tAOMemoryMappedSettings",
                             "nZVQLR100::tGenericAOMemoryMappedSupervisor<nZVQLP100::tTarskAOMemoryMappedWriter>",
                             tEnvironmentID::kProcess},
                            nZVQLR100::tAOMemoryMappedFields{.identifier = {}, .channel = channel->index}, status);
    task.commit(status);
    const i16 code = toCode(output, value);
    if (auto* supervisor = task.getSupervisor<nZVMSRL100::iOutputStreamPrimitiveSupervisor>(id, status))
        supervisor->getOutputStream().write(1, 0, {reinterpret_cast<const u8*>(&code), sizeof code}, status);
    return simulated.getBoard().getAnalog().getOutput(channel->index);
}

namespace {

void write(tWords words, tStatus2& status) {
    tSimulatedBoard board(words, status);
    const std::string name = words.take("The output");
    const double value = toNumber(words.take("The value"));
    words.end();
    const double seen = writeOutput(board, name, value, status);
    if (status.isNotFatal())
        std::cout << name << " of a simulated " << board.getProduct().getDisplayName() << " puts out " << seen
                  << (board.getProduct().analogOutput->isCurrent ? " A\n" : " V\n");
}

const tVerb verb("write", "PRODUCT OUTPUT VALUE",
                 "writes an output of a simulated board, such as 0x70AF ao0 1.25, and tells what it then puts out",
                 write);

}
