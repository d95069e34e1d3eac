/*
 * Performs random operations on a task and keeps its own record of the channels and of what the
 * user has set. Each operation notes its call, changes the record only if the task accepted it,
 * and compares the new state with the one that follows from the state before. Before a stopped
 * task is verified, committed or started, its verdict and actual values are compared with those of
 * a fresh task built from the record. The runners at the end supply seeds, boards and two
 * competing tasks.
 */
#include "tests/model/task_model.h"

#include "framework/attributes/attribute_info.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/runtime/driver_broker.h"
#include "framework/status/describe.h"
#include "framework/values/utf.h"
#include "tests/environment_number.h"
#include "tests/virtual_clock.h"

#include <gtest/gtest.h>
#include <sstream>

using enum tTaskState;

namespace {

// An empty channel name stands for the attributes of the task itself, here and in the keys of the
// settings.
nZVMEL200::iAttribute* find(tMeasurementTask& task, u32 id, const std::u16string& channel, tStatus2& status) {
    return channel.empty() ? task.getAttribute(id, status) : task.getAttribute(id, channel, status);
}

// Without a value, the default is restored.
void store(tMeasurementTask& task, u32 id, const std::u16string& channel, const tModelValue& value, bool restores,
           tStatus2& status) {
    // The type held by the variant selects the type of the attribute. When the default is
    // restored, the value serves for its type alone.
    std::visit(
        [&]<class T>(const T& typed) {
            auto* const attribute = castToAttribute<tAttribute<T>>(find(task, id, channel, status), status);
            if (attribute && restores) attribute->restoreDefault(status);
            if (attribute && !restores) attribute->setValue(tAttributeState::byUser, typed, status);
        },
        value);
}

std::string toString(const tModelValue& value) {
    std::ostringstream text;
    // With 17 digits, different doubles give different texts, so comparing the texts compares the
    // values exactly.
    text.precision(17);
    std::visit(
        [&]<class T>(const T& typed) {
            if constexpr (std::is_same_v<T, tText>)
                text << toUtf8(typed);
            else if constexpr (std::is_same_v<T, tTexts>)
                for (const tText& entry : typed) text << toUtf8(entry) << ',';
            else
                text << typed;
        },
        value);
    return text.str();
}

// The first listed value supplies the type, so each attribute needs at least one. Errors stay in
// the local status; the caller sees only the text.
std::string showActual(tMeasurementTask& task, const tModelAttribute& attribute, const std::u16string& channel) {
    tStatus2 status;
    return std::visit(
        [&]<class T>(const T&) {
            return toString(
                getActualValue(tAttributeID<T>{attribute.id}, find(task, attribute.id, channel, status), status));
        },
        attribute.values.front());
}

}

tTaskModel::tTaskModel(const tContext& where, std::vector<std::u16string> physical,
                       std::vector<tModelAttribute> settable)
    : context(where), physicalChannels(std::move(physical)), attributes(std::move(settable)) {}

void tTaskModel::step() {
    operate();
    checkInvariant();
}

void tTaskModel::operate() {
    // Shares in percent: 6 for adding a channel, 4 for removing one, 22 for setting and 10 for
    // restoring, down to 8 for waiting.
    const u32 choice = static_cast<u32>(context.random() % 100);
    // Without channels the only choice is to add one, since a pick from an empty list would divide
    // by zero.
    if (choice < 6 || channels.empty()) return addChannel();
    if (choice < 10) return removeChannel();
    if (choice < 32) return changeAttribute(false);
    if (choice < 42) return changeAttribute(true);
    if (choice < 46) return advance("verify", &tMeasurementTask::verify, verified);
    if (choice < 50) return advance("commit", &tMeasurementTask::commit, committed);
    if (choice < 64) return advance("start", &tMeasurementTask::start, running);
    if (choice < 73) return retreat(false);
    if (choice < 75) return retreat(true);
    if (choice < 92) return transfer();
    // The pick refers into a temporary array, so the number is copied before the array is gone.
    const u64 microseconds = pick(std::array{10u, 700u, 5'000u, 90'000u});
    getClock().sleep(microseconds * 1000);
    note("wait " + std::to_string(microseconds) + " us", {});
}

void tTaskModel::note(const std::string& call, const tStatus2& status) {
    context.calls +=
        toUtf8(context.device) + ": " + call + (status.getCode() ? " -> " + toUtf8(describe(status)) : "") + '\n';
}

const tModelValue* tTaskModel::findSetting(u32 id, const std::u16string& channel) const {
    const auto found = settings.find({channel, id});
    return found == settings.end() ? nullptr : &found->second;
}

void tTaskModel::expectAfterChange(tTaskState before, const tStatus2& status) {
    // A running task refuses to gain or lose a channel.
    if (before == running) { EXPECT_EQ(status.getCode(), -200557); }
    // An accepted change of channels takes even a committed task back to unverified.
    EXPECT_EQ(task.getState(), status.isFatal() ? before : unverified);
    if (status.isNotFatal()) afterRelease();
}

