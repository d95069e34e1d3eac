// Defaults that are the same on every board: frequency output, and the instruments of the lab boards.

#include "plugin/boards/attributes/fixed_lists.h"

#include "framework/attributes/attribute.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/counter_output.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

using nZVMEL200::iAttribute, nZVMEL200::iAttributeProvider;

// An expert that has one of the attributes alone.
template <class T> struct tExpertWith final : nZVORB100::tInterface<tExpertWith<T>, iAttributeProvider> {
    // Runs the initializer with this expert as the provider of attributes, so the attribute holds
    // its default and range once construction is done.
    template <class Initialize> tExpertWith(u32 id, Initialize initialize) : attribute(id) {
        initialize(*this, status);
        EXPECT_EQ(status.getCode(), 0) << id;
    }
    // Other IDs get null without an error. The initializers set up whole lists, so they have to
    // pass over attributes that an expert doesn't have; the check in the constructor would show it
    // otherwise.
    iAttribute* getAttribute(u32 id, tStatus2&) override { return id == attribute.getID() ? &attribute : nullptr; }
    iAttribute* getAttribute(u32 id, std::u16string_view, tStatus2& own) override { return getAttribute(id, own); }

    // The status is a member and isn't cleared between calls, so a value that is expected to be
    // refused has to be stored last.
    i32 store(const T& value) {
        attribute.setValue(tAttributeState::byUser, value, status);
        return status.getCode();
    }

    tStatus2 status;
    tAttribute<T> attribute;
};

TEST(FixedLists, GiveEachPartItsDefaultsAndRanges) {
    // usual is the default, taken a value that is accepted, reached what the attribute holds after
    // that, and refused a value outside the range. reached differs from taken where the value is
    // coerced: an amplitude of 1.0 becomes 0.99609375, or 255/256, which a double holds exactly,
    // so comparing for equality works.
    const struct {
        void (*initialize)(iAttributeProvider&, tStatus2&);
        u32 id;
        double usual, taken, reached, refused;
    } cases[]{
        {initFreqOutTimingAttributes, kReferenceClockRate, 1e7, 2e7, 2e7, 3e7},
        {initializeDMMChannelAttributes, kResolution, 24.0, 24.0, 24.0, 18.0},
        {initializeFunctionGeneratorChannelAttributes, kGeneratorAmplitude, 5.0, 1.0, 0.99609375, 5.1},
        {initializePositiveSupplyChannelAttributes, kOutputRangeHigh, 12.0, 12.0, 12.0, 0.0},
        {initializeNegativeSupplyChannelAttributes, kOutputRangeLow, -12.0, -12.0, -12.0, 0.0},
        {initializeScopeChannelAttributes, kProbeAttenuation, 1.0, 1e9, 1e9, 0.5},
    };
    for (const auto& expected : cases) {
        // A new expert for each row, since the refusal at the end of a row leaves its error in the
        // status.
        tExpertWith<double> expert(expected.id, expected.initialize);
        EXPECT_EQ(expert.attribute.getActualValue(), expected.usual) << expected.id;
        EXPECT_EQ(expert.store(expected.taken), 0) << expected.id;
        EXPECT_EQ(expert.attribute.getActualValue(), expected.reached) << expected.id;
        EXPECT_EQ(expert.store(expected.refused), kValueNotAllowed) << expected.id;
    }
    // The template argument has to be the type in which the attribute is stored; buffer sizes are
    // u64 here, and enumerations, as below, i32.
    EXPECT_EQ(tExpertWith<u64>(kInputBufferSize, initializeScopeDeviceAttributes).attribute.getActualValue(), 16384u);

    tExpertWith<i32> scope(kTimingType, initializeScopeTimingAttributes);
    EXPECT_EQ(scope.attribute.getActualValue(), i32(tSampleTimingType::onDemand));
    // Storing the default succeeds even though the range doesn't list it, while another value
    // outside the range is refused.
    EXPECT_EQ(scope.store(i32(tSampleTimingType::onDemand)), 0) << "not in the range, but the default";
    EXPECT_EQ(scope.store(i32(tSampleTimingType::changeDetection)), kValueNotAllowed);

    // Concerns the same attribute as the first row of the table, where the other initializer sets
    // 1e7; after this one the attribute doesn't count as being at a default.
    const auto withoutReferenceClock = initializeFrequencyOutputTimingAttributes;
    EXPECT_FALSE(tExpertWith<double>(kReferenceClockRate, withoutReferenceClock).attribute.isDefault());
}

TEST(FixedLists, PutTheFrequencyOutAtTheTerminalOfTheBoard) {
    const std::pair<tFrequencyTerminal, std::u16string_view> cases[]{{tFrequencyTerminal::txf14, u"TXF14"},
                                                                     {tFrequencyTerminal::txf6, u"TXF6"},
                                                                     {tFrequencyTerminal::txf8, u"TXF8"},
                                                                     {tFrequencyTerminal::txf5, u"TXF5"},
                                                                     {tFrequencyTerminal::none, u""}};
    for (const auto& [terminal, name] : cases) {
        // tExpertWith calls its initializer with provider and status alone, so the terminal, which
        // comes first in the function under test, is bound here.
        const auto initialize = [own = terminal](iAttributeProvider& attributes, tStatus2& status) {
            initFreqOutChannelAttributes(own, attributes, status);
        };
        // The expert is a temporary that lives to the end of the whole expression, long enough for
        // the comparison.
        EXPECT_EQ(tExpertWith<tCaseInsensitiveBasicString>(kPulseTerminal, initialize).attribute.getActualValue(),
                  name);
    }
}

}
}
