#include "plugin/lab_board/storage/calibration_data_retrievers.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/provider.h"
#include "framework/experts/channel_expert.h"
#include "framework/status/catalogue/lab_board.h"
#include "plugin/experts/calibrated_device.h"

namespace nZVQLX100 {
namespace {

using tBase = tBaseHarloCalibrationDataRetriever;

// Raises kWrongInterface when the channel does not have the attribute.
template <class T> T getValueOf(tBase::tChannel& channel, tAttributeID<T> id, tStatus2& status) {
    auto* attribute = castToAttribute<tAttribute<tStored<T>>>(channel.queryChannelAttributePtr(id, status), status);
    return attribute ? T(attribute->getActualValue(status)) : T();
}

u32 chooseByFunction(tBase::tChannel& channel, u32 ofSineAndTriangle, u32 ofSquareWave, tStatus2& status) {
    switch (getValueOf(channel, kGeneratorFunction, status)) {
    case tFunctionType::sine:
    case tFunctionType::triangle: return ofSineAndTriangle;
    case tFunctionType::square: return ofSquareWave;
    }
    raise(status, kUndefined);
    return nInstrumentItem::kRange;
}

}

void tBase::initialize(const IwqsObjectEZPtr& source, const nBoards::tDeviceDescriptor& product, tStatus2& status) {
    if (status.isFatal()) return;
    board = &product;
    device = source;
    isWithoutHardware |= checkCalibratedDevice(device, status);
}

void tBase::loadCalibrationData(tStatus2& status) {
    guarded(status, [&] {
        if (!board) return raise(status, kNullPointer);
        std::vector<u8> stored = device.getProperty(kCalibrationCapability, kCalibrationConstants, status);
        if (status.isNotFatal() && !isWithoutHardware) image = std::move(stored);
    });
}

std::vector<double> tBase::retrieveCoefficients(tChannel& channel, tStatus2& status) {
    return _retrievePair(channel, {.item = isWithoutHardware ? 0 : calibrationItem(channel, status)}, status);
}

nZVQLP100::tEEPROMBytes tBase::getBytes() const {
    return [this](u32 address, std::span<u8> target, tStatus2& status) {
        if (address + target.size() > image.size()) return raise(status, kOutsideEEPROMImage);
        std::copy_n(image.begin() + address, target.size(), target.begin());
    };
}

std::vector<double> tBase::_retrievePair(tChannel& channel, tInstrumentConstant wanted, tStatus2& status) const {
    return guarded(status, [&]() -> std::vector<double> {
        if (isWithoutHardware) return {0.0, 1.0};
        const tText name = getValueOf(channel, kPhysicalChannel, status);
        wanted.channel = name;
        const auto [offset, gain] = readCoefficientPair(getBytes(), wanted, status);
        if (status.isFatal()) return {};
        return {offset, gain};
    });
}

double tBase::_retrieveGain(tChannel& channel, tInstrumentConstant wanted, tStatus2& status) const {
    return guarded(status, [&] {
        const tText name = getValueOf(channel, kPhysicalChannel, status);
        wanted.channel = name;
        return readCoefficient(getBytes(), wanted, status);
    });
}

std::vector<double> tHarloDMMCalibrationDataRetriever::retrieveRangeCoefficients(tChannel& channel,
                                                                                 const tSIRange& range,
                                                                                 i32 measurementType,
                                                                                 tStatus2& status) const {
    return _retrievePair(channel,
                         {.item = nInstrumentItem::kRange,
                          .function = static_cast<u32>(measurementType),
                          .minimum = siValueToDouble(range.minimum),
                          .maximum = siValueToDouble(range.maximum)},
                         status);
}

double tHarloDMMCalibrationDataRetriever::retrieveSingleGain(tChannel& channel, tStatus2& status) const {
    if (isWithoutHardware) return 0.0;
    return _retrieveGain(channel, {.item = nInstrumentItem::kInputResistance, .function = u32(tUsageTypeAI::voltage)},
                         status);
}

u32 tHarloFGENCalibrationDataRetriever::calibrationItem(tChannel& channel, tStatus2& status) {
    return chooseByFunction(channel, nInstrumentItem::kAmplitude, nInstrumentItem::kSquareAmplitude, status);
}

std::vector<double> tHarloFGENCalibrationDataRetriever::retrieveOffsetCoefficients(tChannel& channel,
                                                                                   tStatus2& status) const {
    const u32 item = isWithoutHardware
                         ? 0
                         : chooseByFunction(channel, nInstrumentItem::kOffset, nInstrumentItem::kSquareOffset, status);
    return _retrievePair(channel, {.item = item}, status);
}

std::vector<double> tHarloFGENCalibrationDataRetriever::retrieveDutyCycleCoefficients(tChannel& channel,
                                                                                      tStatus2& status) const {
    return _retrievePair(channel, {.item = nInstrumentItem::kDutyCycle}, status);
}

tCoefficientPair toPair(std::span<const double> coefficients, tStatus2& status) {
    if (coefficients.size() == 2) return {coefficients[0], coefficients[1]};
    raise(status, kUndefined);
    return {};
}

}

REGISTER_CLASS(nZVQLX100, tBaseHarloCalibrationDataRetriever);
REGISTER_CLASS(nZVQLX100, tHarloDMMCalibrationDataRetriever);
REGISTER_CLASS(nZVQLX100, tHarloFGENCalibrationDataRetriever);
REGISTER_CLASS(nZVQLX100, tHarloVPSCalibrationDataRetriever);
