/*
 * Takes an attribute ID with a UTF-16 name and returns an answer, reporting errors through the
 * status. An object is tied at construction to one board descriptor, one device GUID and the
 * configuration built from one host name.
 */
#pragma once
// What users ask about digital ports and lines. Some of it the hardware configuration knows better than the board's
// data.

#include "framework/devices/hardware_configuration.h"
#include "plugin/module/reflector/answer.h"

namespace nZVQLR100 {

class tDigitalReflector {
  public:
    tDigitalReflector(const tDeviceDescriptor& descriptor, const nZVORB100::tGUID& deviceGUID,
                      std::string_view hostName, tStatus2& status)
        : board(descriptor), device(deviceGUID), configuration(hostName, status) {}

    tAnswer answer(u32 attributeID, std::u16string_view name, tStatus2& status);

  private:
    tAnswer _answer(u32 attributeID, std::u16string_view name, tStatus2& status);
    const nBoards::tDigitalChannel* _findDigitalEntry(u32 measurement, std::u16string_view name,
                                                      tStatus2& status) const;
    bool _isClockedPort(u32 measurement, std::u16string_view name, tStatus2& status);
    u32 _getPortLineCount(u32 measurement, std::u16string_view name, tStatus2& status);

    // Held by reference, so the descriptor must outlive this object; the GUID is held as a copy.
    const tDeviceDescriptor& board;
    const nZVORB100::tGUID device;
    tMHWConfiguration configuration;
};

}
