// The host program: does with the plug-in what a measurement framework would. Each verb stands in a file of its own.

#include "framework/status/describe.h"
#include "framework/values/utf.h"
#include "host/interrupt.h"
#include "host/verb.h"

#include <algorithm>
#include <csignal>
#include <iostream>

namespace {

// What happens without a verb, one after the other.
const std::vector<std::vector<std::string>> mainJob = {
    {"read", "0x70AF", "ai0", "ai1", "--rate", "1000", "--samples", "10", "--input", "ai0=2.5", "--input",
     "ai1=sine:5,50"},
    {"write", "0x70AF", "ao0", "1.25"},
    {"calibrate", "0x70AF"},
    {"describe", "0x70AF"},
    {"classes", "--count"},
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

}

int main(int count, char** words) {
    std::signal(SIGPIPE, SIG_IGN); // a closed pipe is a failed write like any other
    std::vector<std::vector<std::string>> jobs = mainJob;
    if (count > 1) jobs = {{words + 1, words + count}};
    for (const auto& job : jobs) {
        std::cout.copyfmt(std::ios(nullptr)); // each job starts with the default format of numbers
        if (&job != &jobs.front()) std::cout << '\n';
        const bool succeeded = run(job);
        if (!std::cout.flush()) std::cerr << "The output cannot be written.\n";
        if (!succeeded || !std::cout) return 1;
        if (isInterrupted()) return 128 + SIGINT;
    }
}
