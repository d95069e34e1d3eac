#pragma once
// A supplier takes one measurement of a calibration procedure, and processors reduce its samples. Contexts name both by
// class.

#include "framework/calibration/data_map.h"
#include "framework/runtime/driver_proxy.h"

namespace nZVCAL110 {

// One list for each channel.
using tSampleLists = std::vector<std::vector<double>>;

class iCalibrationDataSupplier : public nZVORB100::tInterface<iCalibrationDataSupplier, nZVORB100::tObject> {
  public:
    virtual void initialize(const tDriverProxy& device, tStatus2& status) = 0;
    // Measures what the context describes, and files the result under it.
    virtual void acquire(const tCalibrationContext& context, tCalibrationDataMap& data, tStatus2& status) = 0;
};

class iCalibrationDataProcessor : public nZVORB100::tInterface<iCalibrationDataProcessor, nZVORB100::tObject> {
  public:
    virtual void initialize(const tDriverProxy&, tStatus2&) {}
    // Changes the lists in place. Each list is then stored under the context with the same index.
    virtual void process(std::vector<tCalibrationContext>& contexts, tSampleLists& samples, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVCAL110::iCalibrationDataSupplier);
DECLARE_IDENTITY(nZVCAL110::iCalibrationDataProcessor);
