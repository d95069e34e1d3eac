// The managers that drive the analog input and outputs without a task, and the arithmetic of the calibration.

#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/calibration_runtime.h"
#include "framework/status/catalogue/transfer.h"
#include "plugin/calibration/board/board_calibrator.h"
#include "plugin/calibration/board/calibration_library.h"
#include "plugin/calibration/runtime/ai_runtime_manager.h"
#include "plugin/calibration/runtime/ao_runtime_manager.h"
#include "plugin/calibration/runtime/pwm_runtime_manager.h"
#include "plugin/hardware/eeprom/runtime_manager.h"
#include "tests/plugin/calibration/calibrated_board.h"

namespace {

using namespace nZVQLR100;

// The tests run the input and output managers against simulated boards of several products and
// compare the results with values worked out by hand. Inputs are configured with this shared scan,
// then read as raw samples or as means per channel. Outputs are configured channel by channel
// before codes are written, on this computer and on another. Failures are injected through the
// board's request log. The last tests need no board and check the arithmetic of PWM settings,
// polynomials, the linearity table and raw samples.
constexpr tCalibrationScan kScan{0, 257, nBoards::k10V, 83, 100};

using InputManager = CalibratedBoard;

TEST_F(InputManager, GivesTheMeanOfEachChannelByDMAOrInterrupts) {
    for (const auto& [productID, hasDMA] : {std::pair{kGood, true}, {kBest, true}, {kUSB, true}, {kGood, false}}) {
        plug({.productID = productID});
        board->getAnalog().setErrors({});
        u32 conversion = 0;
        // Successive conversions yield -1, 0 and 1 V in turn. With three scan entries, entry i
        // therefore sees i - 1 volts every time, although all three name channel 0.
        board->getAnalog().drive(0, [&](double) { return conversion++ % 3 - 1.0; });
        nBoards::tInputSupervisors classes = product->getInputSupervisors();
        // classes is a copy, so removing DMA here leaves the product's own table alone.
        if (!hasDMA) classes.dmaTransfer = {};
        tAIRuntimeManager input(*device, *product, classes, status);
        input.stopAndReleaseRuntime(status);
        // Nothing is configured yet, so both calls must report an error; after configure the same
        // manager works.
        EXPECT_EQ(codeOf([&](tStatus2& outcome) { input.acquire({}, outcome); }), -223748);
        EXPECT_EQ(codeOf([&](tStatus2& outcome) { input.sendADCControl(outcome); }), -50150);

        const u32 channels[]{0, 0, 0};
        input.configure(kScan, channels, status);
        double means[3];
        input.readChannelMeans(means, status);
        // 3276.8 codes per volt spread 2^16 codes over 20 V, and 13107.2 spread 2^18 codes over
        // the same span. The first mean is thus about -3277 on kGood and -13107 on kBest.
        const double codesPerVolt = productID == kBest ? 13107.2 : productID == kUSB ? 3244.4 : 3276.8;
        for (int i = 0; i < 3; ++i) EXPECT_NEAR(means[i], (i - 1) * codesPerVolt, 0.5) << productID;
        input.sendADCControl(status);
        EXPECT_EQ(count(tReceiver::analogInput, nZVMRL100::tPhase::kUncommit), 1u);
    }
}

TEST_F(InputManager, KeepsSamplesOfTheBoardsWidthInItsOwnBuffer) {
    for (const auto& [productID, width] : {std::pair{kGood, 2u}, {kBest, 4u}}) {
        plug({.productID = productID});
        tAIRuntimeManager input(*device, *product, status);
        EXPECT_EQ(input.getBufferingMode(), width);
        input.configureSingleChannel(kScan, 0, status);
        EXPECT_EQ(input.getSampleBuffer().size(), kScan.samplesPerChannel * width);
        // On kBest this narrows the samples from 4 bytes to 2, and the next acquisition must
        // follow the new width.
        input.setBufferingMode(2);
        const tRawSamples samples = input.acquireAll(kWrongSampleCount, status);
        // The result is a view of the manager's buffer and not a copy, so it must not be used
        // after the manager is gone.
        EXPECT_EQ(samples.bytes.data(), input.getSampleBuffer().data());
        EXPECT_EQ(samples.width, 2u);
    }
}

TEST_F(InputManager, ReportsWhySamplesWereLost) {
    // The first and last cases have the same speed and the same loss, yet different codes, so the
    // product matters as well.
    for (const auto& [productID, speed, lost, code] : {std::tuple{kGood, 12000u, kSamplesLost, -201188},
                                                       {kUSB, 480000u, kStreamReadFailed, -201188},
                                                       {kUSB, 12000u, kSamplesLost, -201189}}) {
        plug({.productID = productID});
        board->setAnswer(28, speed);
        tAIRuntimeManager input(*device, *product, status);
        input.configureSingleChannel(kScan, 0, status);
        input.acquireAll(kWrongSampleCount, status);
        // The first acquisition is left out of the count, so the log then holds just the requests
        // of a repeated one. Half their number, less one, is the index of the start: 3 if there
        // were 8.
        board->clearRecords();
        input.acquireAll(kWrongSampleCount, status);
        board->log.failRequest(board->log.getRequests().size() / 2 - 1, lost); // the start
        // Starts at 1.0 so that the 0.0 checked below proves that a failed read overwrites it.
        double mean = 1.0;
        EXPECT_EQ(codeOf([&](tStatus2& outcome) { input.readChannelMeans({&mean, 1}, outcome); }), code);
        EXPECT_EQ(mean, 0.0);
    }
}

TEST_F(InputManager, ThatReturnsTooLittleEndsAStep) {
    struct tShort final : tAIRuntimeManager {
        using tAIRuntimeManager::tAIRuntimeManager;
        // Really acquires, then reports one less than it got, with no error in the status. The
        // calibration step has to notice the shortfall by itself.
        u32 acquire(std::span<u8> target, tStatus2& outcome) override {
            return tAIRuntimeManager::acquire(target, outcome) - 1;
        }
    };
    plug({.productID = kGood});
    tShort input(*device, *product, status);
    tQIOEEPROMRuntimeManager storage;
    tCalPWMRuntimeManager pwm(*device);
    tDCalSWCalibrationLib library({storage, input, nullptr, pwm, *product});
    library.sampleDivisor = 83;
    EXPECT_EQ(codeOf([&](tStatus2& outcome) { library.measureBoardTemperature(outcome); }), -200697);
}

TEST(BoardCalibrator, WithoutAPlanNeedsNoBoard) {
    tStatus2 status;
    tDCalBoardCalibrator().selfCalibrate(status);
    EXPECT_EQ(status.getCode(), 0);
}

using OutputManager = CalibratedBoard;

TEST_F(OutputManager, WritesCodesHereAndOnAnotherComputer) {
    nSimulation::tComputer other("rack");
    for (const u32 productID : {kBest, kUSB})
        for (const bool isRemote : {false, true}) {
            plug({.productID = productID}, isRemote ? &other : nullptr, isRemote ? "rack" : "");
            nSimulation::tAnalogModel& analog = board->getAnalog();
            analog.setErrors({});
            const auto outputs = createAORuntimeManager(*device, *product, status);
            // Channel 1 is not configured yet, so this code must not reach the output.
            outputs->writeCode(1, 100, status);
            EXPECT_EQ(analog.getOutput(1), 0.0);
            for (const u32 channel : {1u, 0u}) outputs->configure({.channel = channel}, false, status);
            outputs->configure({.channel = 1, .referenceCode = tDACSource::k5Volts}, false, status);
            // Code 16384 is half of 32768: 5 V on channel 0 with its default reference of 10 V,
            // and 2.5 V on channel 1 with 5 V.
            for (const u32 channel : {0u, 1u}) outputs->writeCode(channel, 16384, status);
            EXPECT_EQ(std::pair(analog.getOutput(0), analog.getOutput(1)), std::pair(5.0, 2.5));

            // Only kBest grounds the output. Its channel 0 returns to 5 V without a new writeCode,
            // and the repeated true sends nothing more, so requests 257 and 258 each occur once.
            for (const bool grounds : {true, true, false}) {
                outputs->configure({}, grounds, status);
                EXPECT_EQ(analog.getOutput(0), grounds && productID == kBest ? 0.0 : 5.0);
            }
            for (const u32 request : {257u, 258u})
                EXPECT_EQ(count(tReceiver::analogOutput, request), productID == kBest);
            EXPECT_EQ(codeOf([&](tStatus2& outcome) { outputs->configure({.channel = 4}, false, outcome); }), -50003);
            outputs->release(status);
            EXPECT_EQ(board->getHeldCount(), 0u);
            EXPECT_EQ(codeOf([&](tStatus2& outcome) { outputs->writeCode(0, 0, outcome); }), -50150);
        }
    // client belongs to the fixture and was last connected to other, which is destroyed when this
    // test returns, so it has to go first.
    client.reset();
}

TEST(CalibrationArithmetic, SetsThePWMInWholeTicks) {
    // The figures fit 40 million ticks per second: 8500 Hz gives 4706 ticks, and 3.45 % of them is
    // 162.4, so 162 on and 4544 off.
    for (const auto& [hertz, duty, on, off] :
         {std::tuple{8500, 50.0, 2353u, 2353u}, {8500, 3.45, 162u, 4544u}, {30000, 50.0, 666u, 667u}}) {
        const tPWMSetting setting = getPWMSetting(hertz, duty);
        EXPECT_EQ(setting.word, off << 16 | on);
        // The ratio is the one really set, 162 / 4706 = 0.03442, and not the 0.0345 asked for.
        EXPECT_EQ(setting.ratio, double(on) / (on + off));
    }
}

TEST(CalibrationArithmetic, FindsACubicAndInterpolatesItsTable) {
    const tCubic cubic{12.0, 1.002, -3e-9, 4e-14};
    tLinearityTable table;
    for (std::size_t i = 0; i < kLinearityPoints; ++i) {
        // Points lie 9000 apart, from -126000 at index 0 through 0 at index 14 to 126000 at index
        // 28.
        const double x = table.measured[i] = 9000.0 * static_cast<double>(i) - 126000.0;
        table.ideal[i] = cubic[0] + x * (cubic[1] + x * (cubic[2] + x * cubic[3]));
    }
    const tCubic found = fitPolynomial(table.measured, table.ideal, 3);
    // Compared as quotients, since the coefficients range from 12 down to 4e-14 and no single
    // absolute tolerance would suit them.
    for (std::size_t i = 0; i < 4; ++i) EXPECT_NEAR(found[i] / cubic[i], 1.0, 1e-9);

    const auto& y = table.ideal;
    // Beyond either end the correction of the last point is kept, so 10 codes further out give 10
    // more. 3000 lies a third of the way from point 14 to point 15.
    for (const auto& [reading, corrected] : {std::pair{-126000.0, y[0]},
                                             {-126010.0, y[0] - 10},
                                             {126000.0, y[28]},
                                             {126010.0, y[28] + 10},
                                             {3000.0, (2 * y[14] + y[15]) / 3}})
        EXPECT_NEAR(applyLinearityTable(table, reading).value(), corrected, 1e-9);
    EXPECT_FALSE(applyLinearityTable(table, NAN));
}

TEST(CalibrationArithmetic, AveragesCodesOfEitherSign) {
    // Little-endian 16-bit codes: 0xFFFF and 3. Signed, they average (-1 + 3) / 2 = 1; unsigned,
    // (65535 + 3) / 2 = 32769.
    const u8 bytes[]{0xFF, 0xFF, 3, 0};
    EXPECT_EQ((tRawSamples{bytes, 2, true}.getMean()), 1.0);
    EXPECT_EQ((tRawSamples{bytes, 2, false}.getMean()), 32769.0);
    // The polynomial is applied to each code before averaging: the squares average (1 + 9) / 2 = 5
    // and the cubes (-1 + 27) / 2 = 13. Applied to the mean 1 it would give 1111.
    EXPECT_EQ((tRawSamples{bytes, 2, true}.getMean({1, 10, 100, 1000})), 1 + 10 + 500 + 13000);
}

}
