#pragma once
// Registers classes that differ in data alone: one for each row of a table, under the name that stands in the row.
//
//   constexpr struct { const char* className; ... } kFamilies[]{{"nFirst::tTopography", ...}, ...};
//   template <std::size_t Row> class tTopography final : public tRegistered<tTopography<Row>, ...> { ... };
//   const tRowRegistrations<tTopography, kFamilies> registrations;

#include "framework/broker/registered.h"

#include <iterator>
#include <tuple>
#include <utility>

namespace nZVORB100 {

template <template <std::size_t> class Class, const auto& table,
          class Rows = std::make_index_sequence<std::size(table)>>
class tRowRegistrations;

template <template <std::size_t> class Class, const auto& table, std::size_t... Rows>
class tRowRegistrations<Class, table, std::index_sequence<Rows...>> {
    std::tuple<tRegistration<Class<Rows>>...> all{table[Rows].className...};
};

}

using nZVORB100::tRowRegistrations;
