#pragma once
// The task's records of a digitizer's four software triggers. Each is kept under the key that an attribute holds.

#include "framework/routing/primitive_settings_manager.h"

#include <array>

namespace nZVHSDE4QLR100 {

class tAttributeBlock;

class tSoftwareTriggers {
  public:
    tSoftwareTriggers() = default;
    tSoftwareTriggers(const tSoftwareTriggers&) = delete;
    tSoftwareTriggers& operator=(const tSoftwareTriggers&) = delete;
    ~tSoftwareTriggers() { release(); }

    // Records each trigger as a request to that mega primitive. Nothing happens while the keys are the same.
    void update(iPrimitiveSettingsManager& owner, const tAttributeBlock& device, u32 primitiveID, tStatus2& status);

  private:
    using tKeys = std::array<u32, 4>;
    void release();

    iPrimitiveSettingsManager* task = nullptr; // while it has records
    tKeys keys{};
    bool isComplete = false;
};

}
