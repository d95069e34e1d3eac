#pragma once
// Gives experts the constants of the outputs that the bring-up of a board has left in the store of its host.

#include "framework/broker/registered.h"
#include "plugin/analog_output/calibration_data_retriever.h"

#include <array>

namespace nZVQLX100 {

class tDCalAOCalibrationDataRetriever final
    : public tRegistered<tDCalAOCalibrationDataRetriever, iAOCalibrationDataRetriever> {
  public:
    void initialize(const IwqsObjectEZPtr& device, const tDeviceDescriptor& board, tStatus2& status) override;
    void loadCalibrationData(tStatus2& status) override;

    // A stored constant outside its limits is replaced by the usual one, with the warning kConstantReplaced. An
    // external reference has no constants: the nominal scale is used.
    void computeCoefficients(std::vector<double>& coefficients, i32 referenceCode, u32 channel,
                             tStatus2& status) override;
    double getGain(tStatus2& status) const override;
    double getOffset(tStatus2& status) const override;

  private:
    struct tLine {
        double gain = 0.0, offset = 0.0;
    };

    tLine _getStoredLine(i32 referenceCode, u32 channel, tStatus2& status) const;
    const nBoards::tOutputRangeLimits* _findLimits(i32 referenceCode, tStatus2& status) const;

    const tDeviceDescriptor* board = nullptr;
    IwqsObjectEZPtr device;
    bool isWithoutHardware = false, usesNominalScale = false;
    std::vector<std::array<tLine, 4>> channels; // empty until they are loaded
};

}
