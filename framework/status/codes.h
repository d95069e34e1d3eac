#pragma once
// Status codes that are used in many places, and the one rule by which a new code meets an old one.
// 0 is success, a negative code an error, a positive one a warning.

#include "framework/types.h"

constexpr i32 kOutOfMemory = -50352;
constexpr i32 kUndefined = -50150;        // an ID, a name or an entry that does not exist, or exists already
constexpr i32 kOutOfRange = -50003;       // an index or a field outside its range, a request that is not supported
constexpr i32 kDoesNotFit = -50175;       // a number that is too large for the place it goes to
constexpr i32 kNullPointer = -50004;      // something that is needed is not there
constexpr i32 kNoDevice = -50002;         // no device, or no bus to it
constexpr i32 kWrongState = -50006;       // not now: already started, already running
constexpr i32 kCannotOpen = -50204;       // a file or a setting that cannot be opened
constexpr i32 kInternal = -50256;         // a call that the object's state does not allow
constexpr i32 kWrongInterface = -89000;   // the object does not implement the wanted interface
constexpr i32 kNotInstantiable = -88306;  // an interface class was to be instantiated
constexpr i32 kUnknownProduct = -223747;  // the product is in no table of boards
constexpr i32 kValueNotAllowed = -200077; // a value outside its range, or in conflict with another one
constexpr i32 kNotAnswered = -200197;     // an attribute that nobody answers
constexpr i32 kLocked = -200557;          // the owner of the attribute allows no change now
constexpr i32 kNotKnown = -213706;        // an optional value was read while it is not known

// A code of 0 takes any new one, a warning is replaced by an error only, an error never.
constexpr void mergeCode(i32& status, i32 code) {
    if (status == 0 || (status > 0 && code < 0)) status = code;
}
