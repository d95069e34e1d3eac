#pragma once
// Holds a route of the routing library for a route expert.

#include "framework/broker/object.h"

namespace nZVQLX100 {

class iRouteSpecifierStrategy : public nZVORB100::tInterface<iRouteSpecifierStrategy, nZVORB100::tObject> {};

}
