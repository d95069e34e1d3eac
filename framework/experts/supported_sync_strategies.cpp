#include "framework/experts/supported_sync_strategies.h"

DEFINE_IDENTITY(nZVMEL200::iSupportedSyncStrategies);
