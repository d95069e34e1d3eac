#pragma once
// A board has one comparator for analog triggers. This is its only owner, so that the start, the reference and the
// pause trigger of a task can share it: with each compile they say what they need, and must agree.
//
//   comparator._restoreDefaults();                              // a pass begins, whatever became of the last one
//   start.compile(...), reference.compile(...), pause.compile(...);
//   comparator.compile(status);                                 // hands what they agreed on to the runtime

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/broker/instance.h"
#include "plugin/boards/device_descriptor.h"
#include "plugin/experts/triggers/analog_trigger_default_settings_strategy.h"
#include "plugin/experts/triggers/chip_analog_trigger_sub_expert.h"
#include "plugin/experts/triggers/comparator.h"
#include "plugin/experts/triggers/trigger_attribute.h"
#include "plugin/experts/triggers/trigger_source.h"

namespace nZVQLX100 {

// The attributes of a trigger that fires when its source reaches a level.
struct tLevelAttributes {
    nZVMEL200::tAttributeBase& type;
    nZVMEL200::tAttributeBase& condition;
    tActiveLevel active; // what the condition comes to
    tAttribute<double>& level;
    tAttribute<double>& hysteresis;
};

// The attributes of a trigger that fires when its source enters a window.
struct tWindowAttributes {
    nZVMEL200::tAttributeBase& type;
    tAttribute<double>& top;
    tAttribute<double>& bottom;
};

class tAnalogTriggerSubExpert {
  public:
    tAnalogTriggerSubExpert(const tRouteContext& context, const tDeviceDescriptor& board, tStatus2& status);

    // Whether the board has such triggers at all.
    bool isAvailable() const { return capabilities != nullptr; }
    // Whether the source is a terminal that the comparator can watch; else it is meant to be a channel.
    bool isValidSource(tChannelNameAttribute& source, tStatus2& status);

    // Forgets what the triggers have asked for.
    void _restoreDefaults() { pass = {}; }

    // A trigger sets the source first, and then what it is compared with. Without a channel the source is a terminal.
    // The attributes show afterwards what the comparator makes of them.
    void setSource(tChannelNameAttribute& source, tAttributeEnum<tCoupling>& coupling, const tTriggerSource* channel,
                   tStatus2& status);
    void setEdge(const tLevelAttributes& trigger, tStatus2& status);
    void setWindow(const tWindowAttributes& trigger, tStatus2& status);

    // Ends the pass. A comparator that no trigger needs is given back.
    void compile(tStatus2& status);

    void addCommitControlOperations(tControlOperationAdder& operations, tStatus2& status);
    void addUncommitControlOperations(tControlOperationAdder& operations, tStatus2& status);
    void addStartControlOperations(tControlOperationAdder& operations, tStatus2& status);

  private:
    enum class tKind { none, level, window };

    // What the triggers of one pass have agreed on.
    struct tPass {
        tTriggerSource source;
        u32 sourceSelector = 0;
        tTriggerAttribute<tCaseInsensitiveBasicString> sourceName;
        tTriggerAttribute<tCoupling> coupling;
        tTriggerAttribute<tKind> kind;
        tTriggerAttribute<tActiveLevel> active;
        tTriggerAttribute<u32> level, hysteresisLevel, windowTop, windowBottom;
    };

    // The levels that the comparator can reach with the present source.
    struct tReach {
        tLimits volts, users;
        bool isReversed;
    };
    tReach getReach(tStatus2& status) const;
    void raiseOutOfRange(tAttribute<double>& attribute, const tLimits& allowed, const tReach& reach, tStatus2& status);

    // The code of the nearest level, and the level in the unit of the user.
    std::pair<u32, double> coerce(double volts, const f64kRange& range, tStatus2& status) const;

    void raiseNoSource(tChannelNameAttribute& source, tStatus2& status) const;
    void watchTerminal(tChannelNameAttribute& source, tAttributeEnum<tCoupling>& coupling, tStatus2& status);
    void watchChannel(const tTriggerSource& channel, tAttributeEnum<tCoupling>& coupling, tStatus2& status);

    const nBoards::tAnalogTrigger* const capabilities; // null when there is no comparator
    nZVMEL200::iTaskFacade* const task;
    iTerminalUtilities& terminals;
    const nZVORB100::tGUID device;
    tOwned<iChipAnalogTriggerSubExpert> chip;
    tAnalogTriggerDefaultSettingsStrategy settingsStrategy;
    tPass pass;
};

}
