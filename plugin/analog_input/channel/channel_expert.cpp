/*
 * Sets up one analog-input channel and answers requests for its attributes and accessory
 * interfaces. Setup fills a single attribute map from the sub-experts, the channel's own members
 * and the initializers chosen by board and sensor, then takes over transfer settings from the
 * task's first channel. Later queries look in that map only where the board offers the attribute,
 * and otherwise climb to the parent expert. The device pointer marks whether setup has begun:
 * without it an attribute query returns null. The wiring and the two accessory protocols are
 * created only when first requested.
 */
#include "plugin/analog_input/channel/channel_expert.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/transfer.h"
#include "plugin/analog_input/attribute_lists.h"
#include "plugin/boards/attributes/initializers.h"
#include "plugin/boards/attributes/sensor_lists.h"

#include <cmath>

namespace nZVQLX100 {

void tAIChannelExpert::initialize(const tInputDevice& inputDevice, std::u16string_view name,
                                  const tPhysicalChannelConfiguration& physical, iChannelExpert* parentExpert,
                                  tAIChannelExpert* firstChannel, tStatus2& status) {
    if (status.isFatal()) return;
    tScalingChannelExpert::initialize(name, inputDevice.task, parentExpert, status);
    // Only the address is kept, so the device must outlive the channel.
    device = &inputDevice;
    const auto& input = *device->board.analogInput;
    sampleSize = input.sampleBytes;
    // Left-justified codes are too large by a power of two: 2-byte samples with 12 bits give 2^(16
    // - 12) = 16. On other boards the factor stays 1.
    if (input.conditioning.isLeftJustified) leftShift = std::ldexp(1.0, static_cast<int>(8 * sampleSize - input.bits));

    // The map comes first because each sub-expert below is handed it. The terminal must also
    // precede the auto zero, which is given the terminal.
    attributes.initialize(&device->task, kAIChannelAttributes);
    terminal.initialize(*device, name, physical, attributes, status);
    coupling.initialize(*device, attributes, status);
    resistance.initialize(*device, attributes, status);
    bridge.initialize(attributes, status);
    filter.initialize(*device, attributes, status);
    excitation.initialize(*device, attributes, status);
    interval.initialize(*device, *this, attributes, status);
    autoZero.initialize(*device, name, terminal, attributes, status);
    // These have to be in the map before the initializers below run, since those are given only
    // the map and not the channel.
    attributes.addAttributes({&timingMode,
                              &coldJunctionChannel,
                              &offset,
                              &text6438,
                              &channelType,
                              &coldJunctionCapability,
                              &builtInSensor,
                              &word9048,
                              &transferMechanism,
                              &requestCondition,
                              &samplesInFIFO,
                              &scanWord,
                              &isMemoryMapped,
                              &word6392,
                              &shunt,
                              &nativeUnits,
                              &word12692,
                              &justification,
                              &rawSampleBits,
                              &usedCoefficients,
                              &coldJunctionCoefficients,
                              &sensorRangesClass,
                              &trackHoldSettling,
                              &usbRequests,
                              &usbRequestBytes,
                              &word10748,
                              &sharing},
                             status);
    if (status.isFatal()) return;

    getAIChannelInitializer(device->board, status)(attributes, status);
    getSensorChannelInitializer(terminal.getChannel(), status)(attributes, status);
    // Real coefficients arrive only when the scaling is built; until then the default is an empty
    // list.
    usedCoefficients.setDefaultValue({}, status);
    coldJunctionCoefficients.setDefaultValue({}, status);
    // Comes last, so that the first channel's transfer values stand over what the initializers
    // have set.
    if (firstChannel) _shareWith(*firstChannel, status);
}

void tAIChannelExpert::_shareWith(tAIChannelExpert& first, tStatus2& status) {
    // Copies one attribute as an actual value, and only if it could be read. The id is noted as
    // inherited if the first channel has a value other than the default, or had itself inherited
    // the attribute.
    const auto copy = [&](auto tAIChannelExpert::*attribute) {
        const auto value = (first.*attribute).getActualValue(status);
        if (status.isNotFatal()) (this->*attribute).setActualValue(value);
        const u32 id = (first.*attribute).getID();
        if (!(first.*attribute).isDefault() || std::ranges::count(first.inherited, id)) inherited.push_back(id);
    };
    copy(&tAIChannelExpert::transferMechanism);
    copy(&tAIChannelExpert::isMemoryMapped);
    copy(&tAIChannelExpert::requestCondition);
    copy(&tAIChannelExpert::usbRequestBytes);
    copy(&tAIChannelExpert::usbRequests);
}

// What the board has no use for is left to the parents.
bool tAIChannelExpert::_isOffered(u32 id) const {
    const auto& input = *device->board.analogInput;
    const auto& conditioning = input.conditioning;
    // An id without a case counts as offered, so a new attribute that only some boards support
    // needs a case here. The bridge, resistance and shunt cases also ask the terminal, which must
    // be initialized by then.
    switch (id) {
    case kADCTimingMode: return !conditioning.timingModes.empty();
    case kOption10748:
    case kColdJunctionCoefficients: return false; // for boards with constants of their own for cold junctions
    case kAIUsbRequestSize:
    // On other buses both attributes are still in the map and still copied between channels, but
    // queries for them pass to the parent.
    case kAIUsbRequestCount: return device->board.bus == nBoards::tBus::usb;
    case kAITransferThreshold: return input.hasTransferThreshold;
    case kFilterCutoff: return !input.filterCutoffs.empty();
    case kBridgeConfiguration: // the bridge
    case kShuntCalibration:
    case kBridgeResistance:
    case kShuntCalibrationSelect: return isBridge(input, terminal.getSignalKind());
    case kExcitationSource: // the excitation
    case kExcitationValue:
    case kExcitationQuantity:
    case kExcitationDCorAC:
    case kExcitationUsedInScaling:
    case kExcitationScalingValue: return conditioning.excitation.has_value();
    case kResistanceConfiguration: return isResistance(input, terminal.getSignalKind());
    case kInputShunt: return _hasShunt();
    default: return true;
    }
}

nZVMEL200::iAttribute* tAIChannelExpert::queryChannelAttributePtr(u32 id, tStatus2& status) {
    if (status.isFatal() || !device) return nullptr;
    nZVMEL200::iAttribute* own = nullptr;
    if (tAIWiringSubExpert::answers(id)) {
        // The sub-expert is kept after the first request, while the terminal numbers are fetched
        // anew for each query.
        if (!wiring) wiring.emplace().initialize(*device, attributes, status);
        own = wiring->queryAttribute(id, terminal.getTerminalNumbers(status), status);
    } else if (_isOffered(id))
        own = attributes.getAttribute(id, status);
    // No error is raised here for an id that nobody answers: without a parent the result is simply
    // null.
    return own || !parent ? own : parent->queryChannelAttributePtr(id, status);
}

nZVMEL200::iAttribute* tAIChannelExpert::queryChannelAttributePtr(u32 id, std::u16string_view name, tStatus2& status) {
    // A query by name skips this channel's own map and goes straight to the parent.
    return parent && status.isNotFatal() ? parent->queryChannelAttributePtr(id, name, status) : nullptr;
}

void tAIChannelExpert::exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    attributes.exportAttributes(writer, status);
    if (parent && status.isNotFatal()) parent->exportChannelAttributes(writer, status);
}

nZVORB100::tObject* tAIChannelExpert::queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    if (wanted == &nZVMSEL200::iInputProviderExpert::___classID)
        return static_cast<nZVMSEL200::iInputProviderExpert*>(this);
    if (wanted == &iSynchronousScanningProtocol::___classID) {
        // Asking has a lasting effect: the first request creates the protocol and attaches it to
        // the terminal, and from then on the compile steps can see that an accessory is present.
        // Later requests return the same object, which the channel owns.
        if (!scanning) terminal.attach(&scanning.emplace());
        return &*scanning;
    }
    if (wanted == &iTrackHoldProtocol::___classID) return trackHold ? &*trackHold : &trackHold.emplace();
    return tScalingChannelExpert::queryExpertInterface(wanted, status);
}

}

REGISTER_CLASS(nZVQLX100, tAIChannelExpert);
