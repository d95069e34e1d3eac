#include "benchmarks/goals.h"

#include "framework/platform/instruction_set.h"

namespace {

const double kAgainstVolk = getInstructionSet() == tInstructionSet::avx512 ? 1.0 : 1.5;

// clang-format off
// A conversion takes half the time of a plain loop at most, and is compared with VOLK where that is installed.
#define CONVERSION(what, arguments) \
    {what, "convertSamples<" arguments ">", "convertSamplesInAPlainLoop<" arguments ">", 0.5}, \
    {what, "convertSamples<" arguments ">", "convertSamplesWithVolk<" arguments ">", kAgainstVolk}

const tGoal kGoals[] = {
    {"loading and unloading the plug-in",                "loadAndUnload",                   kOneMillisecond,                    5},
    {"stop and start of an unchanged task",              "stopAndStart",                    "firstSample",                      0.2},

    {"analog output: volts to codes",                    "outputScalers",                   "outputPlainLoop",                  1.5},
    {"analog output: verifying an unchanged channel",    "outputVerifyChannel/changed:0",   "outputVerifyChannel/changed:1",    0.2},
    {"analog output: buffered write",                    "outputBufferedWrite",             "outputScalersAndCopy",             1.5},
    {"analog output: write on demand",                   "outputOnDemandWrite",             "outputSupervisorWrite",            3},
    {"analog output: new task to first value",           "outputFirstValue",                "firstSample",                      1},
    {"analog output: writes to a large wired buffer",    "writeToAWiredOutput/1000000",     "writeToAWiredOutput/10000",        2},

    {"digital: records to values",                       "digitalInputScaler",              "digitalInputPlainLoop",            1.5},
    {"digital: values to records",                       "digitalOutputScaler",             "digitalOutputPlainLoop",           1.5},
    {"digital: compiling 32 channels of one line",       "digitalCompile/32",               "digitalCompile/1",                 8},
    {"digital: slow edges cost no more than fast ones",  "changeDetection/hertz:10",        "changeDetection/hertz:100000",     1.2},
    {"digital: a clocked sample of 32 lines",            "clockedSamplesOf32Lines",         "clockedSamplesOfASine",            0.5},
    {"digital: changes of one line among 32",            "changesAmongLines/32",            "changesAmongLines/1",              1.5},
    {"digital: a long regeneration costs no more",       "regeneratedOutput/1000",          "regeneratedOutput/1",              2},
    {"frequency output: a long run costs no more",       "frequencyOutputRun/1000000",      "frequencyOutputRun/1",             1.2},
    {"accessories: new task to first scan",              "firstScanOf16/accessory:1",       "firstScanOf16/accessory:0",        1.5},
    {"accessories: further scans",                       "nextScanOf16/accessory:1",        "nextScanOf16/accessory:0",         1.1},

    {"service: reading 1024 bytes of the EEPROM",        "serviceReadEEPROM/1024",          "serviceReadEEPROM/1",              1.5},
    {"service: downloading 16 MB to flash",              "serviceDownloadFlash",            "serviceCopyAndDigest",             1.5},
    {"calibration: self-calibration of a board",         "calibrationOfABoard",             "calibrationSamplesThroughATask",   1.5},
    {"calibration: mean through the polynomial",         "calibrationMeanThroughPolynomial", "calibrationMeanByPlainLoop",      1.1},

    {"digitizer: writing and reading K settings",        "writeAndReadK",                   "writeAndReadTheBytesOfK",          1.5},
    {"digitizer: assigning U settings",                  "assignU",                         "copyTheBlocksOfU",                 5},
    {"digitizer: opening an EEPROM map",                 "eepromMapOpen",                   "eepromNamesIntoHashTable",         10},
    {"digitizer: looking up an EEPROM entry",            "eepromMapGetF32",                 "eepromNameInHashTable",            3},
    CONVERSION("digitizer: 8 bits to double, stride 2", "i8, double, 2"),
    CONVERSION("digitizer: 8 bits to double, stride 1", "i8, double, 1"),
    CONVERSION("digitizer: 16 bits to double, stride 1", "i16, double, 1"),
    CONVERSION("digitizer: 8 bits to 8 bits, stride 2", "i8, i8, 2"),
    {"digitizer: 16-bit pairs to two waveforms",         "convertSamplePairs",              "convertSamplePairsInAPlainLoop",   0.5},
    {"digitizer: 16-bit pairs to two waveforms",         "convertSamplePairs",              "convertSamplesWithVolk<i16, i16, 2>", kAgainstVolk},
    {"digitizer: stream read",                           "readAcquiredSamples",             "convertSamples<i8, i8, 2, kRecord>", 1.5},
    {"digitizer: search for an edge",                    "searchTrigger/edge",              "searchTriggerInAPlainLoop",        0.25},
    {"digitizer: search for a mask",                     "searchTrigger/mask",              "searchTriggerInAPlainLoop",        0.25},
    {"digitizer: averaging bins",                        "averageBins",                     "averageBinsInAPlainLoop",          1 / 1.5},
    {"digitizer: creating the attribute set",            "createAttributeSet",              "firstSample",                      1},
    {"digitizer: size of the attribute set",             "createAttributeSet",              kOneKilobyte,                       256},
    {"digitizer: graph update after one store",          "updateGraph/1",                   "updateGraph/100",                  0.2},
    {"digitizer: verification after one change",         "verifyScopeAgain/1",              "verifyScopeFirst",                 0.2},
    {"digitizer: verification without a change",         "verifyScopeAgain/0",              "verifyScopeFirst",                 0.1},
    {"digitizer: centre frequency while running",        "processingFrequencyWhileRunning", "processingFirstVerification",      0.1},
    {"digitizer: tone frequency",                        "toneFrequency",                   "toneSumInAPlainLoop",              4},
    {"digitizer: analysis of a VCXO record",             "toneAnalysisOfVcxoTrial",         "toneSumInAPlainLoop",              10},

    {"scope: new task to first sample",                  "scopeFirstSample",                "firstSample",                      10},
    {"scope: compile after one change",                  "scopeCompileAfterAChange",        "scopeFirstCompile",                0.5},
    {"scope: reading two channels in volts",             "scopeReadVolts",                  "scopeFetchAndScaleInAPlainLoop",   1.5},
    {"scope: reading a finished record",                 "labScopeReadThroughTheTask",      "labScopeFetchAsDoubles",           2},
    {"lab board: new task to first multimeter reading",  "labFirstReading/dmm",             "labFirstReading/ai0",              2},
    {"lab board: write to a supply",                     "labWrite/vpsPos",                 "labWrite/ao0",                     2},
    {"lab board: self-calibration of the generator",     "generatorSelfCalibration",        "generatorSamplesThroughATask",     2},
};
// clang-format on

}

std::span<const tGoal> getGoals() { return kGoals; }
