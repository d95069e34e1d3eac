/*
 * Defines the identity of the interface for experts with control operations.
 */
#include "framework/experts/control_provider_expert.h"

DEFINE_IDENTITY(nZVMEL200::iControlProviderExpert);
