#pragma once
// What a tool needs of a digitizer's calibration manager beside its sessions: handing it the device, and adjusting.

#include "framework/broker/object.h"
#include "framework/runtime/driver_proxy.h"

namespace nZVDSS4QLR100 {

class iDriverRecipient : public nZVORB100::tInterface<iDriverRecipient, nZVORB100::tObject> {
  public:
    // This is called once, before anything else.
    virtual void setDriver(const tDriverProxy& device, tStatus2& status) = 0;
};

}

namespace nZVCAL100 {

// All adjustments take the token of an open session, whose commit stores their results. The channels are names or
// numbers with commas between them. A range is in volts from peak to peak, and a stimulus is the voltage at the inputs.
class iDigitizerAdjustments : public nZVORB100::tInterface<iDigitizerAdjustments, nZVORB100::tObject> {
  public:
    virtual void selfCalibrateInSession(u32 token, tStatus2& status) = 0;
    // These two are called twice for a range, with two stimuli and no self-calibration in between. A point that was
    // wrong is corrected by another call. The commit fails while a range lacks a good pair.
    virtual void calAdjustRange(u32 token, std::u16string_view channels, double range, double stimulus,
                                tStatus2& status) = 0;
    virtual void calAdjustOffsetRange(u32 token, std::u16string_view channels, double range, double stimulus,
                                      tStatus2& status) = 0;
    virtual void calAdjustCompensationAttenuator(u32 token, std::u16string_view channels, double range,
                                                 tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVDSS4QLR100::iDriverRecipient);
DECLARE_IDENTITY(nZVCAL100::iDigitizerAdjustments);
