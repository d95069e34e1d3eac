#include "plugin/digitizer/runtime/mega_primitive.h"

#include "framework/status/always.h"
#include "framework/status/catalogue/digitizer_runtime.h"
#include "plugin/digitizer/runtime/hardware_kernel.h"
#include "plugin/digitizer/runtime/ris.h"
#include "plugin/digitizer/runtime/simulation_kernel.h"
#include "plugin/digitizer/runtime/software_trigger_acquisition.h"

#include <utility>

namespace nZVHSDR4QLR100 {
namespace {

constexpr u32 kInterleavedStrategy = 1;
constexpr tUserModeSettings::tAcqType kNormalByOtherCode{1003};

std::unique_ptr<iKernel> makeKernel(bool simulated) {
    if (simulated) return std::make_unique<tSimulation>();
    return std::make_unique<tHardware>();
}

}

// Each uses only those above it.
struct tYurnMegaPrimitive::tLayers {
    explicit tLayers(bool simulated) : kernel(makeKernel(simulated)) {
        for (tNormalAcq* type : std::initializer_list<tNormalAcq*>{&normal, &ris, &softTrig})
            type->setKernel(kernel.get());
    }

    const std::unique_ptr<iKernel> kernel;
    tDeinterleavedFetchStrategy deinterleaved{*kernel};
    tInterleavedFetchStrategy interleaved{*kernel};
    tNormalAcq normal;
    tRis ris;
    tSoftTrig softTrig{normal};
};

tYurnMegaPrimitive::tYurnMegaPrimitive() = default;
tYurnMegaPrimitive::~tYurnMegaPrimitive() = default;

template <class Body> void tYurnMegaPrimitive::withKernel(tStatus2& status, Body body) {
    if (state == tState::constructed) raise(status, kPrimitiveNotInitialized);
    guarded(status, [&] { body(*layers->kernel); });
}

template <class Body> void tYurnMegaPrimitive::withType(tStatus2& status, Body body) {
    withKernel(status, [&](iKernel&) {
        selectType(status);
        if (status.isNotFatal()) body(*currentType);
    });
}

// For whatever asks how far the acquisition has come: an automatic trigger that is due goes first.
template <class Body> void tYurnMegaPrimitive::withProgress(tStatus2& status, Body body) {
    withType(status, [&](iAcqType& type) {
        updateAutoTrigger(status);
        if (status.isNotFatal()) body(type);
    });
}

template <class Body> void tYurnMegaPrimitive::bracketed(tStatus2& status, Body body) {
    if (!accesses) return body();
    const tHold bracket(
        status, [&](tStatus2& own) { accesses->open(own); }, [&](tStatus2& own) { accesses->close(own); });
    if (status.isNotFatal()) body();
}

void tYurnMegaPrimitive::initialize(bool simulated, tOpenCount& runtimeAccesses, tStatus2& status) {
    guarded(status, [&] {
        layers = std::make_unique<tLayers>(simulated);
        currentType = nullptr;
        accesses = &runtimeAccesses;
        state = tState::initialized;
    });
}

void tYurnMegaPrimitive::setDevicePrimitives(iDevicePrimitive* primary, iDevicePrimitive* secondary, tStatus2& status) {
    if (!primary) raise(status, kUndefined);
    if (layers) layers->kernel->setDevicePrimitives(primary, secondary, status);
}

void tYurnMegaPrimitive::clearDevicePrimitives() {
    if (!layers) return;
    layers->softTrig.shutdown();
    layers->ris.shutdown();
    layers->kernel->clearDevicePrimitives();
}

void tYurnMegaPrimitive::setAbortFlag(const std::atomic<bool>* flag) {
    if (layers) layers->kernel->setAbortFlag(flag);
}

void tYurnMegaPrimitive::resetAbortFlag() {
    if (layers) layers->kernel->resetAbortFlag();
}

void tYurnMegaPrimitive::selectType(tStatus2& status) {
    using enum tUserModeSettings::tAcqType;
    const tGroupedTimingRecord& timing = settings.timing;
    const bool isRis = timing.acquisitionType == randomInterleaved;
    if (!isRis && timing.acquisitionType != normal && timing.acquisitionType != kNormalByOtherCode)
        raise(status, kDigitizerFault);
    if (timing.word68 != 1) raise(status, isRis ? kRisNotPossible : kDigitizerFault);
    if (status.isFatal()) return;

    tNormalAcq& type = isRis ? layers->ris : layers->normal;
    iAcqType* const chosen = timing.softwareTrigger == 1 ? &layers->softTrig : &type;
    if (chosen != currentType) // a stop may be reading it
        if (iAcqType* const previous = std::exchange(currentType, chosen)) previous->release(status);
    // After the release, since the new inner type may have had a pass running.
    if (chosen == &layers->softTrig) layers->softTrig.setInnerAcquisition(type, status);
    if (settings.fetch.fetchStrategy == kInterleavedStrategy)
        chosen->setFetchStrategy(&layers->interleaved, status);
    else
        chosen->setFetchStrategy(&layers->deinterleaved, status);
}

// This timer serves the plain type. Random-interleaved sampling times each of its records itself, and under a software
// trigger a forced one would only end the record that is being searched.
bool tYurnMegaPrimitive::hasAutoTrigger() const {
    return settings.timing.autoTriggerMode == kAutoTriggerOn && currentType == &layers->normal;
}

// Gives the microseconds until the automatic trigger, rounded up; 0 when there is none, or none any more.
u64 tYurnMegaPrimitive::updateAutoTrigger(tStatus2& status) {
    if (!hasAutoTrigger() || status.isFatal()) return 0;
    if (state != tState::running) return settings.timing.autoTriggerTimeoutMicroseconds;
    if (const u64 remaining = autoTriggerTimer.getRemainingTime(tTimerTimeUnit::nanoseconds, status))
        return (remaining - 1) / 1000 + 1;
    u32 records = 0;
    currentType->getRecordsDone(settings, records, status);
    if (status.isFatal() || records == settings.acquisition.recordsToAcquire) return 0;
    tStatus2 outcome;
    sendSoftwareTrigger(nSoftwareTrigger::kReference, outcome);
    autoTriggerTimedOut = outcome.getCode() != kAlreadyTriggered;
    if (autoTriggerTimedOut) status.merge(outcome);
    return 0;
}

void tYurnMegaPrimitive::commit(const tGroupedUSettings& wanted, tStatus2& status) {
    guarded(status, [&] { settings = wanted; });
    withType(status, [&](iAcqType& type) { type.commit(status); });
    if (status.isNotFatal()) state = tState::committed;
}

void tYurnMegaPrimitive::start(tStatus2& status) {
    withType(status, [&](iAcqType& type) { type.initiate(settings, status); });
    if (status.isFatal()) return;
    if (hasAutoTrigger()) {
        autoTriggerTimedOut = false;
        autoTriggerTimer = {};
        autoTriggerTimer.setTimeout(settings.timing.autoTriggerTimeoutMicroseconds, status);
        autoTriggerTimer.start(status);
    }
    state = tState::running;
}

// A run is stopped by the type that has it, without a look at the settings, which each fetch replaces.
void tYurnMegaPrimitive::stop(tStatus2& status) {
    withKernel(status, [&](iKernel&) {
        if (state != tState::running) selectType(status);
        if (status.isFatal()) return;
        state = tState::committed;
        currentType->stop(status);
    });
}

void tYurnMegaPrimitive::uncommit(tStatus2& status) {
    withKernel(status, [&](iKernel& kernel) {
        tStatus2 dropped;
        stop(dropped);
        state = tState::initialized;
        kernel.uncommit(status);
    });
}

void tYurnMegaPrimitive::sendSoftwareTrigger(u32 kind, tStatus2& status) {
    withKernel(status, [&](iKernel&) {
        if (!currentType) return raise(status, kDigitizerFault);
        currentType->sendSoftwareTrigger(kind, status);
    });
}

// With an automatic trigger the first try waits only until that is due. The second one has the whole timeout. It
// fills all targets anew, so it begins at the same samples, also for the requests that had succeeded.
template <class Fetch> void tYurnMegaPrimitive::fetchOrTrigger(double timeout, tStatus2& status, Fetch fetchFrom) {
    withType(status, [&](iAcqType& type) {
        constexpr double kLongestWait = 4e6; // s; a timeout has 32 bits of milliseconds
        const double untilTrigger = static_cast<double>(updateAutoTrigger(status)) / 1e6;
        const bool comesInTime =
            untilTrigger > 0 && untilTrigger < (timeout == kWithoutTimeout ? kLongestWait : timeout);
        if (status.isFatal()) return;
        if (!comesInTime) return fetchFrom(type, timeout);

        layers->kernel->saveFetchPositions();
        fetchFrom(type, untilTrigger);
        if (status.getCode() != kFetchTimedOut) return;
        status.clear();
        layers->kernel->restoreFetchPositions();
        updateAutoTrigger(status);
        if (status.isNotFatal()) fetchFrom(type, timeout);
    });
}

void tYurnMegaPrimitive::fetch(std::span<const u32> channels, double timeout, std::span<const std::span<u8>> targets,
                               std::span<tWaveformInfo> infos, tStatus2& status) {
    bracketed(status, [&] {
        if (!infos.empty()) infos[0] = {};
        fetchOrTrigger(timeout, status, [&](iAcqType& type, double seconds) {
            type.fetch({channels, targets, infos}, seconds, settings, status);
        });
    });
}

void tYurnMegaPrimitive::fetchRecords(std::span<const u32> channels, double timeout, u32 parameter,
                                      std::span<const std::span<u8>> targets, std::span<tWaveformInfo> infos,
                                      std::span<u32> results, tStatus2& status) {
    bracketed(status, [&] {
        fetchOrTrigger(timeout, status, [&](iAcqType& type, double seconds) {
            type.fetchRecords({channels, targets, infos}, seconds, settings, parameter, results, status);
        });
    });
}

void tYurnMegaPrimitive::isDone(i32& done, tStatus2& status) {
    done = -1;
    withProgress(status, [&](iAcqType& type) { type.isDone(done, status); });
}

void tYurnMegaPrimitive::getRecordsDone(u32& count, tStatus2& status) {
    count = 0;
    withProgress(status, [&](iAcqType& type) { type.getRecordsDone(settings, count, status); });
}

void tYurnMegaPrimitive::getAvailableSampleCount(u32& count, tStatus2& status) {
    double samples = 0;
    getAvailableSamples(samples, status);
    count = static_cast<u32>(std::min<double>(samples, std::numeric_limits<u32>::max()));
}

void tYurnMegaPrimitive::getAvailableSamples(double& count, tStatus2& status) {
    count = 0;
    bracketed(status, [&] {
        withProgress(status, [&](iAcqType& type) { type.getAvailableSamples(settings, count, status); });
    });
}

void tYurnMegaPrimitive::getActualCount(u32& count, tStatus2& status) {
    withKernel(status, [&](iKernel&) { count = settings.fetch.recordLength; });
}

void tYurnMegaPrimitive::getRecordInfo(u32& value, tStatus2& status) {
    withKernel(status, [&](iKernel& kernel) { kernel.getRecordInfo(settings.fetch.firstRecord, value, status); });
}

void tYurnMegaPrimitive::getAutoTriggerTimedOut(u32& flag, tStatus2& status) {
    flag = 0;
    withProgress(status, [&](iAcqType& type) {
        flag = &type == &layers->ris ? layers->ris.wasAutoTriggered() : hasAutoTrigger() && autoTriggerTimedOut;
    });
}

tFixedTime tYurnMegaPrimitive::getStartTimestamp(tStatus2& status) {
    return layers && status.isNotFatal() ? layers->kernel->getStartTimestamp() : tFixedTime();
}

double tYurnMegaPrimitive::getStartOffset(tStatus2& status) {
    return layers && status.isNotFatal() ? layers->kernel->getStartOffset() : 0;
}

void tYurnMegaPrimitive::getDeviceValue(u32& value, tStatus2& status) {
    withKernel(status, [&](iKernel& kernel) {
        updateAutoTrigger(status);
        kernel.getDeviceValue(value, status);
    });
}

void tYurnMegaPrimitive::writeDeviceU32(u32 a, u32 b, u32 value, tStatus2& status) {
    withKernel(status, [&](iKernel& kernel) { kernel.readWriteU32(true, a, b, value, status); });
}

void tYurnMegaPrimitive::readDeviceU32(u32 a, u32 b, u32& value, tStatus2& status) {
    value = 0xFFFFFFFF;
    withKernel(status, [&](iKernel& kernel) { kernel.readWriteU32(false, a, b, value, status); });
}

void tYurnMegaPrimitive::readDeviceU64(u32& low, u32& high, const std::array<u32, 5>& selectors, tStatus2& status) {
    const auto [a, b, c, d, e] = selectors;
    const std::array<u32, 6> all{a, b, c, d, e, 1};
    u64 value = 0;
    withKernel(status, [&](iKernel& kernel) { kernel.readWriteU64(false, value, all, status); });
    if (status.isFatal()) return;
    low = static_cast<u32>(value);
    high = static_cast<u32>(value >> 32);
}

void tYurnMegaPrimitive::writeDeviceU64(u32 low, u32 high, const std::array<u32, 6>& selectors, tStatus2& status) {
    u64 value = u64{high} << 32 | low;
    withKernel(status, [&](iKernel& kernel) { kernel.readWriteU64(true, value, selectors, status); });
}

void tYurnMegaPrimitive::readDeviceBytes(u32 a, u32 b, std::span<u8> data, tStatus2& status) {
    withKernel(status, [&](iKernel& kernel) { kernel.readBytes(a, b, 0, data, status); });
}

void tYurnMegaPrimitive::writeDeviceBytes(u32 a, u32 b, std::span<const u8> data, tStatus2& status) {
    withKernel(status, [&](iKernel& kernel) { kernel.writeBytes(a, b, 0, data, status); });
}

void tYurnMegaPrimitive::sendCommand(u32 a, u32 b, u32 c, tStatus2& status) {
    withKernel(status, [&](iKernel& kernel) { kernel.sendCommand({a, b, c}, status); });
}

void tYurnMegaPrimitive::readBuffer(u32 a, u32 b, u32 c, std::span<u8> data, tStatus2& status) {
    bracketed(status, [&] {
        withKernel(status, [&](iKernel& kernel) { kernel.readBuffer({a, b, c}, data, status); });
    });
}

}
