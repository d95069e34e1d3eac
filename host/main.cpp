// The host program: does with the plug-in what a measurement framework would. Each verb stands in a file of its own.

#include "framework/status/describe.h"
#include "framework/values/utf.h"
#include "host/verb.h"
#include "plugin/boards/attributes/board_attributes.h"

#include <iostream>

namespace {

// What happens without a verb, one after the other.
const std::vector<std::vector<std::string>> mainJob = {
    {"classes"},
    {"describe", "0x70AF"},
    {"write", "0x70AF", "ao0", "1.25"},
    {"read", "0x70AF", "ai0", "ai1", "--samples", "5", "--input", "ai0=2.5", "--input", "ai1=ao0", "--output",
     "ao0=-1.25"},
    {"read", "0x70AF", "ai0", "ai1", "--rate", "1000", "--samples", "20", "--input", "ai0=2.5", "--input",
     "ai1=sine:5,50"},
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
    tStatus2 status;
    try {
        verb->second->run(std::move(words), status);
    } catch (const tUsageError& error) {
        std::cerr << error.what() << ".\n\n";
        verb->second->explain(std::cerr);
        return false;
    }
    if (status.getCode() != 0)
        std::cerr << (status.isFatal() ? "" : "Warning: ") << toUtf8(describe(status, nZVQLX100::findAttributeRole))
                  << " Raised in " << status.getSourceFile() << ", line " << status.getLine() << ".\n";
    return status.isNotFatal();
}

}

int main(int count, char** words) {
    std::vector<std::vector<std::string>> jobs = mainJob;
    if (count > 1) jobs = {{words + 1, words + count}};
    for (const auto& job : jobs)
        if (!run(job)) return 1;
}
