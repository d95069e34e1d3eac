// Loads the plug-in, lists the classes that it brings, and unloads it.

#include "framework/broker/class.h"
#include "host/machine.h"
#include "host/verb.h"

#include <algorithm>
#include <iostream>

namespace {

using nZVORB100::getRegisteredClassNames;

std::vector<std::string> without(const std::vector<std::string>& all, const std::vector<std::string>& some) {
    std::vector<std::string> rest;
    std::ranges::set_difference(all, some, std::back_inserter(rest));
    return rest;
}

// Namespaces in one column, their classes in another, as many in a line as fit.
void print(const std::vector<std::string>& names) {
    constexpr std::size_t indent = 26, width = 100;
    std::string space, line;
    for (const std::string& name : names) {
        const std::size_t end = name.find("::");
        const std::string shown = "  " + name.substr(end + 2);
        const bool isNewSpace = name.compare(0, end, space) != 0;
        if (isNewSpace || line.size() + shown.size() > width) {
            std::cout << line << '\n';
            space = name.substr(0, end);
            line = isNewSpace ? space : "";
            line.resize(indent, ' ');
        }
        line += shown;
    }
    std::cout << line << '\n';
}

void listClasses(tWords words, tStatus2& status) {
    const bool onlyCount = words.takeFlag("--count");
    words.end();
    const auto before = getRegisteredClassNames();
    {
        const tMachine machine(status);
        if (status.isFatal()) return;
        const auto classes = without(getRegisteredClassNames(), before);
        std::cout << "The plug-in is loaded and brings " << classes.size()
                  << (onlyCount ? " classes.\n" : " classes:\n");
        if (!onlyCount) print(classes);
    }
    if (getRegisteredClassNames() != before) return raise(status, kInternal);
    if (!onlyCount) std::cout << "\nIt is unloaded, and its classes are gone.\n";
}

const tVerb verb("classes", "[--count]", "lists the classes that the plug-in brings", listClasses);

}
