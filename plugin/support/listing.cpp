#include "plugin/support/listing.h"

#include "framework/status/guard.h"

#include <utility>

namespace {

// The listings form a chain, which takes no memory while the plug-in is loaded.
constinit const tListing* latest = nullptr;

}

tListing::tListing(std::string_view listed, tWrite writer)
    : name(listed), write(writer), next(std::exchange(latest, this)) {}

tListing::tWrite tListing::find(std::string_view wanted) {
    for (const tListing* listing = latest; listing; listing = listing->next)
        if (listing->name == wanted) return listing->write;
    return nullptr;
}

void writeListing(const std::string& name, const std::vector<std::string>& words, std::ostream& output,
                  tStatus2& status) {
    guarded(status, [&] {
        if (const auto write = tListing::find(name))
            write(words, output, status);
        else
            raise(status, kUndefined);
    });
}
