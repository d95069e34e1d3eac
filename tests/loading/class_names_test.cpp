// Holds the plug-in against the list of all its classes.

#include "framework/broker/instance.h"
#include "framework/platform/module_loader.h"

#include <fstream>
#include <gtest/gtest.h>
#include <set>

namespace {

using nZVORB100::tClass;

struct tEntry {
    std::string name;
    bool givesObjects;
};

// Lines that do not begin with a dash are for people.
std::vector<tEntry> readList() {
    std::vector<tEntry> entries;
    std::ifstream file(CLASS_NAMES_FILE);
    for (std::string line; std::getline(file, line);) {
        if (!line.starts_with('-')) continue;
        const std::size_t end = line.find(" (no objects)");
        entries.push_back({line.substr(2, end - 2), end == std::string::npos});
    }
    return entries;
}

void checkObjects(const tEntry& entry) {
    tStatus2 status;
    const auto object = createInstanceOf<nZVORB100::tObject>(entry.name, status);
    EXPECT_EQ(status.getCode(), entry.givesObjects ? 0 : kNotInstantiable) << entry.name;
    ASSERT_EQ(object != nullptr, entry.givesObjects) << entry.name;
    i32 code = 0;
    if (object) { EXPECT_EQ(object->getClass(code).getName(), entry.name); }
}

TEST(ClassNames, AreExactlyThoseOfTheList) {
    const auto before = nZVORB100::getRegisteredClassNames();
    tStatus2 status;
    const tModule plugin(PLUGIN_FILE, status);
    ASSERT_TRUE(plugin.isLoaded());

    const auto names = nZVORB100::getRegisteredClassNames();
    std::set<std::string> unlisted(names.begin(), names.end());
    for (const std::string& name : before) unlisted.erase(name);

    for (const tEntry& entry : readList()) {
        const bool answers = unlisted.erase(entry.name) == 1;
        EXPECT_TRUE(answers) << entry.name;
        if (answers) checkObjects(entry);
    }
    EXPECT_EQ(unlisted, std::set<std::string>()) << "the framework does not know these names";
}

}
