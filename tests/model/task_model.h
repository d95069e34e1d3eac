// The model test of tasks: seeded random sequences of everything that a user can do with one. After each operation
// the task is in the state that the table in measurement_task.h gives, a refused value has changed nothing, and each
// compile gives what a fresh task with the same settings gives. A kind of task joins by deriving from tTaskModel; see
// analog_input_test.cpp.
//
// MODEL_SEQUENCES sets the number of sequences, MODEL_SEED the first seed. The models of the calibration of a lab board
// and of its scope are slow, and stop after the first few sequences whatever is set.
#pragma once

#include "framework/tasks/measurement_task.h"
#include "simulation/computer.h"

#include <functional>
#include <random>
#include <variant>

using tModelValue = std::variant<i32, u32, u64, double, tText, tTexts>;

// Enumerated values, as attributes keep them.
template <class... Values> std::vector<tModelValue> numbersOf(Values... values) { return {i32(values)...}; }

struct tModelAttribute {
    enum tScope { ofTask, ofChannel, ofAllChannels };
    u32 id;
    tScope scope;
    std::vector<tModelValue> values; // good and bad ones; a value that stands several times is chosen more often
    bool isReadOnly = false;         // only compared; the one value gives the type
};

class tTaskModel {
  public:
    struct tContext {
        nSimulation::tComputer& computer;
        nSimulation::tBoard& board;
        std::u16string device; // "Dev1"
        std::mt19937& random;
        std::string& calls; // printed after a failure
    };

    tTaskModel(const tContext& where, std::vector<std::u16string> physical, std::vector<tModelAttribute> settable);
    virtual ~tTaskModel() = default;

    // One random operation, with its checks.
    void step();

  protected:
    struct tChannel {
        std::u16string name, physical;
    };

    // Reads or writes, and checks the values unless the task reports an error.
    virtual void transfer() = 0;
    // These hooks run before a stopped task is started, and after a setting has changed while the task runs.
    virtual void beforeStart() {}
    virtual void afterLiveChange() {}
    // This hook runs after such a start, unless the settings were refused.
    virtual void afterStart(const tStatus2&) {}
    // The first hook runs after an accepted value that needs a compile; the second after a channel has come or gone, an
    // uncommit, and a failed commit or start.
    virtual void afterChange(u32) {}
    virtual void afterRelease() {}
    // Checks what has to hold after every operation.
    virtual void checkInvariant() {}
    // This hook runs after each successful compile, to compare what the attributes do not show.
    virtual void compareSettings(const tMeasurementTask&) {}

    template <class List> const auto& pick(const List& list) { return list[context.random() % std::size(list)]; }
    void note(const std::string& call, const tStatus2& status);
    // What the user has set; null for a default.
    const tModelValue* findSetting(u32 id, const std::u16string& channel = {}) const;

    // Changes a setting directly, for settings that work only together, which single random steps hardly ever reach.
    // Null restores the default.
    void change(u32 id, const std::u16string& channel, const tModelValue* value);
    void advance(const char* name, void (tMeasurementTask::*operation)(tStatus2&), tTaskState goal);

    const tContext context;
    tMeasurementTask task;
    std::vector<tChannel> channels; // in the order in which they were added

  private:
    void operate();
    void addChannel();
    void removeChannel();
    void changeAttribute(bool restores);
    void retreat(bool uncommits);
    void compareWithFreshTask(i32 verdict);
    void expectAfterChange(tTaskState before, const tStatus2& status);

    const std::vector<std::u16string> physicalChannels;
    const std::vector<tModelAttribute> attributes;
    std::map<std::pair<std::u16string, u32>, tModelValue> settings; // by channel and attribute
    u32 namesUsed = 0;
    bool hasLiveChanges = false; // since the task was last seen without its hardware
};

// Runs sequences with two tasks, each on a board of its own that is one of the products; nothing may stay held.
void runTaskModel(const std::vector<u32>& products,
                  const std::function<std::unique_ptr<tTaskModel>(const tTaskModel::tContext&)>& makeModel);

// For models of other things, such as sessions: calls the function with each seed until a check has failed, and then
// prints the seed and the calls that were noted.
void runSequences(const std::function<void(std::mt19937& random, std::string& calls)>& sequence);
