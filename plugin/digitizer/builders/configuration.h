#pragma once
// One digitizer's attributes, routes and builders. Verifying turns the attributes into the K and U settings:
//
//   tDigitizerConfiguration configuration({task, guid, terminals, eeprom, k, u}, describeUSB4471(), status);
//   configuration.wire(wireScope, status);
//   configuration.attributes.get(kSampleClockRate).setValue(tAttributeState::byUser, 7e6, status);
//   configuration.verifyConfiguration(status);
//   configuration.verifyFetch(status);

#include "plugin/digitizer/builders/route_table.h"
#include "plugin/digitizer/builders/wiring.h"
#include "plugin/digitizer/graph/digitizer_description.h"

namespace nZVHSDE4QLR100 {

// The objects that a configuration works on. All of them must outlive it.
struct tDigitizerBinding {
    iPrimitiveSettingsManager& task;
    nZVORB100::tGUID device;
    iTerminalUtilities& terminals;
    const nZVHSDR4QLR100::iEepromMap& eeprom;
    nZVHSDR4QLR100::tGroupedKFields& k;
    nZVHSDR4QLR100::tGroupedUFields& u;
    bool isWithoutHardware = false;
};

class tDigitizerConfiguration {
  public:
    // Initializes attributes and routes, and gives K and U their channels. After a failure, here or in a wiring,
    // every operation gives kDigitizerInternal.
    tDigitizerConfiguration(const tDigitizerBinding& binding, tDigitizerDescription description, tStatus2& status);

    // Constructs the builders of a wiring. Onboard processing adds its own with a second call, before the first
    // verification. The configuration owns those made with `add`; others can be linked with a wiring's context.
    void wire(const std::function<void(tWiring& configuration, tWiring& fetch)>& wiring, tStatus2& status);

    // These run the builders whose inputs have changed. One that fails runs again the next time.
    void verifyConfiguration(tStatus2& status);
    // Looks for changed attributes only while kVerifyFetchOnCompile is set.
    void verifyFetch(tStatus2& status);

    // A phase delay is sent to the board once.
    void resetPhaseDelay(tStatus2& status);
    // Stores the graph below the configuration root in kGraphText; raises kCircularDependency when it has a cycle.
    void dumpTopology(tStatus2& status);

    tAttributes attributes;
    tRouteSpecifiers routes;
    tDependency configurationRoot{"Root"}, fetchRoot;

  private:
    bool checkIsIntact(tStatus2& status) const;

    const tDigitizerBinding bound;
    std::vector<std::unique_ptr<tDependency>> builders;
    bool isIntact = false; // a wiring that fails leaves links to builders that are gone
};

}
