#pragma once
// The listings for people that the plug-in gives out. Each stands in a file of its own, which makes it known:
//
//   static const tListing boards("boards", listBoards);

#include "framework/platform/listing.h"

class tListing {
  public:
    using tWrite = void (*)(const std::vector<std::string>& words, std::ostream& output, tStatus2& status);

    tListing(std::string name, tWrite write);

    // Null when there is none of that name.
    static tWrite find(const std::string& name);
};
