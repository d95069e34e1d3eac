// Damaged records of the coefficient files, through a down-conversion on the simulated board.

#include "tests/mutation/mutation_run.h"
#include "tests/plugin/digitizer/processing/osp_fixture.h"

namespace {

// Those that 7 MS/s need.
constexpr struct {
    const char *file, *key;
    std::size_t fullSize;
} kRecords[]{{tDriverFolder::kDdcFile, "0;2;3;0;", 840},
             {tDriverFolder::kDdcFile, "1;2;3;0;", 840},
             {tDriverFolder::kDdcFile, "2;0;0;0;", 10},
             {tDriverFolder::kResamplerFile, "0;118;100;0;", 5616}};

class tDamagedRecords : public tForOneInput<OspFixture> {
  public:
    i32 run(tMutator& mutator) {
        const auto& [file, key, fullSize] = mutator.pick(kRecords);
        std::string& record = folder.files.at(file).at(key);
        const std::vector<u8> valid(record.begin(), record.end());
        const auto damaged = mutator.mutate(valid, valid, mutator.oneIn(2) ? 2 : 4);
        record.assign(damaged.begin(), damaged.end());
        if (mutator.oneIn(2)) record.resize(fullSize); // so that larger counts are possible
        folder.write();

        SetUp();
        driveTone(0, 0.8, 13.5e6);
        enableDownConversion(task, status);
        task.set(kSamplesPerChannel, u64{16}, status);
        if (mutator.oneIn(2)) task.set(kTimebaseSource, u"TXF2", status); // its rate comes from the table of divisors
        task.start(status);
        fetch<tPair>(0, 16);
        const i32 code = takeCode();
        task.uncommit(status);
        EXPECT_EQ(board->getHeldCount(), 0u);
        return code;
    }
};

TEST(Mutation, CoefficientRecords) {
    runMutations({.usualInputs = 40}, [](tMutator& mutator) { return tDamagedRecords().run(mutator); });
}

}
