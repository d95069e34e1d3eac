/*
 * Picks the expert for the board, the first generation for plug-in boards and the second for all
 * others, and guards the calls that are passed on to it.
 */
#include "plugin/analog_output/device/device_expert.h"

#include "plugin/analog_output/device/deprecated_device_expert.h"
#include "plugin/analog_output/device/refactor_device_expert.h"

REGISTER_CLASS(nZVQLX100, tAODeviceExpert);

namespace nZVQLX100 {

void tAODeviceExpert::initialize(nZVMEL200::iTaskFacade& task, IwqsObjectEZPtr configuration, tStatus2& status) {
    const auto* board =
        findDeviceDescriptor(configuration.getU32Property(tDeviceProperty::kProductNumber, status), status);
    guarded(status, [&] {
        // An expert that is already in place is never replaced.
        if (inner) return raise(status, kInternal);
        std::unique_ptr<tOutputDeviceExpert> created;
        if (board->isPlugIn())
            created = std::make_unique<tDeprecatedAODeviceExpert>();
        else
            created = std::make_unique<tAORefactorDeviceExpert>();
        created->initializeForBoard(task, configuration, *board, status);
        // After a failure the new expert is destroyed on leaving, and inner stays empty.
        if (status.isNotFatal()) inner = std::move(created);
    });
}

bool tAODeviceExpert::isReady(tStatus2& status) const {
    if (status.isNotFatal() && !inner) raise(status, kNullPointer);
    return status.isNotFatal();
}

}
