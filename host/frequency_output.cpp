#include "host/frequency_output.h"

#include "framework/attributes/catalogue/counter_output.h"

#include <iomanip>
#include <iostream>

void writeFrequency(tSimulatedBoard& board, double hertz, const tTaskOptions& options, tStatus2& status) {
    tMeasurementTask task;
    task.addChannel(u"Dev1/freqout", u"freqout", status);
    task.set(kPulseFrequency, u"freqout", hertz, status);
    options.apply(task, std::cout, status);
    task.start(status);
    const std::u16string terminal = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities({})
                                        ->resolve(task.get(kPulseTerminal, u"freqout", status), {}, status)
                                        .name;
    if (status.isFatal()) return;

    const nSimulation::tTerminals& terminals = board.getBoard().terminals;
    const nSimulation::tTap probe{terminal};
    const auto first = terminals.findEdge(probe, terminals.clock.getNow());
    std::cout << "freqout of a simulated " << board.getProduct().getDisplayName();
    if (first == nSimulation::kNever)
        std::cout << " reaches no terminal\n";
    else
        std::cout << " puts out " << std::setprecision(9)
                  << 1.0 / nSimulation::toSeconds(terminals.findEdge(probe, first) - first) << " Hz on "
                  << toUtf8(terminal) << '\n';
    task.stop(status);
}
