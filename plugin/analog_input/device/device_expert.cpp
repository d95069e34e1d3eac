/*
 * Sets up the analog input side of a task for one board and answers the framework's questions
 * about it. Initialization finds the board's descriptor, loads its constants and then builds the
 * digitizer, the timing and the runtime primitives, each of which relies on what was made before
 * it. Channels are created through the parent expert, if there is one, and then through the
 * digitizer. Queries hand out this object or one of its parts, so they depend on initialization
 * having succeeded. Terminals depend on the last compile: the stream is asked first, then the
 * terminal of single reads.
 */
#include "plugin/analog_input/device/device_expert.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/devices/hardware_configuration.h"
#include "framework/experts/supported_sync_strategies.h"
#include "framework/status/always.h"
#include "plugin/analog_input/attribute_lists.h"
#include "plugin/boards/attributes/initializers.h"
#include "plugin/support/primitive_names.h"

REGISTER_CLASS(nZVQLX100, tAIDeviceExpert);

namespace nZVQLX100 {

// The order is fixed by what each part takes: the digitizer needs the device record, which needs
// the constants, and the primitives need the board and its GUID. After a fatal status the later
// parts stay unset.
void tAIDeviceExpert::initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr configuration, tStatus2& status) {
    guarded(status, [&] {
        const auto* const task = castToPrimitiveSettingsManager(&owner, status);
        board = findDeviceDescriptor(configuration.getU32Property(tDeviceProperty::kProductNumber, status), status);
        guid = configuration.getDeviceGUID(status);
        const bool isWithoutHardware = configuration.getU32Property(tDeviceProperty::kIsWithoutHardware, status) != 0;
        // The status is tested first because a product that was not found leaves no descriptor to
        // look into. Later code uses analogInput without a test and relies on this one.
        if (status.isNotFatal() && !board->analogInput) raise(status, kUndefined, aboutDevice(guid));
        loadConstants(configuration, status);
        // The device record below dereferences the constants, which may not exist after a failure.
        if (status.isFatal()) return;

        const std::string& hostName = task->getHostName();
        terminalUtilities = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities(hostName);
        const tMHWConfiguration host(hostName, status);
        attributes.initialize(&owner, kAIDeviceAttributes);
        // The attributes have to be in the map before the board's initializer runs, since it sets
        // its defaults through that map.
        attributes.addAttributes(
            {&bufferSize, &fifoDepth, &overwriteMode, &waitMode, &sleepTime, &unused, &checksLateReads}, status);
        device.emplace(tInputDevice{.task = owner,
                                    .board = *board,
                                    .constants = *constants,
                                    .name = host.getDeviceConfiguration().getDeviceIdentifier(guid, status),
                                    .isWithoutHardware = isWithoutHardware,
                                    .scopeConstants = scopeConstants.get()});
        // The digitizer and the device record refer to each other, so the record is built first
        // and told of its digitizer afterwards. It lies in an optional member because the
        // digitizer is given the record itself.
        digitizer = std::make_unique<tAIDigitizerSubExpert>(*device, guid, attributes, status);
        device->running = digitizer.get();
        if (const auto setDefaults = getAIDeviceInitializer(*board, status); status.isNotFatal())
            setDefaults(attributes, status);

        // Which timing class serves the board is named in its descriptor, so a new kind of timing
        // needs an entry there and no branch here.
        timing = createInstanceOf<tAITimingExpert>(board->getInputSupervisors().timingExpert, status);
        if (status.isFatal()) return;
        timing->initializeForDevice(owner, configuration, *terminalUtilities, guid, *board, status);
        createPrimitives({owner, *board, guid, isWithoutHardware, !task->hasHostName()}, status);
        // On other boards labRoute stays null, which is why compile, commit and uncommit test it.
        if (board->isLabBoard())
            labRoute = std::make_unique<tRouteExpert>(
                tRouteContext{&owner, *terminalUtilities, guid, &routeParameters, attributes}, status);
    });
}

void tAIDeviceExpert::loadConstants(const IwqsObjectEZPtr& configuration, tStatus2& status) {
    constants = createInstanceOf<iAICalibrationDataRetriever>(nBoards::kInputRetrieverClass, status);
    if (status.isFatal()) return;
    constants->initialize(configuration, *board, status);
    constants->loadCalibration(status);
    // Only the lab board with a shared converter has a second set of constants. On others
    // scopeConstants stays empty and the device record gets a null pointer.
    if (board->labBoard != nBoards::tLabBoard::sharedConverter) return;
    scopeConstants =
        createInstanceOf<iCalibrationDataRetriever>("nZVQLX100::tBaseHarloCalibrationDataRetriever", status);
    if (status.isFatal()) return;
    scopeConstants->initialize(configuration, *board, status);
    scopeConstants->loadCalibrationData(status);
}

void tAIDeviceExpert::createPrimitives(const tTransferOwner& owner, tStatus2& status) {
    const auto& supervisors = board->getInputSupervisors();
    // The subsystem and the FIFO both live in the kernel environment, under classes that the
    // board's descriptor names. Their settings are filled and committed only by a compile.
    owner.initialize(subsystem, tEnvironmentID::kKernel, supervisors.subsystem, nPrimitives::kAISubsystem, status);
    owner.initialize(fifo, tEnvironmentID::kKernel, supervisors.fifo, nPrimitives::kAIFIFO, status);
    reads.initialize(owner, status);
    buffer.initialize(owner, status);
}

