// Samples a second from a board to the memory of a reader, through the runtime and the buffer of the stream, held
// against copying the same bytes.

#include "framework/runtime/task.h"
#include "framework/streaming/buffer_stream.h"
#include "framework/streaming/dma_expert.h"

#include <benchmark/benchmark.h>
#include <cstring>

namespace {

// Measures how fast samples pass from a kernel through the runtime and the stream buffer to a
// reader, against a memcpy of the same amount. tFastKernel stands in for the board: its supervisor
// answers a catch-up request by adding one block to the buffer. One read takes one block, 10,000 *
// 16 = 160,000 bytes.
constexpr u32 kScans = 10'000, kBytesPerScan = 16; // eight channels

// Two bytes make a sample, so each iteration counts 10,000 * 16 / 2 = 80,000.
void countSamples(benchmark::State& state) { state.SetItemsProcessed(state.iterations() * kScans * kBytesPerScan / 2); }

// A board that writes straight into the buffer, which takes none of the processor's time.
class tFastKernel final : public nZVMRL100::iKernel {
  public:
    u32 streamID = 0;

  private:
    struct tSupervisor final : nZVMRL100::iKernelSupervisor {
        explicit tSupervisor(tFastKernel& owner) : kernel(owner) {}
        void setSettings(std::span<const u8>, tStatus2&) override {}
        void control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                     tStatus2&) override {
            if (request != nZVLMSRL100::kCatchUp) return;
            // Looked up at the first catch-up and then kept, since streamID is set only after the
            // transfer expert is configured.
            if (!buffer) buffer = tSharedScanBuffer::find(kernel.streamID);
            // The callback leaves the bytes as they are, so filling the buffer costs next to
            // nothing.
            buffer->write(kScans, [](std::span<u8> place) { benchmark::DoNotOptimize(place.data()); });
        }
        // A reference, so the kernel must outlive its supervisors; bufferedSamples declares it
        // first.
        tFastKernel& kernel;
        std::shared_ptr<tScanBuffer> buffer;
    };

    nZVMRL100::tDriverClasses getDriverClasses(const nZVORB100::tGUID&, tStatus2&) override { return {}; }
    void controlDriver(const nZVORB100::tGUID&, u32, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                       tStatus2&) override {}
    std::unique_ptr<nZVMRL100::iKernelSupervisor> createSupervisor(std::string_view, u32, tStatus2&) override {
        return std::make_unique<tSupervisor>(*this);
    }
};

void bufferedSamples(benchmark::State& state) {
    tFastKernel kernel;
    const nZVMRL100::tKernelConnection connection("", kernel);
    tStatus2 status;
    tTask task;
    tInputDMADataTransferExpert dma;
    dma.initialize(task, status);
    // Both sizes are set before configure. The buffer holds two blocks, 320,000 bytes.
    dma.getStream().bufferScans = 2 * kScans;
    dma.getStream().bytesPerScan = kBytesPerScan;
    dma.configure(status);
    kernel.streamID = dma.getKernelPrimitiveID();
    const auto runtime = tRuntime::create("", status);
    task.apply(*runtime, status);
    runtime->reserve(status);
    runtime->commit(status);
    auto* const stream =
        castTo<nZVMSRL100::iInputStream>(runtime->getStream(dma.getStreamPrimitiveID(), status), status);

    std::vector<u8> target(kScans * kBytesPerScan);
    for (auto _ : state) {
        // With a timeout of 0 the read must get the whole block at once; anything less ends the
        // benchmark.
        if (status.isFatal() || stream->read(kScans, 0, target, nullptr, status) != kScans) {
            state.SkipWithError("the stream gave no samples");
            break;
        }
        benchmark::ClobberMemory();
    }
    countSamples(state);
}
BENCHMARK(bufferedSamples);

void copiedSamples(benchmark::State& state) {
    std::vector<u8> source(kScans * 2 * kBytesPerScan), target(kScans * kBytesPerScan);
    std::size_t half = 0;
    for (auto _ : state) {
        std::memcpy(target.data(), &source[half], target.size());
        // Switches between offsets 0 and 160,000, so the source covers as much memory as the
        // stream's buffer.
        half ^= target.size();
        benchmark::ClobberMemory();
    }
    countSamples(state);
}
BENCHMARK(copiedSamples);

}
