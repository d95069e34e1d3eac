// Reads inputs of a simulated board, through a task as a program would.

#include "framework/tasks/measurement_task.h"
#include "framework/values/utf.h"
#include "host/numbers.h"
#include "host/verb.h"
#include "host/write.h"

#include <algorithm>
#include <ctime>
#include <iomanip>
#include <iostream>
#include <utility>

namespace {

// What a user sets of a task.
constexpr u32 kTimingType = 4935, kAcquisitionType = 4864, kSamples = 4880, kRate = 4932, kLowest = 6110,
              kHighest = 6109;
constexpr i32 kSampleClock = 10388, kFinite = 10178;

struct tWishes {
    u32 samples;
    std::optional<double> rate; // scans a second; without one each scan is taken when it is asked for
    std::optional<std::pair<double, double>> limits;
    bool asCSV = false;
};

tWishes takeWishes(tWords& words) {
    tWishes wishes;
    if (const auto rate = words.takeOption("--rate")) wishes.rate = toNumber(*rate);
    wishes.samples = toInteger(words.takeOption("--samples").value_or(wishes.rate ? "10" : "1"));
    if (const auto limits = words.takeOption("--limits")) {
        const auto [lowest, highest] = split(*limits, ',');
        wishes.limits = {toNumber(lowest), toNumber(highest)};
    }
    wishes.asCSV = words.takeFlag("--csv");
    return wishes;
}

// Scans as they arrive: a line for each.
class tTable final : public nZVMSRL100::iReadCallbacks {
  public:
    tTable(const std::vector<std::string>& inputs, bool csv) : names(inputs), asCSV(csv) {}

    void print(std::span<const double> values) {
        if (!hasHead) printHead();
        hasHead = true;
        const bool isFast = interval != tFixedTime() && interval.toSeconds() < 1e-4;
        tFixedTime time = first - start;
        for (std::size_t scan = 0; scan < values.size(); scan += names.size(), time = time + interval) {
            std::cout << std::fixed << std::setprecision(isFast ? 9 : 6) << std::setw(asCSV ? 0 : 12)
                      << time.toSeconds();
            for (std::size_t i = 0; i < names.size(); ++i)
                std::cout << (asCSV ? "," : "") << std::setprecision(asCSV ? 6 : 4) << std::setw(asCSV ? 0 : 12)
                          << values[scan + i];
            std::cout << '\n';
        }
    }

  private:
    void printHead() {
        start = first;
        if (asCSV) {
            std::cout << "time";
            for (const std::string& name : names) std::cout << ',' << name;
        } else {
            const std::time_t seconds = start.seconds;
            std::cout << "The first one was taken at " << std::put_time(std::gmtime(&seconds), "%H:%M:%S")
                      << " (UTC).\n"
                      << std::setw(12) << "seconds";
            for (const std::string& name : names) std::cout << std::setw(12) << name + " [V]";
        }
        std::cout << '\n';
    }

    void setTimestamp(const tFixedTime& firstScan, tStatus2&) override { first = firstScan; }
    void setSampleInterval(const tFixedTime& each, tStatus2&) override { interval = each; }

    const std::vector<std::string>& names;
    const bool asCSV;
    bool hasHead = false;
    tFixedTime start, first, interval;
};

void describe(const tWishes& wishes, const tSimulatedBoard& board) {
    std::cout << wishes.samples << (wishes.samples == 1 ? " scan" : " scans") << " of a simulated "
              << board.getProduct().getDisplayName();
    if (wishes.rate)
        std::cout << ", " << std::defaultfloat << *wishes.rate << " a second on the board's own clock";
    else if (wishes.samples > 1)
        std::cout << ", each taken when the program asks for it";
    const char* separator = ". Connected are ";
    for (const std::string& input : board.getConnections()) std::cout << std::exchange(separator, " and ") << input;
    std::cout << ".\n";
}

void read(tWords words, tStatus2& status) {
    const tWishes wishes = takeWishes(words);
    const auto output = words.takeOption("--output");
    tSimulatedBoard board(words, status);
    tMeasurementTask task;
    std::vector<std::string> inputs;
    for (std::optional name = words.take("The input"); name; name = words.takeNext()) {
        const std::u16string channel(std::u16string_view(board.getInput(*name).name));
        if (std::ranges::count(inputs, toUtf8(channel)) != 0) throw tUsageError("'" + *name + "' is there twice");
        inputs.push_back(toUtf8(channel));
        task.addChannel(u"Dev1/" + channel, channel, status);
        if (!wishes.limits) continue;
        task.set(kLowest, channel, wishes.limits->first, status);
        task.set(kHighest, channel, wishes.limits->second, status);
    }
    if (wishes.rate) {
        task.set(kTimingType, kSampleClock, status);
        task.set(kRate, *wishes.rate, status);
        task.set(kAcquisitionType, kFinite, status);
        task.set(kSamples, u64(wishes.samples), status);
    }
    if (output) {
        const auto [name, value] = split(*output, '=');
        writeOutput(board, name, toNumber(value), status);
    }
    task.start(status);
    if (status.isFatal()) return;

    constexpr u32 forever = 0xFFFFFFFF; // the board's own clock is sure to come
    if (!wishes.asCSV) describe(wishes, board);
    tTable table(inputs, wishes.asCSV);
    const u32 most = wishes.rate ? static_cast<u32>(std::clamp(*wishes.rate, 1.0, 1000.0)) : 1; // at a time
    std::vector<double> values(most * inputs.size());
    for (u32 left = wishes.samples; left > 0 && status.isNotFatal();) {
        const u32 count = task.read(std::min(left, most), forever, values, &table, status);
        table.print(std::span(values).first(count * inputs.size()));
        left -= count;
    }
    task.stop(status);
}

const tVerb
    verb("read",
         "PRODUCT INPUT... [--samples COUNT] [--rate SCANS] [--limits LOWEST,HIGHEST] [--csv]\n"
         "           [--input INPUT=VOLTS]... [--output OUTPUT=VOLTS]",
         "reads inputs of a simulated board, such as 0x70AF ai0 ai1 --input ai0=2.5; in place of a voltage an\n"
         "    input can have a signal, ai0=sine:5,50, or a wire from an output, ai0=ao1. With a rate the board's\n"
         "    clock takes the scans, so many a second, ten of them or as many as --samples says; the limits tell\n"
         "    which voltages are expected",
         read);

}
