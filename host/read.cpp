// Reads inputs of a simulated board, through a task as a program would.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/digitizer.h"
#include "framework/attributes/catalogue/digitizer_triggers.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/platform/timer.h"
#include "framework/status/catalogue/digitizer_runtime.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/tasks/measurement_task.h"
#include "framework/values/utf.h"
#include "host/analog_output.h"
#include "host/interrupt.h"
#include "host/numbers.h"
#include "host/sampling_options.h"
#include "host/task_options.h"
#include "host/verb.h"

#include <algorithm>
#include <ctime>
#include <iomanip>
#include <iostream>
#include <utility>

namespace {

// The longest that Ctrl-C goes unnoticed, in milliseconds.
constexpr u32 kReadTimeout = 100;
// How long a digitizer's trigger is waited for, in seconds.
constexpr double kTriggerTimeout = 10.0;

// Scans as they arrive: a line for each. Where the stream gives no times, they count from 0 at the rate.
class tTable final : public nZVMSRL100::iReadCallbacks {
  public:
    tTable(const std::vector<std::string>& inputs, bool csv, bool digital, double scanRate)
        : names(inputs), asCSV(csv), isDigital(digital), rate(scanRate) {}

    void setTimestamp(const tFixedTime& firstScan, tStatus2&) override { first = firstScan, hasTimes = true; }
    void setSampleInterval(const tFixedTime& each, tStatus2&) override { interval = each; }

    void print(std::span<const double> values) {
        if (values.empty()) return;
        if (!hasHead) printHead();
        hasHead = true;
        const double period = hasTimes || rate == 0.0 ? interval.toSeconds() : 1.0 / rate;
        const bool isFast = period != 0.0 && period < 1e-4;
        const int decimals = isDigital ? 0 : asCSV ? 6 : 4;
        tFixedTime time = first - start;
        for (std::size_t scan = 0; scan < values.size(); scan += names.size(), time = time + interval, ++printed) {
            std::cout << std::fixed << std::setprecision(isFast ? 9 : 6) << std::setw(asCSV ? 0 : 12)
                      << (hasTimes ? time.toSeconds() : static_cast<double>(printed) * period);
            for (std::size_t i = 0; i < names.size(); ++i)
                std::cout << (asCSV ? "," : " ") << std::setprecision(decimals)
                          << std::setw(asCSV ? 0 : getWidth(names[i]) - 1) << values[scan + i];
            std::cout << '\n';
        }
    }

  private:
    static int getWidth(const std::string& name) { return std::max(12, static_cast<int>(name.size()) + 2); }

    void printHead() {
        start = first;
        if (asCSV) {
            std::cout << "time";
            for (const std::string& name : names) std::cout << ',' << name;
        } else {
            const std::time_t seconds = start.seconds;
            if (hasTimes)
                std::cout << "The first one was taken at " << std::put_time(std::gmtime(&seconds), "%H:%M:%S")
                          << " (UTC).\n";
            std::cout << std::setw(12) << "seconds";
            for (const std::string& name : names) std::cout << std::setw(getWidth(name)) << name;
        }
        std::cout << '\n';
    }

