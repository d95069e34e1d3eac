#pragma once
// Generic builders, of which a wiring has many instances that differ only in data.

#include "plugin/digitizer/builders/builder.h"

namespace nZVHSDE4QLR100 {

// Copies an attribute into a field, through a function.
template <class T, class Field = T> struct tGavrikTrivialUnarySettingsBuilder final : tBuilder {
    using tConversion = Field (*)(T);

    tGavrikTrivialUnarySettingsBuilder(const tWiring& wiring, tAttributeID<T> id, Field& target, tConversion function)
        : tBuilder(wiring), attribute(reads(id)), field(target), convert(function) {}

    void compute(tStatus2& status) override { field = convert(attribute.getValue(status)); }

    tReads<T> attribute;
    Field& field;
    const tConversion convert;
};

template <class T, class Field>
void addCopy(tWiring& wiring, tAttributeID<T> id, Field& field, std::type_identity_t<Field (*)(T)> convert) {
    wiring.add<tGavrikTrivialUnarySettingsBuilder<T, Field>>(id, field, convert);
}
template <class T> void addCopy(tWiring& wiring, tAttributeID<T> id, T& field) {
    addCopy(wiring, id, field, [](T value) { return value; });
}

// Refuses all but some values of an attribute.
template <class T> struct tGavrikConstrainedValueBuilder final : tBuilder {
    tGavrikConstrainedValueBuilder(const tWiring& wiring, iAccessible<T>& value, std::vector<T> allowedValues)
        : tBuilder(wiring), attribute(reads(value)), allowed(std::move(allowedValues)) {}

    void compute(tStatus2& status) override {
        checkListed(attribute, attribute.getDesiredValue(status), allowed, status);
    }

    tReads<T> attribute;
    const std::vector<T> allowed;
};

}
