#pragma once
// Whether a host name means this machine. Case matters: "LOCALHOST" is another host.

#include <string_view>

constexpr bool isLocalHost(std::string_view name) { return name.empty() || name == "localhost" || name == "127.0.0.1"; }
constexpr bool isLocalHost(std::u16string_view name) {
    return name.empty() || name == u"localhost" || name == u"127.0.0.1";
}
