// Damaged calibration requests from another host: their settings, numbers and blocks.

#include "plugin/calibration/managers/remoting.h"
#include "plugin/hardware/runtime/scoped_runtime.h"
#include "plugin/settings/service.h"
#include "tests/external_form.h"
#include "tests/mutation/mutation_run.h"
#include "tests/plugin/lab_board/calibration/calibrated_lab.h"

namespace {

using namespace nZVQLR100;
using namespace nRemoteCalibration;
using tBlock = tFixedSizeControlParameterBlock;

struct tRequest {
    u32 number;
    std::vector<u8> block;
    std::size_t answerSize;
};

const std::vector<u8> kText{3, 0, 0, 0, 'a', 0, 'b', 0, 'c', 0};
const tRequest kRequests[]{{kGetDate, {0, 0, 0, 0}, 16}, {kGetTemperature, {1, 0, 0, 0}, 8},
                           {kGetText, {}, 18},           {kGetTextLength, {}, 4},
                           {kSetText, kText, 0},         {kIsSelfCalibrationSupported, {}, 4},
                           {kGetRecordValue, {}, 4},     {kRestore, {}, 0}};

class tRemoteBoard : public tForOneInput<CalibratedLab> {
  public:
    explicit tRemoteBoard(tMutator& source) : mutator(source) {}
    ~tRemoteBoard() override { client.reset(); }

    // One call with several requests; gives the code of the last one.
    i32 run() {
        plug({.productID = mutator.pick(std::array{kBasic, kGood, kUSB, kLab, kLabWithDigitizer})}, &other, "rack");
        tRemotingCalibrationManagerSettings remote;
        remote.fields() = {product->productID, board->getGUID(), std::string(product->getCalibrationManagerClass())};
        if (mutator.oneIn(4)) {
            const auto form = mutator.mutate(formOf(remote), kText);
            nZVORB100::tByteReader reader(form);
            remote.readExternal(reader, status.plain());
        }
        i32 code = 0;
        callRemoteSupervisor("rack", remote, kSupervisorClass, status, [&](tScopedRuntime& runtime, u32 id) {
            for (int i = 0; i < 20; ++i) code = send(runtime, id);
        });
        EXPECT_EQ(board->getHeldCount(), 0u);
        return status.isFatal() ? status.getCode() : code;
    }

  private:
    i32 send(tScopedRuntime& runtime, u32 id) {
        tRequest request = mutator.pick(kRequests);
        if (mutator.oneIn(16)) request.number ^= 1u << mutator.below(32);
        if (mutator.oneIn(400)) request.number = kSelfCalibrate; // which takes long
        if (!mutator.oneIn(4)) request.block = mutator.mutate(request.block, kText, 2);
        tBlock in(request.block.size()), out(mutator.oneIn(4) ? mutator.below(24) : request.answerSize);
        std::ranges::copy(request.block, in.getWritableBytes().begin());
        tBlock* const sent = mutator.oneIn(16) ? nullptr : &in;
        return codeOf([&](tStatus2& outcome) {
            runtime.control(id, request.number, sent, mutator.oneIn(16) ? nullptr : &out, outcome);
        });
    }

    tMutator& mutator;
    nSimulation::tComputer other{"rack"};
};

TEST(Mutation, RemoteCalibrationRequests) {
    runMutations({.usualInputs = 30}, [](tMutator& mutator) { return tRemoteBoard(mutator).run(); });
}

}
