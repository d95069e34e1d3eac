#include "framework/runtime/network_version.h"

DEFINE_IDENTITY(nZVWQRPCServer100::iNetworkVersion);
