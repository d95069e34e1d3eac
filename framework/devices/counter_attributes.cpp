/*
 * Answers a fixed set of attribute numbers with constant values. The class must first be given a
 * product number other than 0 through initialize; getAttribute then builds a typed value and
 * assigns it to the caller's. The qualifier is ignored.
 */
#include "framework/devices/counter_attributes.h"

#include "framework/attributes/catalogue/device.h"
#include "framework/status/guard.h"

REGISTER_CLASS(nZVQTCR100, tAttributeReflector);

namespace nZVQTCR100 {
namespace {

// What these attributes mean is not documented, and the plug-in only passes them on. The answers are placeholders.
std::unique_ptr<iValue> answer(u32 attributeID) {
    // The type of the argument picks the type of the value: u32{32} makes a tValue<u32>, 2e7 a
    // tValue<double>.
    const auto of = [](auto value) { return std::make_unique<tValue<decltype(value)>>(std::move(value)); };
    switch (attributeID) {
    case kOption9035:
    case kOption9506: return of(u32{32});
    case kOption9036: return of(2e7);
    case kOption10634:
    case kOption10635: return of(tIntegers{12489, 12490});
    case kOption12254:
    case kOption12255: return of(tIntegers{i32(tAcquisitionType::finite), i32(tAcquisitionType::continuous)});
    case kOption10654:
    case kOption10655:
    case kOption10656:
    case kOption10657:
    case kOption10658:
    case kOption12123:
    case kOption12138: return of(u32{0});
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
        // Null covers both an object that was not initialised and an unlisted attribute, so both
        // give kNotAnswered.
        const auto known = product != 0 ? answer(attributeID) : nullptr;
        if (!known) return raise(status, kNotAnswered);
        value.assign(*known, status);
    });
}

}
