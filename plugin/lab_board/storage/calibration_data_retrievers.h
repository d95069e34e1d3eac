#pragma once
// These classes give the experts of the lab board's instruments the constants that its bring-up has left in the store
// of its host.

#include "framework/broker/registered.h"
#include "framework/devices/configuration_store.h"
#include "framework/values/si_range.h"
#include "plugin/experts/calibration_data_retriever.h"
#include "plugin/lab_board/storage/coefficient_pair.h"

namespace nZVQLX100 {

// By itself it serves the oscilloscope on the board's own converter. A device without hardware has the pair {0, 1}.
class tBaseHarloCalibrationDataRetriever
    : public tRegistered<tBaseHarloCalibrationDataRetriever, iCalibrationDataRetriever> {
  public:
    using tChannel = nZVMEL200::iChannelExpert;

    void initialize(const IwqsObjectEZPtr& device, const nBoards::tDeviceDescriptor& board, tStatus2& status) override;
    void loadCalibrationData(tStatus2& status) override;
    std::vector<double> retrieveCoefficients(tChannel& channel, tStatus2& status) override;

  protected:
    virtual u32 calibrationItem(tChannel&, tStatus2&) { return nInstrumentItem::kRange; }

    // The channel's name is filled in. Raises kOutsideEEPROMImage for a constant that lies outside the image.
    std::vector<double> _retrievePair(tChannel& channel, tInstrumentConstant wanted, tStatus2& status) const;
    double _retrieveGain(tChannel& channel, tInstrumentConstant wanted, tStatus2& status) const;

    bool isWithoutHardware = false;

  private:
    nZVQLP100::tEEPROMBytes getBytes() const;

    IwqsObjectEZPtr device;
    const nBoards::tDeviceDescriptor* board = nullptr;
    std::vector<u8> image;
};

class tHarloDMMCalibrationDataRetriever final
    : public tRegisteredDerived<tHarloDMMCalibrationDataRetriever, tBaseHarloCalibrationDataRetriever> {
  public:
    std::vector<double> retrieveRangeCoefficients(tChannel& channel, const tSIRange& range, i32 measurementType,
                                                  tStatus2& status) const;
    // The input resistance, in ohms; 0 for a device without hardware.
    double retrieveSingleGain(tChannel& channel, tStatus2& status) const;
};

// Its own coefficients are those of the amplitude. A square wave has different coefficients from sine and triangle.
class tHarloFGENCalibrationDataRetriever final
    : public tRegisteredDerived<tHarloFGENCalibrationDataRetriever, tBaseHarloCalibrationDataRetriever> {
  public:
    std::vector<double> retrieveOffsetCoefficients(tChannel& channel, tStatus2& status) const;
    std::vector<double> retrieveDutyCycleCoefficients(tChannel& channel, tStatus2& status) const;

  private:
    u32 calibrationItem(tChannel& channel, tStatus2& status) override;
};

class tHarloVPSCalibrationDataRetriever final
    : public tRegisteredDerived<tHarloVPSCalibrationDataRetriever, tBaseHarloCalibrationDataRetriever> {
    u32 calibrationItem(tChannel&, tStatus2&) override { return nInstrumentItem::kSupplyVoltage; }
};

// Raises kUndefined unless the list has two values.
tCoefficientPair toPair(std::span<const double> coefficients, tStatus2& status);

}
