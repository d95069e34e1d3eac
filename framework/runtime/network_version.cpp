#include "framework/runtime/network_version.h"

#include "framework/broker/registered.h"

DEFINE_IDENTITY(nZVWQRPCServer100::iNetworkVersion);

REGISTER_CLASS(nZVWQRPCServer100, iNetworkVersion);
