#include "host/machine.h"

#include "framework/status/report.h"

#include <filesystem>

namespace {

// Everything lies next to the program.
std::string find(const char* name) { return std::filesystem::read_symlink("/proc/self/exe").replace_filename(name); }

std::ifstream open(const std::string& name, tStatus2& status) {
    std::ifstream file(name);
    if (!file) raise(status, kCannotOpen, aboutName(name));
    return file;
}

}

tMachine::tMachine(tStatus2& status)
    : settingsFile(open(find("settings.ini"), status)), settings(settingsFile, status),
      plugin(find("libzvqlru.so"), status) {}
