// An analog-input channel gets its defaults once for each channel of a task, and every expert finds its attributes by
// ID all the time.

#include "plugin/boards/attributes/initializers.h"
#include "plugin/experts/attribute_map.h"
#include "plugin/module/attribute_maker.h"

#include <benchmark/benchmark.h>

#include <deque>
#include <unordered_map>

namespace nZVQLX100 {
namespace {

// Measures two things on the attribute map of one analog-input channel: running the board's list
// of defaults over it, and finding its attributes by ID. tChannel fills the map before the timed
// loop, first with the attributes that the list makes and then with plain ones for the remaining
// IDs. The lookup is compared with a std::unordered_map that holds the same pointers, both going
// through findAll.
constexpr tAttributeList kChannelIDs({0x187F, 0x695,  0x29F9, 0x1760, 0x87,   0x17EC, 0x94,   0x21D5, 0x64,   0x230C,
                                      0x1821, 0x188B, 0x1930, 0x68,   0x1883, 0x17FB, 0x17F4, 0x17FC, 0x17F5, 0x17F6,
                                      0x18F8, 0x1818, 0x2198, 0x1803, 0x1802, 0x17DD, 0x188C, 0x17DE, 0x3194, 0x50,
                                      0x22DA, 0x1881, 0x1765, 0x1764, 0x1815, 0x1816, 0x982,  0x1097, 0x3000, 0x2A8E,
                                      0x1094, 0x1926, 0x1924, 0x22C6, 0x22C5, 0x29B9, 0x191F, 0x1920, 0x191E, 0x1D52,
                                      0x2358, 0x2168, 0x218A, 0x2A08, 0x29FC, 0x2EC8, 0x18F5, 0x18F1});

// The attributes of an analog-input channel: those of the board's list, and others that no list names.
struct tChannel {
    // Members are initialized in the order of their declaration: setUp needs status, and listed
    // needs the steps of setUp. Moving one of them up would have it use a member that does not
    // exist yet.
    tStatus2 status;
    tAttributeInitializer setUp = getAIChannelInitializer(*findDeviceDescriptor(0x70B8, status), status);
    tAttributeMaker listed{setUp.steps};
    // A deque, because emplace_back leaves its earlier elements where they are; a vector could
    // move attributes that the map has already been given.
    std::deque<tAttribute<i32>> others;
    std::span<const u32> ids = tAttributeHash(kChannelIDs).getIDs();
    tQIOAttributeMap map;

    tChannel() {
        map.initialize(nullptr, kChannelIDs);
        // Run on the maker first, which yields the attributes to put into the map. The benchmark
        // later runs the same steps on the filled map.
        setUp(listed, status);
        for (const auto& [step, attribute] : listed.getAttributes())
            std::visit([&](const auto& made) { map.addAttribute(*made, status); }, attribute);
        for (const u32 id : ids)
            if (!map.getAttribute(id, status)) map.addAttribute(others.emplace_back(id), status);
    }
};

void setDefaultsOfAChannel(benchmark::State& state) {
    tChannel channel;
    for (auto _ : state) channel.setUp(channel.map, channel.status);
    if (channel.status.getCode()) state.SkipWithError("the list did not run");
}
BENCHMARK(setDefaultsOfAChannel);

// Both lookups share this loop and its overhead. The type of find is a template parameter, so the
// compiler sees the lambda's body and no indirect call is added.
template <class Find> void findAll(benchmark::State& state, const tChannel& channel, Find find) {
    for (auto _ : state)
        for (const u32 id : channel.ids) benchmark::DoNotOptimize(find(id));
    state.SetItemsProcessed(static_cast<i64>(state.iterations() * channel.ids.size()));
}

void findAttribute(benchmark::State& state) {
    tChannel channel;
    findAll(state, channel, [&](u32 id) { return channel.map.getAttribute(id, channel.status); });
}
BENCHMARK(findAttribute);

void findInUnorderedMap(benchmark::State& state) {
    tChannel channel;
    std::unordered_map<u32, nZVMEL200::iAttribute*> map;
    for (const u32 id : channel.ids) map[id] = channel.map.getAttribute(id, channel.status);
    findAll(state, channel, [&](u32 id) {
        const auto found = map.find(id);
        return found == map.end() ? nullptr : found->second;
    });
}
BENCHMARK(findInUnorderedMap);

}
}
