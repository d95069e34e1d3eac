#pragma once
// What accessories do while a task is committed, started, stopped and uncommitted. They add their operations here when
// they are compiled; the board's expert runs it between its own steps.

#include "framework/experts/control_provider_expert.h"

#include <array>
#include <vector>

namespace nZVSCI100 {

enum class tAccessoryStep : u32 {
    commitTriggerRouting,
    commitScanning,
    prepareScanning,
    startScanning,
    stopScanning,
    finishScanning,
    uncommitScanning,
    uncommitTriggerRouting,
};

class iAccessoryControlOperationSequence
    : public nZVORB100::tInterface<iAccessoryControlOperationSequence, nZVORB100::tObject> {
  public:
    virtual void add(tAccessoryStep step, const tControlOperation& operation, tStatus2& status) = 0;
};

class tAccessoryControlOperationSequence final
    : public nZVORB100::tInterface<tAccessoryControlOperationSequence, iAccessoryControlOperationSequence> {
  public:
    void add(tAccessoryStep step, const tControlOperation& operation, tStatus2& status) override {
        if (status.isNotFatal()) steps[static_cast<u32>(step)].push_back(operation);
    }
    void addTo(nZVMEL200::iControlProviderExpert::tOperations& operations, tAccessoryStep step,
               tStatus2& status) const {
        for (const auto& operation : steps[static_cast<u32>(step)]) operations.add(operation, status);
    }
    void clear() { steps = {}; }

  private:
    std::array<std::vector<tControlOperation>, 8> steps;
};

}

DECLARE_IDENTITY(nZVSCI100::iAccessoryControlOperationSequence);
DECLARE_IDENTITY(nZVSCI100::tAccessoryControlOperationSequence);
