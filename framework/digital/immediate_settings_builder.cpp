/*
 * Turns the line tree into one set of primitive settings for each port. The settings managers are
 * kept by port number from one compile to the next; compile fills and commits them and writes each
 * primitive's ID back into its subdevice. The commit and uncommit operations are then made from
 * the same managers.
 */
#include "framework/digital/immediate_settings_builder.h"

namespace nZVCDX100 {

void tImmedDigSettingsBuilder::initialize(const tDigBuilderContext& parts, std::string_view name) {
    context.emplace(parts);
    primitiveName = name;
}

void tImmedDigSettingsBuilder::compile(tStatus2& status) {
    for (auto& [number, subdevice] : context->tree.getSubdevices()) {
        if (status.isFatal()) return;
        auto& port = ports[number];
        // The manager outlives the compile and the tristate mask below is only added to, so
        // without clearing the fields a line that is no longer tristated would keep its bit.
        nZVCDR110::tImmedDigFields& settings = port.settings.fields() = {};
        settings.lineMask = subdevice.getLineMask();
        settings.isOutput = context->group.isOutput();
        for (const auto& [lineNumber, line] : subdevice.lines)
            if (line->isTristated) settings.tristateMask |= line->getMask();
        std::string supervisor = _populateIDAndAdditionalSettings(settings, subdevice, status);
        // Only a manager without a primitive is initialized; later compiles keep the ID and just
        // commit the new settings.
        if (port.getPrimitiveID() == kNoPrimitive)
            port.initialize(context->task, {tEnvironmentID::kKernel}, std::move(supervisor), status);
        port.commit(status);
        subdevice.primitiveID = port.getPrimitiveID();
    }
    // An error in the last port also leads here, but add ignores a fatal status.
    context->controlProvider.add(*this, status);
}

std::string tImmedDigSettingsBuilder::_populateIDAndAdditionalSettings(nZVCDR110::tImmedDigFields& settings,
                                                                       const tSubdeviceNode& subdevice, tStatus2&) {
    settings.identifier = {context->capabilities.getGUID(), primitiveName, static_cast<i32>(subdevice.port.number)};
    return std::string(nZVCDR110::kImmedDigSupName);
}

void tImmedDigSettingsBuilder::removeSubdevice(const tSubdeviceNode& subdevice, tStatus2& status) {
    if (status.isNotFatal()) ports.erase(subdevice.port.number);
}

void tImmedDigSettingsBuilder::addCommitControlOperations(tOperations& operations, tStatus2& status) {
    for (const auto& [number, port] : ports)
        operations.add({port.getPrimitiveID(), tControlOperation::kCommit}, status);
}

void tImmedDigSettingsBuilder::addUncommitControlOperations(tOperations& operations, tStatus2& status) {
    for (const auto& [number, port] : ports)
        operations.add({port.getPrimitiveID(), tControlOperation::kUncommit}, status);
}

}
