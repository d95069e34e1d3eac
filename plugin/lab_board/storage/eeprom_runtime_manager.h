#pragma once
// The EEPROM of a lab board, in which the constants of the instruments are found by a calibration context.

#include "plugin/hardware/eeprom/lab_content_map.h"
#include "plugin/hardware/eeprom/runtime_manager.h"
#include "plugin/module/lab_board.h"

namespace nZVQLR100 {

// Operations that need the content map raise kNullPointer before `initialize`.
class tHarlo2EEPROMRuntimeManager final
    : public tRegisteredDerived<tHarlo2EEPROMRuntimeManager, tQIOEEPROMRuntimeManager, iScopeCalibrationStorage> {
  public:
    ~tHarlo2EEPROMRuntimeManager() override;

    void initialize(const tDriverProxy& proxy, tStatus2& status) override;
    // After a write, the constants that tasks use are updated first. If that fails, the next close tries again.
    void close(tStatus2& status) override;

    // The area is that of the content map; the device does not learn of it.
    void setCalibrationArea(u32 area, tStatus2& status) override;
    u32 getCalibrationArea(tStatus2& status) override;

    void commitStagedWrites(tStatus2& status) override;
    void copyExternalToSelfArea(tStatus2& status) override { restoreCalibrationArea(status); }
    // Copies the external constants over those of the self-calibration. It needs an open write access. A failure while
    // they are staged drops all that is staged.
    void restoreCalibrationArea(tStatus2& status);

    // Constants are floats, 16-bit words or bytes; raises kNullPointer for other values. Of the header, the date
    // (seconds since 1904) and the temperature can be written; of the texts, the vendor text and the password can be
    // read.
    void writeValue(const tContext& context, const iValue& value, tStatus2& status) override;
    void stageValue(const tContext& context, const iValue& value, tStatus2& status) override;
    void readValue(const tContext& context, iValue& value, tStatus2& status) override;
    void readStagedValue(const tContext& context, iValue& value, tStatus2& status) override;

    // Boards of layout revision 12 lack the oscilloscope's offsets in their self-calibration area.
    void updateScopeCalibrationData(tStatus2& status) override;

  private:
    bool hasMap(tStatus2& status) const;
    void write(u32 request, const tContext& context, const iValue& value, tStatus2& status);
    void writeHeaderItem(u32 request, u32 item, const iValue& value, tStatus2& status);
    void read(u32 request, const tContext& context, iValue& value, tStatus2& status);
    std::u16string readInformationItem(u32 request, u32 item, tStatus2& status);
    void copyScopeOffset(std::u16string_view channel, tStatus2& status);

    std::optional<nZVQLP100::tHarloEEPROMContentMap> contentMap;
    bool blobUpdatePending = false;
};

}
