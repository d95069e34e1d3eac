// Reads inputs of a simulated board.

#include "framework/streaming/stream.h"
#include "framework/values/utf.h"
#include "host/device_task.h"
#include "host/numbers.h"
#include "host/verb.h"
#include "host/write.h"
#include "plugin/settings/fields/ai_scan.h"
#include "plugin/settings/fields/ai_timing.h"
#include "plugin/settings/fields/ai_transfer.h"

#include <cstring>
#include <ctime>
#include <iomanip>
#include <iostream>

namespace {

using tInputs = std::vector<const nBoards::tInputChannel*>;

// Reads one scan after the other on demand, each in the widest range of the board.
class tReader final : nZVMSRL100::iReadCallbacks {
  public:
    tReader(tSimulatedBoard& board, const tInputs& inputs, tStatus2& status)
        : input(*board.getProduct().analogInput), task(board.getBoard().getGUID(), status),
          scan(inputs.size() * input.sampleBytes) {
        nZVQLR100::tAIScanningFrontEndFields frontEnd;
        for (const auto* channel : inputs) {
            nZVQLR100::tAIScanListEntry entry;
            entry.range = input.ranges.front();
            entry.firstTerminal = static_cast<i32>(channel->getFirstTerminal());
            entry.secondTerminal =
                static_cast<i32>(channel->secondTerminal == nBoards::nTerminal::byWiring ? nBoards::nTerminal::ground
                                                                                         : channel->secondTerminal);
            frontEnd.scanList.entries.push_back(entry);
        }
        nZVQLR100::tAITimingControllerFields timing;
        timing.configuration.timingMode = 2; // each conversion is started by software
        nZVQLR100::tAISubsystemFields subsystem;
        subsystem.transferMechanism = 0;
        nZVQLR100::tAIImmediateTransferFields transfer;
        transfer.bytesPerScan = static_cast<u32>(scan.size());

        constexpr u32 kernel = tEnvironmentID::kKernel, process = tEnvironmentID::kProcess;
        constexpr const char* transferSettings = "nZVQLR100::tAIImmediateTransferSettings";
        constexpr const char* transferSupervisor = "nZVQLR100::tAIImmediateTransferSupervisor";
        task.add({"AIScanningFrontEnd", "nZVQLR100::tAIScanningFrontEndSettings",
                  "nZVQLR100::tBaseAIScanningFrontEndSupervisor", kernel},
                 frontEnd, status);
        task.add({"AITimingController", "nZVQLR100::tAITimingControllerSettings",
                  "nZVQLR100::tBaseAITimingControllerSupervisor", kernel},
                 timing, status);
        subsystemID = task.add(
            {"AISubsystem", "nZVQLR100::tAISubsystemSettings", "nZVQLR100::tBaseAISubsystemSupervisor", kernel},
            subsystem, status);
        task.add({"AIImmediateTransfer", transferSettings, transferSupervisor, kernel}, transfer, status);
        readerID =
            task.add({"AIImmediateTransferUser", transferSettings, transferSupervisor, process}, transfer, status);
        task.commit(status);
        task.control(subsystemID, tControlOperation::kCommit, status);
        task.control(readerID, tControlOperation::kCommit, status);
        supervisor = task.getSupervisor<nZVMSRL100::iInputStreamPrimitiveSupervisor>(readerID, status);
    }

    // In volts, or amperes.
    std::vector<double> read(tStatus2& status) {
        constexpr u32 timeout = 10'000; // milliseconds
        std::vector<double> values;
        if (status.isFatal() || supervisor->getInputStream().read(1, timeout, scan, this, status) != 1) return values;
        const tSIRange& range = input.ranges.front();
        const double span = siValueToDouble(range.maximum) - siValueToDouble(range.minimum);
        for (std::size_t place = 0; place < scan.size(); place += input.sampleBytes) {
            i32 code = 0;
            std::memcpy(&code, &scan[place], input.sampleBytes);
            if (input.sampleBytes == 2) code = static_cast<i16>(code);
            values.push_back(code * span / static_cast<double>(1 << input.bits));
        }
        return values;
    }

    const tFixedTime& getTime() const { return time; }

  private:
    void setTimestamp(const tFixedTime& firstSample, tStatus2&) override { time = firstSample; }
    void setSampleInterval(const tFixedTime&, tStatus2&) override {}

    const nBoards::tAnalogInput& input;
    tDeviceTask task;
    std::vector<u8> scan;
    u32 subsystemID = 0, readerID = 0;
    nZVMSRL100::iInputStreamPrimitiveSupervisor* supervisor = nullptr;
    tFixedTime time;
};

void print(const tFixedTime& time) {
    const std::time_t seconds = time.seconds;
    std::cout << std::put_time(std::gmtime(&seconds), "%H:%M:%S") << '.' << std::setw(6) << std::setfill('0')
              << static_cast<u32>(tFixedTime{0, time.fraction}.toSeconds() * 1e6) << std::setfill(' ');
}

void read(tWords words, tStatus2& status) {
    const u32 samples = toInteger(words.takeOption("--samples").value_or("1"));
    const auto output = words.takeOption("--output");
    tSimulatedBoard board(words, status);
    tInputs inputs;
    for (std::string name = words.take("The input"); !name.empty(); name = words.takeNext().value_or(""))
        inputs.push_back(board.findInput(name, status));
    if (output) {
        const std::size_t mark = std::min(output->find('='), output->size() - 1);
        writeOutput(board, output->substr(0, mark), toNumber(output->substr(mark + 1)), status);
    }
    if (status.isFatal()) return;

    tReader reader(board, inputs, status);
    const char* unit = board.getProduct().analogInput->shunt != 0.0 ? " A" : " V";
    if (status.isNotFatal())
        std::cout << "A simulated " << board.getProduct().getDisplayName() << ", " << samples
                  << (samples == 1 ? " scan" : " scans") << " with their times (UTC):\n";
    for (u32 sample = 0; sample < samples && status.isNotFatal(); ++sample) {
        const auto values = reader.read(status);
        if (status.isFatal()) return;
        print(reader.getTime());
        for (std::size_t i = 0; i < values.size(); ++i)
            std::cout << "  " << toUtf8(inputs[i]->name) << std::setw(10) << std::fixed << std::setprecision(4)
                      << values[i] << unit;
        std::cout << '\n';
    }
}

const tVerb verb("read", "PRODUCT INPUT... [--samples COUNT] [--input INPUT=VOLTS]... [--output OUTPUT=VOLTS]",
                 "reads inputs of a simulated board, such as 0x70AF ai0 ai1 --input ai0=2.5; in place of a voltage an\n"
                 "    input can have a signal, ai0=sine:5,50, or a wire from an output, ai0=ao1",
                 read);

}
