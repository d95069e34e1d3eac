// Lists the EEPROM of a device's digitizer, after storing values in it if wanted.

#include "framework/devices/driver_requests.h"
#include "framework/runtime/driver_broker.h"
#include "framework/runtime/usb4471_driver_client.h"
#include "plugin/digitizer/eeprom/driver_eeprom_proxy.h"
#include "plugin/digitizer/eeprom/entry_report.h"
#include "plugin/digitizer/eeprom/lanvex_map.h"
#include "plugin/support/listing.h"

#include <charconv>
#include <cmath>

namespace nZVHSDR4QLR100 {
namespace {

// Tells what it has written.
class tReportingProxy final : public tDriverEepromProxy {
  public:
    tReportingProxy(const tDriverProxy* driver, std::ostream& report) : tDriverEepromProxy(driver), output(report) {}

    void write(u32 offset, std::span<const u8> bytes, tStatus2& status) override {
        tDriverEepromProxy::write(offset, bytes, status);
        if (status.isNotFatal()) output << "wrote " << bytes.size() << " bytes at " << offset << '\n';
    }

  private:
    std::ostream& output;
};

// Empty unless the whole word is a finite number that the type holds. Hexadecimal integers begin with 0x.
template <class T> std::optional<T> parseNumber(std::string_view word) {
    T number{};
    std::from_chars_result result;
    if constexpr (std::is_floating_point_v<T>)
        result = std::from_chars(word.begin(), word.end(), number);
    else if (word.starts_with("0x"))
        result = std::from_chars(word.begin() + 2, word.end(), number, 16);
    else
        result = std::from_chars(word.begin(), word.end(), number);
    if (result.ec != std::errc() || result.ptr != word.end() || !std::isfinite(number)) return {};
    return number;
}

template <class T> void storeNumber(iEepromMap& map, std::string_view name, std::string_view word, tStatus2& status) {
    using tLimits = std::numeric_limits<T>;
    using tShown = std::conditional_t<tLimits::is_integer, std::conditional_t<tLimits::is_signed, i64, u64>, double>;
    const auto number = parseNumber<T>(word);
    if (!number)
        raise(status, kValueNotAllowed,
              aboutName(name).refused(toUtf16(word)).between<tShown>(tLimits::lowest(), tLimits::max()));
    else if constexpr (!tLimits::is_integer)
        map.setFloatValue(name, *number, status);
    else if constexpr (tLimits::is_signed)
        map.setSignedValue(name, *number, status);
    else
        map.setUnsignedValue(name, *number, status);
}

void store(iEepromMap& map, std::string_view name, std::string_view word, tStatus2& status) {
    std::visit(
        [&]<class T>(const T&) {
            if constexpr (std::is_arithmetic_v<T>)
                storeNumber<T>(map, name, word, status);
            else
                map.setTextValue(name, word, status);
        },
        map.getValue(name, status).getContent());
}

// The words: the GUID of the device, then a name and a value for each entry to store.
void listScopeEeprom(const std::vector<std::string>& words, std::ostream& output, tStatus2& status) {
    if (words.size() % 2 == 0) return raise(status, kOutOfRange);
    const tDriverProxy device(nZVORB100::tGUID::fromString(words.front(), status.plain()));
    const auto client = tDriverBroker::createDriverClient(device, status);
    if (!client) return;
    const auto* digitizer =
        nZVMRL120::queryInterface<iUSB4471DriverClient>(*client, "nZVHSDR4QLR100::iUSB4471DriverClient", status);
    if (!digitizer) return raise(status, kWrongInterface);
    const u32 productID = device.query(nDriverRequest::kGetProductID, status);

    tReportingProxy eeprom(digitizer->getDriverProxy(), output);
    std::optional<tLanvexEepromMap> map;
    const auto readAnew = [&] {
        map.emplace(productID, status).attachEeprom(&eeprom, status);
        map->finishDefinition(status);
        map->read(status);
    };
    readAnew();
    if (words.size() > 1) {
        for (std::size_t i = 1; i < words.size(); i += 2) store(*map, words[i], words[i + 1], status);
        map->commit(status);
        readAnew();
    }
    output << map->dump(status);
    map->verifyChecksums(status);
    if (status.isNotFatal()) output << "checksums are valid\n";
}

const tListing listing("scope eeprom", listScopeEeprom);

}
}
