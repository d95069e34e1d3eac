#pragma once
// What the data suppliers share: their device, the tasks that contexts describe, and the filing of samples in the data
// map.

#include "framework/attributes/catalogue/calibration_procedure.h"
#include "framework/calibration/data_supplier.h"
#include "plugin/calibration/procedure/device_link.h"
#include "plugin/calibration/procedure/points.h"
#include "plugin/calibration/procedure/task_facades.h"

namespace nZVCALPR4QLR100 {

using nZVCAL110::tSampleLists;

class tBaseDataSupplier : public tRegistered<tBaseDataSupplier, nZVCAL110::iCalibrationDataSupplier> {
  public:
    void initialize(const tDriverProxy& device, tStatus2& status) override;
    // Raises kNullPointer until the supplier is initialised.
    void acquire(const tCalibrationContext& context, tCalibrationDataMap& data, tStatus2& status) final;

  protected:
    virtual void _acquire(const tCalibrationContext& context, tCalibrationDataMap& data, tStatus2& status) = 0;

    const tDriverProxy& getProxy() const { return *proxy; }

    // The facade that the context names, with a task on the channel; not yet configured. Null on an error.
    template <class Facade> tOwned<Facade> createFacade(const tCalibrationContext& context, std::u16string_view channel,
                                                        tStatus2& status) const {
        auto facade = createNamedBy<Facade>(context, kTaskFacadeClassName, status);
        if (facade) facade->createTaskFor(*proxy, channel, context, status);
        return status.isFatal() ? nullptr : std::move(facade);
    }

    // Appends the values to those that the data map has at the index, under the context's filing context.
    static void appendToDataMap(tCalibrationDataMap& data, const tCalibrationContext& context,
                                std::span<const double> values, std::size_t index, tStatus2& status);
    // Removes all values that were appended at the index.
    static void removeFromDataMap(tCalibrationDataMap& data, const tCalibrationContext& context, std::size_t index,
                                  tStatus2& status);
    // Runs the processors that the context names, and appends what they leave. Raises kUndefined if the context names
    // none, or if they do not leave one list for each context.
    void processAndStore(const tCalibrationContext& context, tCalibrationDataMap& data, tSampleLists samples,
                         std::size_t index, tStatus2& status) const;
    // Replaces everything that is stored under the context.
    static void storeFloatPair(tCalibrationDataMap& data, const tCalibrationContext& context, double first,
                               double second, tStatus2& status);

  private:
    std::optional<tDriverProxy> proxy;
};

}
