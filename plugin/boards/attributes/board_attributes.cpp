/*
 * Builds the attribute lists of the boards while compiling, so a mistake in a table stops the
 * build instead of showing up at run time. Each board starts from common groups of steps, one row
 * for each kind of expert, and names only its differences as changes. For every common step
 * choose() picks the step that holds, and change() checks it and appends it to one array shared by
 * all kinds. A board made by with() gets two sets of lists, for plug-in and for USB.
 */
#include "plugin/boards/attributes/board_attributes.h"

#include "framework/attributes/catalogue/digital.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "plugin/boards/attributes/changes.h"
#include "plugin/boards/attributes/digital_steps.h"
#include "plugin/boards/attributes/input_steps.h"
#include "plugin/boards/attributes/output_steps.h"

#include <algorithm>

namespace nZVQLX100 {
namespace {

using tSteps = std::span<const tStep>;
using tChanges = std::span<const tChange>;

// clang-format off
constexpr tSteps
    kAiDevice[]             {kInputDeviceSteps},
    kAiTiming[]             {kClockSteps, kInputRateSteps, kStartTriggerSteps, kInputStartTriggerSteps,
                             kStartTriggerSettingSteps, kReferenceTriggerSteps, kPauseTriggerSteps, kScanSteps},
    kAiChannel[]            {kInputChannelSteps},
    kAoDevice[]             {kOutputDeviceSteps},
    kAoTiming[]             {kClockSteps, kOutputRateSteps, kStartTriggerSteps, kOutputStartTriggerSteps,
                             kStartTriggerSettingSteps, kPauseTriggerSteps, kUpdateSteps},
    kAoTimingWithoutClock[] {kUnclockedOutputSteps},
    kAoChannel[]            {kOutputChannelSteps},
    kCdioDevice[]           {kDigitalDeviceSteps},
    kCdioTiming[]           {kDigitalTimingSteps},
    kCdioChannel[]          {kDigitalChannelSteps};

// In the order of tExpertKind. A list is a row of groups of steps.
using tLists = std::array<std::span<const tSteps>, kExpertKinds>;
constexpr tLists
    kLists                  {kAiDevice, kAiTiming, kAiChannel, kAoDevice, kAoTiming, kAoChannel,
                             kCdioDevice, kCdioTiming, kCdioChannel},
    kListsWithoutOutputClock{kAiDevice, kAiTiming, kAiChannel, kAoDevice, kAoTimingWithoutClock, kAoChannel,
                             kCdioDevice, kCdioTiming, kCdioChannel};
// clang-format on

// Defaults outside their range: the highest sample rate, before it is worked out; the mark of lost changes; the FIFO of
// an output that has no clock.
constexpr u32 kOutsideTheirRange[]{kMaximumSampleRate, kChangeDetectionOverflow, kOutputFIFOSize};

// A default passes if coercing a copy of it succeeds and leaves it unchanged. Settings that have
// no range pass as they are.
constexpr bool takesItsDefault(const tStep& step) {
    return std::visit(
        [](const auto& setting) {
            if constexpr (requires { setting.range; }) {
                auto value = setting.value;
                return coerce(setting.range, value) && value == setting.value;
            } else
                return true;
        },
        step.setting);
}

// The step that holds for a board: that of the change that names it, else the list's own. What is thrown here is what
// the compiler reports.
consteval const tStep* choose(tExpertKind kind, const tStep& own, std::span<const tChanges> changes,
                              std::size_t& used) {
    // This pointer also serves as the mark that no change has been found yet, so a second match is
    // noticed whatever the order of the changes.
    const tStep* holds = &own;
    for (const tChanges& set : changes)
        for (const tChange& change : set) {
            if (change.kind != kind || change.step.id != own.id) continue;
            if (holds != &own) throw "two changes name the same attribute";

            holds = &change.step;
            ++used;
        }
    return holds;
}

consteval tAttributeLists change(const tLists& lists, std::span<const tChanges> changes) {
    tAttributeLists changed;
    std::size_t end = 0, used = 0, given = 0;
    for (std::size_t kind = 0; kind < kExpertKinds; ++kind) {
        const std::size_t begin = end;
        for (const tSteps& group : lists[kind])
            for (const tStep& own : group) {
                const tStep* step = choose(static_cast<tExpertKind>(kind), own, changes, used);
                // An omitting change drops the attribute from the list, but choose() has already
                // counted it as used, so the final count still agrees.
                if (step->isOmitted()) continue;
                // The search starts at this kind's first step, so the same attribute may stand in
                // the lists of different kinds.
                for (std::size_t other = begin; other < end; ++other)
                    if (changed.steps[other]->id == step->id) throw "an attribute stands twice in a list";
                if (!takesItsDefault(*step) && std::ranges::count(kOutsideTheirRange, step->id) == 0)
                    throw "a default lies outside its range";
                changed.steps[end++] = step;
            }
        // Only the end is kept, because each list begins where the one before it ends. With 12
        // steps in the first list and 30 in the second, the ends are 12 and 42, and the second
        // list covers 12 to 41.
        changed.ends[kind] = end;
    }
    for (const tChanges& set : changes) given += set.size();
    // A change that matches no step would otherwise go unnoticed, for example one with the wrong
    // expert kind or one for a clock attribute on a board without an output clock.
    if (used != given) throw "a change names an attribute that its list does not have";
    return changed;
}

template <class... Changes> consteval tBoardAttributes with(const Changes&... changes) {
    // The empty entry adds no change and nothing to the count. The USB changes have no precedence
    // over the board's own: if both name the same attribute of the same kind, the build stops.
    const tChanges plugIn[]{changes..., {}}, usb[]{changes..., kUSB}; // no array is empty
    return {change(kLists, plugIn), change(kLists, usb)};
}

consteval tBoardAttributes withoutOutputClock(tChanges changes) {
    // The second set, which with() fills for USB, stays empty here.
    return {change(kListsWithoutOutputClock, {&changes, 1}), {}};
}

}

// clang-format off
constexpr tBoardAttributes
    kBasicAttributes           {withoutOutputClock(kFiveVolts)},
    kGoodAttributes            {with()},
    kFasterAttributes          {with(kConvertClock<400000, 50>)},
    kCurrentInputAttributes    {with(kCurrentInputs)},
    kCurrentLoopAttributes     {with(kCurrentInputs, kCurrentOutputs)},
    kBetterAttributes          {with(kConvertClock<1000000, 20>, kSevenInputRanges, kAnalogTriggers, kExternalReference)},
    kBetterManyInputsAttributes{with(kConvertClock<769231, 26>,  kSevenInputRanges, kAnalogTriggers, kExternalReference)},
    kLabAttributes             {with(kConvertClock<1000000, 20>, kSevenInputRanges, kAnalogTriggers)},
    kBestAttributes            {with(kConvertClock<500000, 40>,  kSevenInputRanges, kAnalogTriggers, kExternalReference, kExternalOffset, kEighteenBits)};
// clang-format on

}
