#include "plugin/support/listing.h"

#include "framework/status/guard.h"

#include <map>

namespace {

std::map<std::string, tListing::tWrite>& getListings() {
    static std::map<std::string, tListing::tWrite> listings;
    return listings;
}

}

tListing::tListing(std::string name, tWrite write) { getListings().emplace(std::move(name), write); }

tListing::tWrite tListing::find(const std::string& name) {
    const auto found = getListings().find(name);
    return found == getListings().end() ? nullptr : found->second;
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
