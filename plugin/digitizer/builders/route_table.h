#pragma once
// The routes of a digitizer. The table fixes one end of each; a builder sets the other one and compiles the route.

#include "framework/experts/item_adder.h"
#include "framework/routing/route_specifier.h"

#include <array>

namespace nZVHSDE4QLR100 {

// Each route is named after its fixed end.
enum class tRoute : u8 {
    toClk10,
    toStartTrigger,
    toReferenceTrigger,
    toArmTrigger,
    toAdvanceTrigger,
    toTdcInput,
    toSampleClock,
    toReferenceClock,
    toTdcTrigger,
    fromJClock,
    fromClock10Pulse,
    fromOscillator,
    secondFromOscillator,
    fromReferenceClock,
    fromReadyForReference,
    fromReadyForAdvance,
    fromReadyForStart,
    fromReadyForStartOrAdvance,
    fromReferenceTrigger,
    fromAnalogReferenceEvent,
    fromEndOfRecord,
    fromDone,
    fromStartTrigger,
    fromAdvanceTrigger,
    fromArmTrigger,
    fromDividedSampleClock,
    fromSampleClock,
    fromReadyForReferenceArm,
    secondToTdcInput,
    fromFrequencyOut,
    fromStarted,
};

class tRouteSpecifiers {
  public:
    using tOperations = iItemAdder<tControlOperation>;
    static constexpr std::size_t kRouteCount = 31;

    // The routes of a device without hardware neither check nor claim anything. A second call forgets the open ends
    // and the added routes.
    void initialize(iPrimitiveSettingsManager& owner, const nZVORB100::tGUID& defaultDevice, bool withoutHardware,
                    tStatus2& status);
    // Adds a route or a terminal operation, which the caller keeps owning.
    void addRouteSpecifier(nZVMRU220::tSpecifier& specifier, tStatus2& status);

    tRouteSpecifier& operator[](tRoute route) { return routes[static_cast<std::size_t>(route)]; }

    // Both collect in the order in which the routes were registered.
    void collectCommitOperations(tOperations& operations, tStatus2& status) const;
    void collectUncommitOperations(tOperations& operations, tStatus2& status) const;

  private:
    std::array<tRouteSpecifier, kRouteCount> routes;
    std::vector<nZVMRU220::tSpecifier*> registered;
    iPrimitiveSettingsManager* task = nullptr;
    nZVORB100::tGUID device;
    bool isWithoutHardware = false;
};

}
