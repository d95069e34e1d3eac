#pragma once
// The listings for people that the plug-in gives out. Each stands in a file of its own, which makes it known:
//
//   static const tListing boards("boards", listBoards);

#include "framework/platform/listing.h"

class tListing {
  public:
    using tWrite = void (*)(const std::vector<std::string>& words, std::ostream& output, tStatus2& status);

    tListing(std::string_view listed, tWrite writer);

    // Null when there is none of that name.
    static tWrite find(std::string_view wanted);

  private:
    const std::string_view name;
    const tWrite write;
    const tListing* const next;
};
