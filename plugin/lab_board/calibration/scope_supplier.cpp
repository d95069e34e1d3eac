// A self-calibration cannot measure the oscilloscope's amplifiers, so it takes over their external constants.
#include "plugin/calibration/procedure/data_supplier.h"
#include "plugin/hardware/eeprom/brackets.h"
#include "plugin/lab_board/storage/eeprom_runtime_manager.h"

namespace nZVQLR100 {
namespace {

class tHarlo2ScopeDataSupplier final
    : public tRegisteredDerived<tHarlo2ScopeDataSupplier, nZVCALPR4QLR100::tBaseDataSupplier> {
    // The constant is negated once more when it is stored.
    void _acquire(const tCalibrationContext& context, tCalibrationDataMap& data, tStatus2& status) override {
        const double stored = readExternalConstant(context, status);
        processAndStore(context, data, {{-stored}}, kReferenceIndex, status);
    }

    float readExternalConstant(const tCalibrationContext& context, tStatus2& status) const {
        tHarlo2EEPROMRuntimeManager storage;
        storage.initialize(getProxy(), status);
        storage.setCalibrationArea(kExternalCalibration, status);
        const auto open = openStorage(storage, status);
        tValue<float> constant;
        storage.readValue(context, constant, status);
        return std::isfinite(constant.get()) ? constant.get() : 0.0f; // erased bytes give no number
    }
};

}
}

REGISTER_CLASS(nZVQLR100, tHarlo2ScopeDataSupplier);
