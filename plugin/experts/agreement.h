#pragma once
// What the board has once for all channels of a task: the first channel gives the value, and the others have to agree.

#include "framework/attributes/attribute.h"
#include "plugin/experts/user_choice.h"

#include <type_traits>

namespace nZVQLX100 {

// Whose values make the common one count as set, in place of a default that a rule may replace.
enum class tSetBy {
    user,
    userOrExpert, // also values that a channel has from an expert: from its accessory, or from the first channel
};

// Gives whether the channel's value is that of the channels before it.
template <class T> bool agree(const nZVMEL200::tAttributeBase& attribute, const std::type_identity_t<T>& value,
                              tUserChoice<T>& common, bool isFirst, tSetBy setBy) {
    common.isSet |= setBy == tSetBy::user ? attribute.getState() == tAttributeState::byUser : !attribute.isDefault();
    if (isFirst) common.value = value;
    return common.value == value;
}

}
