/*
 * Two triggers share one source setting, and the first value of a pass holds until the default is
 * restored. An equal value from the second trigger is accepted, while a different one raises an
 * error and changes nothing. The error names both triggers through the description method given as
 * template argument, so the small trigger type here reports a different ID from that method than
 * for itself.
 */
#include "plugin/experts/trigger_attribute.h"

#include "framework/values/case_insensitive_string.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

struct tTrigger final : iTriggerAttributeDescriptionSetter {
    explicit tTrigger(u32 firstID) : id(firstID) {}
    u32 id;

    void describeTrigger(tReport& report) override { report.attributeID(id); }
    // One above the ID of the trigger itself, so 201 and 101 in the error prove that this method
    // was asked and not describeTrigger.
    void setSourceAttributeDescription(tReport& report) override { report.attributeID(id + 1); }
    void setConditionAttributeDescription(tReport&) override {}
    void setLevelAttributeDescription(tReport&) override {}
    void setHysteresisAttributeDescription(tReport&) override {}
    void setWindowConditionAttributeDescription(tReport&) override {}
    void setWindowTopAttributeDescription(tReport&) override {}
    void setWindowBottomAttributeDescription(tReport&) override {}
    void setSourceRangeAttributeDescription(tReport&) override {}
    void setCouplingAttributeDescription(tReport&) override {}
};

TEST(TriggerAttribute, KeepsTheFirstValueOfAPassAndNamesBothTriggersInAConflict) {
    tTriggerAttribute<tCaseInsensitiveBasicString, &iTriggerAttributeDescriptionSetter::setSourceAttributeDescription>
        source(u"ATXF0");
    tTrigger start(100), reference(200);
    tStatus2 status;
    source.set(u"ai0", start, status);
    // Differs from ai0 only in case, so it is no conflict.
    source.set(u"AI0", reference, status);
    EXPECT_EQ(status.getCode(), 0);
    source.set(u"ai1", reference, status);
    EXPECT_EQ(status.getCode(), -200261);
    EXPECT_EQ(source.get().getText(), u"ai0");

    std::vector<u32> named;
    for (const auto& item : status.getDescription()->getItems())
        named.push_back(castTo<nZVMDBG100::tPropertyIDReportable>(item.value.get())->getAttributeID());
    // The refused trigger comes first, then the one whose value was kept.
    EXPECT_EQ(named, (std::vector<u32>{201, 101}));

    // Ends the pass: the default is back and the start trigger has no claim left, so ai1 is now
    // accepted.
    source.restoreDefault();
    EXPECT_EQ(source.get().getText(), u"ATXF0");
    tStatus2 nextPass;
    source.set(u"ai1", reference, nextPass);
    EXPECT_EQ(nextPass.getCode(), 0);
}

}
}
