#pragma once
// The board's analog-to-digital converter.

#include "plugin/boards/analog_input.h"
#include "plugin/hardware/registers/tarsk.h"

namespace nZVQLP100 {

using nZVQLRLP100::nTarsk::tTarsk;

class tAI_ADCPrimitive {
  public:
    // Some converters have to be reset before their first use.
    tAI_ADCPrimitive(const nBoards::tAnalogInput& board, tTarsk& chip, tStatus2& status);

    void acknowledgeOverrun();

  private:
    void _reset(tStatus2& status);

    tTarsk& registers;
};

}
