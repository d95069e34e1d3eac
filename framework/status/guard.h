#pragma once
// The one place that speaks of failed allocations: containers throw, and where a call enters a library the exception
// becomes a code.
//
//   you have     the body needs   write
//   a tStatus2   a tStatus2       guarded(status, [&] { expert.compile(status); });
//   a tStatus2   a code           object.clone(status.plain());
//   a code       a tStatus2       guarded(code, [&](tStatus2& status) { expert.compile(status); });  // a tLocalStatus
//   a code       a code           guarded(code, [&] { object.clone(code); });

#include "framework/status/status.h"

#include <new>
#include <type_traits>

// Runs the body of a call that comes from another library. Nothing runs on a status that holds an error; the result is
// then the default one.
template <class Body>
auto guarded(tStatus2& status, Body&& body, std::source_location where = std::source_location::current())
    -> std::invoke_result_t<Body> {
    using tResult = std::invoke_result_t<Body>;
    if (status.isNotFatal()) try {
            return body();
        } catch (const std::bad_alloc&) { raise(status, kOutOfMemory, where); }
    if constexpr (!std::is_void_v<tResult>) return tResult();
}

// This overload is for callers that have only a status code; the body gets a status object of its own.
template <class Body> auto guarded(i32& code, Body&& body, std::source_location where = std::source_location::current())
    -> std::invoke_result_t<Body, tStatus2&> {
    tLocalStatus status(code);
    return guarded(
        status, [&] { return body(status); }, where);
}

// This overload is for bodies that need only the status code, and pass it on themselves.
template <class Body> auto guarded(i32& code, Body&& body) -> std::invoke_result_t<Body> {
    if (code >= 0) try {
            return body();
        } catch (const std::bad_alloc&) { mergeCode(code, kOutOfMemory); }
    if constexpr (!std::is_void_v<std::invoke_result_t<Body>>) return {};
}
