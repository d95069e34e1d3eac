#pragma once
// A task takes a user from channels to samples. It makes the experts that serve the channels by the names that
// the devices' drivers give, lets them work out what the hardware has to do, and runs that:
//
//   tMeasurementTask task;
//   task.addChannel(u"Dev1/ai0", u"pressure", status);
//   task.set(kTimingType, tSampleTimingType::sampleClock, status);
//   task.set(kSampleClockRate, 1000.0, status);      // attributes of the task
//   task.set(kMaximum, u"pressure", 5.0, status);    // and one of a channel
//   task.start(status);
//   task.read(100, 1000, values, nullptr, status);
//
// A task is in one of four states. The table tells which state follows each operation; = is no change.
//
//                           unverified   verified     committed    running
//   add, remove a channel   =            unverified   unverified   refused, kLocked
//   change an attribute     =            unverified   unverified   refused, kLocked; or live (1)
//   ground the reference    =            unverified   =            =
//   verify                  verified     =            = (1)        =
//   commit                  committed    committed    = (1)        =
//   start                   running      running      running      refused, kWrongState
//   read                    refused, kWrongState      =            =
//   write                   committed    committed    = (1)        =
//   wait until done         refused, kWrongState                   =
//   software trigger        refused, kWrongState                   =
//   stop                    =            =            =            committed
//   uncommit                =            =            verified     verified (1)
//
// (1) An attribute with a committal strategy is carried to the running device. The settings of the runtime are then no
//     longer those that a compile gives, so after the stop the next verify, commit or start begins at unverified.
//
// Leaving committed gives the hardware back. A failed verify ends in unverified, a failed commit or start in verified.
// Changes count however they are made: attributes tell their task (iTaskFacade::afterUserChange). A value or a
// channel that is refused changes nothing.
//
// The waveform in an output buffer is kept through a live change, and through a change of timing or triggers that
// leaves the buffer's size alone. Whatever else leaves committed drops it; the start then gives kWrongState until the
// next write.
//
// One thread works with a task. Another one may uncommit it or reset its device, which ends a call that waits with
// kAborted. It may also stop it without waiting: a read, a write or a wait until done that is under way then ends with
// kAborted, too.
//
// A read calls its callbacks at its end, so they may do with the task whatever its caller may do afterwards.
//
// A task may be a global object. The plug-in serves its channels, so it has to stay loaded for as long as the task has
// any: load it before such a task is made, or remove the channels before the plug-in goes.

#include "framework/attributes/attribute.h"
#include "framework/attributes/provider.h"
#include "framework/broker/instance.h"
#include "framework/streaming/stream.h"
#include "framework/streaming/terminal.h"
#include "framework/tasks/control_sequence.h"
#include "framework/tasks/input_reader.h"
#include "framework/tasks/output_writer.h"
#include "framework/tasks/task_channels.h"
#include "framework/tasks/waveform.h"

#include <atomic>
#include <mutex>
#include <shared_mutex>

