/*
 * Lets a test supply the calculation of a settings builder as a function, and sets up a stored
 * device for attributes that need no simulated computer. The device is entered under a fixed
 * identifier on construction, and initialize passes that identifier on, so the object has to exist
 * before the attributes are initialized.
 */
#pragma once
// A builder whose work is given by a test, and the device whose attribute set the tests use.

#include "framework/devices/configuration_store.h"
#include "plugin/digitizer/graph/attributes.h"
#include "plugin/digitizer/graph/digitizer_description.h"
#include "plugin/digitizer/graph/settings_builder.h"

#include <functional>

using namespace nZVHSDE4QLR100;

class tTestBuilder final : public tGavrikSettingsBuilder {
  public:
    explicit tTestBuilder(const tBuilderContext& context) : tGavrikSettingsBuilder(context) {}

    std::function<void(tStatus2&)> work;

  private:
    // Calling an empty std::function throws, so work has to be set before the first update of the
    // dependency graph.
    void compute(tStatus2& status) override { work(status); }
};

struct tConfiguredDigitizer {
    explicit tConfiguredDigitizer(u32 busType = kUSBBusType, bool isWithoutHardware = false) {
        store.addDevice({.guid = guid,
                         .name = u"Dev1",
                         .busType = busType,
                         .numbers = {{tDeviceProperty::kIsWithoutHardware, isWithoutHardware}}});
    }

    void initialize(tAttributes& attributes, nZVMEL200::iTaskFacade& task, tStatus2& status,
                    u32 variant = kUSB4471Variant) {
        attributes.initialize(describeUSB4471(), task, guid, 2, *terminals, variant, status);
    }

    const nZVORB100::tGUID guid{{7}};
    tConfigurationStore store;
    const std::unique_ptr<iTerminalUtilities> terminals =
        nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities("");
};
