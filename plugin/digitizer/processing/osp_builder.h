#pragma once
// The bases of the builders of onboard processing, and the groups in which they are wired.

#include "framework/status/catalogue/digitizer_processing.h"
#include "plugin/digitizer/builders/builder.h"
#include "plugin/digitizer/processing/osp_nodes.h"
#include "plugin/digitizer/processing/osp_rules.h"

namespace nZVHSDE4QLR100 {

class tCoefficientFiles;

// Bits of kOspFeatureFlags. Any bit lifts the restrictions to the first channel and to complex samples.
constexpr u32 kThirdMagnitudeFeature = 2, kDigitalTriggerFeature = 4;

class tOspBuilder : public tBuilder {
  public:
    tOspBuilder(const tWiring& wiring, tOspNodes& nodes) : tOspBuilder(wiring, nodes, wiring.attributes) {}

  protected:
    tOspBuilder(const tWiring& wiring, tOspNodes& nodes, const tAttributeBlock& ownBlock)
        : tBuilder(wiring, ownBlock), osp(nodes), chain(nodes.words.filterChain) {}

    enum class tBound { lower, upper };
    // Raises kValueNotAllowed, with the bound, when the value exceeds a bound by more than the tolerance. NaN exceeds
    // both bounds, and is reported with the one that is checked first.
    void checkRange(const tAttributeAccessor<double>& attribute, double value, double lowest, double highest,
                    tBound checkedFirst, tStatus2& status) const;
    // Raises kDigitizerInternal unless the rate is positive and finite.
    static double getClockRate(const tReads<double>& clock, tStatus2& status);

    tOspNodes& osp;
    tFilterChainReferences& chain;
};

// A builder whose attribute IDs refer to its channel, which is also that of its down-converter.
class tOspChannelBuilder : public tOspBuilder {
  public:
    tOspChannelBuilder(const tWiring& wiring, tOspNodes& nodes, u32 index)
        : tOspBuilder(wiring, nodes, wiring.attributes.channel(index)), channel(attributes.channel(index)),
          ospChannel(nodes.channels.at(index)), channelWords(nodes.words.channels.at(index)),
          ddcWords(nodes.words.ddcs.at(index)) {}

  protected:
    tChannelBlock& channel;
    tOspChannelNodes& ospChannel;
    tOspChannelReferences& channelWords;
    tDdcReferences& ddcWords;
};

// These are listed in the order in which they are wired. The nodes and the files outlive the graph's last update.
void wireOspFetch(tWiring& fetch, tOspNodes& nodes);
void wireDownConverters(tWiring& wiring, tOspNodes& nodes);
void wireDecimation(tWiring& wiring, tOspNodes& nodes, tCoefficientFiles& files);
void wireOspTrigger(tWiring& wiring, tOspNodes& nodes);
void wireResampler(tWiring& wiring, tOspNodes& nodes, tCoefficientFiles& files);
void wireOspChannels(tWiring& wiring, tOspNodes& nodes);

}
