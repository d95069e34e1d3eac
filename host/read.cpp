// Reads inputs of a simulated board, through a task as a program would.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/digitizer.h"
#include "framework/attributes/catalogue/digitizer_triggers.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/platform/timer.h"
#include "framework/status/catalogue/digitizer_runtime.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/tasks/measurement_task.h"
#include "framework/values/utf.h"
#include "host/analog_output.h"
#include "host/interrupt.h"
#include "host/numbers.h"
#include "host/sampling_options.h"
#include "host/scan_table.h"
#include "host/task_options.h"
#include "host/verb.h"

#include <algorithm>
#include <iomanip>
#include <iostream>
#include <sstream>
#include <utility>

namespace {

// How long a digitizer's trigger is waited for, in seconds.
constexpr double kTriggerTimeout = 10.0;

// What the words ask for: a board, a task with the inputs, and perhaps an output that runs while they are read.
struct tReading {
    tReading(tWords& words, tStatus2& status)
        : request(words), options(words), output(words.takeOption("--output")), board(words, status) {
        for (std::optional name = words.take("The input"); name; name = words.takeNext()) addInput(*name, status);
    }

    u32 getScanCount() const { return request.samples.value_or(request.rate ? 10 : 1); }

    void useSampleClock(double rate, tStatus2& status) {
        task.set(kTimingType, tSampleTimingType::sampleClock, status);
        task.set(kSampleClockRate, rate, status);
        task.set(kAcquisitionType, tAcquisitionType::finite, status);
        task.set(kSamplesPerChannel, u64(getScanCount()), status);
    }

    // Starts the output, applies --set and --show, and verifies the task.
    void applyOptions(tStatus2& status) {
        std::ostream& shown = request.asCSV ? std::cerr : std::cout;
        if (output) {
            const auto [name, value] = split(*output, '=', "OUTPUT=VOLTS");
            const nBoards::tChannel& channel = board.getOutput(name);
            addOutput(outputTask, board, channel, {}, status);
            startOutput(outputTask, channel, toNumber(value), options.takeChannel(channel.name), shown, status);
        }
        options.apply(task, shown, status);
    }

    void start(tStatus2& status) {
        catchInterrupt();
        task.start(status);
        if (status.isNotFatal()) board.digitalSignals.start(board.getBoard());
    }

    // The line above the table, which comma-separated values do not have.
    void announce(u32 scans, const std::string& timing) const {
        if (request.asCSV) return;
        std::cout << scans << (scans == 1 ? " scan" : " scans") << " of a simulated "
                  << board.getProduct().getDisplayName() << timing;
        const char* separator = ". Connected are ";
        for (const std::string& input : board.getConnections()) std::cout << std::exchange(separator, " and ") << input;
        std::cout << ".\n";
    }

    const tSamplingOptions request;
    tTaskOptions options;
    const std::optional<std::string> output;
    tSimulatedBoard board;
    tMeasurementTask task, outputTask;
    std::vector<std::string> inputs;

