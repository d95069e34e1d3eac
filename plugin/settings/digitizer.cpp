#include "plugin/settings/digitizer.h"

namespace nZVHSDR4QLR100 {
namespace {

void keepIdentifier(tOwnedCopy<iResourceIdentifier>& identifier, const nZVORB100::iCloneable& resource,
                    tStatus2& status) {
    identifier.assignCloneOf(resource, status);
    if (!identifier) raise(status, kNoResourceIdentifier);
}

}

void tGroupedKSettings::setChannelCount(u32 count, tStatus2& status) {
    guarded(status, [&] { channels.resize(count); });
}

void tGroupedKSettings::setResourceIdentifier(const nZVORB100::iCloneable& resource, tStatus2& status) {
    keepIdentifier(identifier, resource, status);
}

u32 tGroupedKSettings::getSerializedSize() const { return static_cast<u32>(1020 + 84 * channels.size()); }

void tGroupedUSettings::setIdentityAndChannelCount(const nZVORB100::tGUID& guid, u32 count, tStatus2& status) {
    guarded(status, [&] {
        deviceGUID = guid;
        channels.resize(count);
    });
}

u32 tGroupedUSettings::getSerializedSize() const { return static_cast<u32>(1016 + 92 * channels.size()); }

void tOspKSettings::setEntryCounts(u32 channelCount, u32 ddcCount, tStatus2& status) {
    guarded(status, [&] {
        channels.resize(channelCount);
        ddcs.resize(ddcCount);
    });
}

void tOspKSettings::setResourceIdentifier(const nZVORB100::iCloneable& resource, tStatus2& status) {
    keepIdentifier(identifier, resource, status);
}

u32 tOspKSettings::getSerializedSize() const {
    std::size_t words =
        48 + finalStageCoefficients.size() + firstStageCoefficients.size() + resamplerCoefficients.size();
    for (const tOspChannel& channel : channels) words += channel.coefficients.size();
    return static_cast<u32>(16 + 24 * channels.size() + 36 * ddcs.size() + 4 * words);
}

}

REGISTER_CLASS(nZVHSDR4QLR100, tGroupedKSettings);
REGISTER_CLASS(nZVHSDR4QLR100, tGroupedUSettings);
REGISTER_CLASS(nZVHSDR4QLR100, tOspKSettings);
REGISTER_CLASS(nZVHSDR4QLR100, tStreamSettings);
