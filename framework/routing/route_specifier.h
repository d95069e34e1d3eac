#pragma once
// A route of a task, from one terminal to others. Say what it connects, compile it, and let the task run its control
// operations:
//
//   tRouteSpecifier route;
//   route.initialize(task, status);
//   route.setDefaultDevice(device, status);
//   route.setSource(u"TXF0", status);
//   route.setDestination(u"ai/StartTrigger", status);
//   route.compile(status);
//   if (route.expectsControlOperations(status)) commit.add(route.getCommitControlOperation(status), status);

#include "framework/routing/specifier.h"
#include "framework/values/case_insensitive_string.h"

namespace nZVMRU220 {

// A setting stays until it is changed.
class tRouteSpecifier : public tSpecifier {
  public:
    using tNames = std::vector<tCaseInsensitiveBasicString>;

    void setSource(std::u16string_view name, tStatus2& status) { set(source, name, status); }
    // An empty name is no destination.
    void setDestination(std::u16string_view name, tStatus2& status) {
        set(destinations, name.empty() ? tNames() : tNames{name}, status);
    }
    void setDestinations(const tNames& names, tStatus2& status) { set(destinations, names, status); }
    void setSignalModifiers(u32 newModifiers, tStatus2& status) { set(modifiers, newModifiers, status); }
    // Whether a route from a terminal to itself is an error; else there is nothing to connect there.
    void setErrorOnIdenticalTerminals(bool isError, tStatus2& status) { set(refusesIdentical, isError, status); }

    const std::u16string& getSource() const { return source; }
    const tNames& getDestinations() const { return destinations; }

    // The attributes from which the route comes, for the reports of errors.
    void attachAttributeToSource(u32 id, tStatus2& status) { set(sourceAttribute, id, status); }
    void attachAttributeToDestination(u32 id, tStatus2& status) { set(destinationAttribute, id, status); }
    void attachAttributeToPolarity(u32 id, tStatus2& status) { set(polarityAttribute, id, status); }

    // Checks both ends and claims the route for the task. Without a source or a destination there is no route, and an
    // earlier one is released. After an error the task keeps the route that it had.
    void compile(tStatus2& status);

  private:
    template <class Field, class Value> static void set(Field& field, const Value& value, tStatus2& status) {
        if (status.isNotFatal()) field = value;
    }

    std::u16string source;
    tNames destinations;
    u32 modifiers = tSignalModifiers::kNone;
    bool refusesIdentical = false;
    u32 sourceAttribute = 0, destinationAttribute = 0, polarityAttribute = 0;
};

}

using nZVMRU220::tRouteSpecifier;
