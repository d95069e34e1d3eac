#pragma once
// Holds the route of a route expert. The class of the parameter block that the expert is given decides which strategy
// it gets.

#include "framework/broker/registered.h"
#include "framework/routing/route_specifier.h"

namespace nZVQLX100 {

// The task as the routing library wants it; raises kWrongInterface when it is none, or null.
inline iPrimitiveSettingsManager*
castToPrimitiveSettingsManager(nZVORB100::tObject* task, tStatus2& status,
                               std::source_location where = std::source_location::current()) {
    if (status.isFatal()) return nullptr;
    auto* manager = castTo<iPrimitiveSettingsManager>(task);
    if (!manager) raise(status, kWrongInterface, where);
    return manager;
}

class iRouteSpecifierStrategy : public nZVORB100::tInterface<iRouteSpecifierStrategy, nZVORB100::tObject> {
  public:
    // The task has to be a primitive settings manager.
    virtual void initialize(nZVORB100::tObject* task, tStatus2& status) = 0;
    virtual tRouteSpecifier& getRoute() = 0;
};

class iRouteSpecifierStrategyParamBlock
    : public nZVORB100::tInterface<iRouteSpecifierStrategyParamBlock, nZVORB100::tObject> {};

// The strategy that makes routes with the framework's routing library.
class tMRURouteSpecifierStrategy final : public tRegistered<tMRURouteSpecifierStrategy, iRouteSpecifierStrategy> {
  public:
    void initialize(nZVORB100::tObject* task, tStatus2& status) override {
        if (auto* manager = castToPrimitiveSettingsManager(task, status)) route.initialize(*manager, status);
    }
    tRouteSpecifier& getRoute() override { return route; }

  private:
    tRouteSpecifier route;
};

class tMRURouteSpecifierStrategyParamBlock final
    : public tRegistered<tMRURouteSpecifierStrategyParamBlock, iRouteSpecifierStrategyParamBlock> {};

}