void tTaskModel::addChannel() {
    // The number grows even if the channel is refused, so a name is not used twice and old
    // settings cannot reach a new channel. The physical channel may well be in the task already.
    const tChannel channel{u"c" + toUtf16(std::to_string(namesUsed++)), pick(physicalChannels)};
    const tTaskState before = task.getState();
    tStatus2 status;
    task.addChannel(context.device + u'/' + channel.physical, channel.name, status);
    note("add " + toUtf8(channel.physical) + " as " + toUtf8(channel.name), status);
    expectAfterChange(before, status);
    if (status.isFatal()) return;
    channels.push_back(channel);
    // Such attributes are kept equal on all channels, so the new one takes over the value of the
    // first. If it is the first itself, its new name has no setting and nothing happens.
    for (const tModelAttribute& attribute : attributes)
        if (attribute.scope == tModelAttribute::ofAllChannels)
            if (const tModelValue* shared = findSetting(attribute.id, channels.front().name))
                change(attribute.id, channel.name, shared);
}

void tTaskModel::removeChannel() {
    // A copy, because the element that the pick refers to is erased below.
    const std::u16string name = pick(channels).name;
    const tTaskState before = task.getState();
    tStatus2 status;
    task.removeChannel(name, status);
    note("remove " + toUtf8(name), status);
    expectAfterChange(before, status);
    if (status.isFatal()) return;
    std::erase_if(channels, [&](const tChannel& channel) { return channel.name == name; });
    // The attributes of the task are those of its device, and go with its last channel.
    std::erase_if(settings, [&](const auto& setting) { return setting.first.first == name || channels.empty(); });
}

void tTaskModel::changeAttribute(bool restores) {
    const tModelAttribute* attribute = &pick(attributes);
    std::u16string channel = attribute->scope == tModelAttribute::ofTask ? u"" : pick(channels).name;
    if (restores && !settings.empty()) { // else most sequences would end in settings that are refused
        // Copies the key, since restoring the default erases the entry from the map.
        const auto chosen = std::next(settings.begin(), static_cast<i64>(context.random() % settings.size()))->first;
        // This finds an entry every time, as settings are made only for attributes in the list.
        attribute = &*std::ranges::find(attributes, chosen.second, &tModelAttribute::id);
        channel = chosen.first;
    }
    if (attribute->isReadOnly)
        return note("get " + findAttribute(attribute->id)->name + ' ' + showActual(task, *attribute, channel), {});
    const tModelValue* value = restores ? nullptr : &pick(attribute->values);
    if (attribute->scope != tModelAttribute::ofAllChannels) return change(attribute->id, channel, value);
    for (const tChannel& each : channels) change(attribute->id, each.name, value);
}

void tTaskModel::change(u32 id, const std::u16string& channel, const tModelValue* value) {
    const tModelValue& type = std::ranges::find(attributes, id, &tModelAttribute::id)->values.front();
    const tModelValue* const old = findSetting(id, channel);
    // Two values are compared by content. Otherwise the pointers decide: null twice means a
    // default that stays one, and null once is a change, even if the value equals the default.
    const bool isNew = old && value ? *old != *value : old != value;
    const tTaskState before = task.getState();
    tStatus2 status;
    store(task, id, channel, value ? *value : type, !value, status);
    note("set " + toUtf8(channel) + ':' + findAttribute(id)->name + " = " + (value ? toString(*value) : "default"),
         status);
    // This one attribute takes effect on a committed or running task without a new compile.
    const bool needsNoCompile = id == kOutputReferenceIsGround && before >= committed;
    const bool staysAsItIs = before == running || needsNoCompile || status.isFatal() || !isNew;
    EXPECT_EQ(task.getState(), staysAsItIs ? before : unverified);
    if (status.isFatal()) return;
    // The task stays running with settings that its last compile did not see. The next verify
    // after a stop may then give up the committed state.
    hasLiveChanges |= before == running && !needsNoCompile;
    if (value)
        settings[{channel, id}] = *value;
    else
        settings.erase({channel, id});
    if (before == running) afterLiveChange();
    if (!needsNoCompile) afterChange(id);
}

void tTaskModel::advance(const char* name, void (tMeasurementTask::*operation)(tStatus2&), tTaskState goal) {
    // The hook may change settings and with them the state, so it runs before the state is read.
    if (goal == running && task.getState() != running) beforeStart();
    const tTaskState before = task.getState();
    tStatus2 verdict, status;
    // Verifying separately gives a verdict to hold against the fresh task and against the
    // operation itself. A running task is left out.
    if (before != running) {
        task.verify(verdict);
        note("verify", verdict);
        compareWithFreshTask(verdict.getCode());
    }
    const tTaskState between = task.getState();
    // Verifying again must not release a committed task unless a setting changed while it ran.
    if (before == committed && !hasLiveChanges) { EXPECT_EQ(between, committed); }
    // Below committed, the hardware has been given up, and no live change is outstanding.
    if (between < committed) hasLiveChanges = false;
    (task.*operation)(status);
    note(name, status);
    // A running task refuses another start, while verify and commit succeed without doing
    // anything.
    if (before == running) { EXPECT_EQ(status.isFatal(), goal == running); }
    if (verdict.isFatal()) { EXPECT_EQ(status.getCode(), verdict.getCode()); }
    if (status.isNotFatal() || before == running) {
        // An operation does not lower the state: verifying a committed task leaves it committed.
        EXPECT_EQ(task.getState(), std::max(goal, between));
    } else {
        // The state tells the two failures apart: refused settings leave the task unverified,
        // while good ones that could not be committed or started leave it verified.
        EXPECT_EQ(task.getState(), verdict.isFatal() ? unverified : verified);
    }
    if (before == running || verdict.isFatal()) return;
    // Called for a failed start too, if the settings were good; the hook gets the status to tell.
    if (goal == running) afterStart(status);
    if (status.isFatal()) afterRelease();
}

