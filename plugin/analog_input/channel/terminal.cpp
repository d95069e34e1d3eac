#include "plugin/analog_input/channel/terminal.h"

#include "framework/attributes/catalogue/common_values.h"
#include "framework/status/catalogue/channels.h"
#include "plugin/experts/terminal_name.h"

namespace nZVQLX100 {
namespace {

constexpr auto kFullChannelName = tReportKey::physicalChannel;

}

void tAITerminalSubExpert::initialize(const tInputDevice& inputDevice, std::u16string_view channelName,
                                      const tPhysicalChannelConfiguration& configured, tQIOAttributeMap& attributes,
                                      tStatus2& status) {
    if (status.isFatal()) return;
    device = &inputDevice;
    name = channelName;
    endpointDevice = configured.endpointDevice;
    const std::u16string& input = configured.channels.at(0);
    attributes.addAttributes({&configuration, &inputSource, &terminal, &usage}, status);
    terminal.setDefaultValue(configured.isEndpoint() ? endpointDevice + u"/" + input : u"", status);
    channel = own = _findChannel(input, status);
}

void tAITerminalSubExpert::coerceTerminalAttributes(tStatus2& status) {
    if (status.isFatal()) return;
    if (device->board.analogInput->conditioning.frontEnd == nBoards::tFrontEnd::otherDifferential &&
        configuration.getState() == tAttributeState::byUser &&
        configuration.getRequestedValue() == tTerminalConfiguration::differential)
        configuration.setActualValue(tTerminalConfiguration::otherDifferential);
    terminal.setCommittalStrategy(this);
    if (!device->board.isPlugIn() && terminal.getState() == tAttributeState::byUser)
        return raise(status, kAttributeNotSupported, about(terminal.getID()));
    // It may have been set before it had a strategy, or between two runs.
    const auto* wanted = _findWanted(status);
    _checkPair(wanted, status);
    if (status.isNotFatal()) channel = wanted;
}

tTerminalNumbers tAITerminalSubExpert::getTerminalNumbers(tStatus2& status) {
    const auto* wanted = _findWanted(status); // also before the next compile takes it
    return status.isFatal() ? tTerminalNumbers() : _computeNumbers(*wanted, status);
}

void tAITerminalSubExpert::shareInputSource(tInputTaskSettings& shared, tStatus2& status) {
    const auto& source = inputSource.getActualValue(status);
    if (status.isFatal()) return;
    if (shared.isFirst)
        shared.inputSource = source;
    else if (source != shared.inputSource)
        raise(status, kInputSourcesDiffer,
              about(inputSource.getID()).value(shared.inputSource).attributeID(inputSource.getID()).value(source));
}

bool tAITerminalSubExpert::isSameTerminal(tAITerminalSubExpert& other, tStatus2& status) {
    return configuration.getActualValue(status) == other.configuration.getActualValue(status) &&
           inputSource.getActualValue(status) == other.inputSource.getActualValue(status) &&
           _findWanted(status) == other._findWanted(status);
}

u32 tAITerminalSubExpert::getMeasurement(tStatus2& status) const {
    constexpr u32 kColdJunction = 4, kNone = 42;
    if (status.isFatal()) return kNone;
    if (getSignalKind() == tSignalKind::coldJunction) return kColdJunction;
    const auto found = nBoards::findInputMeasurement(i32(getUsage()));
    if (!found) raise(status, kUnknownValue, about(usage.getID()).refused(getUsage()));
    return found.value_or(kNone);
}

u32 tAITerminalSubExpert::commit(nZVMEL200::iAttribute& attribute, tStatus2& status) {
    const u32 id = attribute.getID(status);
    if (status.isNotFatal() && !device->board.isPlugIn() && !terminal.isDefault())
        raise(status, kAttributeNotSupported, about(id));
    if (status.isNotFatal() && device->task.isSealed(status)) raise(status, kLocked, about(id));
    const auto* wanted = _findWanted(status);
    // Between two runs the next compile takes it, since the terminal configuration may still change.
    const bool isRunning = device->task.isLocked(status);
    if (isRunning) _checkPair(wanted, status);
    if (status.isFatal()) return 1;
    if (!isRunning || wanted == channel) return 0;
    const tTerminalNumbers numbers = _computeNumbers(*wanted, status);
    // A channel that gains or loses its samples would move those of the others.
    const auto isSkipped = [](const tTerminalNumbers& of) { return of.first == nBoards::nTerminal::ghost; };
    if (isSkipped(numbers) != isSkipped(_computeNumbers(*channel, status))) raise(status, kLocked, about(id));
    if (!device->isWithoutHardware && device->running && status.isNotFatal())
        device->running->changeChannelTerminals(name, numbers.first, numbers.second, status);
    if (status.isFatal()) return 1;
    channel = wanted;
    return 0;
}

void tAITerminalSubExpert::_checkPair(const nBoards::tInputChannel* input, tStatus2& status) const {
    if (status.isFatal() || input->wirings != nBoards::tWirings::singleEnded ||
        configuration.getRequestedValue() != tTerminalConfiguration::differential)
        return;
    raise(status, kValueNotAllowed,
          configuration.refused()
              .add(tReportKey::allowedValues, tTerminalConfiguration::groundReferenced)
              .add(tReportKey::allowedValues, tTerminalConfiguration::senseReferenced));
}

const nBoards::tInputChannel* tAITerminalSubExpert::_findWanted(tStatus2& status) const {
    if (terminal.isDefault()) return own;
    const std::u16string& input = terminal.getRequestedValue();
    const tTerminalName wanted = splitTerminalName(input);
    const std::u16string owner = wanted.device.value_or(u"");
    if (owner.empty() || compareCaseInsensitive(owner, endpointDevice) == 0)
        return _findChannel(wanted.terminal, status);
    _refuse(input, status);
    return nullptr;
}

tTerminalNumbers tAITerminalSubExpert::_computeNumbers(const nBoards::tInputChannel& measured, tStatus2& status) {
    if (scanning && scanning->getNeeds().isWithoutTerminal) return {};
    return computeTerminalNumbers(*device->board.analogInput, measured, configuration.getActualValue(status),
                                  inputSource.getActualValue(status), status);
}

const nBoards::tInputChannel* tAITerminalSubExpert::_findChannel(std::u16string_view physicalName,
                                                                 tStatus2& status) const {
    if (status.isFatal()) return nullptr;
    const auto* found = findNamedEntry(device->board.channels, physicalName);
    if (!found) _refuse(physicalName, status);
    return found;
}

void tAITerminalSubExpert::_refuse(std::u16string_view input, tStatus2& status) const {
    raise(status, kNoSuchPhysicalChannel, tReport().add(kFullChannelName, input).add(tReportKey::device, device->name));
}

}
