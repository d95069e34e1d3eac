#pragma once
// Makes one primitive for each port of a digital task, which holds the task's lines and sets their direction.

#include "framework/digital/settings.h"
#include "framework/digital/stream_builder.h"
#include "framework/experts/settings_manager.h"

namespace nZVCDX100 {

class tImmedDigSettingsBuilder : public iControlProviderExpert {
  public:
    // This is called once, before anything else.
    void initialize(const tDigBuilderContext& parts, std::string_view name);
    // Gives each subdevice the ID of its primitive.
    void compile(tStatus2& status);
    void removeSubdevice(const tSubdeviceNode& subdevice, tStatus2& status);

    void addCommitControlOperations(tOperations& operations, tStatus2& status) override;
    void addStartControlOperations(tOperations&, tStatus2&) override {}
    void addStopControlOperations(tOperations&, tStatus2&) override {}
    void addUncommitControlOperations(tOperations& operations, tStatus2& status) override;

  protected:
    // Names the primitive and may change what the builder has filled in. Gives the class of the port's supervisor.
    virtual std::string _populateIDAndAdditionalSettings(nZVCDR110::tImmedDigFields& settings,
                                                         const tSubdeviceNode& subdevice, tStatus2& status);

    std::optional<tDigBuilderContext> context;

  private:
    std::string primitiveName;
    std::map<u32, tSettingsManager<nZVCDR110::tImmedDigSettings>> ports;
};

}
