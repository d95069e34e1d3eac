// A value that several triggers share, and their conflicts over it.

#include "plugin/experts/triggers/trigger_attribute.h"

#include "framework/attributes/catalogue/triggers.h"
#include "tests/plugin/experts/user_settings.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

TEST(TriggerAttribute, KeepsTheFirstValueOfAPassAndNamesBothTriggersInAConflict) {
    tTriggerAttribute<tCaseInsensitiveBasicString> source;
    // Here the attributes themselves tell the triggers apart, and their IDs are what the error
    // reports.
    tAttribute<tCaseInsensitiveBasicString> ofStart{kStartTriggerAnalogSource},
        ofReference{kReferenceTriggerAnalogSource};
    tStatus2 status;
    source.set(u"ai0", ofStart, status);
    // Equal to ai0 apart from case, so both triggers agree.
    source.set(u"AI0", ofReference, status);
    EXPECT_EQ(status.getCode(), 0);
    source.set(u"ai1", ofReference, status);
    EXPECT_EQ(status.getCode(), -200261);
    EXPECT_EQ(source.get().getText(), u"ai0");
    // The attribute with the refused value is named first, then the one that set the value in
    // force.
    EXPECT_EQ(getAttributesNamedIn(status),
              (std::vector<u32>{kReferenceTriggerAnalogSource, kStartTriggerAnalogSource}));
}

}
}
