#pragma once
// The EEPROM map of a digitizer on the USB carrier: module prefix, header of the calibration table, two tables of
// coefficients that a subclass declares, module descriptor and suffix.

#include "plugin/digitizer/eeprom/gavrik_map.h"

namespace nZVHSDR4QLR100 {

namespace nChecksum {

constexpr std::string_view kPrefix1 = "ChecksumPrefix1;", kCalTable1 = "ChecksumCalTable1;";

}

struct tModuleIdentity {
    u32 productCode = 0;
    u32 modelNumber = 0;
    std::u16string modelName; // at most 8 characters
};

class tUSB4471EepromMap : public tGavrikEepromMap {
  public:
    tUSB4471EepromMap(std::vector<double> bandwidths, const tEepromMapRevisions& mapRevisions, tModuleIdentity identity,
                      tStatus2& status)
        : tGavrikEepromMap(std::move(bandwidths), mapRevisions, status), module(std::move(identity)) {}

    // Takes the default passwords and the vendor ID from the settings of the machine; raises kCannotOpen when one is
    // missing.
    void finishDefinition(tStatus2& status) override;
    void verifyChecksums(tStatus2& status) override;
    u32 getOnboardMemorySize(tStatus2& status) const override { return getU32Value("OnboardMemory;", status); }

  protected:
    // Each declares its block at the cursor and moves the cursor behind it.
    virtual void defineExtCalCoefficients(u32& cursor, std::string_view group, tStatus2& status) = 0;
    virtual void defineSelfCalCoefficients(u32& cursor, std::string_view group, tStatus2& status) = 0;

    void afterRead(tStatus2& status) override { storeLayoutAddresses(status); }
    void afterReset(tStatus2& status) override { storeLayoutAddresses(status); }

  private:
    void defineModulePrefix(u32& cursor, tStatus2& status);
    void defineCalTableHeader(u32& cursor, tStatus2& status);
    void defineModuleDescriptor(u32& cursor, tStatus2& status);
    // Five fields tell the carrier where the blocks are. They follow the layout, whatever the EEPROM held.
    void storeLayoutAddresses(tStatus2& status);

    const tModuleIdentity module;
    u32 extCalAddress = 0, selfCalAddress = 0, descriptorAddress = 0, suffixAddress = 0;
};

}
