#pragma once
// Brings the calibration constants of a board's analog inputs to the experts.

#include "framework/devices/configuration_store.h"
#include "plugin/boards/device_descriptor.h"

#include <optional>

namespace nZVQLX100 {

struct tInputCalibrationQuery {
    tSIRange range;
    std::u16string_view channel;       // the physical one
    u32 polynomial = 1;                // 1 to 4; boards with a filter keep a second one for when it is on
    std::optional<double> offset = {}; // in volts; takes the place of the stored one
};

class iAICalibrationDataRetriever : public nZVORB100::tInterface<iAICalibrationDataRetriever, nZVORB100::tObject> {
  public:
    // Called once, before anything else. The board is not owned.
    virtual void initialize(const IwqsObjectEZPtr& device, const tDeviceDescriptor& board, tStatus2& status) = 0;
    virtual void loadCalibration(tStatus2& status) = 0;
    // The polynomial that converts codes to volts, the constant coefficient first; empty on an error.
    virtual std::vector<double> getCoefficients(const tInputCalibrationQuery& query, tStatus2& status) const = 0;
};

// The number at the end of a channel's name: "ai7". With leading zeros it also says how many digits there are.
struct tChannelNumber {
    u32 number = 0, width = 0;

    friend bool operator==(const tChannelNumber&, const tChannelNumber&) = default;
};

// Empty when there is no number, or one of ten digits and more; raises kUndefined when there is nothing in front of it.
std::optional<tChannelNumber> parseChannelNumber(std::u16string_view name, tStatus2& status);

}
