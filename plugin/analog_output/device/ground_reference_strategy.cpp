#include "plugin/analog_output/device/ground_reference_strategy.h"

#include "framework/attributes/catalogue/analog_output.h"
#include "framework/status/catalogue/channels.h"
#include "framework/status/catalogue/output.h"
#include "plugin/settings/fields/ao_codes.h"

namespace nZVQLX100 {

void tGroundDACReferenceCommittalStrategy::allow(bool mayGround) {
    isAllowed = mayGround;
    wanted = sent = std::nullopt;
    attributes.clear();
}

void tGroundDACReferenceCommittalStrategy::compile(tAttribute<u32>& isGrounded, tStatus2& status) {
    const bool value = isGrounded.getRequestedValue() != 0;
    check(value, status);
    attributes.push_back(&isGrounded);
    isGrounded.setActualValue(value);
    if (isAllowed && isGrounded.getState() == tAttributeState::byUser) {
        if (wanted && wanted != value)
            raise(status, kChannelsDiffer, about(kOutputReferenceIsGround).value(tEnumValue(value)));
        wanted = value;
    }
    if (wanted) show(*wanted);
}

void tGroundDACReferenceCommittalStrategy::show(bool isGrounded) const {
    for (tAttribute<u32>* const attribute : attributes) attribute->setActualValue(isGrounded);
}

void tGroundDACReferenceCommittalStrategy::addCommitControlOperation(iItemAdder<tControlOperation>& operations,
                                                                     tStatus2& status) {
    sent = wanted; // a commit whose request fails does not get as far as a start
    if (wanted) operations.add(getRequest(*wanted), status);
}

u32 tGroundDACReferenceCommittalStrategy::commit(nZVMEL200::iAttribute& attribute, tStatus2& status) {
    if (status.isNotFatal() && task.isSealed(status)) raise(status, kGroundCannotChangeNow);
    if (!task.isCommitted()) return 0;
    auto* const isGrounded = nZVORB100::castTo<tAttribute<u32>>(&attribute);
    if (status.isFatal() || !isGrounded || isGrounded->getID() != kOutputReferenceIsGround) return 0;
    bool value = isGrounded->getActualValue(status) != 0;
    if (isGrounded->isDefault()) // then the channels where it is set decide, if there are any
        for (const tAttribute<u32>* const other : attributes)
            if (!other->isDefault()) value = other->getRequestedValue() != 0;
    check(value, status);
    if (status.isFatal() || !isAllowed) return 0;

    if (sent != value) task.control(getRequest(value), nullptr, nullptr, status);
    if (status.isFatal()) return 1;
    wanted = sent = value;
    show(value);
    return 0;
}

tControlOperation tGroundDACReferenceCommittalStrategy::getRequest(bool isGrounded) const {
    using nZVQLR100::tAORequest;
    return {primitive, isGrounded ? tAORequest::kGroundReference : tAORequest::kReleaseReference};
}

void tGroundDACReferenceCommittalStrategy::check(bool isGrounded, tStatus2& status) const {
    if (isGrounded && !isAllowed)
        raise(status, kGroundNotAllowed,
              about(kOutputReferenceIsGround)
                  .value(tEnumValue(1))
                  .attributeID(kOutputReferenceMayBeGround)
                  .value(tEnumValue(0)));
}

}
