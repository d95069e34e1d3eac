#pragma once
// Serves the calibration procedure of a board's record as contexts.

#include "framework/calibration/info_provider.h"
#include "plugin/boards/calibration_procedure.h"
#include "plugin/module/device_part.h"

namespace nZVQLR100 {

// Requests give kNullPointer until it is initialised.
class tCalInfoProvider final : public tRegistered<tCalInfoProvider, nZVCAL110::iCalibrationInfoProvider, iDevicePart> {
  public:
    // Raises kUndefined for a board without a procedure.
    void initialize(u32 productID, tStatus2& status) override;
    void initialize(const tDevice& device, tStatus2& status) override { bind(&device.board, status); }

    void getValue(const tCalibrationContext& context, u32 id, iValue& value, tStatus2& status) override;
    // Raises kUndefined for a set-up that the procedure does not have.
    nZVCAL110::tContexts getAcquisitionContexts(const tCalibrationContext& setUp, tStatus2& status) override;
    // The contexts are the same for both areas. An area that the board does not have raises kOutOfRange.
    nZVCAL110::tContexts getStorageContexts(u32 area, tStatus2& status) override;
    tCalibrationContext getCalDataContext(const tCalibrationContext& context, u32 relation, tStatus2& status) override;

  private:
    void bind(const tDeviceDescriptor* board, tStatus2& status);
    bool isBound(tStatus2& status) const;
    u32 chooseSetUp(const tCalibrationContext& setUp) const;
    // Built on first request; contexts share its values.
    const tCalibrationContext& getContext(const nBoards::tContextTemplate& records, tStatus2& status);

    const nBoards::tCalibration* calibration = nullptr;
    const nBoards::tCalibrationProcedure* procedure = nullptr;
    std::map<const nBoards::tContextTemplate*, tCalibrationContext> cache;
    const tCalibrationContext empty;
};

}
