#pragma once
// What a route expert hands to the strategy that holds its route.

#include "framework/broker/object.h"

namespace nZVQLX100 {

class iRouteSpecifierStrategyParamBlock
    : public nZVORB100::tInterface<iRouteSpecifierStrategyParamBlock, nZVORB100::tObject> {};

}
