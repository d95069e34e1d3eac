#pragma once
// A task of a user, from its channels to its samples. It makes the experts that serve the channels by the names that
// the devices' drivers give, lets them work out what the hardware has to do, and runs that:
//
//   tMeasurementTask task;
//   task.addChannel(u"Dev1/ai0", u"pressure", status);
//   task.set(kSampleClockRate, 1000.0, status);      // an attribute of the task
//   task.set(kMaximum, u"pressure", 5.0, status);    // and one of a channel
//   task.start(status);
//   task.read(100, 1000, values, nullptr, status);
//
// What a task holds it gives back after every failure and at its end, so the next try begins afresh.

#include "framework/attributes/attribute.h"
#include "framework/attributes/provider.h"
#include "framework/broker/instance.h"
#include "framework/devices/hardware_configuration.h"
#include "framework/experts/device_expert.h"
#include "framework/runtime/task.h"
#include "framework/streaming/stream.h"
#include "framework/streaming/terminal.h"
#include "framework/tasks/control_sequence.h"
#include "framework/tasks/input_reader.h"

#include <list>
#include <map>
#include <set>

namespace nZVMEL200 {

class tMeasurementTask final
    : public nZVORB100::tDerived<tMeasurementTask, tTask, iChannelTaskFacade, iAttributeProvider> {
  public:
    explicit tMeasurementTask(std::string host = {}) : tDerived(std::move(host)) {}
    ~tMeasurementTask();

    // A channel of a device under a name of its own. -200170 when the device does not have it, -50150 when the task
    // has one of that name. Null on an error.
    iChannelExpert* addChannel(std::u16string_view physicalChannel, std::u16string_view name, tStatus2& status);
    void removeChannel(std::u16string_view name, tStatus2& status);
    std::vector<std::u16string> getChannelNames() const;

    // Takes what the user asked for through its experts, which may refuse it.
    void verify(tStatus2& status);
    // Each of these does the steps before it that are not done yet, or out of date. Starting a task that runs gives
    // -50006.
    void commit(tStatus2& status);
    void start(tStatus2& status);
    // These run whatever has failed before, and do nothing where there is nothing to do.
    void stop(tStatus2& status);
    void uncommit(tStatus2& status);

    bool isCommitted() const { return runtime != nullptr; }

    // Where the samples are read; -200455 when the task has none.
    nZVMSEL200::tTerminal getInputTerminal(tStatus2& status);
    // Good until the task is committed anew; -50006 when it is not committed.
    nZVMSRL100::iInputStream* getInputStream(tStatus2& status);

    // One value for each channel, in the order in which they were added, and in the units of the user; scan by scan.
    // Gives the number of complete scans. Timeout and callbacks are those of the stream.
    u32 read(u32 scans, u32 timeout, std::span<double> values, nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status);

    // Attributes of the timing and the devices, and those of a channel.
    iAttribute* getAttribute(u32 id, tStatus2& status) override;
    iAttribute* getAttribute(u32 id, std::u16string_view channelName, tStatus2& status) override;
    // Sets the requested value; -200197 when the task does not have the attribute.
    template <class T, ValueOf<T> Value> void set(tAttributeID<T> id, Value value, tStatus2& status) {
        set(id.number, tStored<T>(T{value}), status);
    }
    template <class T, ValueOf<T> Value>
    void set(tAttributeID<T> id, std::u16string_view channelName, Value value, tStatus2& status) {
        set(id.number, channelName, tStored<T>(T{value}), status);
    }
    // For callers that have a number alone; -89000 when the attribute is of another type.
    template <class T> void set(std::integral auto id, const T& value, tStatus2& status) {
        store(id, getAttribute(id, status), value, status);
    }
    template <class T>
    void set(std::integral auto id, std::u16string_view channelName, const T& value, tStatus2& status) {
        store(id, getAttribute(id, channelName, status), value, status);
        if (reader) reader->update(status); // the channel may run with it already
    }
    // The actual value.
    template <class T> T get(tAttributeID<T> id, tStatus2& status) {
        return getActualValue(id, getAttribute(id, status), status);
    }
    template <class T> T get(tAttributeID<T> id, std::u16string_view channelName, tStatus2& status) {
        return getActualValue(id, getAttribute(id, channelName, status), status);
    }

    // The first part of an expert that is a T, or null.
    template <class T> T* queryExpert(tStatus2& status) {
        for (const tExpert& expert : experts)
            if (T* part = queryInterface<T>(*expert.object, status)) return part;
        return nullptr;
    }

    iChannelExpert* getChannelExpert(std::u16string_view channelName, tStatus2& status) override;
    void createChannel(const tLocalChannelSpecification& channel, std::u16string_view owner, tStatus2& status) override;
    void addOwner(std::u16string_view channelName, std::u16string_view owner, tStatus2& status) override;
    void removeOwner(std::u16string_view channelName, std::u16string_view owner, tStatus2& status) override;

  private:
    struct tExpert {
        nZVORB100::tGUID device;
        std::string className;
        tOwned<iDeviceExpert> object;
    };
    struct tChannel {
        iChannelExpert* expert;
        iDeviceExpert* device;
        std::set<tCaseInsensitiveBasicString> owners; // the user is the one without a name
    };

    template <class T> static void store(u32 id, iAttribute* attribute, const T& value, tStatus2& status) {
        if (!attribute && status.isNotFatal()) raise(status, kNotAnswered, about(id));
        if (auto* typed = castToAttribute<tAttribute<T>>(attribute, status))
            typed->setValue(tAttributeState::byUser, value, status);
    }

    using tChannels = std::list<tChannel>;

    iChannelExpert* create(const tLocalChannelSpecification& wanted, std::u16string_view owner, tStatus2& status);
    nZVMHWCF100::tDeviceConfiguration& getDevices(std::u16string_view wanted, tStatus2& status);
    iDeviceExpert* getExpert(const nZVORB100::tGUID& device, const std::string& className, tStatus2& status);
    void dropIdleExperts();
    tChannel* findChannel(std::u16string_view name);
    void collectOperations(tStatus2& status);
    void giveBack();

    tChannels channels; // in the order in which they were added
    std::map<tCaseInsensitiveBasicString, tChannels::iterator, std::less<>> channelsByName;
    std::vector<tExpert> experts;
    std::unique_ptr<tMHWConfiguration> host; // as it is while channels are added

    std::unique_ptr<tRuntime> runtime; // while the task is committed
    u64 committedRevision = 0;
    bool isRunning = false;
    std::unique_ptr<tInputReader> reader; // created on first request
    struct {
        tControlOperations commit, start, stop, uncommit;
    } operations; // of the experts, as they were when the task was committed
    tControlSequence sequence;
};

}

DECLARE_IDENTITY(nZVMEL200::tMeasurementTask);

using nZVMEL200::tMeasurementTask;
