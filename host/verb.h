#pragma once
// What the host program can do. Each verb stands in a file of its own, which makes it known:
//
//   static const tVerb boards("boards", "", "lists the boards that the plug-in serves", listBoards);

#include "framework/status/status.h"
#include "host/words.h"

#include <map>

class tVerb {
  public:
    // Writes its answer to standard output.
    using tRun = void (*)(tWords words, tStatus2& status);

    tVerb(std::string name, std::string wordsToFollow, std::string whatItDoes, tRun run);

    const std::string usage, summary;
    const tRun run;

    // By name.
    static const std::map<std::string, const tVerb*>& getAll();
};
