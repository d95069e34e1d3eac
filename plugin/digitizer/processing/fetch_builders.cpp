// The builders that check a fetch from the down-converters and choose its data type.

#include "plugin/digitizer/processing/osp_builder.h"

namespace nZVHSDE4QLR100 {
namespace {

using nZVHSDR4QLR100::tDataType;

// Makes sure that every channel asked for in a fetch gets its data from an enabled down-converter.
// It only checks and writes nothing.
struct tGavrikOspFetchSettingsBuilder final : tOspBuilder {
    using tOspBuilder::tOspBuilder;
    // Both lists are indexed by down-converter and read side by side in isServed, so they need the
    // same order.
    const std::vector<tReads<u32>> ddcEnables = readsEach(kDdcEnable), outputs = attachOutputs();
    const std::vector<tReads<u32>> channelEnables = readsEach(kChannelEnabled);
    const std::vector<tReads<u32>> requests = readsEach(kChannelFetchRequest);
    tReads<tHsdReadDataType> readType = reads(kFetchDataType);
    tReads<u32> inUse = reads(attributes.ospInUse);

    std::vector<tReads<u32>> attachOutputs() {
        std::vector<tReads<u32>> list;
        for (u32 ddc = 0; ddc < attributes.getChannelCount(); ++ddc)
            list.push_back(reads(osp.channels.at(ddc).ddcOutputChannel));
        return list;
    }

    void compute(tStatus2& status) override {
        // There is nothing to check without down-converters, or while the data type still has its
        // default value.
        if (!inUse.getValue(status) || readType.getValue(status) == tHsdReadDataType{}) return;
        // If channels 0 and 1 are requested and the only enabled down-converter delivers channel
        // 0, the error is for channel 1.
        for (u32 channel = 0; channel < requests.size(); ++channel)
            if (requests[channel].getDesiredValue(status) && !isServed(channel, status))
                raise(status, kChannelWithoutDdc, report());
    }

    // Compares the output channel of a down-converter, not its own index, so down-converter 0 can
    // serve channel 2.
    bool isServed(u32 channel, tStatus2& status) const {
        for (u32 ddc = 0; ddc < ddcEnables.size(); ++ddc)
            if (ddcEnables[ddc].getValue(status) && outputs[ddc].getValue(status) == channel) return true;
        return false;
    }
};

struct tGavrikDdcReadDataTypeCoercer final : tOspBuilder {
    using tOspBuilder::tOspBuilder;
    tCoerces<tHsdReadDataType> readType = coerces(kFetchDataType);
    tReads<u32> isInterleaved = reads(kFetchInterleavedIQ), inUse = reads(attributes.ospInUse);
    tReads<tDataProcessingMode> mode = reads(kDataProcessingMode);

    // The size names one component, so twoBytes becomes a pair of 16-bit integers. Types outside
    // the four cases pass unchanged.
    static tHsdReadDataType toComplex(tHsdReadDataType type) {
        switch (type) {
        case tHsdReadDataType::oneByte: return tHsdReadDataType{tDataType::kComplexI8};
        case tHsdReadDataType::twoBytes: return tHsdReadDataType{tDataType::kComplexI16};
        case tHsdReadDataType::fourBytes: return tHsdReadDataType{tDataType::kComplexI32};
        case tHsdReadDataType::eightBytes: return tHsdReadDataType{tDataType::kComplexF64};
        default: return type;
        }
    }

    void compute(tStatus2& status) override {
        const bool readsPairs = inUse.getValue(status) && mode.getValue(status) != tDataProcessingMode::real &&
                                isInterleaved.getValue(status);
        const tHsdReadDataType requested = readType.getDesiredValue(status);
        readType.setValue(readsPairs ? toComplex(requested) : requested, status);
    }
};

}

// The check is added first, although it reads the data type that the second builder settles.
void wireOspFetch(tWiring& fetch, tOspNodes& nodes) {
    fetch.add<tGavrikOspFetchSettingsBuilder>(nodes);
    fetch.add<tGavrikDdcReadDataTypeCoercer>(nodes);
}

}
