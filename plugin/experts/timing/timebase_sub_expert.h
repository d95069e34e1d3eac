#pragma once
// Chooses the timebase that feeds a sample clock, and routes it there. The table of boards names the class for each
// board.

#include "framework/attributes/catalogue/timing.h"
#include "plugin/boards/timebase.h"
#include "plugin/experts/routes/input_route_expert.h"
#include "plugin/support/f64k.h"

namespace nZVQLX100 {

// What the sample clock's timebase input gets.
enum class tTimebaseUse {
    chosen, // what the user's settings ask for
    master, // the fastest timebase, whatever they are
    low,    // no clock, but a low level
    none,   // nothing: the route is released
};

class tTimebaseSubExpert : public tRegistered<tTimebaseSubExpert, nZVORB100::tObject> {
  public:
    virtual void initialize(const tRouteContext& context, const nBoards::tTimebase& timebases, tStatus2& status) = 0;

    virtual f64k getMasterRate(tStatus2& status) = 0;
    // The rate of the source that the user has named; not known while the choice is free.
    virtual f64k getSourceRate(tStatus2& status) = 0;
    // The rate of the timebase that was chosen last; not known for an external clock whose rate is not declared.
    virtual f64k getRate(tStatus2& status) = 0;

    // The divisor is that of the timebase to take when the user leaves the choice to the board.
    virtual void apply(u32 divisor, std::u16string_view destination, tTimebaseUse use, tStatus2& status) = 0;

    // The route, for its control operations; null before the initialization.
    virtual tRouteExpert* getRoute() = 0;
};

// The sub-expert for boards whose timebases are fixed fractions of one master clock.
class tFixedFreqTimebaseSubExpert final : public tRegisteredDerived<tFixedFreqTimebaseSubExpert, tTimebaseSubExpert> {
  public:
    void initialize(const tRouteContext& context, const nBoards::tTimebase& board, tStatus2& status) override;
    f64k getMasterRate(tStatus2&) override { return timebases->frequency; }
    f64k getSourceRate(tStatus2& status) override;
    f64k getRate(tStatus2& status) override;
    void apply(u32 divisor, std::u16string_view destination, tTimebaseUse use, tStatus2& status) override;
    tRouteExpert* getRoute() override { return route.get(); }

  private:
    double getRateOf(std::size_t timebase) const { return timebases->frequency / timebases->divisors[timebase]; }
    // The position of the timebase in the list, or its end.
    std::size_t findNamedTimebase(tStatus2& status);
    std::size_t chooseTimebase(u32 divisor) const;
    void routeTimebase(std::size_t timebase, std::u16string_view destination, tStatus2& status);
    void reportConflict(tStatus2& status, std::source_location where = std::source_location::current());

    const nBoards::tTimebase* timebases = nullptr;
    tAttribute<double> rate{kTimebaseRate};
    bool isRateKnown = false;
    std::unique_ptr<tEdgeInvertibleInputRouteExpert> route;
};

}
