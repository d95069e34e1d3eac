#include "host/scope_eeprom.h"

#include "framework/status/catalogue/digitizer_eeprom.h"
#include "framework/status/describe.h"
#include "framework/values/utf.h"
#include "host/product.h"
#include "host/simulated_board.h"

#include <iostream>

void showScopeEEPROM(tWords words, tStatus2& status) {
    std::vector<std::string> request;
    while (const auto store = words.takeOption("--store")) {
        const std::size_t mark = store->rfind('='); // names have some of their own
        if (mark == std::string::npos) throw tUsageError("'=' is missing in '" + *store + "'; expected: NAME=VALUE");
        request.insert(request.end(), {store->substr(0, mark), store->substr(mark + 1)});
    }
    tSimulatedBoard simulated(words, status);
    words.end();
    if (!simulated.getBoard().digitizerEEPROM) refuseWithoutDigitizer(simulated.getProduct());
    request.insert(request.begin(), simulated.getBoard().getGUID().toString());
    simulated.getPlugin().list("scope eeprom", request, std::cout, status);
    if (status.getCode() == kInvalidEepromEntry)
        throw tUsageError(toUtf8(describe(status)) +
                          " Without --store all names are listed, with the semicolons that belong to them: "
                          "--store 'VendorID;=5'");
}
