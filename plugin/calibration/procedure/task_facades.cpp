/*
 * Moves the settings of a calibration context onto a measurement task, then reads or writes
 * through that task. Constant tables name the attributes for inputs, outputs and power channels;
 * _copy walks a table, and each entry carries a function typed for its attribute. A task must
 * exist before channels are added, and channels before a measurement is read, which is the order
 * that createTaskFor, configure and readMeasurement follow. The base class owns the task together
 * with what is remembered about it (channel names, timeout, sample form), and destroyTask drops
 * all of it at once. Most operations get their task from getTask, so an earlier error stops them.
 */
#include "plugin/calibration/procedure/task_facades.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/calibration_procedure.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/catalogue/reading.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/expressions/input_scales.h"
#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/digitizer_calibration.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/tasks/channel_range.h"
#include "plugin/calibration/procedure/attribute_setters.h"
#include "plugin/calibration/procedure/device_link.h"

#include <cmath>

namespace nZVCALPR4QLR100 {

// An attribute that goes from a context to a task.
struct tCopiedAttribute {
    // Only when the context has that one too.
    constexpr tCopiedAttribute with(u32 other) const { return {id, copy, other, substitute}; }
    // From that end of the context's range when the context lacks the attribute itself.
    constexpr tCopiedAttribute orElse(u32 rangeEnd) const { return {id, copy, companion, rangeEnd}; }

