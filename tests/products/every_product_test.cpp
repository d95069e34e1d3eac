// Brings up every product and uses each kind of channel that it has through a task, looking at the simulated terminal.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/counter_output.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "simulation/digital/digital_engine.h"
#include "simulation/lab_board/instruments.h"
#include "tests/board_fixture.h"

namespace {

using namespace nBoards;

class EveryProduct : public BoardFixture {
  protected:
    std::u16string addTo(tMeasurementTask& task, const tChannel& channel, const char* kind) {
        const std::u16string name(std::u16string_view(channel.name));
        add(task, name, status);
        ++uses[kind];
        return name;
    }

    double readOne(tMeasurementTask& task) {
        double value = -1.0;
        task.start(status);
        EXPECT_EQ(task.read(1, 1000, {&value, 1}, nullptr, status), 1u);
        return value;
    }

    void writeOne(tMeasurementTask& task, double value) {
        task.start(status);
        EXPECT_EQ(task.write({&value, 1}, 1000, status), 1u);
    }

    void readInput(const tDeviceDescriptor& product, const tInputChannel& input, const char* kind, double tolerance) {
        const bool isCurrent = supports(input.measurements, nMeasurement::current) && product.analogInput->shunt != 0.0;
        const double unit = isCurrent ? 0.02 : 1.0; // amperes or volts
        board->getAnalog().drive(input.getFirstTerminal(),
                                 nSimulation::constant(0.75 * unit * (isCurrent ? product.analogInput->shunt : 1.0)));
        tMeasurementTask task;
        const auto name = addTo(task, input, kind);
        task.set(kMinimum, name, -unit, status);
        task.set(kMaximum, name, unit, status);
        EXPECT_NEAR(readOne(task), 0.75 * unit, tolerance * unit) << kind;
    }

    void writeOutput(const tAnalogOutput& hardware, const tChannel& output) {
        tMeasurementTask task;
        const auto name = addTo(task, output, "analog output");
        task.set(kOutputMinimum, name, hardware.lowest, status);
        task.set(kOutputMaximum, name, hardware.highest, status);
        writeOne(task, 0.3 * hardware.highest);
        EXPECT_NEAR(board->getAnalog().getOutput(output.index), 0.3 * hardware.highest, 1e-4 * hardware.highest);
    }

    // All lines of the port, with alternating levels.
    void usePort(const tDigitalChannel& port) {
        nSimulation::tPortLines& lines = board->digital->lines;
        const u32 mask = ~0u >> (32 - port.lineCount), in = 0x55555555 & mask, out = ~in & mask;
        if (supports(port.measurements, nMeasurement::digitalInput)) {
            for (u32 line = 0; line < port.lineCount; ++line)
                board->terminals.setLevel(lines.getLine(port.index, line).source, in >> line & 1);
            tMeasurementTask task;
            addTo(task, port, "digital input");
            EXPECT_EQ(readOne(task), in) << "port " << port.index;
        }
        if (supports(port.measurements, nMeasurement::digitalOutput)) {
            tMeasurementTask task;
            task.set(kChannelType, addTo(task, port, "digital output"), tChannelType::digitalOutput, status);
            writeOne(task, out);
            EXPECT_EQ(lines.read(port.index, mask, board->terminals.clock.getNow()), out) << "port " << port.index;
        }
    }

    void putOutFrequency(const tChannel& output) {
        tMeasurementTask task;
        const auto name = addTo(task, output, "frequency output");
        task.set(kPulseFrequency, name, 2.5e6, status);
        task.start(status);
        const std::u16string terminal = task.get(kPulseTerminal, name, status);
        const nSimulation::tTap probe{terminal.substr(terminal.rfind(u'/') + 1)};
        const auto first = board->terminals.findEdge(probe, board->terminals.clock.getNow());
        ASSERT_NE(first, nSimulation::kNever);
        EXPECT_EQ(board->terminals.findEdge(probe, first) - first, nSimulation::toBoardTime(1 / 2.5e6));
    }

    void generate(const tChannel& generator) {
        tMeasurementTask task;
        const auto name = addTo(task, generator, "function generator");
        task.set(kGeneratorFrequency, name, 1000.0, status);
        task.set(kGeneratorAmplitude, name, 2.0, status);
        task.start(status);
        const auto& waveform = board->instruments->generator.getWaveform();
        ASSERT_TRUE(waveform);
        EXPECT_NEAR(waveform->frequency, 1000.0, 0.2);
        EXPECT_NEAR(waveform->amplitude, 2.0, 0.02);
    }

    void writeSupply(const tSupplyChannel& supply) {
        tMeasurementTask task;
        const auto name = addTo(task, supply, "power supply");
        task.set(kOutputMinimum, name, supply.lowest, status);
        task.set(kOutputMaximum, name, supply.highest, status);
        const double volts = 0.4 * (supply.lowest + supply.highest);
        writeOne(task, volts);
        EXPECT_NEAR(board->instruments->supplies[supply.supervisorNumber].getVolts(board->getTime()), volts, 0.02);
    }

    void useChannels(const tDeviceDescriptor& product) {
        const tChannels& channels = product.channels;
        const tInputChannel* lastInput = nullptr;
        for (const tInputChannel& input : channels.inputs) {
            if (input.measurements == tMeasurements::multimeter)
                readInput(product, input, "multimeter", 1e-3);
            else if (input.isInstrument)
                readInput(product, input, "oscilloscope", 0.02);
            else
                lastInput = &input;
        }
        if (lastInput) readInput(product, *lastInput, "analog input", 1e-3);
        if (!channels.outputs.empty()) writeOutput(*product.analogOutput, channels.outputs.back());
        for (const tDigitalChannel& channel : channels.digital)
            if (channel.isPort()) usePort(channel);
        for (const tChannel& counter : channels.counters)
            if (counter.measurements == tMeasurements::frequency) putOutFrequency(counter);
        for (const tChannel& generator : channels.functionGenerators) generate(generator);
        for (const tSupplyChannel& supply : channels.powerSupplies) writeSupply(supply);
    }

    std::map<std::string, int> uses; // by the kind of channel
};

TEST_F(EveryProduct, ServesEachKindOfChannelThatItHas) {
    for (const tDeviceDescriptor& product : getDeviceDescriptors()) {
        SCOPED_TRACE(testing::Message() << product.getDisplayName() << ", 0x" << std::hex << product.productID);
        status.clear();
        ASSERT_NO_FATAL_FAILURE(plug(product.productID));
        useChannels(product);
        // The default convert rate of the entry boards gives a warning.
        EXPECT_EQ(status.getCode(), product.series == "B" ? 200012 : 0)
            << status.getSourceFile() << ':' << status.getLine();
        EXPECT_EQ(board->getHeldCount(), 0u);
    }
    EXPECT_EQ(uses.size(), 9u) << testing::PrintToString(uses);
    EXPECT_EQ(uses["analog input"], std::ranges::count_if(getDeviceDescriptors(), &tDeviceDescriptor::analogInput));
}

}
