#pragma once
// A requested value as a rule takes it: together with whether the user has set it.

namespace nZVQLX100 {

template <class T> struct tUserChoice {
    T value{};
    bool isSet = false;
};

template <class Attribute> auto getChoice(const Attribute& attribute) {
    return tUserChoice<typename Attribute::tValue>{attribute.getRequestedValue(), !attribute.isDefault()};
}

}
