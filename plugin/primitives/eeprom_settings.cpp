/*
 * Copies and streams the settings of an EEPROM primitive. The external form is the general
 * settings, a flag for whether a description map follows, that map if so, and three words; both
 * directions must keep this order.
 */
#include "plugin/primitives/eeprom_settings.h"

namespace nZVGPL4QLR100 {

tEEPROMDescriptions& tEEPROMDescriptions::operator=(const tEEPROMDescriptions& other) {
    // Without this test, assigning an object to itself would swap its descriptions for clones and
    // empty those that cannot be cloned.
    if (this == &other) return *this;
    if (other.descriptions) {
        if (!descriptions) descriptions.emplace();
        // This can throw, so the words are copied only afterwards.
        descriptions->assignClones(*other.descriptions);
    } else {
        descriptions.reset();
    }
    wordA = other.wordA;
    wordB = other.wordB;
    wordC = other.wordC;
    return *this;
}

void tEEPROMSettings::assignFrom(const nZVORB100::tObject& other, tStatus2& status) {
    if (const auto* const same = castTo<tEEPROMSettings>(&other, status))
        guarded(status, [&] { tEEPROMDescriptions::operator=(*same); });
}

void tEEPROMSettings::writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const {
    tGeneralPrimitiveSettings::writeExternal(writer, status);
    guarded(status, [&] {
        writer.writeU32(descriptions.has_value(), status);
        if (descriptions) writer.writeObject(&*descriptions, status);
        nZVORB100::tFieldWriter(writer, status)(wordA, wordB, wordC);
    });
}

void tEEPROMSettings::readExternal(nZVORB100::iObjectReader& reader, i32& status) {
    tGeneralPrimitiveSettings::readExternal(reader, status);
    guarded(status, [&] {
        // No map and an empty map are different states; a map that cannot be read leaves none.
        descriptions.reset();
        if (reader.readU32(status) != 0)
            if (const auto read = tCloneableExternalizableHashMap::readObject(reader, status))
                descriptions.emplace().elements = std::move(read->elements);
        nZVORB100::tFieldReader(reader, status)(wordA, wordB, wordC);
    });
}

}

REGISTER_CLASS(nZVGPL4QLR100, tEEPROMSettings);
