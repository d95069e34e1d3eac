#pragma once
// Switches one terminal of a device to an output, without a route that leads there: for a signal that is at the
// terminal already.

#include "framework/routing/specifier.h"

namespace nZVMRU230 {

class tTerminalOperationSpecifier : public nZVMRU220::tSpecifier {
  public:
    void setTerminal(std::u16string_view name, tStatus2& status) {
        if (status.isNotFatal()) terminal = name;
    }

    // Raises kValueNotAllowed when the board does not have the terminal.
    void compile(tStatus2& status) {
        nZVMRU220::tTerminal found = _find(terminal, nZVMRU220::tRouteEnd::destination, 0, status);
        if (status.isNotFatal()) _claim({.source = {}, .destinations = {std::move(found)}}, status);
    }

  private:
    std::u16string terminal;
};

}

using nZVMRU230::tTerminalOperationSpecifier;
