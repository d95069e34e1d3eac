#pragma once
// How accessories that condition signals take part in a scan. An accessory asks the channel's expert for a protocol
// object, which is created on first request, and notes there what it needs.

#include "framework/broker/object.h"

#include <string>

namespace nZVSCI100 {

// An accessory that switches between signals of its own, in step with the board.
struct tScanningNeeds {
    // Accessories that are connected to each other are scanned one after the other. `predecessorKey` is the key of the
    // accessory before this one, and is empty for the first.
    std::u16string key = {}, predecessorKey = {};
    bool isWithoutTerminal = false; // the accessory alone serves the channel, which has no terminal of the board
    double period = 0.0;            // the shortest time from one channel to the next, in seconds
};

class iSynchronousScanningProtocol : public nZVORB100::tInterface<iSynchronousScanningProtocol, nZVORB100::tObject> {
  public:
    virtual void setNeeds(tScanningNeeds wanted) = 0;
    virtual const tScanningNeeds& getNeeds() const = 0;

    // The board's expert answers with these: its own period when that is longer, and where the samples lie in a record.
    virtual void setPeriod(double seconds) = 0;
    virtual double getPeriod() const = 0;
    virtual void setByteOffset(u32 offset) = 0;
    virtual u32 getByteOffset() const = 0;
};

// An accessory that holds all signals of a scan at the same moment.
class iTrackHoldProtocol : public nZVORB100::tInterface<iTrackHoldProtocol, nZVORB100::tObject> {
  public:
    // Sets the seconds until a signal is held, and until it is tracked again. A hold time above 0 puts the protocol in
    // use.
    virtual void setTimes(double hold, double track) = 0;
    virtual double getHoldTime() const = 0;
    virtual double getTrackTime() const = 0;
    bool isInUse() const { return getHoldTime() > 0.0; }
};

class tSynchronousScanningProtocol final : public iSynchronousScanningProtocol {
  public:
    void setNeeds(tScanningNeeds wanted) override { needs = std::move(wanted); }
    const tScanningNeeds& getNeeds() const override { return needs; }
    void setPeriod(double seconds) override { period = seconds; }
    double getPeriod() const override { return period; }
    void setByteOffset(u32 offset) override { byteOffset = offset; }
    u32 getByteOffset() const override { return byteOffset; }

  private:
    tScanningNeeds needs;
    double period = 0.0;
    u32 byteOffset = 0;
};

class tTrackHoldProtocol final : public iTrackHoldProtocol {
  public:
    void setTimes(double hold, double track) override { holdTime = hold, trackTime = track; }
    double getHoldTime() const override { return holdTime; }
    double getTrackTime() const override { return trackTime; }

  private:
    double holdTime = 0.0, trackTime = 0.0;
};

}

DECLARE_IDENTITY(nZVSCI100::iSynchronousScanningProtocol);
DECLARE_IDENTITY(nZVSCI100::iTrackHoldProtocol);

using nZVSCI100::iSynchronousScanningProtocol;
using nZVSCI100::iTrackHoldProtocol;
