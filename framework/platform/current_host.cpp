#include "framework/platform/current_host.h"

#include "framework/platform/host_name.h"

namespace {

constinit thread_local std::string_view current; // has no destructor, which would keep libraries from being unloaded

}

tCurrentHost::tCurrentHost(std::string_view hostName) : previous(current) { current = resolve(hostName); }
tCurrentHost::~tCurrentHost() { current = previous; }

std::string_view tCurrentHost::resolve(std::string_view hostName) { return isLocalHost(hostName) ? current : hostName; }
