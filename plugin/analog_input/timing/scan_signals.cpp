#include "plugin/analog_input/timing/scan_signals.h"

#include "framework/attributes/catalogue/timing.h"

namespace nZVQLX100 {

tScanSignals::tScanSignals(const tRouteContext& context, const tDeviceDescriptor& board, tStatus2& status)
    : comparator(context, board, status), startTrigger(context, nTerminals::kAIStartTrigger, comparator, status),
      referenceTrigger(context, comparator, status),
      pauseTrigger(context, nTerminals::kAIPauseTrigger, comparator, status), sampleEnd(context, status),
      sampleClockExport(createInstanceOf<tOutputRouteExpert>(board.getInputSupervisors().outputRouteExpert, status)),
      convertTimebase(context, status), convertClock(context, kConvertClockSource, kConvertClockEdge, true, status),
      holdCompleteExport(context, status) {
    if (sampleClockExport) sampleClockExport->initialize(context, kSampleClockDestinations, status);
    convertClockExport.initialize(context, kConvertClockDestinations, status);
}

std::array<tRouteExpert*, 6> tScanSignals::getRoutes() {
    return {&convertTimebase,    &convertClock, &holdCompleteExport,
            &convertClockExport, &sampleEnd,    sampleClockExport.get()};
}

void tScanSignals::addCommitControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    collectCommitOperations(getRoutes(), operations, status);
    startTrigger.addCommitControlOperations(operations, status);
    referenceTrigger.addCommitControlOperations(operations, status);
    pauseTrigger.addCommitControlOperations(operations, status);
    comparator.addCommitControlOperations(operations, status);
}

void tScanSignals::addUncommitControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    comparator.addUncommitControlOperations(operations, status);
    pauseTrigger.addUncommitControlOperations(operations, status);
    referenceTrigger.addUncommitControlOperations(operations, status);
    startTrigger.addUncommitControlOperations(operations, status);
    collectUncommitOperations(getRoutes(), operations, status);
}

}
