// Every task of a digitizer opens an EEPROM map, and every verification looks names up in it. A standard hash table of
// the same names is the yardstick.

#include "plugin/digitizer/eeprom/driver_eeprom_proxy.h"
#include "plugin/digitizer/eeprom/lanvex_map.h"
#include "simulation/computer.h"
#include "tests/plugin/digitizer/eeprom/digitizer_settings.h"

#include <benchmark/benchmark.h>
#include <unordered_map>

namespace {

using namespace nZVHSDR4QLR100;

const std::string kName = "ActualRange;Bandwidth=5.000000e+007;Channel=1;Impedance=1.000000e+006;Range=1.000000e+001;";

struct tScope {
    tScope() { open(map); }
    void open(iEepromMap& wanted) {
        wanted.attachEeprom(&eeprom, status);
        wanted.finishDefinition(status);
        wanted.read(status);
        board.clearRecords();
    }

    const tDigitizerSettings settings;
    nSimulation::tComputer computer;
    nSimulation::tBoard& board = computer.plug({.productID = 0x73E7});
    const tDriverProxy driver{board.getGUID()};
    tDriverEepromProxy eeprom{&driver};
    tStatus2 status;
    tLanvexEepromMap map{0x73E7, status};
};

std::unordered_map<std::string, float> makeTable(const std::vector<std::string>& names) {
    std::unordered_map<std::string, float> table;
    for (const std::string& name : names) table.emplace(name, 1.0f);
    return table;
}

void eepromMapOpen(benchmark::State& state) {
    tScope scope;
    for (auto _ : state) {
        tLanvexEepromMap map(0x73E7, scope.status);
        scope.open(map);
    }
    if (scope.status.isFatal()) state.SkipWithError("the map was not read");
}
BENCHMARK(eepromMapOpen);

void eepromNamesIntoHashTable(benchmark::State& state) {
    tScope scope;
    const auto names = scope.map.getEntryNames(scope.status);
    for (auto _ : state) benchmark::DoNotOptimize(makeTable(names));
}
BENCHMARK(eepromNamesIntoHashTable);

void eepromMapGetF32(benchmark::State& state) {
    tScope scope;
    for (auto _ : state) benchmark::DoNotOptimize(scope.map.getF32Value(kName, scope.status));
    if (scope.status.isFatal()) state.SkipWithError("the entry was not found");
}
BENCHMARK(eepromMapGetF32);

void eepromNameInHashTable(benchmark::State& state) {
    tScope scope;
    auto table = makeTable(scope.map.getEntryNames(scope.status));
    for (auto _ : state) benchmark::DoNotOptimize(table.at(kName));
}
BENCHMARK(eepromNameInHashTable);

}
