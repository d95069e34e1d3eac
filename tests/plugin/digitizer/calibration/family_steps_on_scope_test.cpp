// The lab board's scope inherits the steps of the first digitizer family, but lacks the hardware for them.

#include "tests/plugin/digitizer/calibration/calibrated_scope.h"

namespace {

using FamilyStepsOnScope = CalibratedScope;

TEST_F(FamilyStepsOnScope, AreRefusedAndLeaveTheScopeAsItWas) {
    createManager();
    const auto stored = bytes();
    const double reading = measure(0, 0.5);
    openSession();
    manager->acquireRuntime(status);
    manager->calibrateOspTriggerTime(5e7, 1e6, 10.0, 0, 1, status);
    EXPECT_EQ(takeCode(), 0);
    EXPECT_FALSE(isLogged("Osp"));

    manager->calibrateTDC(4.0, status);
    EXPECT_LT(takeCode(), 0);
    manager->adjustVCXO(1e7, 1.0, 0.0, status);
    EXPECT_LT(takeCode(), 0);
    manager->closeExternalSession(kCancel, token, status);
    EXPECT_EQ(bytes(), stored);
    EXPECT_EQ(measure(0, 0.5), reading);

    setErrors({0.05, 0.05});
    manager->selfCalibrate(status);
    EXPECT_NEAR(measure(0, 0.5), 0.5, 0.01);
    EXPECT_EQ(takeCode(), 0);
}

}
