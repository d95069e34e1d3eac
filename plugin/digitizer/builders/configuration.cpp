#include "plugin/digitizer/builders/configuration.h"

#include "framework/values/utf.h"

namespace nZVHSDE4QLR100 {

tDigitizerConfiguration::tDigitizerConfiguration(const tDigitizerBinding& binding, tDigitizerDescription description,
                                                 tStatus2& status)
    : bound(binding) {
    guarded(status, [&] {
        const u32 channelCount = readCapability(description.capabilities.channelCount, status);
        description.capabilities.compareTerminalNamesDirectly = bound.isWithoutHardware;
        bound.k.channels.resize(channelCount);
        bound.u.channels.resize(channelCount);
        attributes.initialize(std::move(description), bound.task, bound.device, channelCount, bound.terminals,
                              kUSB4471Variant, status);
        routes.initialize(bound.task, bound.device, bound.isWithoutHardware, status);
    });
    isIntact = status.isNotFatal();
}

void tDigitizerConfiguration::wire(const std::function<void(tWiring&, tWiring&)>& wiring, tStatus2& status) {
    if (!checkIsIntact(status)) return;
    guarded(status, [&] {
        const auto under = [&](tDependency& root) {
            const tBuilderContext context{bound.device, bound.terminals, attributes.capabilities, root};
            return tWiring{context, attributes, bound.eeprom, bound.k, bound.u, routes, builders, status};
        };
        tWiring configuration = under(configurationRoot), fetch = under(fetchRoot);
        wiring(configuration, fetch);
    });
    isIntact = status.isNotFatal();
}

void tDigitizerConfiguration::verifyConfiguration(tStatus2& status) {
    if (!checkIsIntact(status)) return;
    resetPhaseDelay(status);
    attributes.invalidateChangedAttributes(status);
    guarded(status, [&] { configurationRoot.update(status); });
}

void tDigitizerConfiguration::verifyFetch(tStatus2& status) {
    if (!checkIsIntact(status)) return;
    if (attributes[kVerifyFetchOnCompile].getValue(status) != 0) attributes.invalidateChangedAttributes(status);
    guarded(status, [&] { fetchRoot.update(status); });
}

void tDigitizerConfiguration::resetPhaseDelay(tStatus2& status) {
    if (status.isNotFatal()) bound.k.clocking.phaseDelayAttoseconds = 0;
}

void tDigitizerConfiguration::dumpTopology(tStatus2& status) {
    if (!checkIsIntact(status)) return;
    guarded(status, [&] {
        std::string text = "digraph topography {\nrankdir=LR;\n";
        configurationRoot.dumpGraph("", text, status);
        configurationRoot.checkCycles(status);
        attributes[kGraphText].setValue(toUtf16(text + "}\n"), status);
    });
}

bool tDigitizerConfiguration::checkIsIntact(tStatus2& status) const {
    if (!isIntact) raise(status, kDigitizerInternal);
    return status.isNotFatal();
}

}
