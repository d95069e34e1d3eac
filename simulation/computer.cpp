/*
 * Puts simulated boards together and serves the kernel interface on top of them. Plugging a board
 * enters it in the configuration store, adds it to the list and gives it the engines that its
 * product calls for. Later requests look the board up by its GUID under the computer's lock and
 * work on it after that lock is free again. Supervisors are made by class name and find their
 * board afterwards, while listeners are tied to a board when they are opened.
 */
#include "simulation/computer.h"

#include "framework/devices/driver_requests.h"
#include "framework/devices/serial_number.h"
#include "framework/values/utf.h"
#include "plugin/boards/device_descriptor.h"
#include "simulation/analog_input/ai_supervisor.h"
#include "simulation/analog_input/comparator_supervisor.h"
#include "simulation/analog_output/output_supervisor.h"
#include "simulation/calibration/pwm_supervisor.h"
#include "simulation/digital/digital_engine.h"
#include "simulation/digital/frequency_output_supervisor.h"
#include "simulation/digital/line_filter_supervisor.h"
#include "simulation/digital/supervisors.h"
#include "simulation/digitizer/digitizer.h"
#include "simulation/digitizer/macro_supervisor.h"
#include "simulation/digitizer/temperature_sensors.h"
#include "simulation/eeprom/eeprom_supervisor.h"
#include "simulation/lab_board/instrument_supervisor.h"
#include "simulation/lab_board/instruments.h"
#include "simulation/routing/route_supervisor.h"
#include "simulation/supervisors/stream_supervisor.h"

#include <algorithm>

namespace nSimulation {
namespace {

// The board notes what its listeners are asked.
class tNotedListener final : public nZVMRL100::iKernelListener {
  public:
    // The owner has to have an analog input, as the wrapped listener comes from it. openListener
    // checks that first.
    tNotedListener(tBoard& owner, std::string_view primitive)
        : board(owner), listener(owner.analogInput->listen(primitive)) {}
    void answer(u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status) override {
        // Listeners use the same lock as the board's other requests, which also keeps the entries
        // of the log from mixing.
        const std::lock_guard guard(board.lock);
        board.log.run({tRequest::tReceiver::listener, request}, status,
                      [&](tStatus2& own) { listener->answer(request, in, out, own); });
    }

