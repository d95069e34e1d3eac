// Interfaces have names too, although they cannot be created.

#include "framework/broker/registered.h"
#include "plugin/experts/calibration_data_retriever.h"
#include "plugin/experts/caps_provider.h"

REGISTER_CLASS(nZVQLX100, iCapsProvider);
REGISTER_CLASS(nZVQLX100, iCalibrationDataRetriever);
REGISTER_CLASS(nZVQLX100, iAnalogTriggerCalibrationDataRetriever);
REGISTER_CLASS(nZVQLX100, iHardwareCalibrationDataRetriever);
