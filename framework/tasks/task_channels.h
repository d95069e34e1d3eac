#pragma once
// The channels of a task: which chain of experts serves each of them, and who owns it. An expert stays for as long as a
// channel or another expert needs it.

#include "framework/broker/instance.h"
#include "framework/devices/hardware_configuration.h"
#include "framework/experts/device_expert.h"
#include "framework/runtime/task.h"
#include "framework/values/case_insensitive_string.h"

#include <functional>
#include <list>
#include <map>
#include <set>

namespace nZVMEL200 {

class tSensorChannelExpert;

class tTaskChannels {
  public:
    struct tExpert {
        nZVORB100::tGUID device;
        std::string className;
        tOwned<iDeviceExpert> object;
        tExpert* parent; // null for the expert of a board
        u32 users = 0;   // its children, and the channels whose chain ends here
    };
    struct tChannel {
        iChannelExpert* expert; // both are the last ones of the chain
        tExpert* device;
        std::set<tCaseInsensitiveBasicString> owners; // the user is the one without a name
        // For currents and resistances the task has its own end of the chain.
        std::shared_ptr<tSensorChannelExpert> sensor = {};
    };
    using tChannels = std::list<tChannel>;
    using tNames = std::map<tCaseInsensitiveBasicString, tChannels::iterator, std::less<>>;

    // The function invalidates the task. It is called before a channel comes or goes, which an error prevents.
    tTaskChannels(tTask& served, std::function<void(tStatus2&)> invalidate)
        : task(served), invalidateTask(std::move(invalidate)) {}

    // See iChannelTaskFacade, and tMeasurementTask::addChannel for the errors.
    iChannelExpert* add(const tLocalChannelSpecification& wanted, std::u16string_view owner, tStatus2& status);
    void addOwner(std::u16string_view channelName, std::u16string_view owner, tStatus2& status);
    void removeOwner(std::u16string_view channelName, std::u16string_view owner, tStatus2& status);
    // This is for the end of the task, and tells it nothing.
    void clear();

    const tChannels& getAll() const { return channels; } // in the order in which they were added
    const tNames& getNames() const { return names; }
    const std::list<tExpert>& getExperts() const { return experts; } // parents before their children

    // Null when there is none.
    tChannel* find(std::u16string_view name);
    // The place of the channel's values in a scan.
    std::optional<std::size_t> findColumn(std::u16string_view name) const;
    std::u16string getName(const tChannel& channel) const;

    // The devices are looked up once for several channels. After this call, the next channel looks anew.
    void forgetDevices() { host.reset(); }

  private:
    nZVMHWCF100::tDeviceConfiguration& getDevices(std::u16string_view wanted, tStatus2& status);
    tExpert* getExpert(const nZVMHWCF100::tExpertChainEntry& wanted, tExpert* parent, tStatus2& status);
    void complete(tChannel& channel, std::u16string_view name, tStatus2& status);
    void dropIdleExperts();

    tTask& task;
    const std::function<void(tStatus2&)> invalidateTask;
    tChannels channels;
    tNames names;
    std::list<tExpert> experts;
    std::unique_ptr<tMHWConfiguration> host; // as it is while channels are added
};

}
