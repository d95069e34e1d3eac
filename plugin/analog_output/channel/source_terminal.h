#pragma once
// The terminal from which a DAC takes an external reference or offset.

#include "framework/attributes/attribute.h"
#include "plugin/analog_output/output_device.h"

namespace nZVQLX100 {

// Gives the DAC's code of the terminal that the attribute asks for, whose full name becomes the actual value. A
// terminal that is not listed, belongs to another device or is the channel's own output gives kValueNotAllowed with the
// allowed names.
i32 resolveSourceTerminal(const tOutputDevice& device, std::span<const std::string_view> listed, u32 channel,
                          tAttribute<tText>& terminal, tStatus2& status);

}
