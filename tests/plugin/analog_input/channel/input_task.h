#pragma once
// A task with analog-input channels on a simulated board that has been brought up.

#include "framework/attributes/attribute.h"
#include "framework/runtime/task.h"
#include "plugin/analog_input/channel/channel_expert.h"
#include "plugin/analog_input/dcal_calibration_data_retriever.h"
#include "tests/plugin/module/machine.h"

namespace nZVQLX100 {

class tInputTask final : public nZVORB100::tDerived<tInputTask, tTask, nZVMEL200::iChannelTaskFacade> {
  public:
    bool sealed = false;
    // Found by name and not owned. The pointers have to stay valid as long as an expert may look
    // them up.
    std::map<std::u16string, iChannelExpert*> channels;
    // One entry for each call, in the order of the calls, whichever channel it concerns.
    std::vector<std::u16string> owners; // of channels that experts have added

    bool isSealed(tStatus2&) override { return sealed; }

    iChannelExpert* getChannelExpert(std::u16string_view name, tStatus2&) override {
        // Null tells the caller that no such channel exists yet.
        const auto found = channels.find(std::u16string(name));
        return found == channels.end() ? nullptr : found->second;
    }
    void createChannel(const nZVMEL200::tLocalChannelSpecification& channel, std::u16string_view owner,
                       tStatus2& status) override {
        created.push_back(channel);
        // Without onCreate the wish is still recorded, with its owner, but no channel can be found
        // under the name afterwards.
        if (onCreate) channels[channel.name] = onCreate(channel, status);
        owners.emplace_back(owner);
    }
    void addOwner(std::u16string_view, std::u16string_view owner, tStatus2&) override { owners.emplace_back(owner); }
    // Takes out all entries of this owner, not just one.
    void removeOwner(std::u16string_view, std::u16string_view owner, tStatus2&) override { std::erase(owners, owner); }

    std::vector<nZVMEL200::tLocalChannelSpecification> created;
    std::function<iChannelExpert*(const nZVMEL200::tLocalChannelSpecification&, tStatus2&)> onCreate;
};

// Records the changes of a running task, and may refuse them.
struct tRunningTask final : iCommittedAttributeChangeHandler {
    std::vector<tInterval> ranges;
    std::vector<tTerminalNumbers> terminals;
    // 0 accepts each change. Any other code is raised as the error.
    i32 refusal = 0;

    void changeChannelRange(std::u16string_view, const tSIRange& range, tStatus2& status) override {
        // Noted before it is refused, so a test can also see the change that failed.
        ranges.push_back(tInterval::of(range));
        if (refusal) raise(status, refusal);
    }
    void changeChannelTerminals(std::u16string_view, u32 first, u32 second, tStatus2& status) override {
        terminals.push_back({first, second});
        if (refusal) raise(status, refusal);
    }
};

class InputTask : public Machine {
  protected:
    // Names the same samples when the scaling is built and when the scaler is created, so both
    // have to use it.
    static constexpr u32 kPrimitive = 7;

    // Brings the board up and reads its constants.
    void plug(const nSimulation::tBoardOptions& options, tStatus2& status) {
        simulated = &computer.plug(options);
        tDriverBroker::startDevice(proxyOf(*simulated), status);
        // A copy, which a test may change without touching the table of all boards.
        board = *findDeviceDescriptor(options.productID, status);
        const IwqsObjectEZPtr configuration(computer.configuration, simulated->getGUID());
        constants.emplace().initialize(configuration, board, status);
        constants->loadCalibration(status);
        // Comes last because it takes the board and the loaded constants. The channels are
        // initialized with this device, so plug has to run before addChannel.
        device.emplace(tInputDevice{.task = task,
                                    .board = board,
                                    .constants = *constants,
                                    .name = u"Dev1",
                                    .isWithoutHardware = options.withoutHardware,
                                    .running = &running});
    }
    void plug(u32 productID) {
        tStatus2 status;
        plug(nSimulation::tBoardOptions{.productID = productID}, status);
        // A failure returns from this method only, and the caller goes on.
        ASSERT_EQ(status.getCode(), 0);
    }

    tAIChannelExpert& addChannel(const std::u16string& physicalName, tStatus2& status) {
        // Looked up before the new channel is appended, so the first channel gets null and not
        // itself.
        auto* first = channels.empty() ? nullptr : channels.front().get();
        tAIChannelExpert& channel = *channels.emplace_back(std::make_unique<tAIChannelExpert>());
        channel.initialize(*device, physicalName, {.channels = {physicalName}, .endpointDevice = endpoint}, nullptr,
                           first, status);
        // An expert created later under the same name takes this place.
        task.channels[physicalName] = &channel;
        return channel;
    }
    tAIChannelExpert& addChannel(const std::u16string& physicalName) {
        tStatus2 status;
        tAIChannelExpert& channel = addChannel(physicalName, status);
        EXPECT_EQ(status.getCode(), 0);
        return channel;
    }

