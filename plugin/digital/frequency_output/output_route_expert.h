#pragma once
// Routes the output of a counter to the terminal that the user chooses.

#include "framework/attributes/catalogue/counter_output.h"
#include "plugin/experts/routes/route_expert.h"

namespace nZVQLX100 {

class tTarskCtrOutputRouteExpert final : public tRouteExpert {
  public:
    tTarskCtrOutputRouteExpert(const tRouteContext& context, tStatus2& status);

    // The attribute shows the full name of its terminal afterwards. Without a terminal there is no route.
    void routeFromSource(std::u16string_view source, u32 signalModifiers, tStatus2& status);

  private:
    tAttribute<tText> terminal{kPulseTerminal};
};

}
