/*
 * Reports the plug-in's version bounds and checks a caller's accepted range against them.
 * compareVersion lets judge pick a code, merges it into the status and writes a trace line when
 * that makes the status negative.
 */
#include "plugin/module/version.h"

#include "framework/platform/log.h"
#include "framework/status/catalogue/platform.h"
#include "framework/status/codes.h"
#include "plugin/support/trace.h"

namespace nZVQLR100 {
namespace {

constexpr i32 judge(tSSVersion newest, tSSVersion oldest) {
    // Inversion is tested first because the next two tests presume an ordered range. Ranges that
    // merely touch are accepted: a newest equal to kOldestCompatibleVersion gives 0.
    if (newest < oldest) return kInvertedVersionRange;
    if (newest < kOldestCompatibleVersion) return kVersionTooOld;
    if (oldest > kCurrentVersion) return kVersionTooNew;
    return 0;
}

}

tSSVersion getCurrentVersion(i32&) { return kCurrentVersion; }
tSSVersion getOldestCompatibleVersion(i32&) { return kOldestCompatibleVersion; }

void compareVersion(const tSSVersion& newest, const tSSVersion& oldest, i32& status, const char* component) {
    // An earlier failure is kept and not logged, so the trace line below always concerns this
    // check.
    if (status < 0) return;
    mergeCode(status, judge(newest, oldest));
    if (status >= 0) return;
    const std::string caller =
        component ? std::string("Component '") + component + "'" : std::string("The calling component");
    writeLogLine(tLogChannel::trace, nZVAVPL000::tracePrefix() +
                                         "version check failed with status = " + std::to_string(status) + ". " +
                                         caller + " desires the range " + oldest.toString() + " - " +
                                         newest.toString() + " however the installed range is " +
                                         kOldestCompatibleVersion.toString() + " - " + kCurrentVersion.toString());
}

}
