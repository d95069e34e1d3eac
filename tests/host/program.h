#pragma once
// Runs the host program through the shell and takes what it prints.

#include <cstdio>
#include <string>
#include <sys/wait.h>

struct tOutcome {
    int exitCode;
    std::string output;
};

inline tOutcome run(const std::string& words) {
    FILE* const program = popen(("\"" HOST_PROGRAM "\" " + words).c_str(), "r");
    std::string output;
    for (int unit; (unit = std::getc(program)) != EOF;) output += static_cast<char>(unit);
    return {WEXITSTATUS(pclose(program)), output};
}

inline int count(const std::string& text, const std::string& part) {
    int found = 0;
    for (std::size_t place = 0; (place = text.find(part, place)) != std::string::npos; ++place) ++found;
    return found;
}
