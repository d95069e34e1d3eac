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

void tRuntimeSpecificationChangeList::reserve(const iPrimitiveSettings& settings, std::string_view supervisorClass,
                                              const tEnvironmentID& environment, tStatus2& status) {
    const u32 id = settings.getRuntimePrimitiveID(status);
    auto form = formOf(settings, status);
    if (status.isFatal()) return;
    changes.push_back({tKind::reserve, id, environment, std::string(supervisorClass), std::move(form)});
}

void tRuntimeSpecificationChangeList::update(const iPrimitiveSettings& settings, const tEnvironmentID& environment,
                                             tStatus2& status) {
    const u32 id = settings.getRuntimePrimitiveID(status);
    auto form = formOf(settings, status);
    if (status.isFatal()) return;
    changes.push_back({tKind::update, id, environment, {}, std::move(form)});
}

void tRuntimeSpecificationChangeList::remove(u32 primitiveID, const tEnvironmentID& environment, tStatus2& status) {
    if (status.isNotFatal()) changes.push_back({tKind::remove, primitiveID, environment, {}, {}});
}

}
