#pragma once
// What is to change among the primitives of a runtime. Settings are kept in their external form, as they are now.

#include "framework/runtime/environment_id.h"
#include "framework/runtime/primitive_settings.h"

#include <optional>
#include <vector>

namespace nZVMRL100 {

// The external form of a settings object and the class that reads it.
struct tSettingsForm {
    std::string className;
    std::vector<u8> bytes;
};

class tRuntimeSpecificationChangeList {
  public:
    enum class tKind { reserve, update, remove };
    struct tChange {
        tKind kind;
        u32 primitiveID;
        tEnvironmentID environment;
        std::string supervisorClass;
        tSettingsForm settings;
    };

    // Adds a new primitive; the settings carry its ID. This function and the next one return the external form of the
    // settings, or nothing on an error.
    std::optional<tSettingsForm> reserve(const iPrimitiveSettings& settings, std::string_view supervisorClass,
                                         const tEnvironmentID& environment, tStatus2& status);
    std::optional<tSettingsForm> update(const iPrimitiveSettings& settings, const tEnvironmentID& environment,
                                        tStatus2& status);
    void reserve(u32 primitiveID, tSettingsForm settings, std::string_view supervisorClass,
                 const tEnvironmentID& environment);
    void remove(u32 primitiveID, const tEnvironmentID& environment, tStatus2& status);
    void clear() { changes.clear(); }

    const std::vector<tChange>& getChanges() const { return changes; }

  private:
    std::vector<tChange> changes;
};

}

using nZVMRL100::tRuntimeSpecificationChangeList;
