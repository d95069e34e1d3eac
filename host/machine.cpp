#include "host/machine.h"

#include <filesystem>

namespace {

// Everything lies next to the program.
std::string find(const char* name) { return std::filesystem::read_symlink("/proc/self/exe").replace_filename(name); }

}

tMachine::tMachine(tStatus2& status)
    : settingsFile(find("settings.ini")), settings(settingsFile, status), plugin(find("libzvqlru.so"), status) {}
