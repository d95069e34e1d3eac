#pragma once
// How accessories that condition signals take part in a scan. One that is attached to a channel tells the channel's
// expert what it needs.

#include "framework/broker/object.h"

#include <string>

namespace nZVSCI100 {

// An accessory that switches between signals of its own, in step with the board.
class iSynchronousScanningProtocol : public nZVORB100::tInterface<iSynchronousScanningProtocol, nZVORB100::tObject> {
  public:
    // Accessories that are connected to each other are scanned one after the other: the predecessor has the key that
    // stands there. The first one has none.
    virtual const std::u16string& getKey() const = 0;
    virtual const std::u16string& getPredecessorKey() const = 0;
    // The accessory alone serves the channel, which then has no terminal of the board.
    virtual bool isWithoutTerminal() const = 0;

    // In seconds from one channel to the next.
    virtual double getPeriod() const = 0;
    virtual void setPeriod(double seconds) = 0;
    // Where the channel's samples lie in a record.
    virtual void setByteOffset(u32 offset) = 0;
};

// An accessory that holds all signals of a scan at the same moment.
class iTrackHoldProtocol : public nZVORB100::tInterface<iTrackHoldProtocol, nZVORB100::tObject> {
  public:
    virtual bool isInUse() const = 0;
    // In seconds: until a signal is held, and until it is followed again.
    virtual double getHoldTime() const = 0;
    virtual double getTrackTime() const = 0;
};

}

DECLARE_IDENTITY(nZVSCI100::iSynchronousScanningProtocol);
DECLARE_IDENTITY(nZVSCI100::iTrackHoldProtocol);

using nZVSCI100::iSynchronousScanningProtocol;
using nZVSCI100::iTrackHoldProtocol;
