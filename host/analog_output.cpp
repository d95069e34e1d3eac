#include "host/analog_output.h"

#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/lab_board.h"

namespace {

std::pair<double, double> getWholeRange(const tDeviceDescriptor& product, const nBoards::tChannel& output) {
    if (output.kind != nBoards::tChannelKind::powerSupply)
        return {product.analogOutput->lowest, product.analogOutput->highest};
    const auto& supply = static_cast<const nBoards::tSupplyChannel&>(output);
    return {supply.lowest, supply.highest};
}

}

void addOutput(tMeasurementTask& task, const tSimulatedBoard& board, const nBoards::tChannel& output,
               std::optional<std::pair<double, double>> limits, tStatus2& status) {
    const std::u16string channel(std::u16string_view(output.name));
    task.addChannel(u"Dev1/" + channel, channel, status);
    if (!limits && output.kind == nBoards::tChannelKind::functionGenerator) return;
    const auto [lowest, highest] = limits.value_or(getWholeRange(board.getProduct(), output));
    task.set(kOutputMinimum, channel, lowest, status);
    task.set(kOutputMaximum, channel, highest, status);
}

void startOutput(tMeasurementTask& task, const nBoards::tChannel& output, double value, const tTaskOptions& options,
                 std::ostream& shown, tStatus2& status) {
    const bool isGenerator = output.kind == nBoards::tChannelKind::functionGenerator;
    if (isGenerator) task.set(kGeneratorFrequency, std::u16string_view(output.name), value, status);
    options.apply(task, shown, status);
    task.start(status);
    if (!isGenerator) task.write({&value, 1}, 0, status);
}
