#include "plugin/primitives/general_settings.h"

namespace nZVGPL4QLR100 {

void tGeneralPrimitiveSettings::readExternal(nZVORB100::iObjectReader& reader, i32& status) {
    if (status >= 0) identifier.reset();
    tSettings::readExternal(reader, status);
}

}

REGISTER_CLASS(nZVGPL4QLR100, tGeneralPrimitiveSettings);
REGISTER_CLASS(nZVGPL4QLR100, tGeneralAttributesDispatcherSettings);
