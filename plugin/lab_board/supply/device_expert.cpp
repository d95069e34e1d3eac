// Serves the power supply of a lab board in a task. A write is one frame, with a code for each channel in their order.
#include "plugin/lab_board/instrument/device_expert.h"

#include "framework/streaming/terminal.h"
#include "plugin/boards/lab_instruments.h"
#include "plugin/lab_board/supply/channel_expert.h"

namespace nZVQLX100 {

using nBoards::kLabSupply;

// Owns the primitive that transfers the frame, while each channel expert owns the primitive of its
// channel. Setup initializes the transfer; compile then gives each channel its place in the frame
// and tells the transfer which channels belong to it.
class tVPSDeviceExpert final
    : public tRegisteredDerived<tVPSDeviceExpert, tInstrumentDeviceExpert, iTerminalProviderExpert> {
  public:
    void compile(tStatus2& status) override {
        guarded(status, [&] {
            const bool hasSeveral = channels.size() > 1;
            std::vector<u32> primitives;
            for (u32 i = 0; i < channels.size(); ++i) {
                tVPSChannelExpert& channel = getChannel(i);
                channel.compileChannel(hasSeveral, status);
                // The code of channel i starts at i times the width of one code: with a width of
                // 2, the third channel starts at byte 4. This must follow the same order as the
                // list of primitives.
                channel.buildOutputChain(transfer.getPrimitiveID(), i * kLabSupply.rawDataWidth, status);
                primitives.push_back(channel.getPrimitiveID());
            }
            transfer.settings.channels = std::move(primitives);
            transfer.settings.multiChannel = hasSeveral;
            transfer.settings.rawDataWidth = kLabSupply.rawDataWidth;
            // Committed after the loop, because its settings need the primitive of every channel.
            transfer.commit(status);
        });
    }

    nZVMEL200::iAttribute* queryDeviceAttributePtr(u32 id, tStatus2& status) override {
        // An ID that is unknown here is passed to the parent. Without a parent, the result is
        // null.
        nZVMEL200::iAttribute* const own = getAttribute(id, status);
        return own || !parent ? own : parent->queryDeviceAttributePtr(id, status);
    }

    // The width of a terminal is that of a whole frame.
    bool addTerminals(iItemAdder<nZVMSEL200::tTerminal>& terminals, tStatus2& status) override {
        const u32 frame = kLabSupply.rawDataWidth * static_cast<u32>(channels.size());
        // Names the same primitive that compile hands to the channels as the target of their
        // codes, so data sent to this terminal and the scaled samples meet in one frame.
        terminals.add({{tEnvironmentID::kKernel}, frame, transfer.getPrimitiveID(), tStreamFlavor::output}, status);
        return status.isNotFatal();
    }

  private:
    void _setUp(tStatus2& status) override {
        transfer.initialize(*device.task, {tEnvironmentID::kKernel},
                            std::string(nZVQLR100::kSupplyTransferSupervisorClass), status);
    }

    std::unique_ptr<tInstrumentChannelExpert> _makeChannel(std::u16string_view, const tPhysicalChannelConfiguration&,
                                                           tStatus2& status) override {
        // The constants are requested while channels are made, well before buildOutputChain
        // retrieves them.
        _loadConstants("nZVQLX100::tHarloVPSCalibrationDataRetriever", status);
        return std::make_unique<tVPSChannelExpert>();
    }

    void _addOperations(tStep step, tOperations& operations, tStatus2& status) override {
        for (u32 i = 0; i < channels.size(); ++i)
            _addOperationsOf(getChannel(i).getPrimitiveID(), step, operations, status);
    }

    // The cast holds because _makeChannel creates no other type of channel.
    tVPSChannelExpert& getChannel(u32 index) { return static_cast<tVPSChannelExpert&>(*channels[index]); }

    tSettingsManager<nZVQLR100::tVPSTransferSettings> transfer;
};

}

REGISTER_CLASS(nZVQLX100, tVPSDeviceExpert);
