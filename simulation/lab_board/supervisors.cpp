// The kernel-side supervisors of the multimeter and its cartridge, of the generator, and of the supplies.
#include "framework/status/catalogue/transfer.h"
#include "framework/streaming/stream.h"
#include "plugin/boards/lab_instruments.h"
#include "plugin/settings/fields/cartridge.h"
#include "plugin/support/terminal_names.h"
#include "simulation/lab_board/instrument_supervisor.h"
#include "simulation/lab_board/instruments.h"
#include "simulation/supervisors/runtime_state.h"
#include "simulation/supervisors/supervisor_class.h"

#include <cstring>

namespace nSimulation {
namespace {

using namespace nZVQLR100;
using namespace nInstrumentRequest;
using nBoards::kLabCartridge;
using tBlock = tInstrumentSupervisor::tBlock;

template <class Fields, tInstrumentPart firstPart, u32 partCount = 1> class tSupervisorOf
    : public tInstrumentSupervisor {
  public:
    using tInstrumentSupervisor::tInstrumentSupervisor;
    void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
        settings = receive<Fields>(externalForm, firstPart, partCount, status);
    }

  protected:
    tLabInstruments& getInstruments() const { return *getBoard().instruments; }
    Fields settings;
};

// Whether the multimeter can work with these settings of its cartridge.
bool isUsable(const tBROVOCartridgeMiscFields& misc) { return misc.resolution == nBoards::kLabMultimeter.bits; }
bool isUsable(const tBROVOCartridgeSPIFields& spi) {
    return spi.s2 == kLabCartridge.controllerWords[0] && spi.s4 == kLabCartridge.controllerWords[3];
}
bool isUsable(const tBROVOCartridgeProcessorFields& processor) {
    tStatus2 status;
    return std::ranges::equal(processor.programWords,
                              nBoards::findDruvenFirmware(kLabCartridge.firmware, status)->words);
}

template <class Fields, tInstrumentPart ownPart> class tCartridgeSupervisor final
    : public tSupervisorOf<Fields, ownPart> {
  public:
    using tSupervisorOf<Fields, ownPart>::tSupervisorOf;

  private:
    void commit(tStatus2& status) override {
        if (!isUsable(this->settings)) raise(status, kOutOfRange);
    }
};

class tMultimeterSupervisor final : public tSupervisorOf<tDMMFields, tInstrumentPart::multimeter>,
                                    public nZVORB100::tInterface<tMultimeterSupervisor, nZVMSRL100::iInputStream> {
  public:
    using tSupervisorOf::tSupervisorOf;
    nZVORB100::tObject* getStream() override { return this; }

    u32 read(u32 reads, u32, std::span<u8> buffer, nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status) override {
        waitForWaveform();
        const std::lock_guard guard(getBoard().lock);
        if (!isCommitted() || !isSiblingCommitted(settings.miscPrimitive, tInstrumentPart::misc) ||
            !isSiblingCommitted(settings.processorPrimitive, tInstrumentPart::processor) ||
            !isSiblingCommitted(settings.spiPrimitive, tInstrumentPart::spi))
            raise(status, kWrongState);
        if (reads > buffer.size() / sizeof(u32)) raise(status, kOutOfRange);
        if (callbacks && reads > 0 && status.isNotFatal()) {
            callbacks->setTimestamp(getClock().getTime(), status);
            callbacks->setSampleInterval({}, status);
        }
        if (status.isFatal()) return 0;
        for (u32 i = 0; i < reads; ++i) {
            // An output may be running.
            const u32 code = getInstruments().multimeter.convert(getBoard().terminals.subsystems.catchUp());
            std::memcpy(&buffer[i * sizeof code], &code, sizeof code);
        }
        position += reads;
        return reads;
    }
    u32 getBufferedCount(tStatus2& status) override {
        raise(status, kNeedsBuffer);
        return 0;
    }
    u64 getPosition() override { return position; }
    void restart() override { position = 0; }

  private:
    void commit(tStatus2& status) override { getInstruments().multimeter.selectRange(settings.rangeCode, status); }

    // An output that has just begun to play, or does so after a delay. Others may use the board in the meantime.
    void waitForWaveform() const {
        for (int waits = 0; waits < 2; ++waits) {
            const tBoardTime now = getBoard().terminals.subsystems.catchUp();
            const tBoardTime ready = getInstruments().multimeter.getReadyTime();
            if (ready <= now) return;
            getClock().sleep((ready - now) / kNanosecond + 1);
        }
    }

    u64 position = 0;
};

// The requests that generator and supplies share.
void answerForOutput(tInstrumentOutput& output, u16 presentCode, u32 request, tBlock& in, tBlock& out,
                     tStatus2& status) {
    switch (request) {
    case kSetState:
        if (in.getSize() != 5) return raise(status, kOutOfRange);
        output.state = in.readU8(status);
        output.lowestCode = in.readU16(status);
        output.highestCode = in.readU16(status);
        return;
    case kGetState: return out.writeU8(output.state, status);
    case kGetCode: return out.writeU16(presentCode, status);
    case kGetWord: return out.writeU32(output.word, status);
    default: raise(status, kOutOfRange);
    }
}

class tGeneratorSupervisor final : public tSupervisorOf<tFGenFields, tInstrumentPart::generator> {
  public:
    using tSupervisorOf::tSupervisorOf;
    ~tGeneratorSupervisor() override {
        if (!isCommitted()) return;
        const std::lock_guard guard(getBoard().lock);
        stop();
    }