  private:
    void addInput(const std::string& name, tStatus2& status) {
        const bool isDigital = tDigitalLines::isDigital(name);
        if (isDigital && request.limits) throw tUsageError("Digital lines have no limits");
        const std::u16string channel(isDigital ? tDigitalLines(name, board.getBoard()).name
                                               : std::u16string_view(board.getInput(name).name));
        if (std::ranges::count(inputs, toUtf8(channel)) != 0) throw tUsageError("'" + name + "' is there twice");
        inputs.push_back(toUtf8(channel));
        task.addChannel(u"Dev1/" + channel, channel, status);
        if (!request.limits) return;
        task.set(kMinimum, channel, request.limits->first, status);
        task.set(kMaximum, channel, request.limits->second, status);
    }
};

// The rate is the one in force: 0 for an external clock whose rate is not declared, none without a clock.
std::string describeTiming(u32 scans, std::optional<double> rate) {
    if (!rate) return scans > 1 ? ", each taken when the program asks for it" : "";
    if (*rate == 0.0) return ", on an external clock";
    const int digits = *rate < 1e6 ? 6 : *rate < 1e8 ? 8 : 9;
    std::ostringstream text;
    text << ", " << std::setprecision(digits) << *rate << " a second on the sample clock";
    return text.str();
}

std::string getUnit(tMeasurementTask& task, const std::u16string& channel, tStatus2& status) {
    switch (task.get(kMeasurementType, channel, status)) {
    case tUsageTypeAI::current:
    case tUsageTypeAI::acCurrent: return "A";
    case tUsageTypeAI::resistance:
    case tUsageTypeAI::resistance10301:
    case tUsageTypeAI::resistance10302: return "ohm";
    default: return "V";
    }
}

// A pause trigger holds the clock, and nobody tells for how long.
bool canPause(tMeasurementTask& task, tStatus2& status) {
    return task.getAttribute(kPauseTriggerType, status) && task.get(kPauseTriggerType, status) != tTriggerType::none;
}

// A column for each input, whose heading has the unit unless it is for comma-separated values.
tScanTable makeAnalogTable(tReading& reading, std::optional<double> rate, tStatus2& status) {
    const bool asCSV = reading.request.asCSV;
    std::vector<std::string> headings = reading.inputs;
    if (!asCSV)
        for (std::string& name : headings) name += " [" + getUnit(reading.task, toUtf16(name), status) + "]";
    return tScanTable(std::move(headings), asCSV, asCSV ? 6 : 4, rate.value_or(0.0));
}

// A read that times out is no failure: it gives the program a chance to notice Ctrl-C.
u32 readBlock(tMeasurementTask& task, tScanTable& table, u32 most, tStatus2& status) {
    tStatus2 read;
    const u32 count = table.read(task, most, read);
    if (read.getCode() != kReadTimedOut) status.merge(read);
    return count;
}

bool goesOn(u32 scansLeft, const tStatus2& status) {
    return scansLeft > 0 && status.isNotFatal() && flushAndContinue();
}

void readAnalog(tReading& reading, tStatus2& status) {
    if (reading.request.rate) reading.useSampleClock(*reading.request.rate, status);
    reading.applyOptions(status);
    const std::optional<double> rate = findClockRate(reading.task, status);
    reading.start(status);
    if (status.isFatal()) return;

    const u32 scans = reading.getScanCount();
    reading.announce(scans, describeTiming(scans, rate));
    tScanTable table = makeAnalogTable(reading, rate, status);
    if (rate == 0.0 || (rate && canPause(reading.task, status))) table.number("scan");
    for (u32 left = scans; goesOn(left, status);) {
        left -= readBlock(reading.task, table, left, status);
        table.print();
    }
}

void readDigital(tReading& reading, tStatus2& status) {
    tMeasurementTask& task = reading.task;
    if (const auto requested = reading.request.rate) {
        reading.useSampleClock(*requested, status);
        reading.board.digitalSignals.connectClock(task, *requested, status);
    }
    reading.applyOptions(status);
    std::optional<double> rate = findClockRate(task, status);
    if (rate && status.isNotFatal()) reading.board.digitalSignals.setClockRate(*rate);
    const auto* const declared = castTo<tAttribute<double>>(task.getAttribute(kSampleClockRate, status));
    if (rate && declared && declared->isDefault()) rate = 0.0; // of a clock from outside
    const bool detectsChanges =
        task.getAttribute(kTimingType, status) && task.get(kTimingType, status) == tSampleTimingType::changeDetection;
    reading.start(status);
    if (status.isFatal()) return;

    const u32 scans = reading.getScanCount();
    reading.announce(scans, detectsChanges ? ", each taken when a line changes" : describeTiming(scans, rate));
    tScanTable table(reading.inputs, reading.request.asCSV, 0, rate.value_or(0.0));
    if (detectsChanges) table.number("change"); // a buffer does not tell when they came
    if (rate == 0.0) table.number("scan");
    for (u32 left = scans; goesOn(left, status);) {
        left -= readBlock(task, table, left, status);
        table.print();
    }
}

// Expires when the trigger of a digitizer's record is overdue.
tTimer startRecordTimer(tMeasurementTask& task, u32 samples, double rate, tStatus2& status) {
    const double seconds = samples / rate + task.get(kReferenceTriggerDelay, status) + kTriggerTimeout;
    tTimer timer;
    if (status.isNotFatal()) timer.setTimeout(static_cast<u64>(seconds * 1e3), tTimerTimeUnit::milliseconds, status);
    timer.start(status);
    return timer;
}

// A digitizer takes one record, and has a rate and a length for it by default.
void readRecord(tReading& reading, tStatus2& status) {
    tMeasurementTask& task = reading.task;
    if (reading.request.rate) task.set(kSampleClockRate, *reading.request.rate, status);
    if (reading.request.samples) task.set(kSamplesPerChannel, u64(*reading.request.samples), status);
    reading.applyOptions(status);
    const double rate = task.get(kSampleClockRate, status);
    const auto samples = static_cast<u32>(task.get(kSamplesPerChannel, status));
    reading.start(status);
    const tTimer timer = startRecordTimer(task, samples, rate, status);
    if (status.isFatal()) return;

    reading.announce(samples, describeTiming(samples, rate));
    tScanTable table = makeAnalogTable(reading, rate, status);
    for (u32 left = samples; goesOn(left, status);) {
        tStatus2 fetch;
        const u32 count = table.read(task, left, fetch);
        const bool isWaiting =
            fetch.getCode() == kReadTimedOut || (fetch.getCode() == kFetchTimedOut && !timer.isExpired(status));
        if (!isWaiting) status.merge(fetch);
        if (count == 0 && !isWaiting) break; // the record has ended
        table.print();
        left -= count;
    }
}

void read(tWords words, tStatus2& status) {
    tReading reading(words, status);
    if (tDigitalLines::isDigital(reading.inputs.back())) // a task has channels of one kind
        readDigital(reading, status);
    else if (reading.task.getAttribute(kActualRecordLength, status))
        readRecord(reading, status);
    else
        readAnalog(reading, status);
    reading.task.stop(status);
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
