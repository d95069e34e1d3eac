#pragma once
// Serves a multimeter in a task. How it is built into its board is left to a derived class.

#include "framework/experts/supported_sync_strategies.h"
#include "framework/streaming/terminal.h"
#include "plugin/lab_board/instrument/device_expert.h"
#include "plugin/settings/lab_board.h"

namespace nZVQLX100 {

class tDMMDeviceExpert : public tRegisteredDerived<tDMMDeviceExpert, tInstrumentDeviceExpert, iTerminalProviderExpert,
                                                   nZVMEL200::iSupportedSyncStrategies> {
  public:
    bool addTerminals(iItemAdder<nZVMSEL200::tTerminal>& terminals, tStatus2& status) override;
    void getSupportedSyncStrategies(iItemAdder<std::string>& names, tStatus2& status) override;

  protected:
    tSettingsManager<nZVQLR100::tDMMSettings> multimeter;
};

}
