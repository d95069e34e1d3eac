/*
 * Keeps one settings manager for each of four primitives, plus one buffered stream, and turns the
 * plan found in the line tree into their settings. The protected methods serve a derived builder:
 * _initialize() binds everything to the task and device, _keepOnly() releases paths that the plan
 * does not use, and the _describe methods fill the fields of the chosen one. When control
 * operations are requested, the step lists are walked in order, and a step takes effect only if
 * its part is committed at that moment. The commit state therefore links the two halves.
 */
#pragma once
// What the stream builders of both directions have in common: the primitives of the three transfer paths, the buffered
// stream and the control lists.

#include "framework/digital/stream_builder.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/streaming/dma_expert.h"
#include "plugin/digital/clocked/control_lists.h"
#include "plugin/digital/clocked/device_capabilities.h"
#include "plugin/digital/clocked/line_tree.h"
#include "plugin/experts/stream_rules.h"
#include "plugin/settings/fields/transfer_words.h"
#include "plugin/support/primitive_names.h"

namespace nZVQLX100 {

// Views are enough here, since _initializeManager() copies each name into a string of its own.
struct tCDIOPrimitiveNames {
    std::string_view fifo, interruptTransfer, immediateTransfer, dmaTransfer;
};

template <class FIFO, class Interrupt, class Immediate, class DMA, class BufferedStream> class tCDIOStreamBuilder
    : public nZVORB100::tInterface<tCDIOStreamBuilder<FIFO, Interrupt, Immediate, DMA, BufferedStream>,
                                   nZVCDX100::iDigStreamBuilder, iControlProviderExpert> {
  public:
    using tOperations = iControlProviderExpert::tOperations;

    // The next compile releases whatever names a port that is gone.
    void removeSubdevice(const nZVCDX100::tSubdeviceNode&, tStatus2&) override {}

    // This method and the next three differ only in the list they walk and in the member function
    // of the stream that supplies its own operations.
    void addCommitControlOperations(tOperations& operations, tStatus2& status) override {
        add(lists.commit, &BufferedStream::addCommitControlOperations, operations, status);
    }
    void addStartControlOperations(tOperations& operations, tStatus2& status) override {
        add(lists.start, &BufferedStream::addStartControlOperations, operations, status);
    }
    void addStopControlOperations(tOperations& operations, tStatus2& status) override {
        add(lists.stop, &BufferedStream::addStopControlOperations, operations, status);
    }
    void addUncommitControlOperations(tOperations& operations, tStatus2& status) override {
        add(lists.uncommit, &BufferedStream::addUncommitControlOperations, operations, status);
    }

  protected:
    using tMechanism = tCDIOTransfer::tMechanism;

    // Keeps a reference to the lists, so they must outlive the builder.
    explicit tCDIOStreamBuilder(const tCDIOControlLists& steps) : lists(steps) {}

    // The member pointer selects the supervisors of one direction from the clocked record, which
    // lets the same code serve input and output. A fatal status leaves the context empty and the
    // managers uninitialized, so nothing else here may be used after a failure.
    void _initialize(const nZVCDX100::tDigBuilderContext& parts,
                     const nBoards::tClockedSupervisors* nBoards::tClockedDigital::*direction,
                     const tCDIOPrimitiveNames& names, tStatus2& status) {
        plan = findPlan(parts.tree, status);
        device = castTo<tCDIODeviceCapabilities>(&parts.capabilities, status);
        if (device && !device->getClockedRecord()) raise(status, kNullPointer);
        if (status.isFatal()) return;
        // Must come before the managers are initialized, because _initializeManager() takes the
        // task from the context.
        context.emplace(parts);
        board = device->getDeviceRecord(status);
        sampleBytes = board->clockedDigital->sampleBytes;
        const nBoards::tClockedSupervisors& supervisors = *(*board->clockedDigital.*direction);
        _initializeManager(fifo, supervisors.fifo, names.fifo, status);
        _initializeManager(interrupt, supervisors.interruptTransfer, names.interruptTransfer, status);
        _initializeManager(immediate, supervisors.immediateTransfer, names.immediateTransfer, status);
        _initializeManager(dma, supervisors.dmaTransfer, names.dmaTransfer, status);
        stream.initialize(parts.task, status);
    }
    template <class Settings> void _initializeManager(tSettingsManager<Settings>& manager, std::string_view supervisor,
                                                      std::string_view name, tStatus2& status) const {
        manager.initialize(context->task, {tEnvironmentID::kKernel}, std::string(supervisor), status);
        manager.settings.identifier = {device->getGUID(), std::string(name), 0};
    }
    // Resets all fields but the identifier.
    template <class Settings> static auto& _resetFields(tSettingsManager<Settings>& manager) {
        // Starting from fresh fields keeps values of an earlier compile from surviving in fields
        // that the caller does not set. The returned reference is to the stored fields, so the
        // caller edits the settings in place.
        auto& fields = manager.settings.fields();
        std::remove_reference_t<decltype(fields)> fresh;
        fresh.identifier = fields.identifier;
        return fields = std::move(fresh);
    }

    // Releases the paths of the other mechanisms; without one, the FIFO as well.
    void _keepOnly(std::optional<tMechanism> kept) {
        using nZVCDX100::uncommitDroppingErrors;
        // DMA and USB share the same manager, so either mechanism keeps it. An empty optional
        // equals no mechanism, which makes each comparison below choose release.
        const bool keepsDMA = kept == tMechanism::dma || kept == tMechanism::usb;
        if (kept != tMechanism::interrupts) uncommitDroppingErrors(interrupt);
        if (!keepsDMA) uncommitDroppingErrors(dma);
        // The stream serves both buffered paths and goes only when neither is kept. It is released
        // after the interrupt and DMA primitives, whose settings hold its primitive IDs.
        if (!keepsDMA && kept != tMechanism::interrupts)
            nZVCDX100::runDroppingErrors([&](tStatus2& own) { stream.release(own); });
        if (kept != tMechanism::immediate) uncommitDroppingErrors(immediate);
        // The FIFO goes last because the interrupt and immediate settings refer to its ID. It
        // stays when switching between mechanisms.
        if (!kept) uncommitDroppingErrors(fifo);
    }

    // Resets the fields of the buffered stream and sets its size; raises kDoesNotFit when that has more than 32 bits.
    auto& _describeStream(tStatus2& status) {
        // The limit is checked on the 64-bit size, before the cast below would cut it: 4294967296
        // scans would become 0.
        if (plan->bufferSize > std::numeric_limits<u32>::max()) raise(status, kDoesNotFit);
        // Clears the transfer words too, so a path that adds none does not inherit those of an
        // earlier DMA transfer.
        stream.getTransfer() = {};
        auto& fields = stream.getStream() = {};
        fields.bufferScans = static_cast<u32>(plan->bufferSize);
        fields.bytesPerScan = sampleBytes;
        return fields;
    }
    // Adds the words of a DMA or bulk transfer to the stream, and resets and fills the fields of that transfer.
    auto& _describeDMA(const tCDIOTransfer& transfer, u64 block) {
        using nZVQLR100::tTransferLayout, nZVQLR100::tTransferWordID;
        // Call this after _describeStream(), which resets both the stream fields and the transfer
        // words and would wipe what is set here.
        stream.getStream().wait = {toStreamBehavior(plan->waitMode), plan->sleepMilliseconds};
        auto& [configuration, words] = stream.getTransfer();
        // A scan is as wide as one sample, and so is a FIFO word. With 4-byte samples, the three
        // entries are 4, 4 and 4.
        configuration = {{tTransferLayout::kFIFOWordBytes, sampleBytes},
                         {tTransferLayout::kAlignment, 4},
                         {tTransferLayout::kScanBytes, sampleBytes}};
        words = {{tTransferWordID::kBlock, static_cast<u32>(block)}}; // which fits, since the buffer does

        auto& fields = _resetFields(dma);
        // The DMA primitive finds its buffer through these two IDs, so they have to be those of
        // the stream that is described together with it.
        fields.dmaValue1 = stream.getKernelPrimitiveID();
        fields.dmaValue2 = stream.getStreamPrimitiveID();
        // A plug-in board needs just the block size. The words and the endpoint below are added
        // for the other boards.
        if (board->isPlugIn()) return fields;
        words.insert(words.end(), {{tTransferWordID::kUSBFixed58, 255},
                                   {tTransferWordID::kUSBFixed59, 2},
                                   {tTransferWordID::kUSBRequestBytes, transfer.usbRequestBytes.value},
                                   {tTransferWordID::kUSBRequests, transfer.usbRequests.value}});
        // These two words are conditional: the sample width is sent for output only, and the
        // sub-kind only up to 2. A sub-kind of 3 adds no word at all.
        if (context->group.isOutput()) words.push_back({tTransferWordID::kUSBSampleBytes, sampleBytes});
        if (board->busSubKind <= 2) words.push_back({tTransferWordID::kUSBSubKind, board->busSubKind});
        fields.endpointIdentifier = {device->getGUID(), std::string(nPrimitives::kEndpointManager), 0};
        return fields;
    }
    // The interrupt path moves samples between the FIFO and the kernel buffer of the stream, so it
    // needs the IDs of both. Its own buffer size is fixed at twice the FIFO and does not follow
    // the plan.
    auto& _describeInterrupts() {
        auto& fields = _resetFields(interrupt);
        fields.bufferPrimitiveID = stream.getKernelPrimitiveID();
        fields.fifoPrimitiveID = fifo.getPrimitiveID();
        fields.bufferSize = 2 * nBoards::kClockedDigitalFIFO;
        return fields;
    }
    // This path uses no stream: it names just the FIFO, and takes the sample count and the finite
    // and single-point flags directly from the plan.
    auto& _describeImmediate() {
        auto& fields = _resetFields(immediate);
        fields.fifoPrimitiveID = fifo.getPrimitiveID();
        fields.fifoSize = nBoards::kClockedDigitalFIFO;
        fields.finiteAcquisition = plan->isFinite();
        fields.sampleCount = plan->samplesPerChannel;
        fields.singlePoint = fields.singlePointCopy = plan->isSinglePoint();
        return fields;
    }

    // Adds the terminal of the transfer path that is committed, if any.
    void _addTransferTerminal(tStreamFlavor unbuffered, iItemAdder<nZVMSEL200::tTerminal>& terminals,
                              tStatus2& status) {
        // The immediate path bypasses the stream, so its terminal is added here, under its own
        // primitive ID and with the flavor that the caller passes in.
        stream.addTerminals(terminals, status);
        if (immediate.isCommitted())
            terminals.add({{tEnvironmentID::kKernel}, sampleBytes, immediate.getPrimitiveID(), unbuffered}, status);
    }

    // kNoPrimitive for a part that is not reserved.
    virtual u32 _findPrimitive(tCDIOPart part) const {
        // The user buffer is reported for the interrupt path alone. With DMA, the stream adds its
        // own operations through the dmaExpert step, which falls to the default here and so yields
        // no primitive.
        switch (part) {
        case tCDIOPart::fifo: return _ifCommitted(fifo);
        case tCDIOPart::interruptTransfer: return _ifCommitted(interrupt);
        case tCDIOPart::immediateTransfer: return _ifCommitted(immediate);
        case tCDIOPart::dmaTransfer: return _ifCommitted(dma);
        case tCDIOPart::userBuffer: return interrupt.isCommitted() ? stream.getStreamPrimitiveID() : kNoPrimitive;
        default: return kNoPrimitive;
        }
    }
    template <class Settings> static u32 _ifCommitted(const tSettingsManager<Settings>& manager) {
        return manager.isCommitted() ? manager.getPrimitiveID() : kNoPrimitive;
    }

    // The pointers below are not owned. They stay null until _initialize() sets them, and the
    // other methods use them unchecked.
    std::optional<nZVCDX100::tDigBuilderContext> context; // none until the initialization
    const tCDIODeviceCapabilities* device = nullptr;
    const tDeviceDescriptor* board = nullptr;
    tCDIOPlan* plan = nullptr;
    u32 sampleBytes = 0;

    tSettingsManager<FIFO> fifo;
    tSettingsManager<Interrupt> interrupt;
    tSettingsManager<Immediate> immediate;
    tSettingsManager<DMA> dma;
    BufferedStream stream; // of the DMA and of the interrupt path

  private:
    // Operations are appended in the order of the list. A step for an uncommitted part is skipped,
    // so one list can cover all mechanisms. For example, with the FIFO and the interrupt path
    // committed, an immediateTransfer step adds nothing.
    void add(std::span<const tCDIOStep> steps, void (BufferedStream::*addOwn)(tOperations&, tStatus2&),
             tOperations& operations, tStatus2& status) {
        for (const auto& [part, kind] : steps) {
            if (part == tCDIOPart::dmaExpert && dma.isCommitted()) (stream.*addOwn)(operations, status);
            if (const u32 id = _findPrimitive(part); id != kNoPrimitive) operations.add({id, kind}, status);
        }
    }

    const tCDIOControlLists& lists;
};

}
