#include "simulation/digitizer/digitizer.h"

#include "framework/status/catalogue/digitizer_runtime.h"
#include "framework/status/catalogue/transfer.h"
#include "plugin/settings/fields/digitizer/attribute_requests.h"

#include <algorithm>

namespace nSimulation {
namespace {

using namespace nZVHSDR4QLR100;

constexpr u64 kMillisecond = 1'000'000; // in nanoseconds

}

tDigitizer::tDigitizer(tTerminals& signals, tAnalogModel* ofBoard) : terminals(signals), boardInputs(ofBoard) {
    if (!ofBoard) {
        i32 status = 0;
        ownInputs = std::make_unique<tAnalogModel>(*findDeviceDescriptor(kProductWithDigitizer, status));
        ownInputs->catchUp = [this] { terminals.subsystems.catchUp(); };
    }
    terminals.subsystems.add(*this);
}

tDigitizer::tLock tDigitizer::lockAndCatchUp() {
    tLock lock(terminals.subsystems.lock);
    terminals.subsystems.catchUp();
    return lock;
}

void tDigitizer::pause(tLock& lock, u64 nanoseconds) {
    lock.unlock();
    getClock().sleep(nanoseconds);
    lock = lockAndCatchUp();
}

bool tDigitizer::isAcquiring() {
    const tLock lock = lockAndCatchUp();
    return isRunning();
}

std::optional<tGroupedKFields> tDigitizer::getSettings() {
    const tLock lock(terminals.subsystems.lock);
    return committed;
}

void tDigitizer::commit(const tUser& user, const tGroupedKFields& settings, tStatus2& status) {
    const tLock lock(terminals.subsystems.lock);
    if (owner && owner != &user) raise(status, kWrongState);
    tRecordAcquisition::check(settings, options, status);
    if (status.isFatal()) return;
    committed = tGroupedKFields(settings);
    owner = &user;
    drop(); // its records were taken with other settings
}

void tDigitizer::release(const tUser& user) {
    const tLock lock(terminals.subsystems.lock);
    if (owner != &user) return;
    tStatus2 dropped; // it stops, even when the last samples find no memory
    guarded(dropped, [&] { terminals.subsystems.catchUp(); });
    if (acquisition) acquisition->stop();
    owner = nullptr;
    committed.reset();
}

void tDigitizer::commitProcessing(const void* user, const tOspKFields& sent, tStatus2& status) {
    const tLock lock(terminals.subsystems.lock);
    if (processingOwner && processingOwner != user) raise(status, kWrongState);
    tSignalPath::check(sent, options.channelCount, status);
    if (status.isFatal()) return;
    processing = tOspKFields(sent);
    processingOwner = user;
}

void tDigitizer::releaseProcessing(const void* user) {
    const tLock lock(terminals.subsystems.lock);
    if (processingOwner != user) return;
    processingOwner = nullptr;
    processing.reset();
}

void tDigitizer::changeProcessing(tOspKFields changed) {
    const tLock lock = lockAndCatchUp();
    if (isRunning()) acquisition->changeProcessing(changed);
    processing = std::move(changed);
}

std::optional<tOspKFields> tDigitizer::getProcessingSettings() {
    const tLock lock(terminals.subsystems.lock);
    return processing;
}

// A fetch that still waits for the acquisition ends.
void tDigitizer::drop() {
    if (acquisition) acquisition->stop();
    acquisition.reset();
    reader.reset();
}

void tDigitizer::initiate(const tUser& user, tBlock* out, tStatus2& status) {
    const tLock lock(terminals.subsystems.lock);
    if (owner != &user) return raise(status, kWrongState);
    if (!out) return raise(status, kNullPointer);
    drop();
    terminals.subsystems.catchUp();
    auto started = std::make_shared<tRecordAcquisition>(*committed, processing ? &*processing : nullptr, options,
                                                        errors, getInputs(), terminals, status);
    const tFixedTime time = getClock().getTime();
    writePacked(*out, tInitiateReply{started->initiateCount, time.fraction, time.seconds}, status);
    if (status.isFatal()) return;
    reader = std::make_shared<tRecordReader>(started);
    acquisition = std::move(started);
}

// It takes a millisecond, in which a short record completes.
void tDigitizer::stop(const tUser& user, tLock& lock) {
    pause(lock, kMillisecond);
    if (owner == &user && acquisition) acquisition->stop();
}

void tDigitizer::setThreshold(const tThresholdChange& change, tStatus2& status) {
    if (!committed) raise(status, kWrongState);
    if (change.isLowThreshold > 1) raise(status, kOutOfRange);
    if (status.isFatal()) return;
    const auto threshold = change.isLowThreshold ? &tGroupedTriggerRecord::lowThresholdDacCode
                                                 : &tGroupedTriggerRecord::highThresholdDacCode;
    committed->trigger.*threshold = change.code;
    if (acquisition) acquisition->settings.trigger.*threshold = change.code;
}

void tDigitizer::serve(const tUser& user, u32 request, tBlock* in, tBlock* out, tStatus2& status) {
    using namespace nDigitizerRequest;
    tLock lock = lockAndCatchUp();
    if (request == kStop) return stop(user, lock);
    if (owner && owner != &user) return raise(status, kWrongState);
    if (request == tAttributeRequest::kGetPhaseDac)
        return out ? out->writeU32(words.phaseDacCode, status) : raise(status, kNullPointer);
    if (!in || (!out && request != tAttributeRequest::kSetTriggerDac)) return raise(status, kNullPointer);
    switch (request) {
    case tAttributeRequest::kSetTriggerDac: return setThreshold(readPacked<tThresholdChange>(*in, status), status);
    case kSoftwareTrigger: {
        const u32 kind = in->readU32(status);
        if (kind >= nSoftwareTrigger::kKindCount) raise(status, kOutOfRange);
        if (acquisition && status.isNotFatal()) acquisition->sendSoftwareTrigger(kind, status);
        return;
    }
    case kQuery: {
        const auto question = readPacked<tFetchStateBlock>(*in, status);
        return writePacked(*out, reader ? reader->query(question) : tFetchStateBlock(), status);
    }
    case kFetchData:
    case kWaitForData:
    case kFetchRecords:
    case kGetRecordBuffer: return serveReader(user, request, *in, *out, lock, status);
    default: return words.serve(request, *in, *out, status);
    }
}

// The pauses grow with the time waited, so that a short wait ends soon and a long one costs little.
tRecordReader::tWait tDigitizer::makeWait(const tUser& user, u32 timeout, tLock& lock, tStatus2& status) {
    return [this, &user, timeout, &lock, &status](const std::function<bool()>& condition) {
        const u64 start = getClock().getCounter(), limit = timeout == kWaitForever ? kNever : timeout * kMillisecond;
        while (!condition() && timeout != 0 && !user.isAborted) {
            const u64 waited = getClock().getCounter() - start;
            if (waited >= limit) return raise(status, kFetchTimedOut);
            pause(lock, std::min(std::clamp(waited / 4, kMillisecond / 50, 5 * kMillisecond), limit - waited));
        }
    };
}

void tDigitizer::serveReader(const tUser& user, u32 request, tBlock& in, tBlock& out, tLock& lock, tStatus2& status) {
    using namespace nDigitizerRequest;
    const std::shared_ptr<tRecordReader> current = reader; // it outlasts a start that comes during a wait
    if (!current) return raise(status, kWrongState);
    if (request == kFetchData) {
        const auto asked = readPacked<tFetchDataRequest>(in, status);
        auto reply = current->fetch(asked.state, makeWait(user, asked.timeout, lock, status), transfers, status);
        if (user.isAborted) {
            reply.state.samples = 0;
            reply.state.firstPosition = reply.state.position = asked.state.position;
            reply.progress = {true, 0};
        }
        writePacked(out, reply, status);
    } else if (request == kWaitForData) {
        in.readU32(status);
        const tTransferProgress progress = current->continueTransfer(transfers);
        if (!progress.isDone && transfers.isStalled) pause(lock, kMillisecond);
        writePacked(out, progress, status);
    } else if (request == kFetchRecords) {
        const auto asked = readPacked<tRecordsFetchRequest>(in, status);
        auto reply = current->fetchRecord(asked.state, reinterpret_cast<const std::span<u8>*>(asked.targets),
                                          makeWait(user, asked.timeout, lock, status), status);
        if (user.isAborted) reply.samplesPerChannel = 0;
        writePacked(out, reply, status);
    } else {
        const auto state = readPacked<tFetchStateBlock>(in, status);
        out.writeU32(current->getRegionBytes(state.stride), status);
        if (out.getSize() == sizeof(u32)) return;
        if (state.recordCount != current->getPlaces().size()) raise(status, kOutOfRange);
        for (const tRecordPlace& place : current->getPlaces()) writePacked(out, place, status);
    }
}

}
