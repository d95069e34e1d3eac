#pragma once
// The EEPROM map of the Lanvex digitizers, the lab board's oscilloscope among them: the constants of two channels for
// each bandwidth and input range.

#include "plugin/digitizer/eeprom/usb4471_map.h"

namespace nZVHSDR4QLR100 {

constexpr u32 kSlowerLanvexProduct = 0x7314; // any other product is the faster model
// The codes of the offset DAC that move a reading through the range of 0.1 V, 1 V or 10 V.
constexpr float kNominalOffsetDacRange = 3412;

class tLanvexEepromMap : public tUSB4471EepromMap {
  public:
    using tUSB4471EepromMap::tUSB4471EepromMap;
    // The map of a product, with the bandwidths 20 MHz and 50 MHz: model 3305 for 0x7314, model 3306 for any other.
    tLanvexEepromMap(u32 productID, tStatus2& status);

  protected:
    void defineExtCalCoefficients(u32& cursor, std::string_view group, tStatus2& status) override;
    void defineSelfCalCoefficients(u32& cursor, std::string_view group, tStatus2& status) override;
};

}
