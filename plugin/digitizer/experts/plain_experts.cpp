#include "plugin/digitizer/experts/plain_experts.h"

#include "framework/status/catalogue/channels.h"
#include "framework/status/catalogue/digitizer_experts.h"
#include "framework/status/catalogue/digitizer_graph.h"

namespace nZVHSDE4QLR100 {

using nZVORB100::tObject;

void tLinearChannelExpert::setScaling(u32 primitiveID, double gain, double offset, u32 sampleBits, tStatus2& status) {
    using tFormat = tInputDataSpecification::tFormat;
    if (status.isFatal()) return;
    samples.primitive = primitiveID;
    samples.format = sampleBits == 8    ? tFormat::i8
                     : sampleBits == 16 ? tFormat::i16
                     : sampleBits == 32 ? tFormat::i32
                                        : tFormat::none;
    if (samples.format == tFormat::none) raise(status, kDigitizerInternal);
    line.setInput(&samples);
    line.setScalingValues(gain, offset);
}

tObject* tLinearChannelExpert::queryChannelExpertInterfaceChainToParent(nZVORB100::tClassID wanted, tStatus2& status) {
    return status.isNotFatal() && wanted == &iInputProviderExpert::___classID ? this : nullptr;
}

tObject* tPlainDeviceExpert::queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) {
    const bool isOffered = wanted == &iDeviceExpert::___classID || wanted == &iControlProviderExpert::___classID ||
                           wanted == &iTerminalProviderExpert::___classID || wanted == &iTimingExpert::___classID;
    return status.isNotFatal() && isOffered ? this : nullptr;
}

std::u16string_view tPlainDeviceExpert::getPhysicalChannel(const tPhysicalChannelConfiguration& physical,
                                                           tStatus2& status) {
    if (!physical.channels.empty()) return physical.channels.front();
    raise(status, kNoPhysicalChannelNamed);
    return {};
}

void tPlainDeviceExpert::refuseSecondChannel(const tLinearChannelExpert& bound, std::u16string_view wantedName,
                                             const tPhysicalChannelConfiguration& physical, tStatus2& status) {
    raise(status, kInputUsedTwice,
          tReport()
              .onChannel(bound.getName())
              .add(tReportKey::requestedChannelName, wantedName)
              .add(tReportKey::connectedChannels, physical.channels.front())
              .ofDevice(physical.device));
}

}
