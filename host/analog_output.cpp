#include "host/analog_output.h"

#include "framework/attributes/catalogue/analog_output.h"

void addOutput(tMeasurementTask& task, const tSimulatedBoard& board, const nBoards::tChannel& output,
               std::optional<std::pair<double, double>> limits, tStatus2& status) {
    const nBoards::tAnalogOutput& whole = *board.getProduct().analogOutput;
    const auto [lowest, highest] = limits.value_or(std::pair(whole.lowest, whole.highest));
    const std::u16string channel(std::u16string_view(output.name));
    task.addChannel(u"Dev1/" + channel, channel, status);
    task.set(kOutputMinimum, channel, lowest, status);
    task.set(kOutputMaximum, channel, highest, status);
}

void writeOutput(tSimulatedBoard& board, const std::string& name, double value, tStatus2& status) {
    tMeasurementTask task;
    addOutput(task, board, board.getOutput(name), {}, status);
    task.write({&value, 1}, 0, status);
    task.uncommit(status);
}
