#pragma once
// Tells which step or constant of a procedure an error came from.

#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/calibration/calibration_context.h"
#include "plugin/support/channel_name.h"

namespace nZVCALPR4QLR100 {

// Adds the channel and the calibration item of the context, unless the error names them already.
inline void addItemToStatus(const tCalibrationContext& context, tStatus2& status) {
    if (status.isNotFatal()) return;
    tStatus2 reading;
    if (context.contains(kPhysicalChannel)) addChannelNameToStatus(context.getValue(kPhysicalChannel, reading), status);
    if (!context.contains(kCalibrationItem)) return;
    tReport report;
    if (const auto* description = status.getDescription())
        for (const auto& item : description->getItems()) {
            if (item.value->equals(nZVMDBG100::tPropertyIDReportable(kCalibrationItem))) return;
            report.addReportItem(item.key, item.value);
        }
    status.setDescription(report.attributeID(kCalibrationItem).value(context.getValue(kCalibrationItem, reading)));
}

}
