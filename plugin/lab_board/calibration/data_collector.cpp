#include "plugin/lab_board/calibration/data_collector.h"

#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/calibration_procedure.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/calibration/procedure_values.h"
#include "framework/status/report.h"
#include "plugin/boards/instrument_items.h"
#include "plugin/calibration/procedure/item_name.h"
#include "plugin/calibration/procedure/task_facades.h"
#include "plugin/digitizer/calibration/lanvex_manager.h"
#include "plugin/module/lab_board.h"

#include <algorithm>

namespace nZVQLR100 {
namespace {

using namespace nInstrumentItem;
using nZVCALPR4QLR100::addItemToStatus;

// The items by which steps name the oscilloscope's ranges.
constexpr struct tScopeRange {
    tInstrumentItem item;
    double volts; // from peak to peak
} kScopeRanges[]{{kRange20Volts, 40.0},      {kRange10Volts, 20.0},      {kRange5Volts, 10.0},
                 {kRange2Volts, 4.0},        {kRange1Volt, 2.0},         {kRange500Millivolts, 1.0},
                 {kRange200Millivolts, 0.4}, {kRange100Millivolts, 0.2}, {kRange50Millivolts, 0.1},
                 {kRange20Millivolts, 0.04}};

// These have one point, from which a value of 0 gives no constant. An empty field of a form arrives as 0.
constexpr tInstrumentItem kOfOnePoint[]{kShunt10Kilohms, kShunt100Ohms, kShunt1Ohm, kBaseVoltage, kInputResistance};

void checkReference(const tCalibrationContext& step, tStatus2& status) {
    if (!step.contains(kCalibrationItem) || !step.contains(kCalibrationReference)) return;
    const u32 item = step.getValue(kCalibrationItem, status);
    const double stated = step.getValue(kCalibrationReference, status);
    if (std::ranges::count(kOfOnePoint, item) != 0 && stated == 0.0)
        raise(status, kValueNotAllowed, because(u"The stated value must not be 0"));
    if (item == kInputResistance && stated < 0.0)
        raise(status, kValueNotAllowed, because(u"The stated resistance must not be negative"));
}

}

void tHarlo2DataCollector::initializeCollector(const tDriverProxy& proxy, tStatus2& status) {
    guarded(status, [&] {
        collector.reset();
        device.connect(proxy, status);
        auto created = createInstanceOf<nZVCAL110::iCalibrationDataCollector>("nZVCALPR100::tDataCollector", status);
        if (created) created->initializeCollector(proxy, status);
        if (status.isNotFatal()) collector = std::move(created);
    });
}

bool tHarlo2DataCollector::isReady(tStatus2& status) const {
    if (!collector) raise(status, kNullPointer);
    return status.isNotFatal();
}

void tHarlo2DataCollector::setScopeCalibrationManager(nZVORB100::tObject* object, u32 token, tStatus2& status) {
    if (!object) raise(status, kUndefined);
    auto* const scope = castTo<nZVHSDC4QLR100::tLanvexCalibrationManager>(object, status);
    if (!scope) return;
    scopeManager = scope;
    scopeToken = token;
    scopeAdjusted = false;
}

void tHarlo2DataCollector::setContext(const tCalibrationContext& context, tStatus2& status) {
    if (!isReady(status)) return;
    const u32 item = context.contains(kCalibrationItem) ? context.getValue(kCalibrationItem, status) : 0;
    if (item == kShunt10Kilohms || item == kShunt100Ohms || item == kShunt1Ohm)
        guarded(status, [&] {
            switchShunt(context, status);
            addItemToStatus(context, status);
        });
    collector->setContext(context, status);
}

void tHarlo2DataCollector::switchShunt(const tCalibrationContext& setUp, tStatus2& status) {
    const nZVCAL110::tContexts steps = device.getProvider().getAcquisitionContexts(setUp, status);
    if (steps.empty()) return raise(status, kUndefined);
    nZVCALPR4QLR100::tAITaskFacade input;
    input.createTaskFor(device.getProxy(), steps.front().getValue(kPhysicalChannel, status), steps.front(), status);
    input.configure(steps.front(), status);
    input.commit(status);
    input.destroyTask(status);
}

void tHarlo2DataCollector::acquire(const tCalibrationContext& context, tStatus2& status) {
    if (!isReady(status)) return;
    guarded(status, [&] {
        if (isBoardAdjustment(context, status)) {
            manager ? manager->acquire(context, status) : raise(status, kUndefined);
            return addItemToStatus(context, status);
        }
        tCalibrationContext current;
        collector->getContext(current, status);
        const tCalibrationContext merged = current.mergedWith(context, status);
        checkReference(merged, status);
        merged.contains(kScopeStep) ? runScopeStep(merged, status) : collector->acquire(context, status);
        addItemToStatus(merged, status);
    });
}

bool tHarlo2DataCollector::isBoardAdjustment(const tCalibrationContext& context, tStatus2& status) const {
    if (!context.contains(kCalibrationKind) || !context.contains(kCalibrationItem)) return false;
    return findDeviceDescriptor(device.getProxy().query(nDriverRequest::kGetProductID, status), status) &&
           context.getValue(kCalibrationKind, status) == nBoards::kAcquireContextKind &&
           context.getValue(kCalibrationItem, status) == nBoards::kExternalAdjustmentItem;
}

void tHarlo2DataCollector::runScopeStep(const tCalibrationContext& context, tStatus2& status) {
    if (!scopeManager) return raise(status, kUndefined);
    const u32 item = context.getValue(kCalibrationItem, status);
    const tScopeStep step = context.getValue(kScopeStep, status);
    const auto* const range = std::ranges::find(kScopeRanges, item, &tScopeRange::item);
    const bool isOfRange = range != std::end(kScopeRanges);
    const bool hasStimulus = step == tScopeStep::range || step == tScopeStep::offsetRange;
    if (isOfRange ? !hasStimulus && step != tScopeStep::attenuator
                  : item != kSelfCalibrationSetUp || step != tScopeStep::selfCalibration)
        raise(status, kUndefined, conflict(kCalibrationItem, item).with(kScopeStep, step));

    const tText channel = isOfRange ? context.getValue(kPhysicalChannel, status) : tText();
    const double stimulus = hasStimulus ? context.getValue(kCalibrationReference, status) : 0.0;
    if (status.isFatal()) return;
    switch (step) {
    case tScopeStep::selfCalibration: scopeManager->selfCalibrateInSession(scopeToken, status); break;
    case tScopeStep::range: scopeManager->calAdjustRange(scopeToken, channel, range->volts, stimulus, status); break;
    case tScopeStep::offsetRange:
        scopeManager->calAdjustOffsetRange(scopeToken, channel, range->volts, stimulus, status);
        break;
    case tScopeStep::attenuator:
        scopeManager->calAdjustCompensationAttenuator(scopeToken, channel, range->volts, status);
        break;
    }
    scopeAdjusted |= status.isNotFatal();
}

nZVORB100::tObject* tHarlo2DataCollector::queryInterface(const nZVORB100::tClass& wanted, tStatus2& status) {
    return isReady(status) ? collector->queryInterface(wanted, status) : nullptr;
}

void tHarlo2DataCollector::getContext(tCalibrationContext& context, tStatus2& status) {
    if (isReady(status)) collector->getContext(context, status);
}

void tHarlo2DataCollector::clearCollectedData(tStatus2& status) {
    if (isReady(status)) collector->clearCollectedData(status);
}

void tHarlo2DataCollector::addDateAndTemperature(u32 area, tStatus2& status) {
    if (isReady(status)) collector->addDateAndTemperature(area, status);
}

void tHarlo2DataCollector::store(u32 area, tStatus2& status) {
    if (!isReady(status)) return;
    guarded(status, [&] { checkHarlo2DeviceState(&device.getProxy(), status); });
    collector->store(area, status);
}

}

REGISTER_CLASS(nZVQLR100, tHarlo2DataCollector);
