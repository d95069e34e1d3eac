#include "plugin/analog_output/channel/channel_expert.h"

#include "plugin/support/primitive_names.h"

REGISTER_CLASS(nZVQLX100, tAOChannelExpert);

namespace nZVQLX100 {

tAOChannelExpert::tAOChannelExpert(const tOutputChannelOrigin& origin, tStatus2& status) {
    _initialize(origin, tOutputGeneration::first, status);
    if (status.isFatal()) return;
    const tOutputDevice& owner = origin.device;
    const auto number = static_cast<i32>(origin.index);
    dac.initialize(owner.task, {tEnvironmentID::kKernel}, std::string(owner.board.outputPath->dac), status);
    dac.settings.identifier = {owner.guid, std::string(nPrimitives::kAOConverter), number};
    dac.settings.isOffsetBinary = owner.board.analogOutput->dacKind == nBoards::tDACKind::offsetBinary;
    writer.initialize(owner.task, {tEnvironmentID::kProcess}, std::string(owner.board.outputPath->memoryMapped),
                      status);
    writer.settings.identifier = {owner.guid, std::string(nPrimitives::kAOMemoryMappedWriter), number};
    writer.settings.channel = origin.index;
    writer.settings.isWithoutHardware = owner.isWithoutHardware;
}

void tAOChannelExpert::compileSettings(i32 updateMode, tStatus2& status) {
    if (status.isFatal()) return;
    const bool isMemoryMapped = transfer.memoryMapped.getActualValue(status) != 0;
    if (!isMemoryMapped) writer.uncommit(status);
    static_cast<nZVQLR100::tDACSetup&>(dac.settings) = _getSetup(updateMode);
    dac.commit(status);
    if (isMemoryMapped) {
        writer.settings.softwareAction =
            !writer.settings.isWithoutHardware && updateMode == nZVQLR100::tDACUpdateMode::kAtOnce;
        writer.commit(status);
    }
    _addChannelNameToStatus(status);
}

void tAOChannelExpert::releaseSettings(tStatus2& status) {
    writer.uncommit(status);
    dac.uncommit(status);
}

void tAOChannelExpert::compileScaling(u32 primitive, u32 byteOffset, tStatus2& status) {
    if (transfer.memoryMapped.getActualValue(status) != 0)
        tOutputChannelExpert::compileScaling(writer.getPrimitiveID(), 0, status);
    else
        tOutputChannelExpert::compileScaling(primitive, byteOffset, status);
}

nZVMSEL200::tTerminal tAOChannelExpert::getTerminal() const {
    return {{tEnvironmentID::kProcess}, nBoards::kOutputSampleBytes, writer.getPrimitiveID(), tStreamFlavor::output};
}

}
