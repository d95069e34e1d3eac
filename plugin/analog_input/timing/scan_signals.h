#pragma once
// All signals of a scan: its triggers, what takes the convert clock to the converter, and what the terminals of the
// user get of it.

#include "plugin/experts/triggers/pause_trigger_expert.h"
#include "plugin/experts/triggers/reference_trigger_expert.h"
#include "plugin/experts/triggers/start_trigger_expert.h"

namespace nZVQLX100 {

class tScanSignals {
  public:
    tScanSignals(const tRouteContext& context, const tDeviceDescriptor& board, tStatus2& status);

    void addCommitControlOperations(tControlOperationAdder& operations, tStatus2& status);
    // In reverse order.
    void addUncommitControlOperations(tControlOperationAdder& operations, tStatus2& status);

    tAnalogTriggerSubExpert comparator; // all triggers share it
    tStartTriggerExpert startTrigger;
    tReferenceTriggerExpert referenceTrigger;
    tPauseTriggerExpert pauseTrigger;

    tRouteExpert sampleEnd;
    tOwned<tOutputRouteExpert> sampleClockExport;
    tRouteExpert convertTimebase;
    tEdgeInvertibleInputRouteExpert convertClock;
    tOutputRouteExpert convertClockExport;
    tInvertibleOutputRouteExpert holdCompleteExport;

  private:
    std::array<tRouteExpert*, 6> getRoutes();
};

}
