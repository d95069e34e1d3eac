#include "plugin/digitizer/experts/software_triggers.h"

#include "framework/attributes/catalogue/digitizer_triggers.h"
#include "plugin/digitizer/graph/attribute_block.h"
#include "plugin/digitizer/runtime/mega_primitive_interface.h"

namespace nZVHSDE4QLR100 {
namespace {

using namespace nZVHSDR4QLR100::nMegaRequest;

constexpr struct {
    tAttributeID<u32> key;
    u32 request;
} kTriggers[]{{kReferenceSoftwareTrigger, kSendReferenceTrigger},
              {kArmSoftwareTrigger, kSendTrigger1},
              {kStartSoftwareTrigger, kSendStartTrigger},
              {kAdvanceSoftwareTrigger, kSendTrigger0}};

}

void tSoftwareTriggers::update(iPrimitiveSettingsManager& owner, const tAttributeBlock& device, u32 primitiveID,
                               tStatus2& status) {
    tKeys wanted;
    for (std::size_t i = 0; i < wanted.size(); ++i) wanted[i] = device[kTriggers[i].key].getValue(status);
    if (status.isFatal() || (isComplete && wanted == keys)) return;
    release();
    task = &owner;
    keys = wanted;
    for (std::size_t i = 0; i < keys.size(); ++i)
        owner.setSoftwareTrigger(keys[i], {primitiveID, kTriggers[i].request}, status);
    isComplete = status.isNotFatal();
}

void tSoftwareTriggers::release() {
    if (task)
        for (const u32 key : keys) task->releaseSoftwareTrigger(key);
    task = nullptr;
    isComplete = false;
}

}
