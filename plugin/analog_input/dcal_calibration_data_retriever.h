#pragma once
// Gives experts the calibration constants that the bring-up of a board has left in the store of its host.

#include "framework/broker/registered.h"
#include "plugin/analog_input/calibration_data_retriever.h"

#include <array>

namespace nZVQLX100 {

// The constants of a group of inputs: polynomials for what all ranges have in common, and a line for each range.
struct tInputConstants {
    static constexpr u32 kPolynomials = 4, kRanges = 7;
    struct tPolynomial {
        u32 degree = 0;
        std::array<double, nBoards::kPolynomialDegree + 1> coefficients{};
    };
    struct tLine {
        double gain = 0.0, offset = 0.0;
    };

    std::array<tPolynomial, kPolynomials> polynomials;
    std::array<tLine, kRanges> lines; // the narrowest range comes first
};

// Unpacks the constants from the words of the store, of which there have to be kInputBlobWords. Polynomials that are
// needed and have another degree are read as if they had the right one, with the warning kUnexpectedPolynomialDegree.
tInputConstants unpackInputConstants(std::span<const u8> words, u32 neededPolynomials, tStatus2& status);

class tDCalAICalibrationDataRetriever final
    : public tRegistered<tDCalAICalibrationDataRetriever, iAICalibrationDataRetriever> {
  public:
    void initialize(const IwqsObjectEZPtr& device, const tDeviceDescriptor& board, tStatus2& status) override;
    void loadCalibration(tStatus2& status) override;
    // A constant that no board of this kind can have is replaced by that of a perfect board, with the warning
    // kInputConstantReplaced; one that is not finite, with the warning kConstantReplaced.
    std::vector<double> getCoefficients(const tInputCalibrationQuery& query, tStatus2& status) const override;

  private:
    std::vector<double> _getStoredCoefficients(const tInputCalibrationQuery& query, tStatus2& status) const;
    const tInputConstants* _findConstants(std::u16string_view channel, tStatus2& status) const;

    const tDeviceDescriptor* board = nullptr;
    IwqsObjectEZPtr device;
    bool isWithoutHardware = false;
    std::vector<tInputConstants> groups; // empty until they are loaded
};

}
