#pragma once
// The settings objects of a digitizer: for the board (K), for the plug-in's runtime (U), for a stream, and for onboard
// signal processing.

#include "plugin/settings/fields/digitizer/k_settings.h"
#include "plugin/settings/fields/digitizer/osp_settings.h"
#include "plugin/settings/fields/digitizer/u_settings.h"

namespace nZVHSDR4QLR100 {

// `getSerializedSize` counts the values of an external form without their type marks and without the identifier.
// `setResourceIdentifier` keeps a clone; an object that is no identifier gives kNoResourceIdentifier and leaves none.

class tGroupedKSettings final : public tSettings<tGroupedKSettings, tGroupedKFields> {
  public:
    void setChannelCount(u32 count, tStatus2& status);
    void setResourceIdentifier(const nZVORB100::iCloneable& resource, tStatus2& status);
    u32 getSerializedSize() const;
};

class tGroupedUSettings final : public tSettings<tGroupedUSettings, tGroupedUFields> {
  public:
    void setIdentityAndChannelCount(const nZVORB100::tGUID& guid, u32 count, tStatus2& status);
    u32 getSerializedSize() const;
};

class tOspKSettings final : public tSettings<tOspKSettings, tOspKFields> {
  public:
    void setEntryCounts(u32 channelCount, u32 ddcCount, tStatus2& status);
    void setResourceIdentifier(const nZVORB100::iCloneable& resource, tStatus2& status);
    u32 getSerializedSize() const;
};

struct tStreamFields {
    static constexpr tFormRules kFormRules{.baseFirst = true};

    u32 megaSupervisorId = 0; // the primitive that serves the stream
    u32 streamIndex = 0;      // among the streams of the device
    tGroupedUSettings userSettings;

    template <class List> void external(List& list) {
        list(megaSupervisorId, streamIndex);
        list(asEmbedded(userSettings));
    }
};

class tStreamSettings final : public tSettings<tStreamSettings, tStreamFields> {};

}