namespace nZVMEL200 {

enum class tTaskState { unverified, verified, committed, running };

class tMeasurementTask final
    : public nZVORB100::tDerived<tMeasurementTask, tTask, iChannelTaskFacade, iAttributeProvider> {
  public:
    explicit tMeasurementTask(std::string host = {});
    ~tMeasurementTask();

    // The task gets a channel of a device under a name of its own. The result is null after an error, such as
    // kNoSuchPhysicalChannel when the device does not have it, kUndefined when the task has one of that name, and
    // kChannelsDiffer when the task has channels of another device.
    iChannelExpert* addChannel(std::u16string_view physicalChannel, std::u16string_view name, tStatus2& status);
    void removeChannel(std::u16string_view name, tStatus2& status);
    std::vector<std::u16string> getChannelNames() const;

    // A verify takes the requested settings through the experts, which may refuse them. Their warning comes with each
    // verify, commit and start until the settings change.
    void verify(tStatus2& status);
    void commit(tStatus2& status);
    void start(tStatus2& status);
    // These run whatever has failed before.
    void stop(tStatus2& status);
    void uncommit(tStatus2& status);
    void uncommitForReset(tStatus2& status);
    tTaskState getState() const { return state; }
    bool isCommitted() const override { return state >= tTaskState::committed; }

    // The key is the value of an attribute such as kStartSoftwareTrigger. One for which no expert has a trigger raises
    // kUndefined.
    void sendSoftwareTrigger(u32 key, tStatus2& status);

    // The result is the first place where samples are read. A task that has none raises kNeedsBuffer.
    nZVMSEL200::tTerminal getInputTerminal(tStatus2& status);
    // A stream needs a committed task (kWrongState), and goes with the uncommit. A reset does not wait for its users.
    nZVMSRL100::iInputStream* getInputStream(tStatus2& status);
    nZVMSRL100::iInputStream* getInputStream(const nZVMSEL200::tTerminal& terminal, tStatus2& status);

    // Each scan has one value for each channel, in the order in which they were added, and in the units of the user.
    // The result is the number of complete scans. Timeout and callbacks are those of a stream; the timeout counts for
    // all streams together.
    u32 read(u32 scans, u32 timeout, std::span<double> values, nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status);
    // This reads one list for each channel of kChannelsToRead, within kReadTimeout; an unknown name raises kUndefined.
    // Neither attribute concerns the experts, so both can be changed in any state.
    std::vector<std::vector<double>> readChannels(u32 samplesPerChannel, tStatus2& status);
    // The form holds for reads and writes, and is `values` at first. A new one counts as the change of an attribute.
    void setSampleForm(tSampleForm form, tStatus2& status);

    // The values are whole scans as for a read. The result is how many were written: none when a value is refused
    // (kValueNotAllowed). A buffer can be filled before the start. A task without an output raises kNeedsBuffer.
    u32 write(std::span<const double> values, u32 timeout, tStatus2& status);
    // This waits until a finite output has put out its last scan, or for the timeout in milliseconds (kTimedOut).
    void waitUntilDone(u32 timeout, tStatus2& status);

    // The first finds attributes of the timing, the devices and the reading, the second those of a channel.
    iAttribute* getAttribute(u32 id, tStatus2& status) override;
    iAttribute* getAttribute(u32 id, std::u16string_view channelName, tStatus2& status) override;
    // These set the requested value. An attribute that the task does not have raises kNotAnswered.
    template <class T, ValueOf<T> Value> void set(tAttributeID<T> id, Value value, tStatus2& status) {
        guarded(status, [&] { set(id.number, tStored<T>(T{value}), status); });
    }
    template <class T, ValueOf<T> Value>
    void set(tAttributeID<T> id, std::u16string_view channelName, Value value, tStatus2& status) {
        guarded(status, [&] { set(id.number, channelName, tStored<T>(T{value}), status); });
    }
    // These are for callers that have a number alone. An attribute of another type raises kWrongInterface.
    template <class T> void set(std::integral auto id, const T& value, tStatus2& status) {
        store(id, getAttribute(id, status), value, status);
    }
    template <class T>
    void set(std::integral auto id, std::u16string_view channelName, const T& value, tStatus2& status) {
        store(id, getAttribute(id, channelName, status), value, status);
    }
    // These give the actual value.
    template <class T> T get(tAttributeID<T> id, tStatus2& status) {
        return guarded(status, [&] { return getActualValue(id, getAttribute(id, status), status); });
    }
    template <class T> T get(tAttributeID<T> id, std::u16string_view channelName, tStatus2& status) {
        return guarded(status, [&] { return getActualValue(id, getAttribute(id, channelName, status), status); });
    }

    // The result is the first part of an expert that is a T, or null.
    template <class T> T* queryExpert(tStatus2& status) {
        for (const tExpert& expert : channels.getExperts())
            if (T* part = queryInterface<T>(*expert.object, status)) return part;
        return nullptr;
    }

    bool isLocked(tStatus2&) override { return state == tTaskState::running; }
    void afterUserChange(const iAttribute& attribute, tStatus2& status) override;
    bool control(const tControlOperation& request, tFixedSizeControlParameterBlock* in,
                 tFixedSizeControlParameterBlock* out, tStatus2& status) override;

    iChannelExpert* getChannelExpert(std::u16string_view channelName, tStatus2& status) override;
    void createChannel(const tLocalChannelSpecification& channel, std::u16string_view owner, tStatus2& status) override;
    void addOwner(std::u16string_view channelName, std::u16string_view owner, tStatus2& status) override;
    void removeOwner(std::u16string_view channelName, std::u16string_view owner, tStatus2& status) override;

  private:
    using tExpert = tTaskChannels::tExpert;
    using tChannel = tTaskChannels::tChannel;

    template <class T> static void store(u32 id, iAttribute* attribute, const T& value, tStatus2& status) {
        if (!attribute) guarded(status, [&] { raise(status, kNotAnswered, about(id)); });
        if (auto* typed = castToAttribute<tAttribute<T>>(attribute, status))
            typed->setValue(tAttributeState::byUser, value, status);
    }

    std::vector<nZVMSEL200::tTerminal> getTerminals(tStatus2& status);

    bool isOfTiming(const iAttribute& attribute);
    bool isClocked(tStatus2& status);

    using tStateGuard = std::unique_lock<std::recursive_mutex>;
    template <class Call> auto useRuntime(tStateGuard& guard, tStatus2& status, Call call);
    template <class Call> u32 transfer(tStateGuard& guard, tStatus2& status, Call call);
    std::unique_lock<std::shared_mutex> endCalls(const tStateGuard& guard, tStatus2& status);

    // These are the steps between the states.
    void invalidate(const tStateGuard& guard, tStatus2& status);
    void invalidateTiming(const tStateGuard& guard, tStatus2& status);
    void release(const tStateGuard& guard, std::optional<tWaveform::tLoss> loss, tStatus2& status);
    void releaseAfterFailure(const tStateGuard& guard);

    // These are parts of a verify and of a commit.
    void checkChannelTypes(tStatus2& status);
    void setUpRuntime(tStatus2& status);
    void collectOperations(tStatus2& status);
    void createReader(tStatus2& status);
    void createWriter(tStatus2& status);
    void explainMissingDevice(tStatus2& status);

    tTaskChannels channels;

    tAttribute<tTexts> channelsToRead;
    tAttribute<double> readTimeout;
    tSampleForm sampleForm = tSampleForm::values;

    std::recursive_mutex stateLock;       // held while the state changes, and never while a call waits for the device
    std::shared_mutex runtimeLock;        // shared by the calls that may wait; taken only with the lock of the state
    std::atomic<bool> isAborting = false; // while those calls are being ended
    std::atomic<u32> stopCount = 0;

    std::atomic<tTaskState> state = tTaskState::unverified;
    tStatus2 warning;            // of the last verify
    bool hasLiveChanges = false; // see (1) above
    tWaveform waveform;

    // The rest exists while the task is committed.
    std::unique_ptr<tRuntime> runtime;
    std::unique_ptr<tInputReader> reader;  // null for a task without input
    std::unique_ptr<tOutputWriter> writer; // and for one without output
    struct {
        tControlOperations commit, start, stop, uncommit;
    } operations;
    tControlSequence sequence;
};

}

DECLARE_IDENTITY(nZVMEL200::tMeasurementTask);

using nZVMEL200::tMeasurementTask;
using nZVMEL200::tTaskState;
