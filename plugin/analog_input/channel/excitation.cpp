/*
 * Works out what drives the sensor of one channel and the factors by which its limits are scaled.
 * compile keeps its result for as long as signal and attributes stay the same, and leaves the
 * choice among the offers to chooseExcitation. compileShared only reads that result, so it has to
 * run after compile.
 */
#include "plugin/analog_input/channel/excitation.h"

#include "framework/status/catalogue/channels.h"
#include "plugin/support/tolerant_value.h"

namespace nZVQLX100 {
void tAIExcitationSubExpert::initialize(const tInputDevice& device, tQIOAttributeMap& attributes, tStatus2& status) {
    input = device.board.analogInput;
    for (auto* attribute : _getAttributes()) attributes.addAttribute(*attribute, status);
}

std::array<nZVMEL200::tAttributeBase*, 6> tAIExcitationSubExpert::_getAttributes() {
    return {&source, &value, &valueToScaleWith, &quantity, &dcOrAC, &isUsedInScaling};
}

// What kind of quantity it is asks for nothing new by itself: it is set together with a value.
bool tAIExcitationSubExpert::_hasChanged() {
    return std::ranges::any_of(_getAttributes(),
                               [&](auto* attribute) { return attribute != &quantity && attribute->hasChanged(); });
}

void tAIExcitationSubExpert::compile(tSignalKind kind, const nBoards::tInputChannel& channel, u32 measurement,
                                     tStatus2& status) {
    // The channel is compared by its address, so another object with the same content counts as a
    // new signal.
    const std::tuple signal{kind, &channel, measurement};
    if (status.isFatal() || (signal == compiledFor && !_hasChanged())) return;
    // Forgetting the old signal first makes a failed call start afresh next time instead of
    // returning early.
    compiledFor.reset();
    factors = {};
    excitation = {};
    // A current over the board's own shunt takes no excitation, whatever the front end offers.
    const bool isOverShunt = kind == tSignalKind::current && input->shunt != 0.0;
    if (!input->conditioning.excitation || isOverShunt) {
        excitation = kNoExcitation;
        value.setActualValue(0.0);
    } else
        _choose(kind, channel, measurement, status);
    if (status.isFatal()) return;
    compiledFor = signal;
    for (auto* attribute : _getAttributes()) attribute->markUnchanged();
}

void tAIExcitationSubExpert::_choose(tSignalKind kind, const nBoards::tInputChannel& channel, u32 measurement,
                                     tStatus2& status) {
    const double requested = value.getRequestedValue();
    const tExcitationRequest request{source.getRequestedValue(), quantity.getRequestedValue(), requested,
                                     value.isDefault()};
    const tExcitationChoice choice =
        chooseExcitation(*input->conditioning.excitation, channel, measurement, request, status);
    if (status.isFatal()) return;
    excitation = choice.excitation;
    value.setActualValue(choice.value);
    if (kind == tSignalKind::bridge && !isUsedInScaling.isDefault() && isUsedInScaling.getRequestedValue() == 0)
        return raise(status, kExcitationNeededForScaling, about(isUsedInScaling.getID()).value(0u));
    if (kind != tSignalKind::resistance && kind != tSignalKind::bridge) return;
    // With offers of 2.5 V and 10 V, a request of 3 V gives the factors 3 and 2.5, while a value
    // left at its default gives the chosen one twice. A choice of 0 leaves both at 1, because the
    // interval later divides by the requested factor.
    if (choice.value != 0.0) factors = {request.isDefault ? choice.value : requested, choice.value};
    if (!valueToScaleWith.isDefault()) factors.requested = factors.actual = valueToScaleWith.getActualValue(status);
}

void tAIExcitationSubExpert::compileShared(bool isFirst, tSIValueOfKind& shared, tStatus2& status) const {
    const auto& frontEnd = input->conditioning.excitation;
    if (status.isFatal() || !frontEnd) return;
    // The first channel sets what the others have to match. With an excitation per channel, shared
    // just takes on that of the latest one.
    if (isFirst || frontEnd->isPerChannel) {
        shared = excitation;
        return;
    }
    tReport report;
    if (excitation.kind != shared.kind ||
        tTolerantValue{siValueToDouble(excitation.value)}.differs(siValueToDouble(shared.value)))
        report.listed(source.getID(), source.getRequestedValue()).listed(value.getID(), value.getRequestedValue());
    if (excitation.value.unit != shared.value.unit) report.listed(quantity.getID(), quantity.getRequestedValue());
    if (!report.getItems().empty()) raise(status, kExcitationsDiffer, report);
}

}
