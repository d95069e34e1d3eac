#pragma once
// Locks a board to a reference clock: its own, that of the chassis, or one that comes in through a terminal.

#include "framework/attributes/catalogue/timing.h"
#include "plugin/boards/timebase.h"
#include "plugin/experts/routes/input_route_expert.h"

namespace nZVQLX100 {

class tRefClkSubExpert {
  public:
    tRefClkSubExpert(const tRouteContext& context, const nBoards::tTimebase& timebases, tStatus2& status);

    // Works out the clock's rate and routes both the clock and its rate. A rate that does not go with the source gives
    // kReferenceClockRateConflict, an external clock without a rate kReferenceClockRateNeeded.
    void resolve(tStatus2& status);

    tRouteExpert& getRateRoute() { return rateRoute; }
    tInputRouteExpert& getSourceRoute() { return sourceRoute; }

  private:
    bool isSource(std::u16string_view name, tStatus2& status);
    void resolveRate(tStatus2& status);
    void routeRate(tStatus2& status);
    void reportConflict(i32 code, tStatus2& status, std::source_location where = std::source_location::current());

    const nBoards::tTimebase& timebases;
    tAttribute<double> rate{kReferenceClockRate};
    tRouteExpert rateRoute; // tells the board which rate to expect
    tInputRouteExpert sourceRoute;
};

}
