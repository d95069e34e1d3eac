// A self-calibration cannot measure the oscilloscope's amplifiers, so it takes over their external constants.
#include "framework/attributes/catalogue/calibration.h"
#include "plugin/calibration/procedure/data_supplier.h"
#include "plugin/hardware/eeprom/brackets.h"
#include "plugin/lab_board/storage/coefficient_pair.h"
#include "plugin/lab_board/storage/eeprom_runtime_manager.h"

namespace nZVQLR100 {
namespace {

class tHarlo2ScopeDataSupplier final
    : public tRegisteredDerived<tHarlo2ScopeDataSupplier, nZVCALPR4QLR100::tBaseDataSupplier> {
    // The offset is negated once more when it is stored. Without usable constants it is no number, and none is stored.
    void _acquire(const tCalibrationContext& context, tCalibrationDataMap& data, tStatus2& status) override {
        const nZVQLP100::tCoefficientPair external = readExternalPair(context, status);
        processAndStore(context, data, {{external.isUsable() ? -external.offset : NAN}}, kReferenceIndex, status);
    }

    nZVQLP100::tCoefficientPair readExternalPair(const tCalibrationContext& context, tStatus2& status) const {
        tHarlo2EEPROMRuntimeManager storage;
        storage.initialize(getProxy(), status);
        storage.setCalibrationArea(kExternalCalibration, status);
        const auto open = openStorage(storage, status);
        const auto read = [&](u32 kind) {
            tCalibrationContext wanted = context;
            wanted.setValue(kCoefficientKind, kind, status);
            tValue<float> constant;
            storage.readValue(wanted, constant, status);
            return constant.get();
        };
        const float offset = read(kOffsetCoefficient);
        return {offset, read(kGainCoefficient)};
    }
};

}
}

REGISTER_CLASS(nZVQLR100, tHarlo2ScopeDataSupplier);
