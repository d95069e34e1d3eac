#pragma once
// A device with two channels, the expert that serves them and the supervisor of its one primitive, all of which write
// down what happens to them.

#include "framework/devices/hardware_configuration.h"
#include "framework/experts/control_provider_expert.h"
#include "framework/experts/device_expert.h"
#include "framework/experts/settings_manager.h"
#include "framework/runtime/primitive_supervisor.h"
#include "framework/runtime/settings.h"
#include "framework/streaming/stream.h"
#include "framework/streaming/terminal.h"

#include <utility>

struct tJournal {
    std::string text;    // one word for each thing that happened
    std::string failing; // the word that is to fail, once

    void note(const std::string& word, tStatus2& status) {
        if (status.isFatal()) return;
        text += (text.empty() ? "" : " ") + word;
        if (word != failing) return;
        failing.clear();
        raise(status, -7);
    }
    std::string take() { return std::exchange(text, {}); }
};
inline tJournal journal;

struct tScanFields {
    u32 rate = 0;
    template <class List> void external(List& list) { list(rate); }
};
class tScanSettings final : public tSettings<tScanSettings, tScanFields> {};

class tScanSupervisor final : public nZVORB100::tRegistered<tScanSupervisor, nZVMSRL100::iInputStream,
                                                            nZVMSRL100::iInputStreamPrimitiveSupervisor> {
  public:
    void initialize(const iPrimitiveSettings& settings, nZVORB100::tObject&, tStatus2& status) override {
        setSettings(settings, status);
    }
    void setSettings(const iPrimitiveSettings& settings, tStatus2& status) override {
        journal.note("rate=" + std::to_string(castTo<tScanSettings>(&settings)->rate), status);
    }
    void attach(tStatus2&) override {}
    void reserve(tStatus2& status) override { journal.note("reserve", status); }
    void commit(tStatus2& status) override { journal.note("commit", status); }
    void uncommit(tStatus2& status) override { journal.note("uncommit", status); }
    void unreserve(tStatus2& status) override { journal.note("unreserve", status); }
    void detach(tStatus2& status) override { journal.note("detach", status); }
    void control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                 tStatus2& status) override {
        journal.note(std::to_string(request), status);
    }
    void abort(tStatus2&) override {}
    void unwind(tStatus2&) override {}

    nZVMSRL100::iInputStream* getInputStream(tStatus2&) override { return this; }
    u32 read(u32 reads, u32, std::span<u8>, nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status) override {
        if (callbacks) callbacks->setTimestamp({}, status);
        return reads;
    }
    u32 getBufferedCount(tStatus2&) override { return 0; }
    u64 getPosition() override { return 0; }
};

class tScanChannelExpert final
    : public nZVORB100::tInterface<tScanChannelExpert, nZVMEL200::iChannelExpert, nZVMSEL200::iInputProviderExpert> {
  public:
    explicit tScanChannelExpert(std::u16string_view channelName) : name(channelName) {}

    void setChildChannelExpert(iChannelExpert*, tStatus2&) override {}
    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, tStatus2&) override {
        return id == gain.getID() ? &gain : nullptr;
    }
    nZVMEL200::iAttribute* queryChannelAttributePtr(u32, std::u16string_view, tStatus2&) override { return nullptr; }
    tObject* queryChannelExpertInterfaceChainToParent(nZVORB100::tClassID, tStatus2&) override { return this; }
    const iInputExpression* getInputExpression(bool&, tStatus2&) override { return nullptr; }
    tObject* queryChannelExpertInterfaceChainToChild(nZVORB100::tClassID, tStatus2&) override { return nullptr; }
    void exportChannelAttributes(nZVORB100::iObjectWriter&, tStatus2&) override {}

    const tCaseInsensitiveBasicString name;
    tAttribute<double> gain{2};
};

