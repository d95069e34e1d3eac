#pragma once
// Every settings class with a value in each field, and the sequence in which these values go out.

#include "framework/broker/object.h"

#include <functional>
#include <string>
#include <vector>

struct tSettingsCase {
    std::string name;
    // The values of a filled object and of a new one, as a tRecordingWriter shows them. Besides: "n2" is a count, "g5"
    // the GUID and "@5" the identifier of that number, "@" an empty one, "#" the settings base.
    std::string filled, fresh;
    std::function<void(nZVORB100::tObject&)> fill;
};

std::vector<tSettingsCase> getSettingsCases();
