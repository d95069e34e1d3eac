#pragma once
// Says where the items and constants of a board lie in its EEPROM, for those who read and write by address.

#include "framework/devices/eeprom_layout.h"

namespace nZVQLP100 {

class tDCalEEPROMContentMap {
  public:
    // The default layout is that of a new board; this sets the one of another header.
    void setLayout(const tEEPROMLayout& header) { layout = header; }

    // The calibration that items and coefficients belong to.
    void setArea(u32 wanted) { area = wanted; }
    u32 getArea() const { return area; }
    // Whether their addresses count from the start of the EEPROM, or from the start of the area.
    void setAbsolute(bool wanted) { isAbsolute = wanted; }

    u32 getAreaBase(u32 wanted) const { return layout.getAreaBase(wanted); }
    u32 getAreaSize(u32 wanted) const { return layout.getAreaSize(wanted); }
    u32 getAuxiliaryLayoutWord() const { return layout.auxiliaryWord; }

    // Two lookups by a 64-bit key that no map of the plug-in supports: kInternal.
    u32 unsupportedLocation(u64, tStatus2& status) const { return refuseLookup(status); }
    u32 unsupportedSize(u64, tStatus2& status) const { return refuseLookup(status); }

    // All give kOutOfRange for what no board has.
    tEEPROMLocation headerItemLocation(u32 item, tStatus2& status) const { return inArea(locateItem(item, status)); }
    tEEPROMLocation coefficientLocation(const tCoefficient& wanted, tStatus2& status) const {
        return inArea(locateCoefficient(wanted, status));
    }
    tEEPROMLocation infoItemLocation(u32 item, tStatus2& status) const { return layout.locateText(item, status); }
    tEEPROMLocation tableItemLocation(u32 kind, u32 row, tStatus2& status) const {
        return locateTableItem(kind, row, status);
    }

  private:
    static u32 refuseLookup(tStatus2& status) {
        raise(status, kInternal);
        return 0xFFFFFFFF;
    }
    tEEPROMLocation inArea(tEEPROMLocation place) const {
        if (isAbsolute && place.size > 0) place.address += getAreaBase(area);
        return place;
    }

    tEEPROMLayout layout;
    u32 area = kSelfCalibration;
    bool isAbsolute = true;
};

}
