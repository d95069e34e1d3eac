#include "plugin/module/attribute_text.h"

#include <gtest/gtest.h>

namespace {

// The host's listings show the other kinds of ranges; no board has one of this kind.
TEST(AttributeText, ShowsAGridWithItsInterval) {
    const nZVMEL200::tGrid<u32> range{2, 10, 4};
    EXPECT_EQ(nZVQLX100::tExactText()(range), "g 2 10 4");
    EXPECT_EQ(nZVQLX100::tReadableText()(range), "2 to 10 by 4");
}

}