    u32 id;
    // The two IDs differ only when a substitute is read: from is then an end of the range, while
    // to is still the attribute that is set.
    void (*copy)(tCalibrationTaskFacade& facade, const tCalibrationContext& context, u32 from, u32 to,
                 tStatus2& status);
    // In both, 0 stands for none. A missing companion makes _copy skip the entry; a substitute is
    // read in place of a missing id.
    u32 companion = 0, substitute = 0;
};

namespace {

constexpr u32 kWriteTimeout = 10'000; // milliseconds

// A value that cannot be read counts as absent, so a caller cannot tell the two apart. The local
// status keeps such a failure from the caller; only running out of memory is passed on.
template <class T> std::optional<T> findValue(const tCalibrationContext& context, u32 id, tStatus2& status) {
    if (!context.contains(id)) return {};
    tStatus2 reading;
    T value = context.getValue<T>(id, reading);
    if (reading.getCode() == kOutOfMemory) status.merge(reading);
    return reading.isFatal() ? std::nullopt : std::optional(std::move(value));
}

// The task is asked for only once a value is found, so an attribute that the context lacks raises
// nothing, even without a task.
template <tAttributeScope scope, class T> void
copyAttribute(tCalibrationTaskFacade& facade, const tCalibrationContext& context, u32 from, u32 to, tStatus2& status) {
    const auto value = findValue<T>(context, from, status);
    if (auto* task = value ? facade.getTask(status) : nullptr) setAttribute<scope>(*task, {}, to, *value, status);
}

// The type of the ID selects the instance of copyAttribute, so that a table can mix attributes of
// different types behind one kind of function pointer.
template <class T> constexpr tCopiedAttribute channel(tAttributeID<T> id) {
    return {id, copyAttribute<tAttributeScope::channel, tStored<T>>};
}
template <class T> constexpr tCopiedAttribute timing(tAttributeID<T> id) {
    return {id, copyAttribute<tAttributeScope::timing, tStored<T>>};
}

// In the order in which they are set.
// clang-format off
constexpr tCopiedAttribute
    kInputAttributes[]{
        // The limits fall back to the ends of the context's range. The last three options depend
        // on kOption12659 and are set after it.
        channel(kAutoZeroMode), channel(kMaximum).orElse(kRangeHigh), channel(kMinimum).orElse(kRangeLow),
        channel(kExcitationQuantity), channel(kExcitationValue), channel(kTerminalConfiguration),
        channel(kResistanceConfiguration), channel(kBridgeConfiguration),
        channel(kOption10765), channel(kOption10766), channel(kOption12217),
        channel(kInputShunt), channel(kCoupling), channel(kADCTimingMode), channel(kOption4144),
        channel(kBridgeResistance), channel(kInputSource), channel(kOption12221), channel(kFilterEnable),
        channel(kOption12659), channel(kOption12661).with(kOption12659), channel(kOption12662).with(kOption12659),
        channel(kOption12660).with(kOption12659)},
    kOutputAttributes[]{
        channel(kOutputMaximum), channel(kOutputMinimum), channel(kOutputTerminalConfiguration),
        channel(kGeneratorFunction), channel(kGeneratorAmplitudeCode), channel(kGeneratorDutyCycleCode),
        channel(kGeneratorFrequency), channel(kGeneratorOffsetCode), channel(kGeneratorModulation),
        channel(kOption10862)},
    kPowerAttributes[]{
        channel(kInputSource), channel(kOption12758), channel(kOption12763), channel(kOption12760),
        channel(kOption12771)},
    kCommonAttributes[]{
        // The rate and the source of the timebase name each other as companions, so the task gets
        // both or neither.
        channel(kOption10748), timing(kTimebaseRate).with(kTimebaseSource), timing(kTimebaseSource).with(kTimebaseRate),
        timing(kTimingType), timing(kAcquisitionType), timing(kSampleClockRate), timing(kSamplesPerChannel),
        channel(kExcitationSource)},
    kItemAttribute[]{channel(kCalibrationItem)};
// clang-format on

// Such a range only serves as the key of the data.
bool hasEmptyRange(const tCalibrationContext& context, tStatus2& status) {
    // Two absent ends compare equal as well, so a context without a range counts as one with an
    // empty range, and no limit is derived from it.
    return findValue<double>(context, kRangeHigh, status) == findValue<double>(context, kRangeLow, status);
}

// Whether the converter of an input counts from its low end.
bool hasUnsignedCodes(tMeasurementTask& task, std::u16string_view channelName, tStatus2& status) {
    using nZVMSEL200::iInputProviderExpert;
    using tFormat = nZVMSEL200::tInputDataSpecification::tFormat;
    auto* const expert = task.getChannelExpert(channelName, status);
    if (!expert) return false;
    auto* const provider = castTo<iInputProviderExpert>(
        expert->queryChannelExpertInterfaceChainToParent(&iInputProviderExpert::___classID, status), status);
    bool hasChanged = false;
    const iInputExpression* const expression = provider ? provider->getInputExpression(hasChanged, status) : nullptr;
    const auto* const samples = expression ? expression->getDataSpecification() : nullptr;
    // When the expert, the provider or the expression is not there, the answer is false and
    // getSpan takes the codes as signed.
    return samples && (samples->format == tFormat::u16 || samples->format == tFormat::u32);
}

}

// Both are defined here because the header only declares tMeasurementTask, and the unique_ptr
// needs the complete type to delete it.
tCalibrationTaskFacade::tCalibrationTaskFacade() = default;
tCalibrationTaskFacade::~tCalibrationTaskFacade() = default;

tMeasurementTask* tCalibrationTaskFacade::getTask(tStatus2& status) const {
    // Null is also returned when a task exists but the status was already fatal. Callers can
    // therefore test the pointer alone.
    if (!task) raise(status, kNullPointer);
    return status.isFatal() ? nullptr : task.get();
}

void tCalibrationTaskFacade::createTask(const std::string& hostName, tStatus2& status) {
    // After an earlier error the old task stays as it is.
    if (status.isNotFatal()) destroyTask(status);
    guarded(status, [&] { task = std::make_unique<tMeasurementTask>(hostName); });
}

void tCalibrationTaskFacade::destroyTask(tStatus2& status) {
    // The rest describes the task that goes away, so it must go too: a kept timeout or sample form
    // would be wrong for the next task. The read timeout taken from a context is not reset.
    if (task) task->uncommit(status);
    task.reset();
    channelNames.clear();
    appliedTimeout.reset();
    usesCodes = false;
}

void tCalibrationTaskFacade::createChannel(std::u16string_view physicalChannels, i32 type, tStatus2& status) {
    if (_getTypeAttribute() == 0) raise(status, kUndefined);
    if (!getTask(status)) return;
    guarded(status, [&] {
        const std::vector<std::u16string> names = addChannels(*task, physicalChannels, {}, status);
        // Replaces the names of an earlier call, so readMeasurement and getSpan refer to the
        // channels added last, though the task may hold more.
        channelNames.assign(names.begin(), names.end());
        setAttribute<tAttributeScope::channel>(*task, channelNames, _getTypeAttribute(), type, status);
    });
}

void tCalibrationTaskFacade::createTaskFor(const tDriverProxy& device, std::u16string_view channels,
                                           const tCalibrationContext& context, tStatus2& status) {
    createTask(device.getHostName(), status);
    guarded(status, [&] {
        // If the context has no readable type, the error in the status makes createChannel stop
        // before it adds a channel.
        const i32 type = context.getValue<i32>(_getTypeAttribute(), status);
        createChannel(makePhysicalChannelName(device, channels, status), type, status);
    });
}

void tCalibrationTaskFacade::_copy(std::span<const tCopiedAttribute> attributes, const tCalibrationContext& context,
                                   tStatus2& status) {
    for (const auto& [id, copy, companion, substitute] : attributes) {
        if (status.isFatal() || (companion != 0 && !context.contains(companion))) continue;
        // With a range of -10 to 10 and no limits in the context, kMaximum becomes 10 and kMinimum
        // -10. With both ends at 0 nothing is substituted, and the copy then finds no value and
        // leaves the task's limit alone.
        const bool substitutes = substitute != 0 && !context.contains(id) && !hasEmptyRange(context, status);
        copy(*this, context, substitutes ? substitute : id, id, status);
    }
}

void tCalibrationTaskFacade::configure(const tCalibrationContext& context, tStatus2& status) {
    _copy(kCommonAttributes, context, status);
    if (!context.contains(kCalibrationItem) || !getTask(status)) return;
    // Tries whether the task has the item by reading it. The failure stays in the local status, so
    // a task without the attribute is passed over instead of failing the configuration.
    tStatus2 reading;
    getChannelAttribute(*task, {}, kCalibrationItem, reading);
    if (reading.isNotFatal()) _copy(kItemAttribute, context, status);
}

void tCalibrationTaskFacade::useUnscaledCodes(tStatus2& status) {
    if (getTask(status)) task->setSampleForm(tSampleForm::codes, status);
    // Stays set until destroyTask, since getSpan must give its limits in the same unit as the
    // samples.
    usesCodes |= status.isNotFatal();
}

void tCalibrationTaskFacade::verify(tStatus2& status) {
    if (getTask(status)) task->verify(status);
}

void tCalibrationTaskFacade::commit(tStatus2& status) {
    if (getTask(status)) task->commit(status);
}

void tCalibrationTaskFacade::start(tStatus2& status) {
    if (getTask(status)) task->start(status);
}

// Does not go through getTask, which would give null after an error; the stop request thus reaches
// the task whatever the status holds.
void tCalibrationTaskFacade::stop(tStatus2& status) { task ? task->stop(status) : raise(status, kNullPointer); }

u32 tInputTaskFacade::_getTypeAttribute() const { return kMeasurementType; }

void tInputTaskFacade::_takeReadTimeout(const tCalibrationContext& context, const tStatus2& status) {
    tStatus2 dropped;
    // A context without a readable timeout leaves the present one in force, and the reason is
    // dropped.
    if (status.isNotFatal()) readTimeout = findValue<double>(context, kReadTimeout, dropped).value_or(readTimeout);
}

void tAITaskFacade::configure(const tCalibrationContext& context, tStatus2& status) {
    _copy(kInputAttributes, context, status);
    _takeReadTimeout(context, status);
    tCalibrationTaskFacade::configure(context, status);
}

std::vector<std::vector<double>> tAITaskFacade::readMeasurement(u32 samplesPerChannel, tStatus2& status) {
    tMeasurementTask* const input = getTask(status);
    // An empty list must stop here, because the count is later checked on the first channel's
    // samples.
    if (channelNames.empty()) raise(status, kUndefined);
    return guarded(status, [&] {
        setUnlessSet(kChannelsToRead, input->getAttribute(kChannelsToRead, status), channelNames, status);
        setTaskAttribute(*input, kReadTimeout, getReadTimeout(), appliedTimeout, status);
        input->commit(status);
        // The lookup serves only to find out whether there is an input to read. Its kNeedsBuffer
        // is turned into kNoTaskToRead, and any other outcome is merged unchanged.
        tStatus2 looking;
        input->getInputTerminal(looking);
        looking.getCode() == kNeedsBuffer ? raise(status, kNoTaskToRead) : status.merge(looking);
        if (input->getState() != tTaskState::running) input->start(status);

        auto samples = input->readChannels(samplesPerChannel, status);
        // Only the first channel is counted. If 1000 samples were asked for and 998 came, the
        // error is raised and the next line drops them all, so no partial data is returned.
        if (status.isNotFatal() && samples.front().size() != samplesPerChannel) raise(status, kWrongSampleCount);
        if (status.isFatal()) samples.clear();
        return samples;
    });
}

// The index must be below the number of channels of the last createChannel. The body relies on
// guarded not running it after an error, when input is null.
tConverterSpan tAITaskFacade::getSpan(std::size_t index, tStatus2& status) {
    tMeasurementTask* const input = getTask(status);
    return guarded(status, [&] {
        const tText& name = channelNames[index];
        const double codes = std::exp2(input->get(kResolution, name, status));
        // With 16 bits there are 65536 codes: -32768 to 32767 when signed, 0 to 65535 when
        // unsigned.
        const double lowest = hasUnsignedCodes(*input, name, status) ? 0.0 : -codes / 2, highest = lowest + codes - 1;
        // The pair 0 and 1 leaves a code unchanged, so a signed 16-bit converter gives -32767.5 to
        // 32766.5. Otherwise the channel's own scaling applies; with a negative gain the lowest
        // code gives the highest value, hence the minmax below.
        const tNumbers scaling = usesCodes ? tNumbers{0.0, 1.0} : input->get(kScalingCoefficients, name, status);
        // Half a code inside the ends, so that rounding does not matter.
        const auto [low, high] =
            std::minmax({nZVMSEL200::evaluate(scaling, lowest + 0.5), nZVMSEL200::evaluate(scaling, highest - 0.5)});
        return tConverterSpan{low, high};
    });
}

void tPwrTaskFacade::configure(const tCalibrationContext& context, tStatus2& status) {
    // Taken before the attributes are copied, so a copy that fails does not keep the timeout from
    // being updated.
    _takeReadTimeout(context, status);
    _copy(kPowerAttributes, context, status);
    tCalibrationTaskFacade::configure(context, status);
}

u32 tAOTaskFacade::_getTypeAttribute() const { return kOutputType; }

void tAOTaskFacade::configure(const tCalibrationContext& context, tStatus2& status) {
    _copy(kOutputAttributes, context, status);
    tCalibrationTaskFacade::configure(context, status);
}

void tAOTaskFacade::write(double value, tStatus2& status) {
    // The list is sized by the task's own channel names: 2.5 on two channels is written as 2.5,
    // 2.5.
    tMeasurementTask* const output = getTask(status);
    guarded(status,
            [&] { output->write(std::vector(output->getChannelNames().size(), value), kWriteTimeout, status); });
}

double tAOTaskFacade::getOutputResolution(tStatus2& status) {
    tMeasurementTask* const output = getTask(status);
    // The 0.0 goes with an error in the status and is not a resolution.
    return output ? getChannelAttribute(*output, {}, kOutputResolution, status) : 0.0;
}

}

// tInputTaskFacade is left out: it is only a base and is not declared as a registered class.
REGISTER_CLASS(nZVCALPR4QLR100, tCalibrationTaskFacade);
REGISTER_CLASS(nZVCALPR4QLR100, tAITaskFacade);
REGISTER_CLASS(nZVCALPR4QLR100, tAOTaskFacade);
REGISTER_CLASS(nZVCALPR4QLR100, tPwrTaskFacade);
