#pragma once
// A wiring is a function that constructs builders one after the other. They run in that order, each after the writers
// of what it reads, and the first error is the one that the user sees.

#include "plugin/digitizer/graph/attributes.h"
#include "plugin/digitizer/graph/settings_builder.h"
#include "plugin/settings/fields/digitizer/k_settings.h"

namespace nZVHSDR4QLR100 {
class iEepromMap;
}

namespace nZVHSDE4QLR100 {

class tRouteSpecifiers;

// What the builders under one root are constructed with.
struct tWiring {
    template <class Builder, class... Arguments> void add(Arguments&&... arguments) {
        if (status.isNotFatal()) keep(new Builder(*this, std::forward<Arguments>(arguments)...));
    }

    tBuilderContext context;
    tAttributes& attributes;
    const nZVHSDR4QLR100::iEepromMap& eeprom;
    nZVHSDR4QLR100::tGroupedKFields& k;
    nZVHSDR4QLR100::tGroupedUFields& u;
    tRouteSpecifiers& routes;
    std::vector<std::unique_ptr<tDependency>>& builders;
    tStatus2& status;

  private:
    void keep(tDependency* builder);
};

// The wiring of the digitizer on the USB carrier, and of the lab board's scope.
void wireScope(tWiring& configuration, tWiring& fetch);
// The wiring of a digitizer that locks to a reference clock and shares its clocks and triggers over a backplane.
void wireSynchronizedDigitizer(tWiring& configuration, tWiring& fetch);

}