    template <class T> static tAttribute<T>& get(tAIChannelExpert& channel, u32 id) {
        tStatus2 status;
        // The attribute is used at once, so the id must be one that the channel has, with values
        // of type T.
        return *castToAttribute<tAttribute<T>>(channel.queryChannelAttributePtr(id, status), status);
    }
    template <class T> static void set(tAIChannelExpert& channel, u32 id, const T& value) {
        tStatus2 status;
        // The value is converted to the type that the attribute stores, so an enumeration can be
        // set here and read back as an i32.
        get<tStored<T>>(channel, id).setValue(tAttributeState::byUser, tStored<T>(value), status);
        EXPECT_EQ(status.getCode(), 0) << id;
    }

    std::vector<nZVQLR100::tAIScanListEntry> compileEntries(tStatus2& status) {
        // Channels compare their settings with those already in here. Left over from an earlier
        // pass, these would count as a conflict.
        shared = {};
        std::vector<tAIChannelExpert*> scan;
        // The list has to be complete before the first channel is compiled, since each of them is
        // given all the others.
        for (const auto& channel : channels) scan.push_back(channel.get());
        std::vector<nZVQLR100::tAIScanListEntry> entries;
        for (tAIChannelExpert* channel : scan)
            channel->compileChannelScanEntry({.channels = scan, .sampleRate = 1000.0}, shared, entries.emplace_back(),
                                             status);
        return entries;
    }
    // All that a task does with its channels when it is verified.
    std::vector<nZVQLR100::tAIScanListEntry> compile(tStatus2& status) {
        // The entries come first, then the scalings. The byte count runs through all channels,
        // each adding its samples behind those before it, and ends as the length of a record.
        auto entries = compileEntries(status);
        u32 bytes = 0;
        for (const auto& channel : channels) channel->buildInputScaling(kPrimitive, bytes, status);
        recordBytes = bytes;
        return entries;
    }
    std::vector<nZVQLR100::tAIScanListEntry> compile() {
        tStatus2 status;
        auto entries = compile(status);
        EXPECT_EQ(status.getCode(), 0);
        return entries;
    }

    // Scales one record with that code for the channel, and returns the value as the channel's user sees it.
    double scale(tAIChannelExpert& channel, i32 code) {
        tStatus2 status;
        bool changed = false;
        const auto* expression = channel.getInputExpression(changed, status);
        // NaN equals nothing, so a missing expression fails the comparison in the test.
        if (!expression) return std::numeric_limits<double>::quiet_NaN();
        // recordBytes comes from the last compile, which therefore has to come before.
        const auto scaler = expression->createScaler({kPrimitive, recordBytes}, status);
        EXPECT_EQ(status.getCode(), 0);
        std::vector<u8> record;
        while (record.size() < recordBytes)
            for (u32 i = 0; i < board.analogInput->sampleBytes; ++i) record.push_back(static_cast<u8>(code >> 8 * i));
        double value = 0.0;
        scaler->scale(record, {&value, 1});
        return value;
    }
    static bool isNew(tAIChannelExpert& channel) {
        tStatus2 status;
        // Starts as false, so that an expression which is merely handed out again does not count
        // as new.
        bool changed = false;
        channel.getInputExpression(changed, status);
        return changed;
    }

    nSimulation::tBoard* simulated = nullptr;
    tDeviceDescriptor board; // a test may add capabilities
    // Declared before the channels and so destroyed after them, as they may still take themselves
    // off its list of owners when they go.
    tInputTask task;
    tRunningTask running;
    std::optional<tDCalAICalibrationDataRetriever> constants;
    std::optional<tInputDevice> device;
    // Read by addChannel, so a test has to set it before adding the channel.
    std::u16string endpoint;
    std::vector<std::unique_ptr<tAIChannelExpert>> channels;
    tInputTaskSettings shared;
    u32 recordBytes = 0;
};

// Gives the values that a report holds under the key, or an empty list if it holds none of this
// type.
template <class T> std::vector<T> shown(const tStatus2& status, tReportKey key) {
    const auto* description = status.getDescription();
    const auto* item = description ? description->find(key) : nullptr;
    const auto* values = castTo<nZVMDBG100::tIntrinsicTypeReportable<T>>(item);
    return values ? values->getValues() : std::vector<T>();
}
inline u32 shownAttribute(const tStatus2& status) {
    const auto* item = castTo<nZVMDBG100::tPropertyIDReportable>(
        status.getDescription() ? status.getDescription()->find(tReportKey::attributeID) : nullptr);
    // 0 stands for a report that names no attribute.
    return item ? item->getAttributeID() : 0;
}

}
