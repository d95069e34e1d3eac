// Lists the defaults and ranges of a board's attributes.

#include "host/machine.h"
#include "host/product.h"
#include "host/verb.h"

#include <iostream>

namespace {

void listAttributes(tWords words, tStatus2& status) {
    std::vector<std::string> wanted;
    if (words.takeFlag("--exact")) wanted.push_back("--exact");
    const tDeviceDescriptor* const product = words.takeFlag("--all") ? nullptr : &takeProduct(words);
    if (product) {
        wanted.push_back(toListingWord(*product));
        wanted.push_back(words.take("The kind of expert"));
    }
    words.end();
    const tMachine machine(status);
    const bool ofDigitizer = !wanted.empty() && wanted.back().starts_with("HSD");
    machine.getPlugin().list(ofDigitizer ? "digitizerAttributes" : "attributes", wanted, std::cout, status);
    if (product && status.getCode() == kUnknownProduct) {
        if (ofDigitizer) refuseWithoutDigitizer(*product);
        throw tUsageError("A " + product->getDisplayName() + " has no expert of the kind " + wanted.back() +
                          "; ./run attributes --all lists those of each board");
    }
    if (status.getCode() == kUndefined) throw tUsageError("'" + wanted.back() + "' is no kind of expert");
}

const tVerb verb("attributes", "(PRODUCT KIND | --all) [--exact]",
                 "lists the defaults and ranges of a board's attributes, such as 0x70B8 AItim; the kinds are AIdev,\n"
                 "    AItim, AIch, AOdev, AOtim, AOch, CDdev, CDtim and CDch, and for a digitizer HSDdev and HSDch",
                 listAttributes);

}
