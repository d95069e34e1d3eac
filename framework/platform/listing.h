#pragma once
// What a module tells people about itself. It exports one function; a host asks it for a listing by name.

#include "framework/status/status.h"

#include <ostream>
#include <string>
#include <vector>

// The words say what to list, each listing knows which. A name that the module does not know gives -50150.
extern "C" void writeListing(const std::string& name, const std::vector<std::string>& words, std::ostream& output,
                             tStatus2& status);
