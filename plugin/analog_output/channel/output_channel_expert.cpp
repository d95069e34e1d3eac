#include "plugin/analog_output/channel/output_channel_expert.h"

#include "framework/status/catalogue/channels.h"
#include "framework/status/catalogue/output.h"
#include "plugin/analog_output/attribute_lists.h"
#include "plugin/analog_output/channel/source_terminal.h"
#include "plugin/boards/attributes/initializers.h"

namespace nZVQLX100 {
namespace {

constexpr double kCodes = 1 << nBoards::kOutputBits;

std::optional<double> getIfUserSet(const tAttribute<double>& attribute) {
    if (attribute.getState() != tAttributeState::byUser) return {};
    return attribute.getRequestedValue();
}

// What the last compile has chosen for the first channel only shows; what the user has set there holds here, too.
template <class T> void inheritValue(tAttribute<T>& own, tAttribute<T>& first, tStatus2& status) {
    if (!first.isDefault()) own._storeValue(tAttributeState::byExpert, first.getRequestedValue(), status);
    own.setActualValue(first.getActualValue(status));
}

void checkDeclared(const std::optional<double>& value, tAttributeID<double> attribute,
                   tAttributeEnum<tSourceSelection>& source, i32 code, tStatus2& status) {
    if (value) return;
    tReport report = about(source.getID()).value(source.getActualValue());
    report.addReportItem(tReportKey::missingAttributeID,
                         std::make_shared<nZVMDBG100::tPropertyIDReportable>(attribute.number));
    raise(status, code, report);
}

}

void tOutputChannelExpert::_initialize(const tOutputChannelOrigin& origin, tOutputGeneration kind, tStatus2& status) {
    if (status.isFatal()) return;
    if (!origin.device.board.analogOutput) return raise(status, kUnknownProduct);
    initialize(origin.name, origin.device.task, origin.parent, status);
    device = &origin.device;
    retriever = &origin.retriever;
    generation = kind;
    index = origin.index;
    constexpr std::u16string_view audio = u"audioOut";
    isAudio = kind == tOutputGeneration::second &&
              compareCaseInsensitive(origin.physicalName.substr(0, audio.size()), audio) == 0;
    limitCheck.setChannelName(channelName);

    attributes.initialize(task, kind == tOutputGeneration::first ? kAOChannelAttributes : kAORefactorChannelAttributes);
    forEachRangeAttribute([&](auto& attribute) { attributes.addAttribute(attribute, status); });
    attributes.addAttributes({&transfer.mechanism, &transfer.condition, &transfer.usbRequestBytes,
                              &transfer.usbRequests, &transfer.memoryMapped, &transfer.onboardOnly, &isGrounded,
                              &reglitch, &coefficients, &currentUnits, &terminalConfiguration, &channelType,
                              &outputType, &resolutionUnits, &unused},
                             status);
    if (const auto setDefaults = getAOChannelInitializer(device->board, status); status.isNotFatal())
        setDefaults(attributes, status);
    coefficients.setDefaultValue({}, status);
    if (origin.first) inherit(origin.first->transfer, status);
}

void tOutputChannelExpert::inherit(tOutputTransferAttributes& first, tStatus2& status) {
    inheritValue<i32>(transfer.mechanism, first.mechanism, status);
    inheritValue<i32>(transfer.condition, first.condition, status);
    inheritValue(transfer.usbRequestBytes, first.usbRequestBytes, status);
    if (generation == tOutputGeneration::first) inheritValue(transfer.usbRequests, first.usbRequests, status);
    inheritValue(transfer.memoryMapped, first.memoryMapped, status);
    inheritValue(transfer.mayGround, first.mayGround, status);
}

nZVMEL200::iAttribute* tOutputChannelExpert::queryChannelAttributePtr(u32 id, tStatus2& status) {
    if (status.isFatal() || !device) return nullptr;
    const bool isOfOffset = id == kOutputOffsetSource || id == kOutputOffsetTerminal || id == kOutputOffsetValue;
    const bool isOfUSB =
        id == kAOUsbRequestSize || (id == kAOUsbRequestCount && generation == tOutputGeneration::first);
    const bool isHidden =
        (isOfOffset && device->board.analogOutput->offsets.size() < 2) || (isOfUSB && device->board.isPlugIn());
    auto* const own = isHidden ? nullptr : attributes.getAttribute(id, status);
    return own || !parent ? own : parent->queryChannelAttributePtr(id, status);
}

void tOutputChannelExpert::exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    attributes.exportAttributes(writer, status);
}

