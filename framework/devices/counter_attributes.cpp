#include "framework/devices/counter_attributes.h"

#include "framework/status/guard.h"

REGISTER_CLASS(nZVQTCR100, tAttributeReflector);

namespace nZVQTCR100 {
namespace {

using tList = std::vector<i32>;

// All boards have the same two counters, of 32 bits, on a timebase of 20 MHz.
std::unique_ptr<iValue> answer(u32 attributeID) {
    const auto of = [](auto value) { return std::make_unique<tValue<decltype(value)>>(std::move(value)); };
    switch (attributeID) {
    // clang-format off
    case 9035:  return of(u32{32});             // bits, as an input
    case 9036:  return of(2e7);                 // fastest timebase, in Hz
    case 9506:  return of(u32{32});             // bits, as an output
    case 10634: return of(tList{12489, 12490}); // what triggers are good for, as an input
    case 10635: return of(tList{12489, 12490}); // and as an output
    case 12254: return of(tList{10178, 10123}); // lengths of acquisitions: finite, continuous
    case 12255: return of(tList{10178, 10123}); // lengths of generations
    // clang-format on
    default: return {};
    }
}

}

void tAttributeReflector::initialize(u32 productID, tStatus2& status) {
    if (status.isNotFatal()) product = productID;
}

void tAttributeReflector::getAttribute(u32 attributeID, const tCaseInsensitiveBasicString&, iValue& value,
                                       tStatus2& status) {
    guarded(status, [&] {
        const auto known = product != 0 ? answer(attributeID) : nullptr;
        if (!known) return raise(status, kNotAnswered);
        value.assign(*known, status);
    });
}

}
