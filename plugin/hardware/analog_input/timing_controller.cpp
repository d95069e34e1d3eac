#include "plugin/hardware/analog_input/timing_controller.h"

#include "framework/platform/process.h"
#include "framework/runtime/kernel_socket.h"
#include "plugin/settings/fields/ai_listeners.h"

namespace nZVQLP100 {

using namespace nZVQLRLP100::nTarsk;
using nZVQLR100::tAITimingMode;

void tTarskAITimingControllerPrimitive::configure(const nZVQLR100::tAITimingConfiguration& wanted) {
    configuration = wanted;
    _setTimingMode(wanted.timingMode);
}

void tTarskAITimingControllerPrimitive::reserve(tStatus2& status) {
    if (status.isFatal()) return;
    tKernelSocket kernel(
        nZVQLR100::kKernelComponent,
        nZVQLR100::getListenerName(getLocation(registers.getBus(), status), nZVQLR100::kTimingListener), status);
    nZVQLR100::tAITimingAnswer answer;
    kernel.ask(nZVQLR100::tAITimingRequest::kGetTiming, nZVQLR100::tAITimingQuestion{getCurrentProcessId()}, answer,
               status);
    if (status.isFatal()) return;
    _setTimingMode(answer.timingMode);
    configuration.acquisitionSize = answer.acquisitionSize;
    configuration.posttriggerSamples = answer.posttriggerSamples;
}

void tTarskAITimingControllerPrimitive::_setTimingMode(i32 mode) {
    configuration.timingMode = mode;
    if (mode >= tAITimingMode::kByCommand && mode <= tAITimingMode::kBySampleClock) strobeMode = mode;
}

void tTarskAITimingControllerPrimitive::strobe(tStatus2& status) {
    if (status.isFatal()) return;
    switch (strobeMode) {
    // The command register is shared with other users of the bus.
    case tAITimingMode::kByCommand:
        return registers.getBus().execute([this] { registers.write<tAI_Command::tConvert>(1); });
    case tAITimingMode::kBySoftware: return registers.write<tAI_Strobe>(4);
    case tAITimingMode::kBySampleClock: return registers.write<tAI_Strobe>(1);
    default: return raise(status, kInternal);
    }
}

void tTarskAITimingControllerPrimitive::setHold(bool on) {
    registers.write<tAI_Timing_Strobe>(0x10);
    registers.write<tAI_Timing_Control::tHold>(on ? 3 : 0);
    registers.write<tAI_Timing_Strobe>(0x100);
}

}
