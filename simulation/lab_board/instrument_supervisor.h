#pragma once
// What the kernel-side supervisors of the lab board's instruments have in common. Settings take effect at the commit
// operation, which also takes the instrument (kWrongState while another task has it). A reservation changes nothing.

#include "framework/runtime/kernel.h"
#include "simulation/computer.h"
#include "simulation/supervisors/holds.h"
#include "simulation/supervisors/sent_settings.h"

namespace nSimulation {

// Gives null for a class that is not among these supervisors.
std::unique_ptr<nZVMRL100::iKernelSupervisor> createInstrumentSupervisor(std::string_view className, u32 runtimeID,
                                                                         tComputer& computer);

// The parts are numbers among the holds of the board. The supplies follow each other.
enum class tInstrumentPart : u32 {
    multimeter = tFirstHold::instrument,
    misc,
    processor,
    spi,
    generator,
    negativeSupply
};

class tInstrumentSupervisor : public nZVMRL100::iKernelSupervisor {
  public:
    using tBlock = nZVMRL100::tFixedSizeControlParameterBlock;
    // The supervisors of a runtime, by the ID of their primitive.
    using tSiblings = std::map<u32, tInstrumentSupervisor*>;

    tInstrumentSupervisor(tComputer& owner, u32 runtimeID);
    ~tInstrumentSupervisor() override;

    void control(u32 request, tBlock* in, tBlock* out, tStatus2& status) final;
    void enter(u32 phase, tStatus2& status) final;

    tBoard& getBoard() const { return *board; }
    tInstrumentPart getPart() const { return part; }
    bool isCommitted() const { return committed; }

  protected:
    // The settings name the board. One without instruments gives kNoDevice.
    template <class Fields>
    Fields receive(std::span<const u8> externalForm, tInstrumentPart firstPart, u32 partCount, tStatus2& status) {
        u32 primitiveID = kNoPrimitive;
        Fields settings = readSettings<Fields>(externalForm, primitiveID, status);
        bind(settings.identifier, primitiveID, firstPart, partCount, status);
        return settings;
    }
    // Whether that primitive of the runtime is that part of the same board, and committed.
    bool isSiblingCommitted(u32 primitiveID, tInstrumentPart wanted) const;

    // These run with the board's lock held.
    virtual void commit(tStatus2&) {}
    virtual void start(tStatus2&) {}
    virtual void stop() {}
    virtual void answer(u32, tBlock&, tBlock&, tStatus2& status) { raise(status, kOutOfRange); }

  private:
    void bind(const tGeneralIdentifier& identifier, u32 primitiveID, tInstrumentPart firstPart, u32 partCount,
              tStatus2& status);
    void serve(u32 request, tBlock* in, tBlock* out, tStatus2& status);

    tComputer& computer;
    const std::shared_ptr<tSiblings> siblings;
    tBoard* board = nullptr;
    tInstrumentPart part{};
    bool committed = false;
};

}