void tTaskModel::retreat(bool uncommits) {
    const tTaskState before = task.getState();
    tStatus2 status;
    uncommits ? task.uncommit(status) : task.stop(status);
    note(uncommits ? "uncommit" : "stop", status);
    if (uncommits) {
        afterRelease();
        // An uncommit may drop the task further than verified, so only an upper limit is checked.
        // A stop is exact: running becomes committed, and lower states stay.
        EXPECT_LE(task.getState(), std::min(before, verified));
    } else {
        EXPECT_EQ(task.getState(), std::min(before, committed));
    }
}

void tTaskModel::compareWithFreshTask(i32 verdict) {
    // Knows nothing of the history, so a difference means that something from earlier operations
    // has survived in the old task.
    tMeasurementTask fresh;
    tStatus2 status;
    for (const tChannel& channel : channels)
        fresh.addChannel(context.device + u'/' + channel.physical, channel.name, status);
    // The type of a channel decides which attributes there are; those that it hides now have no say.
    for (const auto& [key, value] : settings)
        if (key.second == kChannelType) store(fresh, key.second, key.first, value, false, status);
    // Skips settings whose attribute the task does not have at present. They stay in the record
    // and count again once it reappears.
    for (const auto& [key, value] : settings)
        if (find(task, key.second, key.first, status)) store(fresh, key.second, key.first, value, false, status);
    fresh.verify(status);
    // A failed assertion leaves only this function; the caller goes on with its own checks.
    ASSERT_EQ(verdict, status.getCode()) << "a fresh task: " << toUtf8(describe(status));
    if (status.isFatal()) return;
    compareSettings(fresh);
    const auto compare = [&](const tModelAttribute& attribute, const std::u16string& channel) {
        EXPECT_EQ(showActual(task, attribute, channel), showActual(fresh, attribute, channel))
            << toUtf8(channel) << ':' << findAttribute(attribute.id)->name << " differs from that of a fresh task";
    };
    for (const tModelAttribute& attribute : attributes) {
        if (attribute.scope == tModelAttribute::ofTask)
            compare(attribute, {});
        else
            for (const tChannel& channel : channels) compare(attribute, channel.name);
    }
}

void runSequences(const std::function<void(std::mt19937& random, std::string& calls)>& sequence) {
    // Seeds 1 to 60 by default. To repeat a failure at seed 37 alone, set the seed to 37 and the
    // number to 1.
    const u32 first = getEnvironmentNumber("MODEL_SEED", 1), count = getEnvironmentNumber("MODEL_SEQUENCES", 60);
    for (u32 seed = first; seed < first + count; ++seed) {
        // Each sequence has a generator of its own, so a seed gives the same sequence whichever
        // ran before it.
        std::mt19937 random(seed);
        std::string calls;
        sequence(random, calls);
        if (testing::Test::HasFailure()) FAIL() << "MODEL_SEED=" << seed << '\n' << calls;
    }
}

void runTaskModel(const std::vector<u32>& products,
                  const std::function<std::unique_ptr<tTaskModel>(const tTaskModel::tContext&)>& makeModel) {
    runSequences([&](std::mt19937& random, std::string& calls) {
        tVirtualClock clock(1000);
        nSimulation::tComputer computer;
        std::vector<nSimulation::tBoard*> boards;
        // Declared last and so destroyed first: the models refer to the computer, the boards and
        // the list of calls, also when an assertion leaves early.
        std::vector<std::unique_ptr<tTaskModel>> models;
        for (int i = 0; i < 2; ++i) {
            tStatus2 status;
            auto& board = *boards.emplace_back(&computer.plug({.productID = products[random() % products.size()]}));
            tDriverBroker::startDevice(tDriverProxy(board.getGUID()), status);
            const std::u16string name = computer.configuration.getDeviceName(board.getGUID(), status);
            ASSERT_EQ(status.getCode(), 0);
            calls +=
                (std::ostringstream() << toUtf8(name) << " is 0x" << std::hex << board.getOptions().productID << '\n')
                    .str();
            models.push_back(makeModel({computer, board, name, random, calls}));
        }
        for (int i = 0; i < 150 && !testing::Test::HasFailure(); ++i) models[random() % 2]->step();
        // The tasks have to be gone before the boards are asked, because a living task may rightly
        // hold something.
        models.clear();
        for (const nSimulation::tBoard* board : boards) EXPECT_EQ(board->getHeldCount(), 0u);
    });
}
