#pragma once
// Puts single codes out on the analog outputs, without a task. A channel joins the runtime when it is first configured.

#include "framework/runtime/driver_proxy.h"
#include "plugin/boards/device_descriptor.h"
#include "plugin/hardware/runtime/scoped_runtime.h"
#include "plugin/settings/fields/ao_first_generation.h"

namespace nZVQLR100 {

// What both generations of boards share. After `release` every operation gives kUndefined.
class iAORuntimeManager {
  public:
    virtual ~iAORuntimeManager() = default;

    // The setup names the channel; raises kOutOfRange for one that the board does not have. Only the first generation
    // can ground its reference.
    void configure(const tDACSetup& setup, bool groundsReference, tStatus2& status);
    // Does nothing on a channel that was never configured.
    void writeCode(u32 channel, u16 code, tStatus2& status);
    void release(tStatus2& status);

  protected:
    struct tChannel {
        u32 dacID = kNoPrimitive, proxyID = kNoPrimitive;
        bool isRunning = false;
    };

    iAORuntimeManager(tDriverProxy driver, const tDeviceDescriptor& product, std::string_view className,
                      tStatus2& status);

    // Adds the DAC of a channel that has none and gives the primitive with its stream, or else updates the DAC.
    virtual u32 _setUpDAC(const tDACSetup& setup, tChannel& channel, tStatus2& status) = 0;
    virtual void _startGroundReference(tStatus2&) {}
    virtual void _groundReference(bool, tStatus2&) {}
    virtual void _stopGroundReference(tStatus2&) {}

    tGeneralIdentifier identify(std::string_view primitive, u32 number) const;
    // Adds the DAC under a new ID the first time, and updates it afterwards. Returns whether it was added.
    bool addOrUpdate(iPrimitiveSettings& dac, tChannel& channel, tStatus2& status);

    const tDriverProxy device;
    const tDeviceDescriptor& board;
    tScopedRuntime runtime;

  private:
    tChannel* find(u32 channel, tStatus2& status);
    u32 addStreamProxy(u32 channel, u32 servedID, tStatus2& status);

    const std::string_view name;
    std::vector<tChannel> channels;
};

class tAORuntimeManager final : public iAORuntimeManager {
  public:
    tAORuntimeManager(tDriverProxy driver, const tDeviceDescriptor& product, tStatus2& status)
        : iAORuntimeManager(std::move(driver), product, "nZVQLR100::tAORuntimeManager", status) {}
    ~tAORuntimeManager() override;

  private:
    u32 _setUpDAC(const tDACSetup& setup, tChannel& channel, tStatus2& status) override;
    void _startGroundReference(tStatus2& status) override;
    void _groundReference(bool isWanted, tStatus2& status) override;
    void _stopGroundReference(tStatus2& status) override;

    u32 groundID = kNoPrimitive; // while it runs
    bool isGrounded = false;
};

class tAORefactorRuntimeManager final : public iAORuntimeManager {
  public:
    tAORefactorRuntimeManager(tDriverProxy driver, const tDeviceDescriptor& product, tStatus2& status)
        : iAORuntimeManager(std::move(driver), product, "nZVQLR100::tAORefactorRuntimeManager", status) {}
    ~tAORefactorRuntimeManager() override;

  private:
    u32 _setUpDAC(const tDACSetup& setup, tChannel& channel, tStatus2& status) override;
};

// Creates the manager for the board's generation; null for a board without outputs.
std::unique_ptr<iAORuntimeManager> createAORuntimeManager(const tDriverProxy& device, const tDeviceDescriptor& board,
                                                          tStatus2& status);

}
