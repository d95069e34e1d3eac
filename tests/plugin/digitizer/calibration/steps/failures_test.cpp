// What the steps of the first digitizer family do with a wrong device, wrong arguments and requests that fail.

#include "framework/status/catalogue/digitizer_steps.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/digitizer/calibration/steps/family_client.h"

namespace {

// Stands for the step's own status where other rows give an index into sourceStatuses, 0 to 2.
constexpr int kOfStep = -1;

// One row is one thing wrong with the device or the arguments, and its expected outcome. The row
// with a span of 0.78, for example, puts -234117 into the first source status under the fail
// policy and leaves the entries of that source that start with "Actual" alone. Under the warn
// policy the same status gets 234102 and the ranges are stored.
struct tFailureCase {
    tStep step;
    // A plain function pointer, so the lambda given here cannot capture and reaches everything
    // through the client.
    void (*arrange)(tFamilyClient&); // before the device is plugged
    i32 code;
    int source;        // whose status gets it
    const char* entry; // the start of the names that stay as they are, for that source or for all
    const char* line = "";
    // Zero means that the warn policy changes nothing for this row: the error code and its line
    // are expected again.
    i32 warning = 0; // what the other policies make of it
    const char* warningLine = "";
    // For changes that need an open session, such as entries in the manager's own map, which does
    // not exist before connect().
    void (*inSession)(tFamilyClient&) = nullptr;
};

// Changes the map of the running session, not the image that connect() writes. An error goes to
// client.status, which expectOutcome() checks before it runs the step.
void store(tFamilyClient& client, const std::string& entry, double value) {
    client.inside().eepromMap->setFloatValue(entry, value, client.status);
}

// Changes the simulated hardware alone. The rows that use it also store the same 4400 in the
// session, so the step works with the right DAC range and fails because of the zero code.
void widenOffsetDac(tFamilyClient& client, double zeroCode) {
    client.digitizer.hidden.channels[0].dacRange = 4400;
    client.digitizer.hidden.channels[0].zeroCode = zeroCode;
}
void storeWideOffsetDac(tFamilyClient& client) { store(client, "OffsetDacRange;Channel=0;", 4400); }

// Makes a lambda without captures, which converts to the function pointers of tFailureCase. The
// variadic parameter lets commas through, as in a braced pair of references, and several
// statements may be given, separated by semicolons. Rows that change just the client leave
// `hidden` unused, hence the attribute.
#define WITH(...)                                                                                                      \
    [](tFamilyClient& c) {                                                                                             \
        [[maybe_unused]] auto& hidden = c.digitizer.hidden;                                                            \
        __VA_ARGS__;                                                                                                   \
    }

using enum tStep;
// clang-format off
const tFailureCase kCases[]{
    {vcxo, WITH(c.statedFrequency = 1.1e7), -200156, kOfStep, "10Mhz", "Cal Adjust VCXO called stimulus freq = 11000000.000000"},
    {vcxo, WITH(c.sineAmplitude = 0.09), -200441, kOfStep, "10Mhz", "** Err: No stimulus signal detected, or amplitude too small (0.06"},
    {vcxo, WITH(c.digitizer.model.sampleBits = 24; c.digitizer.model.resolution = 24), -200441, kOfStep, "10Mhz", "** Err: No stimulus signal"},
    {vcxo, WITH(c.digitizer.sineFrequency = 0.998e7), -200441, kOfStep, "10Mhz", "** Err: Incorrect stimulus frequency 998"},
    {vcxo, WITH(hidden.vcxoCode = 262), -200442, kOfStep, "10Mhz", "** Err: Frequency error too high (> 100.0)\n"},

    {source, WITH(c.referenceChannel = u"TRIG"), -200444, kOfStep, ""},
    {source, WITH(c.references[1].second = -5.0001), -200153, kOfStep, ""},
    {source, WITH(c.references[1] = {-6.0, -5.0}), -200446, kOfStep, "", "** Err: ADC saturated by external reference.\n"},
    {source, WITH(c.references[1].first = 4.5), -200446, kOfStep, "", "** Err: High reference reads equal to or below low reference.\n"},
    {source, WITH(hidden.sourceScale = 1.06), -200446, kOfStep, "", "** Err: Invalid reference voltage reading.\n"},
    {source, WITH(hidden.sourceScale = -1), -234103, kOfStep, "", "** Err: Positive DC cal src reads equal to or below negative src.\n"},
    {source, WITH(hidden.sourceScale = 1.8), -234117, kOfStep, "", "** Err: ADC saturated by DC cal src.\n"},

    {varicap, WITH(hidden.channels[0].varicapCode = 40), -234104, kOfStep, "", "** Err: Attenuator capacitance calibration did not converge.\n"},
    {varicap, WITH(hidden.channels[0].zeroCode = 1700), -234104, kOfStep, "", "** Err: The record of the best trial saturates the ADC.\n"},
    {varicap, WITH(hidden.channels[0].span = 1e6), -234104, kOfStep, "", "** Err: The capacitance has no effect on the record.\n"},
    {varicap, WITH(c.digitizer.model.sampleBits = 24), -224112, kOfStep, ""},
    {varicap, WITH(c.digitizer.model.maximumRate = 0), -224112, kOfStep, ""},
    {varicap, WITH(c.nameCount = 1), -224109, kOfStep, ""},
    {matching, WITH(hidden.toneAmplitude = hidden.noise = 0), -234118, kOfStep, ""},
    {matching, WITH(hidden.reportsGain = false), -234118, kOfStep, ""},
    {matching, WITH(hidden.channels[0].matchingCode = 200), -234119, kOfStep, "", "** Err: Capacitance matching did not converge.\n"},
    {matching, WITH(c.nameCount = 1), -224109, kOfStep, ""},

    {offsetDacRange, WITH(hidden.channels[0].dacPolarity = -1), -234101, 0, "OffsetDacRange;",
        "** Err: Low (negative) offset DAC reads equal to or below high (positive) offset.\n"},
    {offsetDacRange, WITH(hidden.channels[1].dacRange = 1030), -234101, 1, "OffsetDacRange;", "** Err: Offset DAC range outside limits.\n"},
    {offsetDacRange, WITH(hidden.channels[0].zeroCode = 1900), -234101, 0, "OffsetDacRange;", "** Err: ADC saturated by offset DAC.\n"},
    {offsetDacRange, WITH(hidden.channels[1].zeroCode = 2200), -234101, 1, "OffsetDacRange;", "** Err: ADC saturated by offset DAC.\n"},
    {offsetDacRange, WITH(c.statusCount = 1), -224109, kOfStep, ""},

    {ranges, WITH(c.dacSteps = {0.05, 0.05}), -234115, 1, "OffsetDac;", "** Err: Large residual. Cannot adjust offset DAC to zero point.\n",
        234103, "** Warning: Large residual. Cannot adjust offset DAC to zero point.\n"},
    {ranges, WITH(hidden.channels[0].span = -1.1), -234103, 0, "Actual", "** Err: Positive DC cal src reads equal to or below negative src.\n"},
    {ranges, WITH(hidden.channels[0].span = 0.78), -234117, 0, "Actual", "** Err: ADC saturated by DC cal src.\n",
        234102, "** Warning: ADC saturated by DC cal src.  Gain for this range may be highly inaccurate. **\n"},
    {ranges, WITH(hidden.channels[1].span = 0.95), -234116, 1, "Actual", "** Err: Invalid range.\n", 234104, "** Warning: invalid range.\n"},
    {ranges, WITH(hidden.channels[1].span = 5.5), -234116, 1, "Actual", "** Err: Invalid range.\n"},
    {ranges, WITH(widenOffsetDac(c, 2200)), -234101, 0, "ActualRange;Bandwidth=5", "** Err: Offset DAC cannot reach top of range.\n",
        234105, "** Warning: offset DAC cannot reach top of range.\n", storeWideOffsetDac},
    {ranges, WITH(widenOffsetDac(c, 1900)), -234101, 0, "ActualRange;Bandwidth=5", "** Err: Offset DAC cannot reach bottom of range.\n",
        234105, "** Warning: offset DAC cannot reach bottom of range.\n", storeWideOffsetDac},
    {ranges, WITH(hidden.channels[0].rangeScale = 1.3; c.impedances = {50}), -200152, 0, "Actual",
        "** Err: Invalid factory EEPROM data. Ch0 50-ohm path correction=1.300000; min=0.75; max=1.25\n"},
    {ranges, WITH(), -200437, kOfStep, "", "** Err: Invalid external calibration:  bad source scaling factor 0.700000.\n",
        0, "", WITH(store(c, "CalSourceCorrection;", 0.7))},
    {ranges, WITH(c.digitizer.model.resolution = c.digitizer.model.sampleBits = 32), -224126, kOfStep, ""},
    {ranges, WITH(c.dacSteps.pop_back()), -224109, kOfStep, ""},
    {ranges, WITH(c.lowLevels.clear()), -224109, kOfStep, ""},
    {ranges, WITH(c.impedances.clear()), -224109, kOfStep, ""},
    {ranges, WITH(c.statusCount = 1), -224109, kOfStep, ""},

    {triggerLevel, WITH(hidden.sources[0].midCode = 95.5), -234108, 0, "Trig;", "** Err: Trigger midpoint outside limits.\n"},
    {triggerLevel, WITH(hidden.sources[1].dacRange = 160), -234109, 1, "Trig;", "** Err: Trigger range outside limits.\n"},
    {triggerLevel, WITH(c.triggerLevels = {0.0, 4.0, -4.0}), -234109, 2, "Trig;", "Range= -2147483648\n** Err: Trigger range outside limits.\n"},
    {triggerLevel, WITH(c.triggerLevels = {0.0, 1.001, 1.002}), -234109, 2, "Trig;", "Range=    0\n** Err: Trigger range outside limits.\n"},
    {triggerLevel, WITH(c.channelLevels.pop_back()), -224109, kOfStep, ""},
    {triggerLevel, WITH(c.statusCount = 2), -224109, kOfStep, ""},

    {tdc, WITH(hidden.frequencyScale = 0.02), -234105, kOfStep, "", "** Err: TDC calibration timed out.\n"},
    {tdc, WITH(hidden.highestTdc = hidden.lowestTdc), -234106, kOfStep, "", "** Err: Max TDC less than or equal to min TDC.\n"},

    {triggerTimes, WITH(hidden.sources[2].delay = 5e-6), -234107, 2, "AnalogTrigTime;", "** Err: Trigger crossing not found in data (rec=0, lv=1.31V"},
    {triggerTimes, WITH(c.digitizer.model.channelCount = 1), -224101, kOfStep, ""},
    {triggerTimes, WITH(c.statusCount = 2), -224109, kOfStep, ""},
    {immediate, WITH(hidden.immediateSamples = -1), -224117, kOfStep, ""},
    {jClk, WITH(hidden.immediateSamples = 1001), -224117, kOfStep, ""},
    {processing, WITH(hidden.processingDelay = 5e-6), -234107, kOfStep, "", "** Err: Trigger crossing not found in data"},
    {processing, WITH(hidden.channels[0].span = 1e6; hidden.noise = 2), -234107, kOfStep, "", "** Err: No edge in data (rec=0)"},
};
// clang-format on

void expectOutcome(const tFailureCase& wrong, tSectionFailurePolicy policy) {
    tFamilyClient client;
    // The simulated fetch cuts records to this length. The vcxo step gets longer ones because it
    // has to tell a frequency from them.
    client.digitizer.model.longestRecord = wrong.step == vcxo ? 10'000 : 4000;
    // This has to come before connect(), which copies the range scales of the channels into the
    // image and creates a manager that reads the channel count in its constructor. A later change
    // of either would go unnoticed.
    wrong.arrange(client);
    client.connect();
    client.open();
    client.manager->setSectionFailurePolicy(policy, client.status);
    if (wrong.inSession) wrong.inSession(client);
    // Proves that the preparation itself went well and clears the statuses, so that a code found
    // later comes from the step.
    ASSERT_EQ(client.takeCode(), 0);
    // Taken after inSession, so that an entry stored there does not count as changed by the step.
    const auto before = client.listEntries(*client.inside().eepromMap);
    // The first commit or fetch would now raise kInjected. A step that measured before it checked
    // its lists would end with that code instead of the expected one.
    if (wrong.code == kCalibrationListTooShort) client.digitizer.requestsUntilFailure = 0; // nothing is measured
    client.run(wrong.step);

    // A row without a warning keeps its error code even under the warn policy.
    const bool warns = policy == tSectionFailurePolicy::warn && wrong.warning != 0;
    const i32 code = warns ? wrong.warning : wrong.code;
    // The code must be in exactly one place. When a source has failed, the status of the step
    // stays clear, and so do those of the other sources.
    EXPECT_EQ(client.stepStatus.getCode(), wrong.source == kOfStep ? code : 0);
    for (int index = 0; index < 3; ++index)
        EXPECT_EQ(client.sourceStatuses[index].getCode(), wrong.source == index ? code : 0);
    EXPECT_TRUE(client.isLogged(warns ? wrong.warningLine : wrong.line)) << client.manager->getLogText();
    // A step must stop the acquisition on its failing paths too.
    EXPECT_FALSE(client.digitizer.isRunning);

    // With a source at fault, entries that name it count as ofFailed and the rest as ofOthers.
    // With the step at fault, all go to ofFailed.
    int ofFailed = 0, ofOthers = 0; // entries that have changed
    // After a warning the measured ranges are stored all the same, so the search is for them and
    // not for the entries that should have stayed.
    const std::string_view start = warns ? "ActualRange;" : wrong.entry;
    // The lookup with at() throws for a name that was not there before, so the step may change
    // values but not add entries.
    for (const auto& [name, value] : client.listEntries(*client.inside().eepromMap))
        if (value != before.at(name) && name.starts_with(start))
            ++(wrong.source == kOfStep || name.find(ofSource(wrong.source)) != name.npos ? ofFailed : ofOthers);
    // A warning leaves six new ranges for the failed source, an error none of the entries that the
    // row names.
    EXPECT_EQ(ofFailed, warns ? 6 : 0);
    // One failed source must not keep the others from being calibrated and stored.
    EXPECT_EQ(ofOthers > 0, wrong.source != kOfStep);
}

TEST(FamilyFailures, EachWrongConstantOrArgumentGivesItsCode) {
    for (const tFailureCase& wrong : kCases) {
        // The distance from the start of the table is the index of the row, which tells apart rows
        // that share a code.
        SCOPED_TRACE("case " + std::to_string(&wrong - kCases) + ", " + std::to_string(wrong.code));
        expectOutcome(wrong, tSectionFailurePolicy::fail);
        // The rows with a warning are all of this step and of a single source. Errors of the step
        // as a whole are not run again.
        if (wrong.step == ranges && wrong.source != kOfStep) expectOutcome(wrong, tSectionFailurePolicy::warn);
    }
}

// Keeps the test below fast, as it runs a whole step again for each request. The vcxo step needs
// by far the most samples.
u32 getShortestRecord(tStep step) { return step == vcxo ? 10'000 : step == varicap ? 1000 : 400; }

// Each session but the first follows one that has failed and was cancelled.
TEST(FamilyFailures, EveryCommitAndEveryFetchFailsOnceInTurn) {
    tFamilyClient client;
    client.connect();
    client.inside().calConstants->tdcClock = 1e8; // for short records
    // Copies the array, although bytes() gives a reference; otherwise the comparison below would
    // be of the device with itself.
    const auto before = client.bytes();
    u32 total = 0;
    for (const tStep step : listSteps()) {
        client.digitizer.model.longestRecord = getShortestRecord(step);
        // Lets request 0 fail, then 1, and so on, until the step ends before its turn comes. A
        // failed expectation ends the loop as well, so one defect does not repeat itself for
        // hundreds of requests.
        for (u32 index = 0; !HasFailure(); ++index, ++total) {
            SCOPED_TRACE("step " + std::to_string(static_cast<int>(step)) + ", request " + std::to_string(index));
            client.open();
            // The steps run hundreds of times here and nothing reads their log.
            client.manager->setTextLogEnabled(false, client.status);
            client.digitizer.requestsUntilFailure = index;
            client.runAndReport(step);
            // The digitizer empties the counter when it injects the failure, so an empty one means
            // that the request was reached. The exchange also disarms a counter that was not used
            // up, before the next session.
            const bool hasFailed = !std::exchange(client.digitizer.requestsUntilFailure, {});
            EXPECT_EQ(client.takeCode(), hasFailed ? tFamilyDigitizer::kInjected : 0);
            EXPECT_FALSE(client.digitizer.isRunning);
            // Cancelling has to work after a failure and after a complete run, and must leave the
            // stored bytes as they were in both cases.
            client.cancel();
            EXPECT_EQ(client.takeCode(), 0);
            EXPECT_EQ(client.bytes(), before);
            // Leaves before total is incremented, so total counts just the runs in which a request
            // has failed.
            if (!hasFailed) break;
        }
    }
    // Guards against steps that end early and would pass the loop with hardly a request made.
    EXPECT_GT(total, 550u);
}

TEST(FamilyFailures, AStepSurvivesEveryFailedAllocation) {
    tFamilyClient client;
    client.digitizer.model.longestRecord = 100;
    client.connect();
    client.open();
    client.manager->setTextLogEnabled(false, client.status); // it would grow
    sweepAllocations(
        [&](tStatus2& outcome) {
            client.run(offsetDacRange);
            client.run(immediate);
            // A failed allocation may end up in the status of a source or of the step, so all are
            // merged into the one that the sweep looks at. This has to happen before takeCode()
            // clears them.
            for (const tStatus2& own : client.sourceStatuses) outcome.merge(own);
            outcome.merge(client.stepStatus);
            client.takeCode();
        },
        [&](bool) { EXPECT_FALSE(client.digitizer.isRunning); });
}

// The attributes of a step that has failed would otherwise be those of the next one.
TEST(FamilyFailures, AStepThatFailsTakesBackItsTrialCodes) {
    tFamilyClient client;
    client.connect();
    client.open();
    for (const tStep step : {vcxo, varicap, offsetDacRange, matching}) {
        // Four requests succeed and the fifth fails, so the step is stopped in the middle, after
        // it has begun to commit settings of its own.
        client.digitizer.requestsUntilFailure = 4;
        EXPECT_EQ(client.runAndReport(step), tFamilyDigitizer::kInjected);
        client.takeCode();
        // This step runs undisturbed, because the failure disarms itself. Its commit carries along
        // whatever the failed step has left in the attributes, and setup then shows it.
        EXPECT_EQ(client.runAndReport(immediate), 0);
        const tFamilySetup& setup = client.digitizer.setup;
        EXPECT_EQ(setup.vcxoCode, 1350u);
        EXPECT_EQ(setup.triggerDelay, 0);
        EXPECT_EQ(setup.channels[0].varicapCode, 2048u);
        // The offset code gets a tolerance, unlike the others, which have to be back at their
        // exact values.
        EXPECT_NEAR(setup.channels[0].offsetDacCode, 2048, 200);
    }
}

}
