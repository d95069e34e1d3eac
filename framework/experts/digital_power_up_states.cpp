/*
 * Defines the identity of the power-up states interface and registers it.
 */
#include "framework/experts/digital_power_up_states.h"

#include "framework/broker/registered.h"

DEFINE_IDENTITY(nZVMEL200::iDigitalPowerupStatesAccessor);

REGISTER_CLASS(nZVMEL200, iDigitalPowerupStatesAccessor);
