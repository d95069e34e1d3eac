// The classes of the engine under the names by which procedures know those of the framework.
#include "plugin/calibration/procedure/data_collector.h"
#include "plugin/calibration/procedure/manager.h"
#include "plugin/calibration/procedure/storage_strategies.h"
#include "plugin/calibration/procedure/task_facades.h"

#define REGISTER_NAMESAKE(name)                                                                                        \
    namespace nZVCALPR100 {                                                                                            \
    class name final : public tRegisteredDerived<name, nZVCALPR4QLR100::name> {};                                      \
    }                                                                                                                  \
    REGISTER_CLASS(nZVCALPR100, name)

REGISTER_NAMESAKE(tCalibrationManager);
REGISTER_NAMESAKE(tDataCollector);
REGISTER_NAMESAKE(tAITaskFacade);
REGISTER_NAMESAKE(tAOTaskFacade);
REGISTER_NAMESAKE(tBaseScalingStorageStrategy);
REGISTER_NAMESAKE(tPassThroughFormattingStorageStrategy);
