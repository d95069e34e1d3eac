// The host's verbs on the instruments of the lab boards.
#include "tests/host/program.h"

#include <gtest/gtest.h>

namespace {

TEST(LabInstruments, AreReadAndWrittenThroughTasks) {
    // clang-format off
    const std::pair<std::string, std::string> cases[]{
        {"read 0x73A6 dmm --input dmm=3.3",                                               "dmm [V]\n    0.000000      3.3000\n"},
        {"read 0x73A6 dmm --set dmm:measurementType=acVoltage"
         " --limits 0,10 --input dmm=sine:5,50",                                          " 3.5355\n"},
        {"read 0x73A6 dmm --set dmm:measurementType=current --limits -1,1 --input dmm=amps:0.25",
         "dmm [A]\n    0.000000      0.2500\n"},
        {"read 0x73A6 dmm --set dmm:measurementType=resistance --set dmm:excitationSource=internal"
         " --set dmm:excitationValue=1e-4 --limits 0,10000 --input dmm=ohms:4700",
         "dmm [ohm]\n    0.000000   4700.00"},
        {"read 0x73E7 dmm --output vpsPos=7.5 --input dmm=vpsPos",                        " 7.5000\n"},
        {"read 0x7362 ai0 --output ao0=1.5 --input ai0=ao0",                              " 1.499"},
        {"read 0x7281 ai0 --input ai0=amps:0.012",                                        "ai0 [A]\n    0.000000      0.0120\n"},
        {"read 0x7362 dmm --set dmm:measurementType=acVoltage --limits 0,2 --input dmm=fgen"
         " --output fgen=5000 --set fgen:generatorAmplitude=2",                           " 1.414"},
        {"write 0x73A6 vpsPos 6",  "vpsPos of a simulated USB L16-2 puts out 6 V\n"},
        {"write 0x73A6 vpsNeg -6", "vpsNeg of a simulated USB L16-2 puts out -6 V\n"},
        {"write 0x73A6 vpsPos 13 2>&1", "(code -200077)"},
        {"write 0x73A6 fgen 1000 --set fgen:generatorAmplitude=2 --set fgen:generatorOffset=0.5",
         "fgen of a simulated USB L16-2 puts out a sine of 999.868 Hz, amplitude 2 V, offset 0.5 V\n"},
        {"write 0x73A6 fgen 1000 --set fgen:generatorFunction=triangle --set fgen:generatorAmplitude=2",
         "a triangle of 999.868 Hz, amplitude 2 V, offset 0 V\n"},
        {"write 0x73A6 fgen 1000 --set fgen:generatorFunction=square --set fgen:generatorAmplitude=2"
         " --set fgen:generatorDutyCycle=1",
         "a square wave of 999.868 Hz, amplitude 2 V, offset 0 V, duty cycle 1\n"}};
    // clang-format on
    for (const auto& [words, expected] : cases) {
        const std::string output = run(words).output;
        EXPECT_EQ(count(output, expected), 1) << words << '\n' << output;
    }
}

}
