/*
 * Defines the identities that device_attributes.h declares for its three interfaces, and registers
 * the same three interfaces.
 */
#include "framework/devices/device_attributes.h"

#include "framework/broker/registered.h"

DEFINE_IDENTITY(nZVDCL100::iDeviceAttributes);
DEFINE_IDENTITY(nZVDCL100::iReadableDeviceAttributes);
DEFINE_IDENTITY(nZVDCL100::iWriteableDeviceAttributes);

REGISTER_CLASS(nZVDCL100, iDeviceAttributes);
REGISTER_CLASS(nZVDCL100, iReadableDeviceAttributes);
REGISTER_CLASS(nZVDCL100, iWriteableDeviceAttributes);
