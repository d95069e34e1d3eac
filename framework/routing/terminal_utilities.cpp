#include "framework/routing/terminal_utilities.h"

#include "framework/devices/configuration_store.h"

#include <algorithm>

DEFINE_IDENTITY(nZVMRU220::iTerminalUtilities);

namespace nZVMRU220 {
namespace {

bool standsForNoTerminal(std::u16string_view name) {
    return std::ranges::any_of(std::initializer_list<std::u16string_view>{u"", u"None", u"OnboardClock"},
                               [&](auto known) { return compareCaseInsensitive(name, known) == 0; });
}

class tTerminalUtilities final : public nZVORB100::tInterface<tTerminalUtilities, iTerminalUtilities> {
  public:
    explicit tTerminalUtilities(std::string name) : hostName(std::move(name)) {}

    tTerminal resolve(std::u16string_view name, const nZVORB100::tGUID& deviceAtHand, tStatus2& status) override {
        if (status.isFatal()) return {};
        if (standsForNoTerminal(name)) return {{}, std::u16string(name)};
        if (!name.starts_with(u'/')) return {deviceAtHand, std::u16string(name)};
        const std::size_t end = std::min(name.find(u'/', 1), name.size());
        const auto* store = tConfigurationStore::find(hostName, status);
        if (!store) return {};
        const auto device = store->findDevice(name.substr(1, end - 1), status);
        return {device, std::u16string(name.substr(std::min(end + 1, name.size())))};
    }

    std::u16string getFullName(const tTerminal& terminal, tStatus2& status) override {
        if (status.isFatal()) return {};
        if (terminal.device == nZVORB100::tGUID()) return terminal.name;
        const auto* store = tConfigurationStore::find(hostName, status);
        return store ? u"/" + store->getDeviceName(terminal.device, status) + u"/" + terminal.name : std::u16string();
    }

  private:
    const std::string hostName;
};

}

std::unique_ptr<iTerminalUtilities> tTerminalUtilitiesFactory::createTerminalUtilities(std::string hostName) {
    return std::make_unique<tTerminalUtilities>(std::move(hostName));
}

}
