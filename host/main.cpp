// The host program: does with the plug-in what a measurement framework would. Each verb stands in a file of its own.

#include "framework/status/describe.h"
#include "framework/values/utf.h"
#include "host/interrupt.h"
#include "host/verb.h"

#include <algorithm>
#include <csignal>
#include <iostream>
#include <iterator>
#include <sstream>

namespace {

struct tJob {
    const char* heading;
    const char* command;
};

// What happens without a verb, one after the other.
constexpr tJob kMainJob[] = {
    {"Analog input", "read 0x70AF ai0 ai1 --rate 1000 --samples 4 --input ai0=2.5 --input ai1=sine:5,50"},
    {"Analog output", "write 0x70AF ao0 0 2.5 5 --rate 1000 --samples 3"},
    {"Digital lines", "read 0x70AF port0/line0:3 --input port0/line0:3=5"},
    {"Frequency output", "write 0x70AF freqout 2400000"},
    {"Self-calibration of a board", "calibrate 0x70AF"},
    {"Lab board: the multimeter measures the function generator",
     "read 0x73A6 dmm --set dmm:measurementType=acVoltage --limits 0,2 --input dmm=fgen --output fgen=1000 "
     "--set fgen:generatorAmplitude=2"},
    {"Lab board: a power supply", "write 0x73A6 vpsPos 7.5"},
    {"Lab board: the oscilloscope triggers where a sine rises through 1 V",
     "read 0x73E7 scopeCh0 --rate 1e6 --samples 4 --limits -2,2 --input scopeCh0=sine:1.5,10000 "
     "--set referenceTriggerType=analogEdge --set referenceTriggerAnalogSource=scopeCh0 "
     "--set referenceTriggerAnalogLevel=1 --set pretriggerSamples=2"},
    {"The plug-in", "classes --count"},
};

bool run(std::vector<std::string> words) {
    std::string name = words.front();
    words.erase(words.begin());
    if (name == "--help" || name == "-h") name = "help";
    const auto verb = tVerb::getAll().find(name);
    if (verb == tVerb::getAll().end()) {
        std::cerr << "There is no verb '" << name << "'. Try: ./run help\n";
        return false;
    }
    if (std::ranges::count(words, "--help") != 0) {
        verb->second->explain(std::cout);
        return true;
    }

    tStatus2 status;
    try {
        verb->second->run(std::move(words), status);
    } catch (const tUsageError& error) {
        std::cerr << error.what() << ".\n\n";
        verb->second->explain(std::cerr);
        return false;
    }
    if (status.getCode() != 0)
        std::cerr << (status.isFatal() ? "" : "Warning: ") << toUtf8(describe(status)) << " Raised in "
                  << status.getSourceFile() << ", line " << status.getLine() << ".\n";
    return status.isNotFatal();
}

// Gives the program's exit status.
int runAndFlush(std::vector<std::string> words) {
    std::cout.copyfmt(std::ios(nullptr)); // each verb starts with the default format of numbers
    const bool succeeded = run(std::move(words));
    if (!std::cout.flush()) std::cerr << "The output cannot be written.\n";
    if (!succeeded || !std::cout) return 1;
    return isInterrupted() ? 128 + SIGINT : 0;
}

}

int main(int count, char** words) {
    std::signal(SIGPIPE, SIG_IGN); // a closed pipe is a failed write like any other
    if (count > 1) return runAndFlush({words + 1, words + count});
    for (const tJob& job : kMainJob) {
        std::cout << (&job == kMainJob ? "" : "\n") << "== " << job.heading << '\n';
        std::istringstream command(job.command);
        if (const int failure = runAndFlush({std::istream_iterator<std::string>(command), {}})) return failure;
    }
}