nZVORB100::tObject* tOutputChannelExpert::queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) {
    if (status.isFatal() || wanted != &iOutputProviderExpert::___classID)
        return tScalingChannelExpert::queryExpertInterface(wanted, status);
    return static_cast<iOutputProviderExpert*>(this);
}

const iOutputExpression* tOutputChannelExpert::getScaledOutputExpression(u32& count, tStatus2&) {
    count = 1;
    return &limitCheck;
}

void tOutputChannelExpert::_verifyAttributes(tStatus2& status) {
    bool hasChanged = false;
    forEachRangeAttribute([&](const auto& attribute) { hasChanged |= attribute.hasChanged(); });
    if (hasChanged) verifyRange(status);
    if (transfer.memoryMapped.getRequestedValue()) verifyMemoryMapping(status);
}

tOutputRangeRequest tOutputChannelExpert::getRequest() const {
    return {.limits = {minimum.getRequestedValue(), maximum.getRequestedValue()},
            .low = getIfUserSet(rangeLow),
            .high = getIfUserSet(rangeHigh),
            .reference = getIfUserSet(reference),
            .offset = getIfUserSet(offset),
            .hasExternalReference = referenceSource.getRequestedValue() == tSourceSelection::external,
            .hasExternalOffset = offsetSource.getRequestedValue() == tSourceSelection::external,
            .isAudio = isAudio,
            .defaultReference = reference.getDefaultValue()};
}

void tOutputChannelExpert::verifyRange(tStatus2& status) {
    if (status.isFatal()) return;
    if (!device) return raise(status, kNullPointer);
    range.reset();
    resolution.setActualValue(nBoards::kOutputBits);
    const tDeviceDescriptor& board = device->board;
    const tOutputRangeRequest request = getRequest();
    for (auto* terminal : {&referenceTerminal, &offsetTerminal})
        terminal->setActualValue(terminal->getRequestedValue());

    std::optional<i32> referenceCode, offsetCode;
    if (request.hasExternalReference) {
        checkDeclared(request.reference, kOutputReferenceValue, referenceSource, kExternalReferenceNeedsValue, status);
        checkExternalReference(status);
        referenceCode = resolveSourceTerminal(*device, board.getReferenceTerminals(), index, referenceTerminal, status);
    }
    if (request.hasExternalOffset) {
        checkDeclared(request.offset, kOutputOffsetValue, offsetSource, kExternalOffsetNeedsValue, status);
        offsetCode = resolveSourceTerminal(*device, board.getOffsetTerminals(), index, offsetTerminal, status);
    }
    if (status.isFatal()) return;

    tStatus2 refusal;
    tOutputRange chosen = chooseOutputRange(board, request, generation, refusal);
    if (chosen.exceedsBoard) { // reported in the user's unit
        const auto [low, high] = getOutputLimits(*board.analogOutput, request);
        constexpr double tolerance = tTolerantValue().tolerance;
        _checkValueInRange(maximum, {low, high}, tolerance, kOutputMinimum, false, status);
        _checkValueInRange(minimum, {low, high}, tolerance, kOutputMaximum, false, status);
    }
    status.merge(refusal);
    if (status.isFatal()) return;

    chosen.referenceCode = referenceCode.value_or(chosen.referenceCode);
    chosen.offsetCode = offsetCode.value_or(chosen.offsetCode);
    reference.setActualValue(chosen.reference);
    offset.setActualValue(chosen.offset);
    rangeLow.setActualValue(chosen.low);
    rangeHigh.setActualValue(chosen.high);
    minimum.setActualValue(chosen.limits.low);
    maximum.setActualValue(chosen.limits.high);
    range = chosen;
    forEachRangeAttribute([](auto& attribute) { attribute.markUnchanged(); });
}

void tOutputChannelExpert::checkExternalReference(tStatus2& status) {
    const u32 mayGround = transfer.mayGround.getRequestedValue();
    if (generation == tOutputGeneration::first && mayGround)
        raise(
            status, kGroundAndExternalReference,
            conflict(kOutputReferenceMayBeGround, mayGround).with(kOutputReferenceSource, tSourceSelection::external));
}

