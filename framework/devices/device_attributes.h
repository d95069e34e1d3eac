#pragma once
// Questions about a device that need no task: what it can do, how fast, in which ranges.

#include "framework/values/value.h"

namespace nZVDCL100 {

class iDeviceAttributes : public nZVORB100::tInterface<iDeviceAttributes, nZVORB100::tObject> {
  public:
    // The qualifier names a channel, a port or a line where the attribute is one of those, and is ignored where it is
    // one of the device. Raises kNotAnswered when there is no answer.
    virtual void getAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier, iValue& value,
                              tStatus2& status) = 0;
};

class iReadableDeviceAttributes : public nZVORB100::tInterface<iReadableDeviceAttributes, iDeviceAttributes> {};

class iWriteableDeviceAttributes : public nZVORB100::tInterface<iWriteableDeviceAttributes, nZVORB100::tObject> {
  public:
    virtual void setAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier, const iValue& value,
                              tStatus2& status) = 0;
    virtual void resetAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVDCL100::iDeviceAttributes);
DECLARE_IDENTITY(nZVDCL100::iReadableDeviceAttributes);
DECLARE_IDENTITY(nZVDCL100::iWriteableDeviceAttributes);
