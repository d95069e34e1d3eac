// Lists the boards that the plug-in serves.

#include "host/machine.h"
#include "host/verb.h"

#include <iostream>

namespace {

void listBoards(tWords words, tStatus2& status) {
    words.end();
    const tMachine machine(status);
    machine.getPlugin().list("boards", {}, std::cout, status);
}

const tVerb verb("boards", "", "lists the boards that the plug-in serves", listBoards);

}
