// The identities of the interfaces between the framework and experts.

#include "framework/broker/registered.h"
#include "framework/experts/channel_expert.h"
#include "framework/experts/control_provider_expert.h"
#include "framework/experts/device_expert.h"
#include "framework/experts/digital_power_up_states.h"
#include "framework/experts/filter_line_manager.h"
#include "framework/experts/multi_attribute_accessor.h"
#include "framework/experts/supported_sync_strategies.h"
#include "framework/experts/timing_expert.h"

// A query passes the address of such an identity: queryInterface hands over that of T::___classID,
// and an expert compares it with the identities that it serves. The declarations come from the
// included headers.
DEFINE_IDENTITY(nZVMEL200::iChannelExpert);
DEFINE_IDENTITY(nZVMEL200::iChannelExpertMultiAttributeAccessor);
DEFINE_IDENTITY(nZVMEL200::iChannelExpertScaler);
DEFINE_IDENTITY(nZVMEL200::iChannelTaskFacade);
DEFINE_IDENTITY(nZVMEL200::iControlProviderExpert);
DEFINE_IDENTITY(nZVMEL200::iDeviceExpertAccessor);
DEFINE_IDENTITY(nZVMEL200::iDeviceExpert);
DEFINE_IDENTITY(nZVMEL200::iDigitalPowerupStatesAccessor);
DEFINE_IDENTITY(nZVMEL200::iSupportedSyncStrategies);
DEFINE_IDENTITY(nZVMEL200::iTimingExpert);
DEFINE_IDENTITY(nZVMEL200::iWaitForNextSampleClockExpert);
DEFINE_IDENTITY(nZVQTCR100::iFilterLineManager);

// Registering is a step apart from defining the identity, and of the interfaces listed here just
// this one takes it.
REGISTER_CLASS(nZVMEL200, iDigitalPowerupStatesAccessor);
