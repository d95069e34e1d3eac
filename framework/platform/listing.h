#pragma once
// What a module tells people about itself. It exports one function; a host asks it for a listing by name.

#include "framework/status/status.h"

#include <ostream>
#include <string>
#include <vector>

// `words` are the arguments of the listing, which each listing defines for itself. A name that the module does not know
// gives kUndefined.
extern "C" void writeListing(const std::string& name, const std::vector<std::string>& words, std::ostream& output,
                             tStatus2& status);
