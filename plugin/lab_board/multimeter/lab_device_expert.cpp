// Serves the multimeter of a lab board, which sits in a cartridge with a controller of its own.
#include "plugin/boards/lab_instruments.h"
#include "plugin/lab_board/multimeter/device_expert.h"
#include "plugin/lab_board/multimeter/lab_channel_expert.h"
#include "plugin/settings/cartridge.h"
#include "plugin/support/primitive_names.h"

namespace nZVQLX100 {

using nBoards::kLabCartridge;

class tHarloDMMDeviceExpert final : public tRegisteredDerived<tHarloDMMDeviceExpert, tDMMDeviceExpert> {
  public:
    // Raises kNullPointer without a channel.
    void compile(tStatus2& status) override {
        guarded(status, [&] {
            if (channels.empty()) return raise(status, kNullPointer);
            auto& channel = static_cast<tDMMChannelExpert&>(*channels.front());
            multimeter.settings.rangeCode = channel.compile(status);
            u32 byteOffset = 0;
            channel.buildScaledInputExpression(multimeter.getPrimitiveID(), byteOffset, status);

            compileCartridge(status);
            multimeter.settings.miscPrimitive = misc.getPrimitiveID();
            multimeter.settings.processorPrimitive = processor.getPrimitiveID();
            multimeter.settings.spiPrimitive = spi.getPrimitiveID();
            constexpr u32 kUpdateFlags = 1;
            multimeter.commit(kUpdateFlags, status);
        });
    }

  private:
    void _setUp(tStatus2& status) override {
        using namespace nPrimitives;
        initializePrimitive(multimeter, device, nZVQLR100::kMultimeterSupervisorClass, kLabMultimeter, 0, status);
        _loadConstants("nZVQLX100::tHarloDMMCalibrationDataRetriever", status);
        const i32 number = kLabCartridge.number;
        initializePrimitive(misc, device, kLabCartridge.miscSupervisorClass, kCartridgeMiscellaneous, number, status);
        initializePrimitive(processor, device, kLabCartridge.processorSupervisorClass, kCartridgeProcessor, number,
                            status);
        initializePrimitive(spi, device, kLabCartridge.spiSupervisorClass, kCartridgeSPI, number, status);
        spi.settings.s7 = 0;
    }

    std::unique_ptr<tInstrumentChannelExpert>
    _makeChannel(std::u16string_view name, const tPhysicalChannelConfiguration& physical, tStatus2& status) override {
        _refuseSecondChannel(name, physical, status);
        return std::make_unique<tHarloDMMChannelExpert>();
    }

    void compileCartridge(tStatus2& status) {
        const nBoards::tDruvenFirmware* firmware = nBoards::findDruvenFirmware(kLabCartridge.firmware, status);
        if (!firmware) return;
        processor.settings.programWords.assign(firmware->words.begin(), firmware->words.end());
        processor.settings.r1 = firmware->secondParameter;
        processor.settings.r2 = firmware->firstParameter;

        misc.settings.c3 = 1;
        misc.settings.resolution = device.board->getMultimeter()->bits;
        misc.settings.c6 = 0;

        spi.settings.s1 = 1;
        spi.settings.s2 = kLabCartridge.controllerWords[0];
        spi.settings.s3 = static_cast<i32>(kLabCartridge.controllerWords[1]);
        spi.settings.s4 = kLabCartridge.controllerWords[3];

        processor.commit(status);
        misc.commit(status);
        spi.commit(status);
    }

    // The multimeter converts whenever it is committed; it is neither started nor stopped.
    void _addOperations(tStep step, tOperations& operations, tStatus2& status) override {
        if (step == tStep::start || step == tStep::stop) return;
        const auto add = [&](const auto& manager) {
            if (manager.isCommitted()) _addOperationsOf(manager.getPrimitiveID(), step, operations, status);
        };
        if (step == tStep::uncommit) add(multimeter);
        add(misc);
        add(spi);
        add(processor);
        if (step == tStep::commit) add(multimeter);
    }

    tSettingsManager<nZVQLR100::tBROVOCartridgeMiscSettings> misc;
    tSettingsManager<nZVQLR100::tBROVOCartridgeProcessorSettings> processor;
    tSettingsManager<nZVQLR100::tBROVOCartridgeSPISettings> spi;
};

}

REGISTER_CLASS(nZVQLX100, tHarloDMMDeviceExpert);
