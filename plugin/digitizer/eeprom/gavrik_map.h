#pragma once
// The EEPROM map of the Gavrik family of digitizers: three areas that a map class places, and their verification.

#include "plugin/digitizer/eeprom/eeprom_map.h"

namespace nZVHSDR4QLR100 {

namespace nChecksum {

constexpr std::string_view kFactory1 = "ChecksumFactory1;", kFactory2 = "ChecksumFactory2;";
constexpr std::string_view kExtCal1 = "ChecksumExtCal1;", kExtCal2 = "ChecksumExtCal2;";
constexpr std::string_view kSelfCal1 = "ChecksumSelfCal1;", kSelfCal2 = "ChecksumSelfCal2;";

}

// The defaults of the fields that tell which software can use the calibration constants.
struct tEepromMapRevisions {
    u32 currentSelfCal = 0, oldestCompatibleSelfCal = 0;
    u32 currentExtCal = 0, oldestCompatibleExtCal = 0;
};

class tGavrikEepromMap : public tEepromMap {
  public:
    tGavrikEepromMap(std::vector<double> list, const tEepromMapRevisions& mapRevisions, tStatus2& status)
        : tEepromMap(std::move(list), status), revisions(mapRevisions) {}

    void read(tStatus2& status) override;
    // A wrong checksum raises kNoEEPROM in the factory data, kExtCalChecksumInvalid in the external calibration, and
    // kSelfCalChecksumInvalid in the self-calibration. The map class has to declare the checksums that end in "2".
    void verifyChecksums(tStatus2& status) override;
    // The size is twice that of the smaller of the two memory banks. Raises kInvalidMemorySize for a bank that makes no
    // sense, and for 4 GiB or more.
    u32 getOnboardMemorySize(tStatus2& status) const override;

    // Each returns the address behind its area; 0 on a status that holds an error.
    u32 defineFactoryArea(u32 base, tStatus2& status);
    u32 defineExtCalArea(u32 base, tStatus2& status);
    u32 defineSelfCalArea(u32 base, tStatus2& status);

  protected:
    // Verifies these two checksums of the factory data, then those of the calibrations.
    void verifyWithFactoryChecksums(tName first, tName second, tStatus2& status);

    const tEepromMapRevisions revisions;

  private:
    bool isVerified = false; // since the last read
};

}
