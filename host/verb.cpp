#include "host/verb.h"

#include <iostream>

namespace {

std::map<std::string, const tVerb*>& getVerbs() {
    static std::map<std::string, const tVerb*> verbs;
    return verbs;
}

void help(tWords words, tStatus2&) {
    words.end();
    std::cout << "./run\n    does the main job\n";
    for (const auto& [name, verb] : getVerbs())
        std::cout << "./run " << verb->usage << "\n    " << verb->summary << '\n';
}

const tVerb helpVerb("help", "", "lists the verbs", help);

}

tVerb::tVerb(std::string name, std::string wordsToFollow, std::string whatItDoes, tRun body)
    : usage(wordsToFollow.empty() ? name : name + ' ' + wordsToFollow), summary(std::move(whatItDoes)), run(body) {
    getVerbs().emplace(std::move(name), this);
}

const std::map<std::string, const tVerb*>& tVerb::getAll() { return getVerbs(); }
