#pragma once
// What accessories have to know of the board that takes them through a scan.

#include "framework/accessories/scanning.h"
#include "framework/broker/guid.h"

#include <array>
#include <vector>

namespace nZVSCI100 {

class iSynchronousScanningMaster : public nZVORB100::tInterface<iSynchronousScanningMaster, nZVORB100::tObject> {
  public:
    // The pins of the board over which board and accessory communicate.
    struct tPins {
        std::u16string advance, synchronisation, trackAndHold;
    };
    // An accessory is connected through a cable, or over the bus of a chassis.
    enum class tMode : u32 { cable, chassis };

    virtual const nZVORB100::tGUID& getDevice() const = 0;
    virtual const tPins& getPins(tMode mode) const = 0;
    // The IDs of the board's attributes for the terminal and the polarity of the pulse that advances an accessory.
    virtual u32 getAdvanceTerminalAttribute() const = 0;
    virtual u32 getAdvancePolarityAttribute() const = 0;
    // The protocols are in the order of the scan; a channel without an accessory has null.
    virtual const std::vector<iSynchronousScanningProtocol*>& getScanningProtocols() const = 0;
};

class tSynchronousScanningMaster final
    : public nZVORB100::tInterface<tSynchronousScanningMaster, iSynchronousScanningMaster> {
  public:
    nZVORB100::tGUID device;
    std::array<tPins, 2> pins;
    u32 advanceTerminal = 0, advancePolarity = 0;
    std::vector<iSynchronousScanningProtocol*> protocols;

    const nZVORB100::tGUID& getDevice() const override { return device; }
    const tPins& getPins(tMode mode) const override { return pins[static_cast<u32>(mode)]; }
    u32 getAdvanceTerminalAttribute() const override { return advanceTerminal; }
    u32 getAdvancePolarityAttribute() const override { return advancePolarity; }
    const std::vector<iSynchronousScanningProtocol*>& getScanningProtocols() const override { return protocols; }
};

}

DECLARE_IDENTITY(nZVSCI100::iSynchronousScanningMaster);
DECLARE_IDENTITY(nZVSCI100::tSynchronousScanningMaster);

using nZVSCI100::iSynchronousScanningMaster;
using nZVSCI100::tSynchronousScanningMaster;
