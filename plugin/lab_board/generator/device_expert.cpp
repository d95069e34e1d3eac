// Serves the function generator of a lab board in a task. Nothing is written to it: from start to stop it puts out what
// the attributes of its channel say.
#include "plugin/lab_board/instrument/device_expert.h"

#include "plugin/experts/routes/route_expert.h"
#include "plugin/lab_board/generator/channel_expert.h"
#include "plugin/settings/lab_board.h"
#include "plugin/support/primitive_names.h"
#include "plugin/support/terminal_names.h"

namespace nZVQLX100 {
namespace {

std::u16string_view findOutputTerminal(const tCaseInsensitiveBasicString& physicalChannel, tStatus2& status) {
    if (physicalChannel == u"fgen") return nTerminals::kLabGenerator;
    if (physicalChannel == u"fgenBNC") return nTerminals::kLabGeneratorConnector;
    if (physicalChannel == u"_fgenImpedance") return nTerminals::kLabGeneratorImpedance;
    raise(status, kUndefined);
    return {};
}

}

class tFGENDeviceExpert final : public tRegisteredDerived<tFGENDeviceExpert, tInstrumentDeviceExpert> {
  public:
    void compile(tStatus2& status) override {
        if (channels.empty()) return;
        guarded(status, [&] {
            auto& channel = static_cast<tFGENChannelExpert&>(*channels.front());
            channel.computeGeneratorCodes(generator.settings, status);
            generator.commit(status);
            const std::u16string_view terminal = findOutputTerminal(channel.getPhysicalName(), status);
            route.routeToDestination(terminal, nTerminals::kLabGeneratorInternal, tSignalModifiers::kNone, status);
        });
    }

  private:
    void _setUp(tStatus2& status) override {
        initializePrimitive(generator, device, nZVQLR100::kGeneratorSupervisorClass, nPrimitives::kLabGenerator, 0,
                            status);
        const auto* manager = castToPrimitiveSettingsManager(device.task, status);
        if (!manager) return;
        terminalUtilities = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities(manager->getHostName());
        tMRURouteSpecifierStrategyParamBlock parameters;
        tQIOAttributeMap noAttributes;
        route._initialize({device.task, *terminalUtilities, device.guid, &parameters, noAttributes}, status);
    }

    std::unique_ptr<tInstrumentChannelExpert>
    _makeChannel(std::u16string_view name, const tPhysicalChannelConfiguration& physical, tStatus2& status) override {
        _refuseSecondChannel(name, physical, status);
        _loadConstants("nZVQLX100::tHarloFGENCalibrationDataRetriever", status);
        return std::make_unique<tFGENChannelExpert>();
    }

    void _addOperations(tStep step, tOperations& operations, tStatus2& status) override {
        if (step == tStep::commit) route.addCommitControlOperation(operations, status);
        _addOperationsOf(generator.getPrimitiveID(), step, operations, status);
        if (step == tStep::uncommit) route.addUncommitControlOperation(operations, status);
    }

    tSettingsManager<nZVQLR100::tFGenSettings> generator;
    std::unique_ptr<iTerminalUtilities> terminalUtilities;
    tRouteExpert route;
};

}

REGISTER_CLASS(nZVQLX100, tFGENDeviceExpert);
