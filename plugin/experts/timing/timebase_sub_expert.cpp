#include "plugin/experts/timing/timebase_sub_expert.h"

#include "framework/attributes/catalogue/timing.h"
#include "framework/status/catalogue/timing.h"
#include "plugin/boards/fixed_clocks.h"
#include "plugin/support/rounding.h"
#include "plugin/support/terminal_names.h"

#include <algorithm>

REGISTER_CLASS(nZVQLX100, tTimebaseSubExpert);
REGISTER_CLASS(nZVQLX100, tFixedFreqTimebaseSubExpert);

namespace nZVQLX100 {

void tFixedFreqTimebaseSubExpert::initialize(const tRouteContext& context, const nBoards::tTimebase& board,
                                             tStatus2& status) {
    if (status.isFatal()) return;
    timebases = &board;
    context.attributes.addAttribute(rate, status);
    route = std::make_unique<tEdgeInvertibleInputRouteExpert>(context, kTimebaseSource, kTimebaseEdge, true, status);
}

std::size_t tFixedFreqTimebaseSubExpert::findNamedTimebase(tStatus2& status) {
    const std::u16string& source = route->getSource().getRequestedValue();
    const auto isSource = [&](auto name) { return route->isSameTerminal(source, name, status); };
    return static_cast<std::size_t>(std::ranges::find_if(timebases->names, isSource) - timebases->names.begin());
}

f64k tFixedFreqTimebaseSubExpert::getSourceRate(tStatus2& status) {
    if (status.isFatal()) return {};
    if (const std::size_t named = findNamedTimebase(status); named < timebases->names.size()) return getRateOf(named);
    return rate.isDefault() ? f64k() : f64k(rate.getRequestedValue());
}

f64k tFixedFreqTimebaseSubExpert::getRate(tStatus2& status) {
    if (!isRateKnown) return {};
    const double actual = rate.getActualValue(status);
    return status.isFatal() ? f64k() : f64k(actual);
}

void tFixedFreqTimebaseSubExpert::apply(u32 divisor, std::u16string_view destination, tTimebaseUse use,
                                        tStatus2& status) {
    if (status.isFatal()) return;

    // Starts from what the user has set, not from what the last time has made of it.
    rate.setActualValue(rate.getRequestedValue());
    route->chooseSource(route->getSource().getRequestedValue());
    isRateKnown = true;
    if (use == tTimebaseUse::none) return route->releaseRoute(status);
    if (use == tTimebaseUse::master) return routeTimebase(0, destination, status);
    if (use == tTimebaseUse::low) return route->routeToDestinationWithEdge(nTerminals::kLow, destination, status);

    const std::size_t named = findNamedTimebase(status);
    if (named < timebases->names.size()) {
        if (!rate.isDefault() && tTolerantValue{getRateOf(named)}.differs(rate.getActualValue(status)))
            return reportConflict(status);
        return routeTimebase(named, destination, status);
    }
    if (!route->isSourceValid(status)) {
        isRateKnown = !rate.isDefault();
        const nBoards::tFixedClock* const clock = nBoards::findFixedClock(route->getSource().getRequestedValue());
        if (isRateKnown && clock && tTolerantValue{clock->rate, clock->tolerance}.differs(rate.getActualValue()))
            return reportConflict(status);
        return route->routeFromSourceWithEdge(destination, status);
    }
    const std::size_t chosen = chooseTimebase(divisor);
    if (chosen == timebases->divisors.size()) return reportConflict(status);
    routeTimebase(chosen, destination, status);
}

// The one with the rate that the user has set, or else with that divisor.
std::size_t tFixedFreqTimebaseSubExpert::chooseTimebase(u32 divisor) const {
    if (!rate.isDefault()) divisor = roundToU32(timebases->frequency / rate.getRequestedValue());
    return static_cast<std::size_t>(std::ranges::find(timebases->divisors, divisor) - timebases->divisors.begin());
}

void tFixedFreqTimebaseSubExpert::routeTimebase(std::size_t timebase, std::u16string_view destination,
                                                tStatus2& status) {
    if (status.isFatal()) return;
    rate.setActualValue(getRateOf(timebase));
    route->chooseSource(timebases->names[timebase]);
    route->routeFromSourceWithEdge(destination, status);
}

void tFixedFreqTimebaseSubExpert::reportConflict(tStatus2& status, std::source_location where) {
    auto& source = route->getSource();
    raise(status, kTimebaseRateConflict,
          conflict(source.getID(), source.getActualValue().getText()).with(rate.getID(), rate.getActualValue()), where);
}

}