  private:
    void commit(tStatus2& status) override {
        if (!getBoard().router.find(std::u16string(nTerminals::kLabGeneratorInternal)))
            return raise(status, kWrongState);
        getInstruments().generator.setUp(settings, status);
    }
    void start(tStatus2&) override { getInstruments().generator.start(getBoard().getTime()); }
    void stop() override { getInstruments().generator.stop(); }

    void answer(u32 request, tBlock& in, tBlock& out, tStatus2& status) override {
        tGenerator& generator = getInstruments().generator;
        const tFGenFields& present = generator.getSettings();
        if (request == kGetTuningWord) return out.writeU32(present.frequency, status);
        if (request == kGetFunctionType) return out.writeU32(present.functionType, status);
        answerForOutput(generator, present.amplitude, request, in, out, status);
    }
};

class tSupplySupervisor final : public tSupervisorOf<tVPSFields, tInstrumentPart::negativeSupply, 2> {
  public:
    using tSupervisorOf::tSupervisorOf;
    tSupply& getSupply() const { return getInstruments().supplies[settings.identifier.number]; }

  private:
    void answer(u32 request, tBlock& in, tBlock& out, tStatus2& status) override {
        answerForOutput(getSupply(), getSupply().getCode(), request, in, out, status);
    }
};

// Hands each code of a frame to the channel at that place of its list.
class tSupplyTransferSupervisor final
    : public nZVMRL100::iKernelSupervisor,
      public nZVORB100::tInterface<tSupplyTransferSupervisor, nZVMSRL100::iOutputStream> {
  public:
    tSupplyTransferSupervisor(tComputer&, u32 runtimeID)
        : siblings(getRuntimeState<tInstrumentSupervisor::tSiblings>(runtimeID)) {}

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
        settings = readSettings<tVPSTransferFields>(externalForm, status);
        if (settings.rawDataWidth != sizeof(u16)) raise(status, kOutOfRange);
    }
    void control(u32, tBlock*, tBlock*, tStatus2& status) override { raise(status, kOutOfRange); }
    void enter(u32, tStatus2&) override {}
    nZVORB100::tObject* getStream() override { return this; }

    u32 write(u32 writes, u32, std::span<const u8> values, tStatus2& status) override {
        if (writes * settings.channels.size() * sizeof(u16) > values.size()) raise(status, kOutOfRange);
        const u8* next = values.data();
        for (u32 done = 0; done < writes; ++done)
            for (const u32 channel : settings.channels) {
                if (status.isNotFatal()) writeChannel(channel, static_cast<u16>(next[0] | next[1] << 8), status);
                if (status.isFatal()) return done;
                next += sizeof(u16);
            }
        return writes;
    }
    u32 getBufferedCount(tStatus2&) override { return 0; }

  private:
    void writeChannel(u32 primitiveID, u16 code, tStatus2& status) const {
        const auto found = siblings->find(primitiveID);
        const auto* channel = found == siblings->end() ? nullptr : dynamic_cast<tSupplySupervisor*>(found->second);
        if (!channel || !channel->isCommitted()) return raise(status, kWrongState);
        if (code > kHighestInstrumentCode) return raise(status, kOutOfRange);
        const std::lock_guard guard(channel->getBoard().lock);
        channel->getSupply().write(code);
    }

    const std::shared_ptr<tInstrumentSupervisor::tSiblings> siblings;
    tVPSTransferFields settings;
};

// clang-format off
constexpr tSupervisorClass kClasses[]{
    {kMultimeterSupervisorClass,             create<tMultimeterSupervisor>},
    {kLabCartridge.miscSupervisorClass,      create<tCartridgeSupervisor<tBROVOCartridgeMiscFields, tInstrumentPart::misc>>},
    {kLabCartridge.processorSupervisorClass, create<tCartridgeSupervisor<tBROVOCartridgeProcessorFields, tInstrumentPart::processor>>},
    {kLabCartridge.spiSupervisorClass,       create<tCartridgeSupervisor<tBROVOCartridgeSPIFields, tInstrumentPart::spi>>},
    {kGeneratorSupervisorClass,              create<tGeneratorSupervisor>},
    {kSupplySupervisorClass,                 create<tSupplySupervisor>},
    {kSupplyTransferSupervisorClass,         create<tSupplyTransferSupervisor>},
};
// clang-format on

}

std::unique_ptr<nZVMRL100::iKernelSupervisor> createInstrumentSupervisor(std::string_view className, u32 runtimeID,
                                                                         tComputer& computer) {
    return createFromTable(kClasses, className, runtimeID, computer);
}

}
