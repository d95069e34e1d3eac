#include "plugin/digitizer/builders/groups.h"

namespace nZVHSDE4QLR100 {

void wireScope(tWiring& configuration, tWiring& fetch) {
    addUnsupportedAttributesBuilder(configuration, configuration.attributes);
    wireMemory(configuration);
    addSampleClockBuilder(configuration);
    wireTiming(configuration);
    wireScopeRouting(configuration);
    wireDevice(configuration);
    wireFetch(fetch);
    wireChannels(configuration);
    wireTrigger(configuration);
    wireCalibration(configuration);
}

void wireSynchronizedDigitizer(tWiring& configuration, tWiring& fetch) {
    addAlignmentConstantsBuilder(configuration);
    addUnsupportedAttributesBuilder(configuration, configuration.attributes);
    wireMemory(configuration);
    wireSynchronizedClocking(configuration);
    wireTiming(configuration);
    addRecordCoercionBuilder(configuration);
    wireSynchronizedRouting(configuration);
    wireDevice(configuration);
    wireFetch(fetch);
    wireChannels(configuration);
    wireTrigger(configuration);
    wireCalibration(configuration);
}

}
