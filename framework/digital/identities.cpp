// The identities and the registrations of the digital library's classes.

#include "framework/digital/base_device_capabilities.h"
#include "framework/digital/device_expert.h"

// These lines pair with the DECLARE_IDENTITY lines at the end of the headers, such as the one for
// tDigChannelExpert.
DEFINE_IDENTITY(nZVCDR110::tImmedDigSettings);
DEFINE_IDENTITY(nZVCDR100::tImmedDigStreamSettings);
DEFINE_IDENTITY(nZVCDR100::tSplittingCombiningSettings);
DEFINE_IDENTITY(nZVCDR100::tDigStreamSettings);
DEFINE_IDENTITY(nZVCDX100::iDigStreamBuilder);
DEFINE_IDENTITY(nZVCDX100::tDeviceNode);
DEFINE_IDENTITY(nZVCDX100::tDigChannelExpert);
DEFINE_IDENTITY(nZVCDX100::tDigDeviceCapabilities);
DEFINE_IDENTITY(nZVCDX100::tDigDeviceExpert);
DEFINE_IDENTITY(nZVCDX100::tLineNode);
DEFINE_IDENTITY(nZVSDDX000::iSDDXDeviceCapabilities);
DEFINE_IDENTITY(nZVSDDX000::tBaseDeviceCapabilities);

// Only the four settings classes are registered too. Others, such as tDigChannelExpert and
// tDigDeviceCapabilities, are created directly in the hooks of tDigDeviceExpert.
REGISTER_CLASS(nZVCDR110, tImmedDigSettings);
REGISTER_CLASS(nZVCDR100, tImmedDigStreamSettings);
REGISTER_CLASS(nZVCDR100, tSplittingCombiningSettings);
REGISTER_CLASS(nZVCDR100, tDigStreamSettings);
