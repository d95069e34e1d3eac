#pragma once
// Stores in the settings of second-generation outputs the resources that they work with. Nothing is stored on an error.

#include "framework/status/guard.h"
#include "plugin/settings/fields/ao_second_generation.h"

namespace nZVQLR100 {

inline void addResourceIdentifier(tAORefactorDACFields& settings, const tAORefactorDACEntry& channel,
                                  tStatus2& status) {
    guarded(status, [&] { settings.channels.push_back(channel); });
}

struct tResourceRecord {
    u32 dacPrimitive, timingPrimitive;
    std::string_view factoryClassName;
    u32 isWithoutHardware;
};

inline void assignResourceRecordChecked(tAOImmedTransferFields& settings, const tResourceRecord& record,
                                        tStatus2& status) {
    guarded(status, [&] {
        settings.factoryClassName = record.factoryClassName;
        settings.dacPrimitive = record.dacPrimitive;
        settings.timingPrimitive = record.timingPrimitive;
        settings.isWithoutHardware = record.isWithoutHardware;
    });
}

}
