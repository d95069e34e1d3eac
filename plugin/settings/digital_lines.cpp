#include "plugin/settings/digital_lines.h"

#include "framework/broker/instance.h"

namespace nZVQLR100 {

void tTarskLineFilterSettings::assign(const nZVORB100::tObject& source, tStatus2& status) {
    if (const auto* other = castTo<const tTarskLineFilterSettings>(&source, status)) fields() = other->fields();
}

}

REGISTER_CLASS(nZVQLR100, tChangeDetectionSettings);
REGISTER_CLASS(nZVQLR100, tTarskFREQOUTPrimitiveSettings);
REGISTER_CLASS(nZVQLR100, tTarskLineFilterSettings);
REGISTER_CLASS(nZVQLR100, tTarskLineFilterIdentifier);
