#pragma once
// Sets up a task whose user reads one scan after the other: on demand, or each at the next sample clock.

#include "framework/attributes/catalogue/common_values.h"
#include "framework/experts/control_provider_expert.h"
#include "framework/experts/settings_manager.h"
#include "framework/streaming/terminal.h"
#include "plugin/analog_input/device/transfer_owner.h"
#include "plugin/analog_input/device/transfer_plan.h"
#include "plugin/experts/timing/wait_for_next_sample_clock_expert.h"
#include "plugin/settings/ai_transfer.h"

namespace nZVQLX100 {

// How a task waits for the next sample clock.
struct tNextSampleWait {
    bool checksLateReads = false;
    u32 lateReadsAtFirst = 0; // the reader needs time to start
    u32 lateReadIsWarning = 0;
    tWaitMode mode = tWaitMode::block;
};

// The settings of the side that drives the board.
nZVQLR100::tAIImmediateTransferFields describeImmediateReads(const tTransfer& transfer, const tNextSampleWait& wait);
nZVQLR100::tAI_WFNSCFields describeWait(const tNextSampleWait& wait);

// Whether the transfer sends the pulse that goes with the conversions, in which case the timing must not.
bool takesPulse(const tTransfer& transfer);

class tAIImmediateReads {
  public:
    using tOperations = nZVMEL200::iControlProviderExpert::tOperations;

    void initialize(const tTransferOwner& owner, tStatus2& status);

    // Returns the terminal at which the samples are read. What another kind of read has reserved is released first.
    nZVMSEL200::tTerminal compile(const tTransfer& transfer, const tNextSampleWait& wait, tStatus2& status);
    void release(tStatus2& status);

    // Null until a task has waited for the sample clock.
    tWaitForNextSampleClockExpert* getWaitExpert() const { return waitExpert.get(); }
    // Adds the operations of the primitives that are in use.
    void addWaitOperation(u32 kind, tOperations& operations, tStatus2& status);
    void addReadOperations(u32 kind, tOperations& operations, tStatus2& status) const;

  private:
    // There is one read primitive on each side. The one in the user's process reads the board directly.
    struct tReads {
        nZVMEL200::tSettingsManager<nZVQLR100::tAIImmediateTransferSettings> kernel, user;

        void initialize(const tTransferOwner& owner, std::string_view supervisor, std::string_view name,
                        tStatus2& status);
        void release(tStatus2& status);
    };
    void compileWait(bool isNeeded, const tNextSampleWait& wait, tStatus2& status);

    nZVMEL200::iTaskFacade* task = nullptr;
    bool isWithoutHardware = false, isOnThisHost = true;
    tReads plain, throughDMA;
    nZVMEL200::tSettingsManager<nZVQLR100::tAI_WFNSCSettings> waiting;
    std::unique_ptr<tWaitForNextSampleClockExpert> waitExpert; // lives as long as the task's expert
};

}
