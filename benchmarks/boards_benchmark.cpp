// Every expert, supervisor and calibration manager begins with finding its board.

#include "plugin/boards/device_descriptor.h"

#include <benchmark/benchmark.h>

namespace {

void findEveryProduct(benchmark::State& state) {
    const auto products = nBoards::getDeviceDescriptors();
    i32 status = 0;
    for (auto _ : state)
        for (const tDeviceDescriptor& product : products)
            benchmark::DoNotOptimize(findDeviceDescriptor(product.productID, status));
    state.SetItemsProcessed(state.iterations() * static_cast<i64>(products.size()));
}
BENCHMARK(findEveryProduct);

}
