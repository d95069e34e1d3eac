#pragma once
// The analog side of a simulated board: voltages at its terminals, and what its converters make of them.

#include "framework/attributes/catalogue/timing.h"
#include "framework/streaming/scan_buffer.h"
#include "framework/values/si_range.h"
#include "plugin/boards/device_descriptor.h"
#include "simulation/output_memory.h"

#include <array>
#include <atomic>
#include <functional>
#include <map>
#include <optional>

namespace nSimulation {

// Volts at a moment, in seconds since the board was plugged in.
using tSignal = std::function<double(double)>;

inline tSignal constant(double volts) {
    return [=](double) { return volts; };
}

// What AC coupling takes off: the mean over about a second from that moment on.
double getMean(const tSignal& signal, double begin);

// In what a board departs from a perfect one. A calibration finds it out.
struct tLinearError {
    double gain = 1.0, offset = 0.0;

    double operator()(double value) const { return gain * value + offset; }
};
struct tAnalogErrors {
    tLinearError input{}; // what the converter sees of the volts between two terminals
    // What comes out, in volts or amperes. A calibration refuses an output that cannot go beyond its range, such as one
    // with a gain of 1.
    std::array<tLinearError, 16> outputs{};
    // Behind `input` come the amplifier of each range, in the order of kCalibratedRanges, and the gain of the filter.
    std::array<tLinearError, 7> ranges{};
    double filterGain = 1.0;
    double square = 0.0;    // the converter sees u + square * u * u, where u is the share of its full scale
    double reference = 0.0; // volts that the board's own reference is off
};

// The inputs of analog triggers have numbers, too: "ATXF0" and the next one.
constexpr u32 kFirstTriggerInput = 4096;

// Terminals are known by the numbers that scan lists use. Any thread may use the model.
class tAnalogModel {
  public:
    explicit tAnalogModel(const tDeviceDescriptor& product);

    // An input that is not driven has 0 V.
    void drive(u32 terminal, tSignal signal);
    // Puts a wire from an output to an input.
    void connect(u32 output, u32 terminal);
    // A new board has no errors.
    void setErrors(const tAnalogErrors& wanted);
    // The temperature is in degrees Celsius, and 25 at first.
    void setTemperature(double degrees);
    // The share of the time for which the calibration PWM is on; none while it does not run.
    void setPWMDuty(std::optional<double> ratio);

    // The difference of two terminals at a moment: in volts, and as a code, cut off at the ends of what the converter
    // can tell apart.
    double getVolts(u32 firstTerminal, u32 secondTerminal, tBoardTime time, bool isACCoupled = false);
    i32 convert(u32 firstTerminal, u32 secondTerminal, const tSIRange& range, tBoardTime time = 0,
                bool isFiltered = false, bool isACCoupled = false);

    // The voltage at an input that no output is wired to, and a number that changes whenever an input is driven or
    // wired.
    tSignal getSignal(u32 terminal);
    u64 getRevision() const { return revision; }
    // The output that is wired to an input, its voltage at a moment, and whether an instrument can look back so far.
    std::optional<u32> findWiredOutput(u32 terminal);
    double getPastVolts(u32 output, tBoardTime time, bool isACCoupled);
    bool remembers(u32 output, tBoardTime time, tBoardTime lookedAtFrom);
    // Since when a wired output plays a waveform, or is to play it; empty while it has a single value.
    std::optional<tBoardTime> getWaveformBegin(u32 output);

    // These two put a code into the register of an output, and give what comes out: volts, or amperes.
    void setOutput(u32 output, u16 code);
    double getOutput(u32 output);
    // The board's own clock puts codes there, each at a moment of its own.
    struct tUpdate {
        tBoardTime when;
        u16 code;
    };
    void updateOutput(u32 output, std::span<const tUpdate> updates);
    void updateOutput(u32 output, u16 code, tBoardTime when) {
        const tUpdate only{when, code};
        updateOutput(output, {&only, 1});
    }
    // Between these two the codes come from a buffer, at that place of each scan.
    void beginWaveform(u32 output, tBoardTime when, std::shared_ptr<const tScanBuffer> scans, std::size_t place);
    void endWaveform(u32 output, tBoardTime when);
    void setUpOutput(u32 output, const tDACSetting& setting, bool isGrounded);
    void groundReference(u32 output, bool isGrounded);
    // The watcher is called for each new code, with what then comes out. It may be null, and must not use the board.
    using tWatcher = std::function<void(u32 output, tBoardTime when, double value)>;
    void watchOutputs(tWatcher wanted);
    bool isWatched() const { return hasWatcher; }
    // Whether instruments can see each update of an output.
    bool hasWires() const { return isWired; }
    // Whether anything is connected to the terminal.
    bool isDriven(u32 terminal);
    // Whether the terminal has the voltage of an output.
    bool followsOutput(u32 terminal);

    // This is called before a voltage changes, so that everything until then happens with the old one.
    std::function<void()> catchUp = [] {};
    std::function<tBoardTime()> getNow = [] { return tBoardTime(0); };

  private:
    struct tDriven {
        tSignal volts;
        tBoardTime begin;
        std::optional<double> mean = {}; // once AC coupling has needed it
    };
    struct tWaveform {
        tBoardTime begin;
        std::shared_ptr<const tScanBuffer> scans;
        std::size_t place;
        u64 written = 0; // scans, when the mean was worked out
        u16 mean = 0;    // a code
        tBoardTime nextMean = 0;
    };

    std::optional<u16> _findMeanCode(u32 output, tBoardTime when);
    double _getOutput(u32 output, const tDAC& dac, tBoardTime time) const;
    double _getOutput(u32 output, tBoardTime time) const;
    double _getVolts(u32 terminal, tBoardTime time) const;
    double _getVolts(u32 firstTerminal, u32 secondTerminal, tBoardTime time, bool isACCoupled);
    double _getMean(u32 terminal, tBoardTime time);
    double _getMeanOfOutput(u32 output, tBoardTime time) const;

    const tDeviceDescriptor& board;
    const double overrange; // how far the converter sees beyond the ends of its ranges
    std::mutex lock;
    tAnalogErrors errors;
    double temperature = 25.0;
    std::optional<double> pwmDuty;
    std::atomic<u64> revision = 0;
    std::map<u32, tDriven> signals;
    std::map<u32, u32> wires; // terminal: output
    std::atomic<bool> isWired = false, hasWatcher = false;
    std::map<u32, tDAC> dacs;
    std::map<u32, tWaveform> waveforms;    // of the outputs that play one
    std::map<u32, tOutputMemory> memories; // of the outputs that are wired
    mutable u32 sourceDepth = 0;           // outputs can be each other's reference
    tWatcher watcher;
};

}
