#pragma once
// The keys of records in the coefficient files of onboard processing: "1;0;5;2;".

#include "plugin/support/attribute_indexed_file.h"

#include <array>

namespace nZVQLR100::nZVAIF100 {

class tSerializableU32 final : public iSerializableAttribute {
  public:
    tSerializableU32(u32 number = 0) : value(number) {}
    std::string serialize() const override { return std::to_string(value) + ';'; }

    u32 value;
};

}

namespace nZVHSDE4QLR100 {

class tCoefficientsToc : public nZVQLR100::nZVAIF100::iSerializableAttribute {
  public:
    tCoefficientsToc(u32 first, u32 second, u32 third, u32 fourth) : words{first, second, third, fourth} {}
    std::string serialize() const override {
        std::string text;
        for (const auto& word : words) text += word.serialize();
        return text;
    }

    std::array<nZVQLR100::nZVAIF100::tSerializableU32, 4> words;
};

class tDdcCoefficientsToc final : public tCoefficientsToc {
  public:
    using tCoefficientsToc::tCoefficientsToc;
};

class tResamplerCoefficientsToc final : public tCoefficientsToc {
  public:
    using tCoefficientsToc::tCoefficientsToc;
};

}
