// Writes an output of a simulated board through a task, and tells what its terminal puts out.

#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/values/utf.h"
#include "host/analog_output.h"
#include "host/frequency_output.h"
#include "host/interrupt.h"
#include "host/lab_instruments.h"
#include "host/numbers.h"
#include "host/sampling_options.h"
#include "host/task_options.h"
#include "host/verb.h"
#include "simulation/digital/digital_engine.h"

#include <iomanip>
#include <iostream>
#include <utility>

namespace {

// The longest that Ctrl-C goes unnoticed, in milliseconds.
constexpr u32 kWaitTimeout = 100;

// Updates as they happen at the terminal: a line for each.
class tUpdates {
  public:
    // The rate is the one in force; none without a clock.
    tUpdates(std::string output, const tDeviceDescriptor& product, std::optional<double> clockRate, bool csv)
        : name(std::move(output)), board(product), rate(clockRate), asCSV(csv),
          unit(tDigitalLines::isDigital(name)  ? ""
               : board.analogOutput->isCurrent ? "A"
                                               : "V") {}

    // The first update of a clocked task can be long in coming, so its table begins without one.
    void begin() {
        if (rate) printHead();
    }

    void print(double time, double value) {
        const bool isDigital = unit.empty();
        if (!asCSV && !rate) {
            std::cout << getSubject() << ' ' << std::setprecision(isDigital ? 10 : 6) << value << (isDigital ? "" : " ")
                      << unit << '\n';
            return;
        }
        printHead();
        if (!start) start = time;
        const int width = asCSV ? 0 : 12;
        std::cout << std::fixed << std::setprecision(rate > 1e4 ? 9 : 6) << std::setw(width) << time - *start
                  << (asCSV ? "," : "")
                  << std::setprecision(isDigital ? 0
                                       : asCSV   ? 6
                                                 : 4)
                  << std::setw(width) << value << '\n';
    }

  private:
    std::string getSubject() const { return name + " of a simulated " + board.getDisplayName() + " puts out"; }

    void printHead() {
        if (std::exchange(hasHead, true)) return;
        if (asCSV)
            std::cout << "time," << name << '\n';
        else
            std::cout << getSubject() << ", on the sample clock:\n"
                      << std::setw(12) << "seconds" << std::setw(12)
                      << (unit.empty() ? "  " + name : name + " [" + unit + "]") << '\n';
    }

    const std::string name;
    const tDeviceDescriptor& board;
    const std::optional<double> rate;
    const bool asCSV;
    const std::string unit; // digital lines have none
    bool hasHead = false;
    std::optional<double> start;
};

// A buffer is filled before the start; without one each value is written when the task takes it.
void run(tMeasurementTask& task, std::span<const double> values, tSimulatedBoard& board, tUpdates& updates,
         tStatus2& status) {
    if (task.getAttribute(kOutputBufferSize, status) && task.get(kOutputBufferSize, status) != 0)
        task.write(std::exchange(values, {}), 0, status);
    catchInterrupt();
    task.start(status);
    if (status.isFatal()) return;
    updates.begin();
    board.digitalSignals.start(board.getBoard());
    for (bool isDone = false; !isDone && status.isNotFatal() && flushAndContinue();) {
        tStatus2 step;
        isDone = values.empty();
        if (isDone)
            task.waitUntilDone(kWaitTimeout, step);
        else
            values = values.subspan(task.write(values, kWaitTimeout, step));
        if (step.getCode() == kTimedOut || step.getCode() == kReadTimedOut)
            isDone = false;
        else
            status.merge(step);
    }
    task.stop(status);
}

void write(tWords words, tStatus2& status) {
    const tSamplingOptions request(words);
    if (request.samples && !request.rate) throw tUsageError("--samples needs --rate");
    const tTaskOptions options(words);
    tSimulatedBoard board(words, status);
    const std::string name = words.take("The output");
    std::vector<double> values;
    for (std::optional word = words.take("The value"); word; word = words.takeNext()) values.push_back(toNumber(*word));

    if (isFrequencyOutput(name)) {
        if (values.size() > 1 || request.rate || request.limits || request.asCSV)
            throw tUsageError("The frequency output takes one value, and neither --rate, --limits nor --csv");
        return writeFrequency(board, values.front(), options, status);
    }
    std::optional<tDigitalLines> lines;
    tMeasurementTask task;
    if (tDigitalLines::isDigital(name)) {
        if (request.limits) throw tUsageError("Digital lines have no limits");
        const std::u16string& channel = lines.emplace(name, board.getBoard()).name;
        task.addChannel(u"Dev1/" + channel, channel, status);
        task.set(kChannelType, channel, tChannelType::digitalOutput, status);
    } else {
        const nBoards::tChannel& output = board.getOutput(name);
        addOutput(task, board, output, request.limits, status);
        if (findInstrument(board, output)) {
            if (values.size() > 1 || request.rate || request.asCSV)
                throw tUsageError("The generator and the supplies take one value, and neither --rate nor --csv");
            startOutput(task, output, values.front(), options, std::cout, status);
            if (status.isNotFatal())
                std::cout << toUtf8(output.name) << " of a simulated " << board.getProduct().getDisplayName()
                          << " puts out " << describeInstrument(board, output) << '\n';
            return task.stop(status);
        }
    }
    if (request.rate) {
        task.set(kTimingType, tSampleTimingType::sampleClock, status);
        task.set(kSampleClockRate, *request.rate, status);
        task.set(kAcquisitionType, tAcquisitionType::finite, status);
        task.set(kSamplesPerChannel, u64(request.samples.value_or(values.size())), status);
        task.set(kOutputBufferSize, u64(values.size()), status);
        if (lines) board.digitalSignals.connectClock(task, *request.rate, status);
    }
    options.apply(task, request.asCSV ? std::cerr : std::cout, status);
    const std::optional<double> rate = findClockRate(task, status);
    if (status.isFatal()) return;
    if (rate) board.digitalSignals.setClockRate(*rate);

    tUpdates updates(lines ? name : toUtf8(board.getOutput(name).name), board.getProduct(), rate, request.asCSV);
    nSimulation::tAnalogModel& analog = board.getBoard().getAnalog();
    analog.watchOutputs(
        [&](u32, nSimulation::tBoardTime time, double value) { updates.print(nSimulation::toSeconds(time), value); });
    nSimulation::tPortLines& ports = board.getBoard().digital->lines;
    ports.watch(
        [&](u32, nSimulation::tBoardTime time) { updates.print(nSimulation::toSeconds(time), lines->getValue(time)); });
    const tFinally end(status, [&](tStatus2&) {
        analog.watchOutputs(nullptr);
        ports.watch(nullptr);
    });
    run(task, values, board, updates, status);
}

const tVerb
    verb("write",
         "PRODUCT OUTPUT VALUE... [--rate UPDATES] [--samples COUNT] [--limits LOWEST,HIGHEST] [--csv]\n"
         "           [--input INPUT=VOLTS]... " +
             std::string(tTaskOptions::kUsage),
         "writes an output of a simulated board, such as 0x70AF ao0 1.25, and tells what it then puts out. With a\n"
         "    rate the values are a waveform that the board's clock puts out, so many a second, once or until\n"
         "    --samples updates are done; the limits choose the range. --input ATXF0=2 gives an external reference.\n"
         "    freqout and a lab board's fgen take a frequency in hertz; its supplies are vpsPos and vpsNeg.\n"
         "    Digital lines, as port0 or port0/line0:3, take whole numbers; with a rate their clock comes in at TXF0",
         write);

}
