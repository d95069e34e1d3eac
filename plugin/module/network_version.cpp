#include "plugin/module/network_version.h"

REGISTER_CLASS(nZVQLR100, tNetworkVersion);
