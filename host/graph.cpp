// Prints the dependency graph of a board's digitizer.

#include "host/machine.h"
#include "host/product.h"
#include "host/verb.h"

#include <iostream>

namespace {

void printGraph(tWords words, tStatus2& status) {
    const std::string product = words.take("The product");
    words.end();
    const tMachine machine(status);
    machine.getPlugin().list("digitizerGraph", {product}, std::cout, status);
    if (status.getCode() == kUnknownProduct) refuseWithoutDigitizer(toProduct(product, true));
}

const tVerb verb("graph", "PRODUCT",
                 "prints the graph of the builders of a board's digitizer in the dot language, such as 0x73E7",
                 printGraph);

}
