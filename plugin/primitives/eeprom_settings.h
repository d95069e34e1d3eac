#pragma once
// The settings of an EEPROM primitive: descriptions such as EEPROM maps, by key, and three words that only the
// primitive interprets.

#include "plugin/primitives/containers.h"
#include "plugin/primitives/general_settings.h"

#include <optional>

namespace nZVGPL4QLR100 {

// A copy has clones of the descriptions.
struct tEEPROMDescriptions {
    tEEPROMDescriptions() = default;
    tEEPROMDescriptions(const tEEPROMDescriptions& other) { *this = other; }
    tEEPROMDescriptions& operator=(const tEEPROMDescriptions& other);

    std::optional<tCloneableExternalizableHashMap> descriptions{std::in_place};
    u32 wordA = 0, wordB = 0, wordC = 1;
};

class tEEPROMSettings final : public tRegisteredDerived<tEEPROMSettings, tGeneralPrimitiveSettings>,
                              public tEEPROMDescriptions {
  public:
    // The primitive's ID and the identifier stay. An object of another class gives kWrongInterface.
    void assignFrom(const nZVORB100::tObject& other, tStatus2& status) override;

    nZVORB100::iCloneable* clone(i32& status) const override { return cloneOf(*this, status); }
    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override;
    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override;
};

}
