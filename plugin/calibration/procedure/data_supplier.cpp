#include "plugin/calibration/procedure/data_supplier.h"

namespace nZVCALPR4QLR100 {

void tBaseDataSupplier::initialize(const tDriverProxy& device, tStatus2& status) {
    guarded(status, [&] { proxy = device; });
}

void tBaseDataSupplier::acquire(const tCalibrationContext& context, tCalibrationDataMap& data, tStatus2& status) {
    if (!proxy) raise(status, kNullPointer);
    guarded(status, [&] { _acquire(context, data, status); });
}

void tBaseDataSupplier::appendToDataMap(tCalibrationDataMap& data, const tCalibrationContext& context,
                                        std::span<const double> values, std::size_t index, tStatus2& status) {
    const tCalibrationContext filing = tPoints::toFilingContext(context, status);
    std::vector<double> filed = data.getValueAt(filing, index, status);
    filed.insert(filed.end(), values.begin(), values.end());
    data.storeCalibrationValueList(filing, makeValue(std::move(filed)), index, status);
}

void tBaseDataSupplier::removeFromDataMap(tCalibrationDataMap& data, const tCalibrationContext& context,
                                          std::size_t index, tStatus2& status) {
    data.storeCalibrationValueList(tPoints::toFilingContext(context, status), nullptr, index, status);
}

void tBaseDataSupplier::processAndStore(const tCalibrationContext& context, tCalibrationDataMap& data,
                                        tSampleLists samples, std::size_t index, tStatus2& status) const {
    std::vector contexts{context};
    for (const tText& name : context.getValue(kDataProcessorClassNames, status)) {
        const auto processor = createInstanceOf<nZVCAL110::iCalibrationDataProcessor>(narrowClassName(name), status);
        if (processor) processor->initialize(*proxy, status);
        if (status.isNotFatal()) processor->process(contexts, samples, status);
    }
    if (contexts.size() != samples.size()) raise(status, kUndefined);
    for (std::size_t i = 0; i < contexts.size() && status.isNotFatal(); ++i)
        appendToDataMap(data, contexts[i], samples[i], index, status);
}

void tBaseDataSupplier::storeFloatPair(tCalibrationDataMap& data, const tCalibrationContext& context, double first,
                                       double second, tStatus2& status) {
    data.setEntry(tCalibrationDataMap::buildKey(context, status),
                  {makeValue(static_cast<float>(first)), makeValue(static_cast<float>(second))}, status);
}

}

REGISTER_CLASS(nZVCALPR4QLR100, tBaseDataSupplier);
