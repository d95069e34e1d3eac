#pragma once
// Turns names of terminals into a route of a task, and gives out the control operations that make and undo it:
//
//   const tRouteContext context{task, terminals, device, &parameterBlock, attributes};
//   tRouteExpert route(context, status);
//   route.routeToDestination(u"AnalogComparisonEvent", u"ai/StartTrigger", tSignalModifiers::kNone, status);
//   route.addCommitControlOperation(operations, status);

#include "framework/attributes/attribute.h"
#include "framework/experts/item_adder.h"
#include "plugin/experts/attribute_map.h"
#include "plugin/experts/routes/route_specifier_strategy.h"

namespace nZVQLX100 {

using tControlOperationAdder = iItemAdder<tControlOperation>;

// What all route experts of an expert are built from. The objects live longer than the route experts, the context need
// not.
struct tRouteContext {
    nZVORB100::tObject* task;
    iTerminalUtilities& terminals;
    nZVORB100::tGUID device; // names without a device belong to this one
    iRouteSpecifierStrategyParamBlock* parameterBlock;
    tQIOAttributeMap& attributes; // the route experts add their attributes here
};

class tRouteExpert {
  public:
    tRouteExpert() = default;
    tRouteExpert(const tRouteContext& context, tStatus2& status) { _initialize(context, status); }
    virtual ~tRouteExpert() = default;

    // This is called once, before anything else. Raises kUndefined without a parameter block, kWrongInterface for one
    // of an unknown class.
    void _initialize(const tRouteContext& context, tStatus2& status);

    // A route from a terminal to itself is an error.
    virtual void routeToDestination(std::u16string_view source, std::u16string_view destination, u32 signalModifiers,
                                    tStatus2& status);
    virtual void routeToDestinations(std::u16string_view source, const tTexts& destinations, u32 signalModifiers,
                                     tStatus2& status);
    virtual void releaseRoute(tStatus2& status);

    // Whether both names denote the same terminal, be they written with the device or without.
    bool isSameTerminal(std::u16string_view first, std::u16string_view second, tStatus2& status) const {
        return status.isNotFatal() && terminals->isSameTerminal(first, second, device, status);
    }

    // Adds nothing when there is no route.
    virtual void addCommitControlOperation(tControlOperationAdder& operations, tStatus2& status);
    virtual void addUncommitControlOperation(tControlOperationAdder& operations, tStatus2& status);

  protected:
    // Returns the route. Raises kInternal before the initialization.
    tRouteSpecifier* _getRoute(tStatus2& status);
    std::u16string _getFullName(std::u16string_view name, tStatus2& status) const {
        return terminals->getFullName(name, device, status);
    }

    // Whether the route's source was changed since it was last taken from an attribute.
    bool routeChanged = true;

  private:
    iTerminalUtilities* terminals = nullptr;
    nZVORB100::tGUID device;
    tOwned<iRouteSpecifierStrategy> strategy;
};

// These add the operations of several routes, in their order or in reverse. Null entries are skipped.
using tRouteExperts = std::span<tRouteExpert* const>;
void collectCommitOperations(tRouteExperts routes, tControlOperationAdder& operations, tStatus2& status);
void collectUncommitOperations(tRouteExperts routes, tControlOperationAdder& operations, tStatus2& status);

}
