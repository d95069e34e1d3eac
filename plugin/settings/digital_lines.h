#pragma once
// Functions of single digital lines, as settings objects, and the key under which the runtime keeps line filters.

#include "plugin/settings/fields/digital_lines.h"

namespace nZVQLR100 {

class tChangeDetectionSettings final : public tSettings<tChangeDetectionSettings, tChangeDetectionFields> {};
class tTarskFREQOUTPrimitiveSettings final
    : public tSettings<tTarskFREQOUTPrimitiveSettings, tTarskFREQOUTPrimitiveFields> {};

class tTarskLineFilterSettings final : public tSettings<tTarskLineFilterSettings, tTarskLineFilterFields> {
  public:
    // Takes over the identifier and the filters of other line-filter settings, but not the primitive that they are for.
    // An object of another class gives kWrongInterface and changes nothing.
    void assign(const nZVORB100::tObject& source, tStatus2& status);
};

class tTarskLineFilterIdentifier final : public tResourceIdentifier<tTarskLineFilterIdentifier, tTarskLineFilterKey> {};

}