  private:
    tBoard& board;
    const std::unique_ptr<iKernelListener> listener;
};

}

// The number of boards before the new one decides its GUID, name and serial number, so all three
// are made before it joins the list. The reference stays good when more boards come, because the
// list holds pointers.
tBoard& tComputer::plug(tBoardOptions options) {
    constexpr u32 kFirstSerialNumber = 0x01A20001;
    i32 unknown = 0; // such a product can be plugged in, too, and does nothing
    const auto* const product = findDeviceDescriptor(options.productID, unknown);
    std::map<tGUID, tConfiguredDevice::tProperties> capabilities;
    // The entry for the calibration constants starts out empty, and a product without calibration
    // does not get the capability at all.
    if (product && product->calibration) capabilities[kCalibrationCapability] = {{kCalibrationConstants, {}}};

    const std::lock_guard schedulerGuard(scheduler.lock);
    // Held until the board is complete, so findBoard cannot hand out one that still lacks its
    // engines.
    const std::lock_guard guard(lock);
    tGUID guid{{0x5A}}; // then the computer, the number of the board and its product
    // The tag goes in with its lowest byte first, into bytes 1 to 8. The two numbers after it end
    // with their lowest byte: the second board with product 0x70AF has 00 00 02 in bytes 9 to 11
    // and 00 00 70 AF in bytes 12 to 15.
    for (u32 i = 0; i < 8; ++i) guid.bytes[1 + i] = static_cast<u8>(hostTag >> 8 * i);
    for (u32 i = 0; i < 3; ++i) guid.bytes[11 - i] = static_cast<u8>((boards.size() + 1) >> 8 * i);
    for (u32 i = 0; i < 4; ++i) guid.bytes[15 - i] = static_cast<u8>(options.productID >> 8 * i);
    // The name counts from one but the serial number adds the count before this board, so "Dev1"
    // has kFirstSerialNumber itself and "Dev2" the number after it.
    configuration.addDevice({.guid = guid,
                             .name = u"Dev" + toUtf16(std::to_string(boards.size() + 1)),
                             .productNumber = options.productID,
                             .channelSupplierClass = "nZVQLX100::tQIOPhysicalChannelSupplier",
                             .topographyClass = std::string(product ? product->getTopographyClass() : ""),
                             .busType = product && !product->isPlugIn() ? kUSBBusType : kUnknownBusType,
                             .numbers = {{tDeviceProperty::kIsPresent, 1},
                                         {tDeviceProperty::kIsWithoutHardware, options.withoutHardware},
                                         {tDeviceProperty::kCalibrationStatus, 0},
                                         {kSerialNumberProperty, kFirstSerialNumber + static_cast<u32>(boards.size())}},
                             .capabilities = std::move(capabilities),
                             .channelMapperClass = "nZVQLX100::tChildAccessoriesPhysicalChannelMapper"});
    // The options are moved away here, so the code below asks the board for them.
    tBoard& board = *boards.emplace_back(std::make_unique<tBoard>(guid, std::move(options), scheduler));
    // Lets the router reach the terminals of another board. The status is thrown away, so a board
    // that is not there is just null. The lookup takes the computer's lock, which is not
    // recursive: whoever calls this must not hold it already.
    board.router.findBoard = [this](const tGUID& device) {
        tStatus2 unplugged;
        tBoard* const found = findBoard(device, unplugged);
        return found ? &found->terminals : nullptr;
    };
    // A made-up lab board still gets instruments, but with no analog model behind them.
    if (product && product->isLabBoard() && board.getOptions().withoutHardware)
        board.instruments = std::make_shared<tLabInstruments>(nullptr);
    // What follows builds on the analog input. An unknown product, one without analog input and a
    // board without hardware leave here with their engines null, and users of the board have to
    // check for that.
    if (!product || !product->analogInput || board.getOptions().withoutHardware) return board;
    // Has to come first, because getAnalog() and the slot below reach into it.
    board.analogInput = std::make_unique<tAnalogInput>(*product, board.terminals);
    if (product->analogOutput)
        board.analogOutput = std::make_unique<tOutputEngine>(*product, board.terminals, board.getAnalog());
    if (product->digital) board.digital = std::make_shared<tDigitalEngine>(*product->digital, board.terminals);
    if (product->labBoard == nBoards::tLabBoard::digitizer) addDigitizer(board);
    if (product->isLabBoard()) board.instruments = std::make_shared<tLabInstruments>(&board.getAnalog());
    // A plug-in board answers the request for its device ID with the number of its slot, so the
    // slot has to exist before the answer is set.
    if (product->isPlugIn()) {
        board.slot = slots.add(product->productID, board.analogInput->converter);
        board.setAnswer(nDriverRequest::kGetDeviceID, board.slot->getNumber());
    }
    return board;
}

// Stores two objects, the accessory and the connection that refers to it and to the board. The
// caller gets a copy of the connection.
tConfiguredObject tComputer::cable(const tBoard& board, u32 accessoryProductID, u32 connector) {
    // Guards accessoryCount too, so two cablings at once cannot give the same GUID.
    const std::lock_guard guard(lock);
    tGUID accessory{{0xAC}}; // then the number of the accessory
    ++accessoryCount;
    for (u32 i = 0; i < 4; ++i) accessory.bytes[15 - i] = static_cast<u8>(accessoryCount >> 8 * i);
    tConfiguredObject cabled{
        .guid = accessory,
        .numbers = {{tConnectionProperty::kConnectorNumber, connector}},
        .references = {{tConnectionProperty::kBoard, board.getGUID()}, {tConnectionProperty::kAccessory, accessory}}};
    // The two GUIDs differ in their first byte alone, 0xAC for the accessory and 0xCA for its
    // connection. The first pair ends in 1, as the count goes up before it is used.
    cabled.guid.bytes[0] = 0xCA;
    configuration.addObject({.guid = accessory, .numbers = {{tDeviceProperty::kProductNumber, accessoryProductID}}});
    configuration.addObject(cabled);
    return cabled;
}

// A status that is already fatal gives null and stays as it is. The pointer can be used after the
// lock is released, since boards are added but not removed while the computer lives.
tBoard* tComputer::findBoard(const tGUID& guid, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    const std::lock_guard guard(lock);
    const auto found = std::ranges::find(boards, guid, [](const auto& board) { return board->getGUID(); });
    if (found != boards.end()) return found->get();
    raise(status, kNoDevice);
    return nullptr;
}

// Takes the scheduler's lock but not the computer's, so work that is due can still look up boards.
// A caller that holds the computer's lock would turn the order of the two around.
void tComputer::catchUp() {
    const std::lock_guard guard(scheduler.lock);
    scheduler.catchUp();
}

// An unknown device gives default classes together with kNoDevice, so callers have to look at the
// status.
nZVMRL100::tDriverClasses tComputer::getDriverClasses(const tGUID& device, tStatus2& status) {
    const tBoard* board = findBoard(device, status);
    return board ? board->getOptions().driver : nZVMRL100::tDriverClasses();
}

void tComputer::controlDriver(const tGUID& device, u32 request, tFixedSizeControlParameterBlock* in,
                              tFixedSizeControlParameterBlock* out, tStatus2& status) {
    // The computer's lock is free again by now, so a long request does not hold up lookups of
    // other boards.
    if (tBoard* board = findBoard(device, status)) board->controlDriver(request, in, out, status);
}

// Goes through the names and factories in order, and the first match wins. A factory that gives
// null passes the name on to the next, and kUndefined is raised when none takes it. No board is
// chosen here: tPWMSupervisor, for one, finds its board in setSettings.
std::unique_ptr<nZVMRL100::iKernelSupervisor> tComputer::createSupervisor(std::string_view className, u32 runtimeID,
                                                                          tStatus2& status) {
    if (status.isFatal()) return nullptr;
    if (className == nBoards::kEEPROMSupervisorClass) return std::make_unique<tEEPROMSupervisor>(*this);
    if (className == nBoards::kPWMSupervisorClass) return std::make_unique<tPWMSupervisor>(*this);
    if (className == nZVMRU220::kRouteSupervisorClass) return std::make_unique<tRouteSupervisor>(*this);
    if (auto supervisor = createAOSupervisor(className, runtimeID, *this)) return supervisor;
    if (auto supervisor = createAISupervisor(className, runtimeID, *this)) return supervisor;
    if (className == nBoards::kAnalogTriggerSupervisorClass) return std::make_unique<tComparatorSupervisor>(*this);
    if (className == nZVQLR100::kFrequencyOutputSupervisorClass)
        return std::make_unique<tFrequencyOutputSupervisor>(*this);
    if (className == nZVQLR100::kLineFilterSupervisorClass) return std::make_unique<tLineFilterSupervisor>(*this);
    if (auto supervisor = createDigitalSupervisor(className, runtimeID, *this)) return supervisor;
    if (auto supervisor = createDigitizerSupervisor(className, *this)) return supervisor;
    if (auto supervisor = createInstrumentSupervisor(className, runtimeID, *this)) return supervisor;
    if (auto supervisor = createTemperatureSupervisor(className)) return supervisor;
    if (auto supervisor = createStreamSupervisor(className, *this)) return supervisor;
    raise(status, kUndefined);
    return nullptr;
}

// Tries the names that each board's listeners would have until one fits. The name for DMA
// transfers is made from the GUID, the other two from the location of the slot, so a board without
// a slot has just the first. Another component, or a name that fits no board, gives kNoDevice.
std::unique_ptr<nZVMRL100::iKernelListener> tComputer::openListener(std::string_view component, std::string_view name,
                                                                    tStatus2& status) {
    using namespace nZVQLR100;
    const std::lock_guard guard(lock);
    if (component == "zvqlrk")
        for (const auto& board : boards) {
            // tNotedListener takes its listener from the analog input and could not be made
            // without one.
            if (!board->analogInput) continue;
            if (name == getListenerName(board->getGUID(), kDMATransferListener))
                return std::make_unique<tNotedListener>(*board, kDMATransferListener);
            for (const std::string_view primitive : {kTimingListener, kImmediateTransferListener})
                if (board->slot && name == getListenerName(board->slot->getLocation(), primitive))
                    return std::make_unique<tNotedListener>(*board, primitive);
        }
    raise(status, kNoDevice);
    return nullptr;
}

}