class tScanExpert final
    : public nZVORB100::tRegistered<tScanExpert, iDeviceExpert, iControlProviderExpert, iTerminalProviderExpert> {
  public:
    ~tScanExpert() {
        tStatus2 own;
        journal.note("end", own);
    }

    void initialize(nZVMEL200::iTaskFacade& task, IwqsObjectEZPtr device, tStatus2& status) override {
        journal.note("initialize", status);
        device.getDeviceGUID(status);
        rate.setOwner(&task);
        scan.initialize(task, {tEnvironmentID::kProcess, 0, {}}, "tScanSupervisor", status);
    }
    void setParentExpert(iDeviceExpert&, tStatus2&) override {}
    void addChildExpert(iDeviceExpert&, tStatus2&) override {}
    nZVMEL200::iChannelExpert* createChannel(std::u16string_view name,
                                             const tPhysicalChannelConfigurationItr& connected,
                                             tStatus2& status) override {
        const std::u16string& physical = connected.getPhysicalChannelConfigurationRef().channels.front();
        journal.note("+" + std::string(physical.begin(), physical.end()), status);
        if (status.isFatal()) return nullptr;
        return channels.emplace_back(std::make_unique<tScanChannelExpert>(name)).get();
    }
    void disableChannel(std::u16string_view name, tStatus2& status) override {
        journal.note("-channel", status);
        std::erase_if(channels, [&](const auto& channel) { return channel->name == name; });
    }
    void exportDeviceAttributes(nZVORB100::iObjectWriter&, tStatus2&) override {}
    void analyzeChannels(tStatus2& status) override { journal.note("channels", status); }
    void analyzeTiming(tStatus2& status) override { journal.note("timing", status); }
    void compile(tStatus2& status) override {
        journal.note("compile", status);
        scan.settings.rate = rate.getActualValue(status);
        scan.commit(status);
    }

    tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2&) override {
        return ___CPPKRLDynamicCast(wanted) ? this : nullptr;
    }
    nZVMEL200::iAttribute* queryDeviceAttributePtr(u32 id, tStatus2&) override {
        return id == rate.getID() ? &rate : nullptr;
    }

    bool addTerminals(iItemAdder<nZVMSEL200::tTerminal>& terminals, tStatus2& status) override {
        terminals.add({{}, 4, scan.getPrimitiveID()}, status);
        return true;
    }
    void addCommitControlOperations(tOperations& operations, tStatus2& status) override {
        add(operations, {tControlOperation::kCommit}, status);
    }
    void addStartControlOperations(tOperations& operations, tStatus2& status) override {
        add(operations, {tControlOperation::kPrepareStart, tControlOperation::kStart}, status);
    }
    void addStopControlOperations(tOperations& operations, tStatus2& status) override {
        add(operations, {tControlOperation::kStop, tControlOperation::kFinishStop}, status);
    }
    void addUncommitControlOperations(tOperations& operations, tStatus2& status) override {
        add(operations, {tControlOperation::kUncommit}, status);
    }

  private:
    void add(tOperations& operations, std::initializer_list<u32> kinds, tStatus2& status) {
        for (const u32 kind : kinds) operations.add({scan.getPrimitiveID(), kind}, status);
    }

    nZVMEL200::tSettingsManager<tScanSettings> scan;
    tAttribute<u32> rate{1};
    std::vector<std::unique_ptr<tScanChannelExpert>> channels;
};

class tTwoChannels final : public nZVORB100::tRegistered<tTwoChannels, nZVMHWCF100::iPhysicalChannelSupplier> {
  public:
    void supplyPhysicalChannels(const nZVORB100::tGUID& device, std::vector<tPhysicalChannelInfo>& channels,
                                const nZVMHWCF100::tMHWConfiguration&, tStatus2&) override {
        for (const char16_t* name : {u"in0", u"in1"}) {
            auto& channel = channels.emplace_back();
            channel.device = device;
            channel.name = name;
            channel.expertClass = "tScanExpert";
        }
    }
};
