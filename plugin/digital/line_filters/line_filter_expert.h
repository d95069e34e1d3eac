#pragma once
// The input filters of a board in a task: requests for terminals become one setting for each line.

#include "framework/broker/registered.h"
#include "framework/experts/filter_line_manager.h"
#include "framework/experts/settings_manager.h"
#include "plugin/digital/line_filters/filter_rules.h"
#include "plugin/settings/digital_lines.h"

#include <list>

namespace nZVQLX100 {

class tTarskLineFilterExpert : public tRegistered<tTarskLineFilterExpert, nZVQTCR100::iFilterLineManager> {
  public:
    void initialize(const nZVORB100::tGUID& deviceGUID, u32 primitiveCount, nZVMEL200::iTaskFacade& task,
                    iTerminalUtilities& terminalUtilities, tStatus2& status) override;
    // Between two commits the requests for a line have to agree. One that is refused changes nothing.
    void configureLineFilter(const nZVQTCR100::tLineFilterAttributes& attributes, tStatus2& status) override;
    void commit(tStatus2& status) override;

    void addCommitControlOperations(tOperations& operations, tStatus2& status) override;
    void addStartControlOperations(tOperations&, tStatus2&) override {}
    void addStopControlOperations(tOperations&, tStatus2&) override {}
    void addUncommitControlOperations(tOperations& operations, tStatus2& status) override;

  protected:
    // Finds the filter line of a terminal of this device.
    virtual std::optional<tFilterLine> resolveFilterLine(std::u16string_view terminal) const {
        return findFilterLine(*board, terminal);
    }

    const tDeviceDescriptor* board = nullptr;

  private:
    using tEntries = std::vector<nZVQLR100::tTarskLineFilterEntry>;

    u32 chooseSetting(tAttribute<double>& width, tStatus2& status) const;
    void request(const tFilterLine& line, u32 setting, tStatus2& status);

    nZVORB100::tGUID device;
    iTerminalUtilities* terminals = nullptr;
    std::list<tSettingsManager<nZVQLR100::tTarskLineFilterSettings>> primitives;
    tEntries pending, committed; // at most one for each line
};

// The line filter expert of the small USB boards.
class tSorvathLineFilterExpert final : public tRegisteredDerived<tSorvathLineFilterExpert, tTarskLineFilterExpert> {
  protected:
    std::optional<tFilterLine> resolveFilterLine(std::u16string_view terminal) const override {
        return findUSBFilterLine(*board, terminal);
    }
};

}
