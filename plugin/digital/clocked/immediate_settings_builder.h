#pragma once
// Gives the lines of a task to the clocked transfer, or to the change detection, when the plan has one.

#include "plugin/digital/clocked/line_tree.h"
#include "plugin/digital/static_io/settings_builder.h"
#include "plugin/support/primitive_names.h"

namespace nZVQLX100 {

class tCDIOImmedDigSettingsBuilder final : public tQIODigSettingsBuilder {
    using tFields = nZVCDR110::tImmedDigFields;

    std::string _populateIDAndAdditionalSettings(tFields& settings, const nZVCDX100::tSubdeviceNode& subdevice,
                                                 tStatus2& status) override {
        std::string supervisor = tQIODigSettingsBuilder::_populateIDAndAdditionalSettings(settings, subdevice, status);
        const tCDIOPlan* const plan = findPlan(context->tree, status);
        if (!plan) return {};
        if (plan->hasTransfer())
            settings.mode = context->group.isOutput() ? tFields::kClockedOutput : tFields::kClockedInput;
        if (plan->streamBuilderKind == tStreamBuilderKind::unbufferedChangeDetection)
            settings.identifier.name = nPrimitives::kImmediateDigitalLatching;
        return supervisor;
    }
};

}