    const std::vector<std::string>& names;
    const bool asCSV, isDigital;
    const double rate; // 0 when it is not known
    bool hasHead = false, hasTimes = false;
    u64 printed = 0; // scans
    tFixedTime start, first, interval;
};

// Without a shunt of its own, a channel gives the volts at its terminals whatever it is said to measure.
std::string getUnit(tMeasurementTask& task, const std::u16string& channel, tStatus2& status) {
    if (!task.getAttribute(kCurrentShuntResistance, channel, status)) return "V";
    switch (task.get(kMeasurementType, channel, status)) {
    case tUsageTypeAI::current:
    case tUsageTypeAI::acCurrent: return "A";
    case tUsageTypeAI::resistance: return "ohm";
    default: return "V";
    }
}

// The rate is the one in force: 0 for an external clock whose rate is not declared, none without a clock.
void describe(u32 samples, std::optional<double> rate, bool detectsChanges, const tSimulatedBoard& board) {
    std::cout << samples << (samples == 1 ? " scan" : " scans") << " of a simulated "
              << board.getProduct().getDisplayName();
    if (rate == 0.0)
        std::cout << ", on an external clock";
    else if (rate)
        std::cout << ", " << std::defaultfloat
                  << std::setprecision(*rate < 1e6   ? 6
                                       : *rate < 1e8 ? 8
                                                     : 9)
                  << *rate << " a second on the sample clock";
    else if (detectsChanges)
        std::cout << ", each taken when a line changes";
    else if (samples > 1)
        std::cout << ", each taken when the program asks for it";
    const char* separator = ". Connected are ";
    for (const std::string& input : board.getConnections()) std::cout << std::exchange(separator, " and ") << input;
    std::cout << ".\n";
}

// Expires when the trigger of a digitizer's record is overdue.
tTimer startRecordTimer(tMeasurementTask& task, u32 samples, double rate, tStatus2& status) {
    const double seconds = samples / rate + task.get(kReferenceTriggerDelay, status) + kTriggerTimeout;
    tTimer timer;
    if (status.isNotFatal()) timer.setTimeout(static_cast<u64>(seconds * 1e3), tTimerTimeUnit::milliseconds, status);
    timer.start(status);
    return timer;
}

void read(tWords words, tStatus2& status) {
    const tSamplingOptions request(words);
    tTaskOptions options(words);
    const auto output = words.takeOption("--output");
    tSimulatedBoard board(words, status);
    tMeasurementTask task;
    std::vector<std::string> inputs;
    bool isDigital = false; // a task has channels of one kind
    for (std::optional name = words.take("The input"); name; name = words.takeNext()) {
        isDigital = tDigitalLines::isDigital(*name);
        if (isDigital && request.limits) throw tUsageError("Digital lines have no limits");
        const std::u16string channel(isDigital ? tDigitalLines(*name, board.getBoard()).name
                                               : std::u16string_view(board.getInput(*name).name));
        if (std::ranges::count(inputs, toUtf8(channel)) != 0) throw tUsageError("'" + *name + "' is there twice");
        inputs.push_back(toUtf8(channel));
        task.addChannel(u"Dev1/" + channel, channel, status);
        if (!request.limits) continue;
        task.set(kMinimum, channel, request.limits->first, status);
        task.set(kMaximum, channel, request.limits->second, status);
    }
    // A digitizer takes one record, and has a rate and a length for it by default.
    const bool takesRecord = task.getAttribute(kActualRecordLength, status) != nullptr;
    u32 samples = request.samples.value_or(request.rate ? 10 : 1);
    if (takesRecord) {
        if (request.rate) task.set(kSampleClockRate, *request.rate, status);
        if (request.samples) task.set(kSamplesPerChannel, u64(samples), status);
    } else if (request.rate) {
        task.set(kTimingType, tSampleTimingType::sampleClock, status);
        task.set(kSampleClockRate, *request.rate, status);
        task.set(kAcquisitionType, tAcquisitionType::finite, status);
        task.set(kSamplesPerChannel, u64(samples), status);
        if (isDigital) board.digitalSignals.connectClock(task, *request.rate, status);
    }
    std::ostream& shown = request.asCSV ? std::cerr : std::cout;
    tMeasurementTask outputTask; // runs while the inputs are read
    if (output) {
        const auto [name, value] = split(*output, '=');
        const nBoards::tChannel& channel = board.getOutput(name);
        addOutput(outputTask, board, channel, {}, status);
        startOutput(outputTask, channel, toNumber(value), options.takeChannel(channel.name), shown, status);
    }
    options.apply(task, shown, status);
    const std::optional<double> rate = takesRecord ? task.get(kSampleClockRate, status) : findClockRate(task, status);
    const bool detectsChanges =
        task.getAttribute(kTimingType, status) && task.get(kTimingType, status) == tSampleTimingType::changeDetection;
    if (takesRecord) samples = static_cast<u32>(task.get(kSamplesPerChannel, status));
    catchInterrupt();
    task.start(status);
    const tTimer recordTimer = takesRecord ? startRecordTimer(task, samples, rate.value_or(1.0), status) : tTimer();
    if (status.isFatal()) return;
    board.digitalSignals.start(board.getBoard());

    if (!request.asCSV) describe(samples, rate, detectsChanges, board);
    if (!request.asCSV && !isDigital)
        for (std::string& name : inputs) name += " [" + getUnit(task, toUtf16(name), status) + "]";
    tTable table(inputs, request.asCSV, isDigital, rate.value_or(0.0));
    const u32 block = static_cast<u32>(std::clamp(rate.value_or(0.0) / 10.0, 1.0, 1000.0)); // scans
    std::vector<double> values(block * inputs.size());
    for (u32 left = samples; left > 0 && status.isNotFatal() && flushAndContinue();) {
        tStatus2 reading;
        const u32 count = task.read(std::min(left, block), kReadTimeout, values, &table, reading);
        const bool goesOn = reading.getCode() == kReadTimedOut ||
                            (reading.getCode() == kFetchTimedOut && !recordTimer.isExpired(status));
        if (!goesOn) status.merge(reading);
        if (takesRecord && count == 0 && !goesOn) break;                      // the record has ended
        if (detectsChanges) table.setTimestamp(getClock().getTime(), status); // a buffer does not tell when they came
        table.print(std::span(values).first(count * inputs.size()));
        left -= count;
    }
    task.stop(status);
}

const tVerb verb(
    "read",
    "PRODUCT INPUT... [--samples COUNT] [--rate SCANS] [--limits LOWEST,HIGHEST] [--csv]\n"
    "           [--input INPUT=VOLTS]... [--output OUTPUT=VOLTS] [--accessory PRODUCT[@CONNECTOR]]...\n           " +
        std::string(tTaskOptions::kUsage),
    "reads inputs of a simulated board, such as 0x70AF ai0 ai1 --input ai0=2.5; in place of a voltage an\n"
    "    input can have a signal, ai0=sine:5,50, or a wire from an output, ai0=ao1. With a rate the board's\n"
    "    clock takes the scans, so many a second, ten of them or as many as --samples says; the limits tell\n"
    "    which voltages are expected. --set gives an attribute a value, --show prints the actual one.\n"
    "    Inputs that measure them take amps:0.25 and ohms:4700. On a lab board fgen, vpsPos and vpsNeg are\n"
    "    outputs, too; the value of fgen is its frequency in hertz.\n"
    "    Digital inputs are port0, port0/line3 or port0/line0:3, and take a number or square:HERTZ; with a rate\n"
    "    their clock comes in at TXF0. For a digitizer, such as 0x73E7 scopeCh0, --samples is the length of its record",
    read);

}
