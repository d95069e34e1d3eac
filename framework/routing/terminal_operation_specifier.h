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

    // The attribute from which the terminal comes, for the reports of errors.
    void attachAttribute(u32 id, tStatus2& status) {
        if (status.isNotFatal()) attribute = id;
    }

    // Raises kValueNotAllowed when the board does not have the terminal, or drives it itself.
    void compile(tStatus2& status) {
        if (status.isFatal() || !compiles) return;
        nZVMRU220::tTerminal found = _find(terminal, nZVMRU220::tRouteEnd::destination, attribute, status);
        if (status.isNotFatal()) _claim({.source = {}, .destinations = {std::move(found)}}, status);
    }

  private:
    std::u16string terminal;
    u32 attribute = 0;
};

}

using nZVMRU230::tTerminalOperationSpecifier;