void tAIDeviceExpert::setParentExpert(iDeviceExpert& parentExpert, tStatus2& status) {
    // The parent is not owned. Without one the pointer stays null, and channels are then created
    // and disabled here alone.
    if (status.isNotFatal()) parent = &parentExpert;
}

void tAIDeviceExpert::addChildExpert(iDeviceExpert& child, tStatus2& status) {
    // Children are kept as plain pointers and called in analyzeTiming, so a child must be removed
    // before it is destroyed.
    guarded(status, [&] { children.push_back(&child); });
}

nZVMEL200::iChannelExpert* tAIDeviceExpert::createChannel(std::u16string_view name,
                                                          const tPhysicalChannelConfigurationItr& connectedTo,
                                                          tStatus2& status) {
    nZVMEL200::iChannelExpert *parentChannel = nullptr, *channel = nullptr;
    guarded(status, [&] {
        // The parent's channel has to exist first, because the channel made here is built on top
        // of it.
        if (parent)
            parentChannel = parent->createChannel(name, connectedTo.getParentPhysicalChannelConfigurationItr(), status);
        if (status.isFatal()) return;
        channel = digitizer->createChannelExpert(name, connectedTo.getPhysicalChannelConfigurationRef(), parentChannel,
                                                 status);
    });
    // If the second step fails, the parent's channel would be left without a partner, so it is
    // disabled again. The status is fatal by then, hence the call through always with a status of
    // its own. A parent channel implies a parent, so the pointer needs no test.
    if (parentChannel && !channel) always(status, [&](tStatus2& own) { parent->disableChannel(name, own); });
    return channel;
}

void tAIDeviceExpert::disableChannel(std::u16string_view name, tStatus2& status) {
    guarded(status, [&] {
        // The channel here goes before the parent's, as it was built on that one.
        digitizer->removeChannelExpert(name);
        if (parent) parent->disableChannel(name, status);
    });
}

void tAIDeviceExpert::exportDeviceAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    attributes.exportAttributes(writer, status);
}

void tAIDeviceExpert::analyzeChannels(tStatus2& status) {
    guarded(status, [&] { digitizer->attachScanningProtocols(); });
}

void tAIDeviceExpert::analyzeTiming(tStatus2& status) {
    // This expert has nothing of its own to analyze at this point; its timing is worked out in
    // compile.
    for (iDeviceExpert* child : children) child->analyzeTiming(status);
}

// An interface that is not served gives null without an error, so callers have to test the result.
// The casts choose the right base of a class that has several; a plain conversion to the common
// base could be ambiguous.
nZVORB100::tObject* tAIDeviceExpert::queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) {
    using namespace nZVMEL200;
    using namespace nZVSCI100;
    if (status.isFatal()) return nullptr;
    if (wanted == &iTerminalProviderExpert::___classID) return static_cast<iTerminalProviderExpert*>(this);
    if (wanted == &iControlProviderExpert::___classID) return static_cast<iControlProviderExpert*>(this);
    if (wanted == &iTimingExpert::___classID) return timing.get();
    if (wanted == &iSupportedSyncStrategies::___classID) return castTo<iSupportedSyncStrategies>(timing.get());
    if (wanted == &iWaitForNextSampleClockExpert::___classID) return reads.getWaitExpert();
    if (wanted == &iCapsProvider::___classID) return static_cast<iCapsProvider*>(this);
    if (wanted == &iSynchronousScanningMaster::___classID) return &digitizer->getScanningMaster();
    if (wanted != &iAccessoryControlOperationSequence::___classID) return nullptr;
    return guarded(status, [&] {
        // As long as nobody asks for the sequence it stays null, and the control operations then
        // leave out the accessory steps. Later requests get the same object.
        if (!accessories) accessories = std::make_unique<tAccessoryControlOperationSequence>();
        return accessories.get();
    });
}

// An attribute that the board's front end cannot report is answered with null, as if it did not
// exist. Boards with cold junctions have report 1 only, boards with further reports have 2 and 3
// only, and the rest have none of them.
nZVMEL200::iAttribute* tAIDeviceExpert::queryDeviceAttributePtr(u32 id, tStatus2& status) {
    if (status.isFatal() || !board) return nullptr;
    using nBoards::tFrontEnd;
    const tFrontEnd frontEnd = board->analogInput->conditioning.frontEnd;
    if ((id == kFrontEndReport1State || id == kFrontEndReport1Channels) && frontEnd != tFrontEnd::coldJunctions)
        return nullptr;
    const bool isFurtherReport = id == kFrontEndReport2State || id == kFrontEndReport2Channels ||
                                 id == kFrontEndReport3State || id == kFrontEndReport3Channels;
    if (isFurtherReport && frontEnd != tFrontEnd::furtherReports) return nullptr;
    return attributes.getAttribute(id, status);
}

bool tAIDeviceExpert::addTerminals(iItemAdder<nZVMSEL200::tTerminal>& terminals, tStatus2& status) {
    guarded(status, [&] {
        // The stream has precedence, because terminal keeps the value of the last compile for
        // single reads even when a buffered compile has followed.
        if (buffer.getStream().addTerminals(terminals, status)) return;
        if (terminal.primitiveID != kNoPrimitive) terminals.add(terminal, status);
    });
    // The result is true even if nothing was added, so only the status and the list tell what
    // happened.
    return true;
}

}
