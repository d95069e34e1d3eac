#include "framework/runtime/change_list.h"

#include "framework/broker/byte_stream.h"
#include "framework/broker/class.h"

namespace nZVMRL100 {
namespace {

tSettingsForm formOf(const iPrimitiveSettings& settings, tStatus2& status) {
    nZVORB100::tByteWriter writer;
    settings.writeExternal(writer, status.plain());
    return {std::string(settings.getClass(status.plain()).getName()), writer.takeBytes()};
}

}

std::optional<tSettingsForm> tRuntimeSpecificationChangeList::reserve(const iPrimitiveSettings& settings,
                                                                      std::string_view supervisorClass,
                                                                      const tEnvironmentID& environment,
                                                                      tStatus2& status) {
    const u32 id = settings.getRuntimePrimitiveID(status);
    auto form = formOf(settings, status);
    if (status.isFatal()) return {};
    reserve(id, form, supervisorClass, environment);
    return form;
}

void tRuntimeSpecificationChangeList::reserve(u32 primitiveID, tSettingsForm settings, std::string_view supervisorClass,
                                              const tEnvironmentID& environment) {
    changes.push_back({tKind::reserve, primitiveID, environment, std::string(supervisorClass), std::move(settings)});
}

std::optional<tSettingsForm> tRuntimeSpecificationChangeList::update(const iPrimitiveSettings& settings,
                                                                     const tEnvironmentID& environment,
                                                                     tStatus2& status) {
    const u32 id = settings.getRuntimePrimitiveID(status);
    auto form = formOf(settings, status);
    if (status.isFatal()) return {};
    changes.push_back({tKind::update, id, environment, {}, form});
    return form;
}

void tRuntimeSpecificationChangeList::remove(u32 primitiveID, const tEnvironmentID& environment, tStatus2& status) {
    if (status.isNotFatal()) changes.push_back({tKind::remove, primitiveID, environment, {}, {}});
}

}
