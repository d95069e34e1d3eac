#pragma once
// All signals of a scan: its triggers, the route of the convert clock to the converter, and the signals that are
// exported to the user's terminals.

#include "plugin/experts/triggers/pause_trigger_expert.h"
#include "plugin/experts/triggers/reference_trigger_expert.h"
#include "plugin/experts/triggers/start_trigger_expert.h"

namespace nZVQLX100 {

class tScanSignals {
  public:
    tScanSignals(const tRouteContext& context, const tDeviceDescriptor& board, tStatus2& status);

    void addCommitControlOperations(tControlOperationAdder& operations, tStatus2& status);
    // The operations come in the reverse order of the commit.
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
