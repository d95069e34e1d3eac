#include "plugin/experts/timing/reference_clock_sub_expert.h"

#include "framework/attributes/catalogue/timing.h"
#include "framework/status/catalogue/timing.h"
#include "plugin/support/terminal_names.h"
#include "plugin/support/tolerant_value.h"

#include <algorithm>

namespace nZVQLX100 {
namespace {

using namespace nTerminals;

struct tKnownClock {
    std::u16string_view source;
    double rate;
};

// clang-format off
constexpr tKnownClock kKnownClocks[]{
    {k10MHzRefClock, 1e7},
    {kPXIClock10,    1e7},
    {k20MHzRefClock, 2e7},
};
// clang-format on

}

tRefClkSubExpert::tRefClkSubExpert(const tRouteContext& context, const nBoards::tTimebase& board, tStatus2& status)
    : timebases(board), rateRoute(context, status), sourceRoute(context, kReferenceClockSource, false, status) {
    context.attributes.addAttribute(rate, status);
}

bool tRefClkSubExpert::isSource(std::u16string_view name, tStatus2& status) {
    return sourceRoute.isSameTerminal(sourceRoute.getSource().getActualValue(status), name, status);
}

void tRefClkSubExpert::resolve(tStatus2& status) {
    if (status.isFatal()) return;
    rate.setActualValue(rate.getRequestedValue());
    const auto& wanted = sourceRoute.getSource().getRequestedValue();
    const bool isOwnClock = wanted.empty() || wanted == u"OnboardClock";
    sourceRoute.chooseSource(isOwnClock ? tCaseInsensitiveBasicString(k10MHzRefClock) : wanted);

    const bool isOff = isSource(kNone, status);
    if (!isOff) resolveRate(status);
    sourceRoute.routeFromSource(kRefClock, tSignalModifiers::kNone, status);
    if (isOff)
        rateRoute.releaseRoute(status);
    else
        routeRate(status);
}

void tRefClkSubExpert::resolveRate(tStatus2& status) {
    const auto known = std::ranges::find_if(kKnownClocks, [&](auto& clock) { return isSource(clock.source, status); });
    if (status.isFatal()) return;
    if (known == std::end(kKnownClocks)) {
        if (!rate.isDefault()) return;
        rate.setActualValue(0.0);
        reportConflict(kReferenceClockRateNeeded, status);
    } else if (rate.getState() == tAttributeState::byUser &&
               tTolerantValue{rate.getRequestedValue()}.differs(known->rate)) {
        reportConflict(kReferenceClockRateConflict, status);
    } else {
        rate.setActualValue(known->rate);
    }
}

void tRefClkSubExpert::reportConflict(i32 code, tStatus2& status, std::source_location where) {
    auto& source = sourceRoute.getSource();
    raise(status, code,
          conflict(source.getID(), source.getActualValue().getText()).with(rate.getID(), rate.getActualValue()), where);
}

// A rate for which the board has no selector needs none.
void tRefClkSubExpert::routeRate(tStatus2& status) {
    const tTolerantValue actual{rate.getActualValue(status)};
    const auto& rates = timebases.referenceClockRates;
    const auto found = std::ranges::find_if(rates, [&](double known) { return actual.equals(known); });
    if (found == rates.end())
        rateRoute.releaseRoute(status);
    else
        rateRoute.routeToDestination(timebases.referenceClockSelectors[static_cast<std::size_t>(found - rates.begin())],
                                     kRefClockRate, tSignalModifiers::kNone, status);
}

}
