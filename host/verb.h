#pragma once
// What the host program can do. Each verb stands in a file of its own, which makes it known:
//
//   static const tVerb boards("boards", "", "lists the boards that the plug-in serves", listBoards);

#include "framework/status/status.h"
#include "host/words.h"

#include <iosfwd>
#include <map>

class tVerb {
  public:
    // Writes its answer to standard output.
    using tRun = void (*)(tWords words, tStatus2& status);

    tVerb(std::string name, std::string wordsToFollow, std::string whatItDoes, tRun run);

    // How to call it, and what it does.
    void explain(std::ostream& out) const;

    const tRun run;

    // All verbs, by name.
    static const std::map<std::string, const tVerb*>& getAll();

  private:
    const std::string usage, summary;
};
