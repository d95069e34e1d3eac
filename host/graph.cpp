// Prints the dependency graph of a board's digitizer.

#include "host/machine.h"
#include "host/product.h"
#include "host/verb.h"

#include <iostream>

namespace {

void printGraph(tWords words, tStatus2& status) {
    const tDeviceDescriptor& product = takeProduct(words);
    words.end();
    const tMachine machine(status);
    machine.getPlugin().list("digitizerGraph", {toListingWord(product)}, std::cout, status);
    if (status.getCode() == kUnknownProduct) refuseWithoutDigitizer(product);
}

const tVerb verb("graph", "PRODUCT",
                 "prints the graph of the builders of a board's digitizer in the dot language, such as 0x73E7",
                 printGraph);

}
