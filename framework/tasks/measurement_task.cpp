#include "framework/tasks/measurement_task.h"

#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/reading.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/experts/control_provider_expert.h"
#include "framework/experts/multi_attribute_accessor.h"
#include "framework/experts/sensor_channel_expert.h"
#include "framework/experts/timing_expert.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/channels.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/tasks/device_reset.h"
#include "framework/tasks/measurement_type.h"

#include <algorithm>
#include <cmath>
#include <utility>

DEFINE_IDENTITY(nZVMEL200::tMeasurementTask);

namespace nZVMEL200 {
namespace {

constexpr std::u16string_view
    kNoReadTogether =
        u"Channels of different instruments cannot be read together; give each instrument a task of its own",
    kNoWriteTogether =
        u"A channel that takes no samples cannot share a task with channels that do; give it a task of its own",
    kNoHardware = u"A device without hardware cannot run this task; it can be set up and verified, but not committed";

// The times of a read, until its callbacks can be called.
struct tReadTimes final : nZVMSRL100::iReadCallbacks {
    void setTimestamp(const tFixedTime& time, tStatus2&) override { firstSample = time; }
    void setSampleInterval(const tFixedTime& time, tStatus2&) override { interval = time; }
    std::optional<tFixedTime> firstSample, interval;
};

}

tMeasurementTask::tMeasurementTask(std::string hostName)
    : tDerived(std::move(hostName)),
      channels(*this, [this](tStatus2& status) { invalidate(tStateGuard(stateLock), status); }),
      channelsToRead(kChannelsToRead), readTimeout(kReadTimeout) {
    tStatus2 dropped; // neither can fail
    channelsToRead.setDefaultValue({}, dropped);
    readTimeout.setDefaultValue(10.0, dropped);
}

tMeasurementTask::~tMeasurementTask() {
    tStatus2 dropped;
    uncommit(dropped);
    waitForResetsOf(*this);
    channels.clear();
}

iChannelExpert* tMeasurementTask::addChannel(std::u16string_view physicalChannel, std::u16string_view name,
                                             tStatus2& status) {
    const std::size_t mark = std::min(physicalChannel.find(u'/'), physicalChannel.size());
    const std::u16string_view device = physicalChannel.substr(0, mark);
    physicalChannel.remove_prefix(std::min(mark + 1, physicalChannel.size()));
    return guarded(status, [&] {
        createChannel({std::u16string(name), std::u16string(device), std::u16string(physicalChannel), {}}, {}, status);
        return getChannelExpert(name, status);
    });
}

void tMeasurementTask::createChannel(const tLocalChannelSpecification& channel, std::u16string_view owner,
                                     tStatus2& status) {
    guarded(status, [&] {
        const tStateGuard guard(stateLock);
        channels.add(channel, owner, status);
    });
}

void tMeasurementTask::removeChannel(std::u16string_view name, tStatus2& status) {
    guarded(status, [&] { removeOwner(name, {}, status); });
}

void tMeasurementTask::addOwner(std::u16string_view channelName, std::u16string_view owner, tStatus2& status) {
    channels.addOwner(channelName, owner, status);
}

void tMeasurementTask::removeOwner(std::u16string_view channelName, std::u16string_view owner, tStatus2& status) {
    const tStateGuard guard(stateLock);
    channels.removeOwner(channelName, owner, status);
}

std::vector<std::u16string> tMeasurementTask::getChannelNames() const {
    std::vector<std::u16string> names;
    for (const auto& [name, channel] : channels.getNames()) names.push_back(name);
    return names;
}

iChannelExpert* tMeasurementTask::getChannelExpert(std::u16string_view channelName, tStatus2& status) {
    const auto* const channel = status.isFatal() ? nullptr : channels.find(channelName);
    return channel ? channel->expert : nullptr;
}

iAttribute* tMeasurementTask::getAttribute(u32 id, tStatus2& status) {
    if (id == kChannelsToRead) return &channelsToRead;
    if (id == kReadTimeout) return &readTimeout;
    for (const tExpert& expert : channels.getExperts()) {
        auto* const timing = queryInterface<iTimingExpert>(*expert.object, status);
        if (iAttribute* attribute = timing ? timing->getAttribute(id, status) : nullptr) return attribute;
        if (iAttribute* attribute = expert.object->queryDeviceAttributePtr(id, status)) return attribute;
    }
    return nullptr;
}

iAttribute* tMeasurementTask::getAttribute(u32 id, std::u16string_view channelName, tStatus2& status) {
    iChannelExpert* const channel = getChannelExpert(channelName, status);
    if (channel) return guarded(status, [&] { return channel->queryChannelAttributePtr(id, status); });
    for (const tChannel& each : channels.getAll())
        if (auto* const lines = castTo<iChannelExpertMultiAttributeAccessor>(each.expert))
            if (iAttribute* const attribute = lines->queryLineAttributePtr(id, channelName, status)) return attribute;
    return nullptr;
}

// Runs a call that may wait for the device. Meanwhile the state may change, but the runtime stays.
template <class Call> auto tMeasurementTask::useRuntime(tStateGuard& guard, tStatus2& status, Call call) {
    const std::shared_lock inUse(runtimeLock);
    guard.unlock();
    const tFinally end(status, [&](tStatus2& own) {
        if (isAborting) raise(own, kAborted); // an abort alone ends a transfer short, without an error
    });
    return guarded(status, call);
}

// Runs a call that concerns the samples of a run. A stop ends some waits as if they were done, others as if the task
// had got to its end, and discards samples.
template <class Call> u32 tMeasurementTask::transfer(tStateGuard& guard, tStatus2& status, Call call) {
    if (status.isFatal()) return 0;
    const u32 stopsBefore = stopCount;
    const u32 scans = useRuntime(guard, status, call);
    if (stopCount == stopsBefore) return scans;
    if (status.getCode() == kReadBeyondEnd) status.clear();
    raise(status, kAborted);
    return scans;
}

// Aborts the calls of other threads, and waits until they have returned.
std::unique_lock<std::shared_mutex> tMeasurementTask::endCalls(const tStateGuard&, tStatus2& status) {
    std::unique_lock alone(runtimeLock, std::try_to_lock);
    if (alone) return alone;
    isAborting = true;
    runtime->abort(status);
    alone.lock();
    isAborting = false;
    return alone;
}

bool tMeasurementTask::control(const tControlOperation& request, tFixedSizeControlParameterBlock* in,
                               tFixedSizeControlParameterBlock* out, tStatus2& status) {
    tStateGuard guard(stateLock);
    return useRuntime(guard, status, [&] { return tTask::control(request, in, out, status); });
}

// Triggers are part of the timing, too.
bool tMeasurementTask::isOfTiming(const iAttribute& attribute) {
    tStatus2 dropped;
    return std::ranges::any_of(channels.getExperts(), [&](const tExpert& expert) {
        auto* const timing = queryInterface<iTimingExpert>(*expert.object, dropped);
        return timing && timing->getAttribute(attribute.getID(dropped), dropped) == &attribute;
    });
}

void tMeasurementTask::afterUserChange(const iAttribute& attribute, tStatus2& status) {
    const tStateGuard guard(stateLock);
    if (state != tTaskState::running)
        return waveform.isWritten() && isOfTiming(attribute) ? invalidateTiming(guard, status)
                                                             : invalidate(guard, status);
    hasLiveChanges = true;
    if (reader) guarded(status, [&] { reader->update(runtime->getScansBeforeChange(), status); });
    if (status.isFatal()) releaseAfterFailure(guard); // the device has changed, and its samples could not be scaled
}

void tMeasurementTask::invalidate(const tStateGuard& guard, tStatus2& status) {
    if (status.isFatal()) return;
    release(guard, tWaveform::tLoss::change, status);
    state = tTaskState::unverified;
}

// The codes of a waveform do not depend on the timing, so they stay right.
void tMeasurementTask::invalidateTiming(const tStateGuard& guard, tStatus2& status) {
    if (status.isFatal()) return;
    release(guard, {}, status);
    state = tTaskState::unverified;
}

void tMeasurementTask::verify(tStatus2& status) {
    const tStateGuard guard(stateLock);
    if (state == tTaskState::committed && hasLiveChanges) invalidateTiming(guard, status);
    if (status.isFatal()) return;
    if (state != tTaskState::unverified) return status.merge(warning);

    channels.forgetDevices();
    tStatus2 outcome;
    guarded(outcome, [&] {
        checkChannelTypes(outcome);
        for (const tChannel& channel : channels.getAll())
            if (channel.sensor)
                channel.sensor->requestLimits(outcome);
            else
                checkGivesVolts(*channel.expert, outcome);
        for (const tExpert& expert : channels.getExperts()) expert.object->analyzeChannels(outcome);
        for (const tExpert& expert : channels.getExperts()) expert.object->analyzeTiming(outcome);
        for (const tExpert& expert : channels.getExperts()) expert.object->compile(outcome);
        for (const tChannel& channel : channels.getAll())
            if (channel.sensor) channel.sensor->takeActualLimits(outcome);
    });
    status.merge(outcome);
    if (outcome.isFatal()) return;
    warning = outcome;
    state = tTaskState::verified;
}

// A task reads or writes one kind of channel. A single expert of the board checks its channels itself, and
// those of accessories pass the type on.
void tMeasurementTask::checkChannelTypes(tStatus2& status) {
    if (std::ranges::count(channels.getExperts(), nullptr, &tExpert::parent) < 2) return;
    std::optional<tChannelType> first;
    for (const auto& [name, channel] : channels.getNames()) {
        iAttribute* const attribute = channel->expert->queryChannelAttributePtr(kChannelType, status);
        if (!attribute) continue;
        const tChannelType type = getActualValue(kChannelType, attribute, status);
        if (first && type != *first)
            return raise(status, kChannelsDiffer, about(kChannelType).value(*first).refused(type).onChannel(name));
        first = type;
    }
}

void tMeasurementTask::commit(tStatus2& status) {
    const tStateGuard guard(stateLock);
    verify(status);
    if (status.isFatal() || isCommitted()) return;
    guarded(status, [&] { setUpRuntime(status); });
    if (status.isFatal()) return releaseAfterFailure(guard);
    state = tTaskState::committed;
}

void tMeasurementTask::setUpRuntime(tStatus2& status) {
    runtime = tRuntime::create(getHostName(), status);
    if (status.isFatal()) return;
    if (!channels.getExperts().empty()) addTaskOfDevice(*this, channels.getExperts().front().device, status);
    apply(*runtime, status);
    runtime->reserve(status);
    runtime->commit(status);
    collectOperations(status);
    sequence.run(*runtime, operations.commit, status);
    createReader(status);
    createWriter(status);
    if (status.getCode() == kNoDevice) explainMissingDevice(status);
}

// The kernel side does not know a device that has no hardware.
void tMeasurementTask::explainMissingDevice(tStatus2& status) {
    tStatus2 dropped;
    const auto* const store = tConfigurationStore::find(getHostName(), dropped);
    if (!store || channels.getExperts().empty()) return;
    const nZVORB100::tGUID& device = channels.getExperts().front().device;
    if (store->getNumber(device, tDeviceProperty::kIsWithoutHardware, dropped) != 0)
        status.setDescription(because(kNoHardware).ofDevice(device));
}

void tMeasurementTask::start(tStatus2& status) {
    const tStateGuard guard(stateLock);
    if (status.isNotFatal() && state == tTaskState::running) return raise(status, kWrongState);
    commit(status);
    if (status.isFatal()) return;
    if (reader) reader->restart();
    if (writer) waveform.checkStart(*writer, status);
    sequence.run(*runtime, operations.start, status);
    if (status.isFatal()) return releaseAfterFailure(guard);
    if (writer) waveform.afterStart(*writer);
    state = tTaskState::running;
}

void tMeasurementTask::sendSoftwareTrigger(u32 key, tStatus2& status) {
    const tStateGuard guard(stateLock);
    if (state != tTaskState::running) raise(status, kWrongState);
    const auto record = getSoftwareTriggers().find(key);
    if (record == getSoftwareTriggers().end()) return raise(status, kUndefined);
    control(record->second, nullptr, nullptr, status);
}

void tMeasurementTask::stop(tStatus2& status) {
    const tStateGuard guard(stateLock);
    if (state != tTaskState::running) return;
    ++stopCount;
    sequence.finish(*runtime, operations.stop, status);
    state = tTaskState::committed;
}

void tMeasurementTask::uncommit(tStatus2& status) {
    const tStateGuard guard(stateLock);
    release(guard, tWaveform::tLoss::uncommit, status);
}

void tMeasurementTask::uncommitForReset(tStatus2& status) {
    const tStateGuard guard(stateLock);
    if (runtime) release(guard, tWaveform::tLoss::reset, status);
}

// Gives the hardware back. Without a cause for its loss, the waveform is kept for the next commit.
void tMeasurementTask::release(const tStateGuard& guard, std::optional<tWaveform::tLoss> loss, tStatus2& status) {
    if (!runtime) return loss ? waveform.drop(*loss) : void();
    const auto alone = endCalls(guard, status);
    stop(status);
    if (loss)
        waveform.drop(*loss);
    else if (writer)
        waveform.setAside(*writer);
    reader.reset();
    writer.reset();
    sequence.finish(*runtime, operations.uncommit, status);
    sequence.undo(*runtime, status);
    runtime->uncommit(status);
    runtime->unreserve(status);
    leaveRuntime();
    runtime.reset();
    removeTaskOfDevice(*this);
    state = std::exchange(hasLiveChanges, false) ? tTaskState::unverified : tTaskState::verified;
}

// The experts' own lists are for a task that got to the end of a step, so only what was done is taken back.
void tMeasurementTask::releaseAfterFailure(const tStateGuard& guard) {
    operations = {};
    tStatus2 dropped; // the caller learns what failed first
    release(guard, tWaveform::tLoss::failure, dropped);
}

void tMeasurementTask::collectOperations(tStatus2& status) {
    operations = {};
    for (const tExpert& expert : channels.getExperts()) {
        auto* const provider = queryInterface<iControlProviderExpert>(*expert.object, status);
        if (!provider) continue;
        provider->addCommitControlOperations(operations.commit, status);
        provider->addStartControlOperations(operations.start, status);
        provider->addStopControlOperations(operations.stop, status);
        provider->addUncommitControlOperations(operations.uncommit, status);
    }
}

std::vector<nZVMSEL200::tTerminal> tMeasurementTask::getTerminals(tStatus2& status) {
    tItemList<nZVMSEL200::tTerminal> terminals;
    for (const tExpert& expert : channels.getExperts())
        if (auto* provider = queryInterface<iTerminalProviderExpert>(*expert.object, status))
            provider->addTerminals(terminals, status);
    return std::move(terminals.list);
}

nZVMSEL200::tTerminal tMeasurementTask::getInputTerminal(tStatus2& status) {
    const auto terminals = guarded(status, [&] { return getTerminals(status); });
    const auto found = std::ranges::find_if(terminals, &nZVMSEL200::tTerminal::isInput);
    if (status.isNotFatal() && found != terminals.end()) return *found;
    raise(status, kNeedsBuffer);
    return {};
}

void tMeasurementTask::createReader(tStatus2& status) {
    using nZVMSEL200::iInputProviderExpert;
    std::vector<tInputReader::tInput> streams;
    for (const nZVMSEL200::tTerminal& terminal : getTerminals(status))
        if (terminal.isInput()) streams.push_back({getInputStream(terminal, status), terminal});
    if (status.isFatal() || streams.empty()) return;
    std::vector<iInputProviderExpert*> inputs;
    for (const tChannel& channel : channels.getAll())
        inputs.push_back(castTo<iInputProviderExpert>(
            channel.expert->queryChannelExpertInterfaceChainToParent(&iInputProviderExpert::___classID, status),
            status));
    if (status.isFatal()) return;
    reader = std::make_unique<tInputReader>(std::move(streams), std::move(inputs), sampleForm);
    reader->update(0, status);
    const auto& all = channels.getAll();
    if (const auto other = reader->findConflictingChannel())
        raise(status, kChannelsDiffer,
              because(kNoReadTogether)
                  .onChannel(channels.getName(all.front()))
                  .onChannel(channels.getName(*std::next(all.begin(), static_cast<std::ptrdiff_t>(*other)))));
}

bool tMeasurementTask::isClocked(tStatus2& status) {
    iAttribute* const type = getAttribute(kTimingType, status);
    return type && getActualValue(kTimingType, type, status) != tSampleTimingType::onDemand;
}

void tMeasurementTask::createWriter(tStatus2& status) {
    using nZVMSEL200::iOutputProviderExpert;
    for (const nZVMSEL200::tTerminal& terminal : getTerminals(status)) {
        if (terminal.isInput()) continue;
        auto* stream = castTo<nZVMSRL100::iOutputStream>(runtime->getStream(terminal.primitiveID, status), status);
        if (status.isFatal()) return;
        if (!writer) writer = std::make_unique<tOutputWriter>(isClocked(status));
        writer->addTerminal(terminal, *stream);
    }
    if (!writer) return;
    waveform.restore(*writer);
    for (const tChannel& channel : channels.getAll()) {
        auto* const output = castTo<iOutputProviderExpert>(
            channel.expert->queryChannelExpertInterfaceChainToParent(&iOutputProviderExpert::___classID, status));
        if (!output) raise(status, kChannelsDiffer, because(kNoWriteTogether).onChannel(channels.getName(channel)));
        if (status.isFatal()) return;
        writer->addChannel(*output, sampleForm, status);
    }
}

u32 tMeasurementTask::write(std::span<const double> values, u32 timeout, tStatus2& status) {
    tStateGuard guard(stateLock);
    const bool isRunning = state == tTaskState::running;
    if (!isRunning && (!isCommitted() || hasLiveChanges)) commit(status);
    if (status.isNotFatal() && !writer) raise(status, kNeedsBuffer);
    return transfer(guard, status, [&] {
        const u32 scans = writer->write(values, timeout, status);
        if (scans > 0) waveform.afterWrite(*writer, isRunning);
        return scans;
    });
}

void tMeasurementTask::waitUntilDone(u32 timeout, tStatus2& status) {
    tStateGuard guard(stateLock);
    if (status.isNotFatal() && state != tTaskState::running) raise(status, kWrongState);
    if (status.isNotFatal() && !writer) raise(status, kNeedsBuffer);
    transfer(guard, status, [&] {
        writer->waitUntilDone(timeout, status);
        return 0u;
    });
}

// The callbacks come last, when nothing of the task is in use any more: they may do anything with it.
u32 tMeasurementTask::read(u32 scans, u32 timeout, std::span<double> values, nZVMSRL100::iReadCallbacks* callbacks,
                           tStatus2& status) {
    tStateGuard guard(stateLock);
    if (status.isNotFatal() && !reader) raise(status, isCommitted() ? kNeedsBuffer : kWrongState);
    tReadTimes times;
    const u32 count = transfer(
        guard, status, [&] { return reader->read(scans, timeout, values, callbacks ? &times : nullptr, status); });
    always(status, [&](tStatus2& own) {
        if (times.firstSample) callbacks->setTimestamp(*times.firstSample, own);
        if (times.interval) callbacks->setSampleInterval(*times.interval, own);
    });
    return count;
}

std::vector<std::vector<double>> tMeasurementTask::readChannels(u32 samplesPerChannel, tStatus2& status) {
    return guarded(status, [&]() -> std::vector<std::vector<double>> {
        const std::size_t width = channels.getAll().size();
        std::vector<std::size_t> columns;
        for (const tText& name : channelsToRead.getRequestedValue()) {
            const auto column = channels.findColumn(name);
            if (!column) {
                raise(status, kUndefined, about(kChannelsToRead).onChannel(name));
                return {};
            }
            columns.push_back(*column);
        }
        if (columns.empty())
            for (std::size_t column = 0; column < width; ++column) columns.push_back(column);

        constexpr u32 forever = 0xFFFFFFFF;
        const double milliseconds = std::ceil(readTimeout.getRequestedValue() * 1000);
        const u32 timeout = milliseconds >= 0 && milliseconds < forever ? static_cast<u32>(milliseconds) : forever;
        std::vector<double> scans(width * samplesPerChannel);
        std::vector lists(columns.size(), std::vector<double>(samplesPerChannel));
        const u32 count = read(samplesPerChannel, timeout, scans, nullptr, status);
        for (std::size_t i = 0; i < lists.size(); ++i) {
            lists[i].resize(count);
            for (std::size_t scan = 0; scan < count; ++scan) lists[i][scan] = scans[scan * width + columns[i]];
        }
        return lists;
    });
}

void tMeasurementTask::setSampleForm(tSampleForm form, tStatus2& status) {
    if (form == sampleForm) return;
    const tStateGuard guard(stateLock);
    if (state == tTaskState::running) raise(status, kLocked);
    invalidate(guard, status);
    if (status.isNotFatal()) sampleForm = form;
}

nZVMSRL100::iInputStream* tMeasurementTask::getInputStream(tStatus2& status) {
    if (status.isNotFatal() && !isCommitted()) raise(status, kWrongState);
    return getInputStream(getInputTerminal(status), status);
}

nZVMSRL100::iInputStream* tMeasurementTask::getInputStream(const nZVMSEL200::tTerminal& terminal, tStatus2& status) {
    if (!runtime) raise(status, kWrongState);
    if (status.isFatal()) return nullptr;
    return castTo<nZVMSRL100::iInputStream>(runtime->getStream(terminal.primitiveID, status), status);
}

}
