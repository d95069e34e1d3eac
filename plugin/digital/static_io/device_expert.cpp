/*
 * Plugs this plug-in's capabilities and settings builder into the framework's digital device
 * expert, and adds a check of output lines after the framework's own compilation.
 */
#include "plugin/digital/static_io/device_expert.h"

#include "framework/status/catalogue/digital.h"
#include "plugin/digital/static_io/settings_builder.h"

REGISTER_CLASS(nZVQLX100, tQIODigDeviceExpert);

namespace nZVQLX100 {

std::unique_ptr<nZVCDX100::tDigDeviceCapabilities> tQIODigDeviceExpert::_createDeviceCapabilities() {
    return std::make_unique<tQIODigDeviceCapabilities>();
}

std::unique_ptr<nZVCDX100::tImmedDigSettingsBuilder> tQIODigDeviceExpert::_createImmedSettingsBuilder() {
    return std::make_unique<tQIODigSettingsBuilder>();
}

void tQIODigDeviceExpert::compile(tStatus2& status) {
    tDigDeviceExpert::compile(status);
    guarded(status, [&] { _verifyOutputLines(status); });
}

void tQIODigDeviceExpert::_verifyOutputLines(tStatus2& status) {
    // The cast relies on _createDeviceCapabilities, which makes objects of this class.
    const auto* const device = castTo<tQIODigDeviceCapabilities>(capabilities.get(), status);
    if (!device || !group->isOutput()) return;
    const tDeviceDescriptor* const board = device->getDeviceRecord(status);
    if (!board) return;
    for (const nBoards::tDigitalChannel& port : board->channels.digital)
        for (u32 number = 0; const nBoards::tDigitalChannel& entry : port.getLines()) {
            // The number advances for lines outside the task too, for which find gives null. It
            // thus stays in step with the board's list, whose first line in a port is 0.
            const nZVCDX100::tLineNode* const line = tree->find(port.index, number++);
            if (line && !supports(entry.measurements, nBoards::nMeasurement::digitalOutput))
                return raise(status, kLineIsInputOnly,
                             aboutDevice(device->getGUID()).add(tReportKey::physicalChannel, line->caps.name));
        }
}

}
