// The memory of an output against a plain list of its updates.

#include "simulation/output_memory.h"

#include <gtest/gtest.h>
#include <random>
#include <vector>

namespace {

using namespace nSimulation;

struct tUpdate {
    tBoardTime when;
    u16 code;
    std::optional<u16> mean;
};

// Waveforms in even and in uneven steps, single values and new setups follow each other.
TEST(OutputMemory, KnowsEachUpdateWithinItsReach) {
    std::mt19937 random(1);
    tDAC dac;
    dac.code = 7;
    tBoardTime now = 1000;
    tOutputMemory memory(now, dac);
    std::vector<tUpdate> all{{now, 7, {}}};
    while (all.size() < 3 * tOutputMemory::kReach) {
        if (all.back().mean && random() % 4 == 0) {
            all.push_back({now += 3, all.back().code, {}});
            memory.endWaveform(now);
            ASSERT_EQ(memory.find(now).dac.code, all.back().code);
            ASSERT_EQ(memory.find(now).mean, std::nullopt);
        }
        const bool isWaveform = random() % 4 != 0, isEven = random() % 3 != 0;
        const std::optional<u16> mean = isWaveform ? std::optional(u16(random() % 3)) : std::nullopt;
        const u32 period = 1 + random() % 50, count = isWaveform ? 1 + random() % (isEven ? 100'000 : 1000) : 1;
        for (u32 i = 0; i < count; ++i) {
            now += isEven ? period : 1 + random() % 50;
            all.push_back({now, u16(random()), mean});
            memory.update(now, all.back().code, mean);
        }
        if (random() % 4 == 0) {
            all.push_back({now += 3, all.back().code, all.back().mean});
            dac.code = all.back().code;
            memory.setUp(now, dac);
        }
        for (int look = 0; look < 100; ++look) {
            const std::size_t back = random() % std::min<std::size_t>(all.size(), tOutputMemory::kReach + 100);
            const tUpdate& update = all[all.size() - 1 - back];
            ASSERT_EQ(memory.reaches(update.when, now), back < tOutputMemory::kReach);
            if (back >= tOutputMemory::kReach) continue;
            const tBoardTime next = back == 0 ? now + 10 : (&update)[1].when;
            const auto found = memory.find(update.when + random() % (next - update.when));
            ASSERT_EQ(found.dac.code, update.code) << back;
            ASSERT_EQ(found.mean, update.mean) << back;
        }
    }
}

}
