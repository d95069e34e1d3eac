#include "host/verb.h"

#include <iostream>

namespace {

std::map<std::string, const tVerb*>& getVerbs() {
    static std::map<std::string, const tVerb*> verbs;
    return verbs;
}

void help(tWords words, tStatus2&) {
    const auto wanted = words.takeNext();
    words.end();
    if (wanted) {
        const auto found = getVerbs().find(*wanted);
        if (found == getVerbs().end()) throw tUsageError("There is no verb '" + *wanted + "'; ./run help lists them");
        return found->second->explain(std::cout);
    }
    std::cout << "./run\n    does the main job: reads, writes and describes a simulated board\n";
    for (const auto& [name, verb] : getVerbs()) verb->explain(std::cout);
}

const tVerb helpVerb("help", "[VERB]", "lists the verbs, or explains one", help);

}

tVerb::tVerb(std::string name, std::string wordsToFollow, std::string whatItDoes, tRun body)
    : run(body), usage(wordsToFollow.empty() ? name : name + ' ' + wordsToFollow), summary(std::move(whatItDoes)) {
    getVerbs().emplace(std::move(name), this);
}

void tVerb::explain(std::ostream& out) const { out << "./run " << usage << "\n    " << summary << '\n'; }

const std::map<std::string, const tVerb*>& tVerb::getAll() { return getVerbs(); }