void tOutputChannelExpert::verifyMemoryMapping(tStatus2& status) {
    using enum tDataTransferActiveTransferMode;
    const u32 memoryMapped = transfer.memoryMapped.getRequestedValue();
    const auto mechanism = transfer.mechanism.getRequestedValue();
    bool conflicts = mechanism == dma || mechanism == interrupts;
    if (generation == tOutputGeneration::second)
        conflicts = (conflicts || mechanism == usb) && !device->board.outputPath->mapsMemoryWithBuffer;
    if (conflicts)
        raise(status, kMemoryMappedNeedsImmediate,
              conflict(kAOMemoryMapped, memoryMapped).with(kAOTransferMechanism, mechanism));
}

nZVQLR100::tDACSetup tOutputChannelExpert::_getSetup(i32 updateMode) const {
    const tOutputRange chosen = range.value_or(tOutputRange());
    return {.channel = index,
            .updateMode = updateMode,
            .polarity = chosen.isBipolar,
            .reglitch = reglitch.getRequestedValue() != 0,
            .referenceCode = chosen.referenceCode,
            .offsetCode = chosen.offsetCode};
}

// The highest code stands for one step less than the end of the range.
double tOutputChannelExpert::getCoercedMaximum(tStatus2& status) const {
    using nBoards::tOutputScalingMode;
    const tOutputRangeRequest request = getRequest();
    const tOutputScalingMode mode = device->board.analogOutput->scalingMode;
    const double belowFullScale = 1.0 - 1.0 / (range->isBipolar ? kCodes / 2 : kCodes), highest = range->limits.high;
    if (request.hasExternalReference || mode == tOutputScalingMode::belowFullScale)
        return std::min(belowFullScale * range->dac.high, highest);
    if (mode != tOutputScalingMode::wholeRange) raise(status, kOutOfRange);
    return request.hasExternalOffset && range->dac.high <= highest ? belowFullScale * highest : highest;
}

void tOutputChannelExpert::compileScaling(u32 primitive, u32 byteOffset, tStatus2& status) {
    if (status.isFatal()) return;
    if (!range) {
        raise(status, kNotKnown);
        return _addChannelNameToStatus(status);
    }
    const nBoards::tAnalogOutput& output = *device->board.analogOutput;
    tOutputLimits coerced{range->limits.low, getCoercedMaximum(status)};
    retriever->nominal = {kCodes / (range->dac.high - range->dac.low), 0.0, range->offset};
    std::vector<double> line; // constant term and gain
    retriever->computeCoefficients(line, range->referenceCode, index, status);
    const double gain = retriever->getGain(status), constant = retriever->getOffset(status);
    if (status.isFatal()) return _addChannelNameToStatus(status);

    // No code gives less than 0 does.
    if (generation == tOutputGeneration::first && output.isUnipolar && !output.isBipolar && -line[0] / line[1] > 0.0)
        coerced.minimum = -line[0] / line[1];

    using tFormat = tOutputDataSpecification::tFormat;
    samples.primitive = primitive;
    samples.byteOffset = byteOffset;
    samples.format =
        range->isBipolar && output.dacKind != nBoards::tDACKind::offsetBinary ? tFormat::i16 : tFormat::u16;
    nominalScale.setScalingValues(gain, constant);
    nominalScale.setOutput(&samples);
    calibration.setScalingValues(line[1], line[0]);
    calibration.setOutput(&nominalScale);
    limitCheck.setScaledLimits({range->limits.low, range->limits.high});
    limitCheck.setCoercedScaledLimits(coerced);
    limitCheck.setOutput(&calibration);
    coefficients.setValue(tAttributeState::byExpert, {gain * line[0] + constant, gain * line[1]}, status);
    _addChannelNameToStatus(status);
}

double tOutputChannelExpert::getCodeStep(tStatus2& status) {
    _verifyAttributes(status);
    _addChannelNameToStatus(status);
    return status.isFatal() ? 1.0 : (range->dac.high - range->dac.low) / kCodes;
}

double tOutputChannelExpert::_scaleTowardsChild(double value, u32, u32, u32*, tStatus2& status) {
    return value * getCodeStep(status);
}

double tOutputChannelExpert::_scaleTowardsParent(double value, u32, u32, u32*, tStatus2& status) {
    return value / getCodeStep(status);
}

}
