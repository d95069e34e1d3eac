#include "simulation/request_log.h"

#include "framework/devices/driver_requests.h"
#include "framework/devices/eeprom_requests.h"
#include "framework/runtime/control_operation.h"
#include "framework/runtime/primitive_supervisor.h"
#include "framework/runtime/usb4471_driver_client.h"
#include "plugin/settings/fields/ai_scan.h"
#include "plugin/settings/fields/analog_trigger.h"
#include "plugin/settings/fields/ao_codes.h"
#include "plugin/settings/fields/digital_lines.h"
#include "plugin/settings/fields/digitizer/attribute_requests.h"
#include "plugin/settings/fields/digitizer/requests.h"

#include <algorithm>
#include <utility>

namespace nSimulation {
namespace {

using enum tRequest::tReceiver;
using nZVMRL100::tPhase;
namespace nDigitizerRequest = nZVHSDR4QLR100::nDigitizerRequest;

struct tKnownRequest {
    tRequest request;
    const char* what;
    bool givesBack = false;
};

// clang-format off
constexpr tKnownRequest kKnownRequests[]{
    {{driver, nDriverRequest::kReset},                "reset"},
    {{driver, nDriverRequest::kCompatibilityOpen},    "taken over by another program"},
    {{driver, nDriverRequest::kCompatibilityClose},   "given back by the other program", true},
    {{driver, nDriverRequest::kBeginHold},            "hold"},
    {{driver, nDriverRequest::kEndHold},              "end of the hold", true},
    {{driver, nDriverRequest::kFinishBringUp},        "bring-up done"},
    {{driver, nDriverRequest::kDownloadImage},        "image for the FPGA"},
    {{driver, nDriverRequest::kGetProductID},         "which product?"},
    {{driver, nDriverRequest::kBeginEEPROMAccess},    "EEPROM access"},
    {{driver, nDriverRequest::kEndEEPROMAccess},      "end of the EEPROM access", true},
    {{driver, nDriverRequest::kReadDigitizerEEPROM},  "read the digitizer's EEPROM"},
    {{driver, nDriverRequest::kWriteDigitizerEEPROM}, "write the digitizer's EEPROM"},
    {{driver, nDriverRequest::kCheckIdentity},        "identity check"},
    {{driver, nDriverRequest::kIsWithoutHardware},    "without hardware?"},
    {{driver, nDriverRequest::kNeedsNoSetup},         "set up already?"},
    {{driver, nDriverRequest::kGetDeviceState},       "any fault?"},
    {{driver, nDriverRequest::kAnnounceCalibrationManager}, "a calibration manager exists"},
    {{driver, nDriverRequest::kUpdateFirmware},       "update the firmware"},
    {{driver, nDriverRequest::kUpdateBootstrap},      "update the bootstrap"},
    {{driver, nDriverRequest::kSendMessage},          "message"},
    {{driver, nDriverRequest::kGetBusSpeed},          "how fast is the bus?"},
    {{driver, nDriverRequest::kCountChildren},        "how many children?"},
    {{driver, nDriverRequest::kListChildren},         "which children?"},

    {{eeprom, nEEPROMRequest::kOpenSession},          "session"},
    {{eeprom, nEEPROMRequest::kCloseSession},         "end of the session", true},
    {{eeprom, nEEPROMRequest::kSetArea},              "choose a calibration"},
    {{eeprom, nEEPROMRequest::kGetArea},              "which calibration?"},
    {{eeprom, nEEPROMRequest::kBeginRead},            "read access"},
    {{eeprom, nEEPROMRequest::kBeginWrite},           "write access"},
    {{eeprom, nEEPROMRequest::kEndAccess},            "end of the access", true},
    {{eeprom, nEEPROMRequest::kWrite},                "write"},
    {{eeprom, nEEPROMRequest::kStage},                "stage"},
    {{eeprom, nEEPROMRequest::kRead},                 "read"},
    {{eeprom, nEEPROMRequest::kReadStaged},           "read what is staged"},
    {{eeprom, nEEPROMRequest::kReadRaw},              "read raw bytes"},
    {{eeprom, nEEPROMRequest::kCommit},               "commit"},
    {{eeprom, nEEPROMRequest::kCopyExternalToSelf},   "restore the external calibration"},
    {{eeprom, nEEPROMRequest::kStageCoefficient},     "stage a constant"},
    {{eeprom, nEEPROMRequest::kReadCoefficient},      "read a constant"},
    {{eeprom, nEEPROMRequest::kWriteItem},            "write an item"},
    {{eeprom, nEEPROMRequest::kStageItem},            "stage an item"},
    {{eeprom, nEEPROMRequest::kReadItem},             "read an item"},
    {{eeprom, nEEPROMRequest::kWriteText},            "write a text"},
    {{eeprom, nEEPROMRequest::kReadText},             "read a text"},
    {{eeprom, nEEPROMRequest::kReadTextAgain},        "read a text"},
    {{eeprom, nEEPROMRequest::kReadLayoutAnew},       "read the layout anew"},
    {{eeprom, nEEPROMRequest::kDropStaged},           "drop what is staged"},
    {{eeprom, nEEPROMRequest::kWriteInformationText}, "write the information text"},
    {{eeprom, nEEPROMRequest::kGetSize},              "how large?"},

    {{eeprom, tPhase::kInitialize},                  "supervisor settings"},
    {{eeprom, tPhase::kAttach},                      "supervisor attached"},
    {{eeprom, tPhase::kReserve},                     "supervisor reserved"},
    {{eeprom, tPhase::kCommit},                      "supervisor committed"},
    {{eeprom, tPhase::kUncommit},                    "supervisor uncommitted", true},
    {{eeprom, tPhase::kUnreserve},                   "supervisor unreserved", true},
    {{eeprom, tPhase::kDetach},                      "supervisor detached", true},

    {{pwm, nZVQLR100::tCalPWMFields::kWriteControl}, "set the duty ratio"},
    {{pwm, tPhase::kUncommit},                       "supervisor uncommitted", true},
    {{pwm, tPhase::kUnreserve},                      "supervisor unreserved", true},

    {{router, tControlOperation::kCommit},            "connect a terminal"},
    {{router, tControlOperation::kUncommit},          "disconnect a terminal", true},

    {{digitizerPhase, tPhase::kInitialize},                "supervisor settings"},
    {{digitizerPhase, tPhase::kAttach},                    "supervisor attached"},
    {{digitizerPhase, tPhase::kReserve},                   "supervisor reserved"},
    {{digitizerPhase, tPhase::kCommit},                    "supervisor committed"},
    {{digitizerPhase, tPhase::kUncommit},                  "supervisor uncommitted", true},
    {{digitizerPhase, tPhase::kUnreserve},                 "supervisor unreserved", true},
    {{digitizerPhase, tPhase::kDetach},                    "supervisor detached", true},
    {{digitizer, nDigitizerRequest::kCommit},              "commit"},
    {{digitizer, nDigitizerRequest::kInitiate},            "start"},
    {{digitizer, nDigitizerRequest::kQuery},               "state?"},
    {{digitizer, nDigitizerRequest::kFetchData},           "fetch"},
    {{digitizer, nDigitizerRequest::kWaitForData},         "wait for the transfer"},
    {{digitizer, nDigitizerRequest::kSoftwareTrigger},     "software trigger"},
    {{digitizer, nDigitizerRequest::kStop},                "stop", true},
    {{digitizer, nDigitizerRequest::kUncommit},            "uncommit", true},

    {{processing, tControlOperation::kCommit},             "commit"},
    {{processing, tControlOperation::kStart},              "start"},
    {{processing, tControlOperation::kStop},               "stop", true},
    {{processing, tControlOperation::kUncommit},           "uncommit", true},
    {{processing, nDigitizerRequest::kQuery},              "samples lost?"},
    {{processing, nDigitizerRequest::kSoftwareTrigger},    "software trigger"},
    {{processing, tAttributeRequest::kSetNcoPhase},        "another phase"},
    {{processing, tAttributeRequest::kSetNcoFrequency},    "another centre frequency"},
    {{processing, tAttributeRequest::kSetChannelGain},     "another gain"},

    {{comparator, tControlOperation::kCommit},        "watch a signal"},
    {{comparator, tControlOperation::kUncommit},      "watch nothing", true},

    {{frequencyOutput, tControlOperation::kCommit},   "commit"},
    {{frequencyOutput, tControlOperation::kStart},    "start"},
    {{frequencyOutput, tControlOperation::kStop},     "stop", true},
    {{frequencyOutput, tControlOperation::kUncommit}, "uncommit", true},

    {{lineFilter, tControlOperation::kCommit},        "set the filters"},
    {{lineFilter, tControlOperation::kUncommit},      "remove the filters", true},

    {{instrument, tControlOperation::kCommit},        "commit"},
    {{instrument, tControlOperation::kStart},         "start"},
    {{instrument, tControlOperation::kStop},          "stop", true},
    {{instrument, tControlOperation::kUncommit},      "uncommit", true},
    {{instrumentPhase, tPhase::kUnreserve},           "supervisor unreserved", true},
    {{analogInputPhase, tPhase::kInitialize},         "supervisor settings"},
    {{analogInputPhase, tPhase::kAttach},             "supervisor attached"},
    {{analogInputPhase, tPhase::kReserve},            "supervisor reserved"},
    {{analogInputPhase, tPhase::kCommit},             "supervisor committed"},
    {{analogInputPhase, tPhase::kUncommit},           "supervisor uncommitted", true},
    {{analogInputPhase, tPhase::kUnreserve},          "supervisor unreserved", true},
    {{analogInputPhase, tPhase::kDetach},             "supervisor detached", true},
    {{analogInput, tControlOperation::kCommit},       "commit"},
    {{analogInput, tControlOperation::kPrepareStart}, "prepare to start"},
    {{analogInput, tControlOperation::kStart},        "start"},
    {{analogInput, tControlOperation::kStop},         "stop", true},
    {{analogInput, tControlOperation::kFinishStop},   "finish after the stop", true},
    {{analogInput, tControlOperation::kUncommit},     "uncommit", true},
    {{analogInput, nZVQLR100::kChangeRange},          "another range for a channel"},
    {{analogInput, nZVQLR100::kChangeTerminals},      "other terminals for a channel"},

    {{analogOutput, tControlOperation::kCommit},       "commit"},
    {{analogOutput, tControlOperation::kPrepareStart}, "prepare to start"},
    {{analogOutput, tControlOperation::kStart},        "start"},
    {{analogOutput, tControlOperation::kStop},         "stop", true},
    {{analogOutput, tControlOperation::kFinishStop},   "finish after the stop", true},
    {{analogOutput, tControlOperation::kUncommit},     "uncommit", true},
    {{analogOutput, nZVQLR100::tAORequest::kSetDivisor}, "another divisor"},

    {{digital, tControlOperation::kCommit},           "commit"},
    {{digital, tControlOperation::kPrepareStart},     "prepare to start"},
    {{digital, tControlOperation::kStart},            "start"},
    {{digital, tControlOperation::kStop},             "stop", true},
    {{digital, tControlOperation::kFinishStop},       "finish after the stop", true},
    {{digital, tControlOperation::kUncommit},         "uncommit", true},
    {{digital, nZVQLR100::kGetChangeOverflow},        "changes lost?"},
};
// clang-format on

const tKnownRequest* find(tRequest request) {
    if (request.receiver == analogOutputPhase || request.receiver == digitalPhase)
        request.receiver = analogInputPhase; // the phases are the same
    if (request.receiver == processingPhase) request.receiver = digitizerPhase;
    const auto* found = std::ranges::find(kKnownRequests, request, &tKnownRequest::request);
    return found == std::end(kKnownRequests) ? nullptr : found;
}

}

std::string tRequest::toString() const {
    const tKnownRequest* known = find(*this);
    constexpr const char* receivers[]{"driver",
                                      "EEPROM",
                                      "calibration PWM",
                                      "router",
                                      "comparator",
                                      "frequency output",
                                      "line filter",
                                      "instrument",
                                      "instrument, phase",
                                      "analog input",
                                      "analog input, phase",
                                      "analog output",
                                      "analog output, phase",
                                      "digital I/O",
                                      "digital I/O, phase",
                                      "listener",
                                      "temperature sensor",
                                      "digitizer",
                                      "digitizer, phase",
                                      "onboard processing",
                                      "onboard processing, phase"};
    return std::string(receivers[static_cast<u8>(receiver)]) + " " + std::to_string(number) +
           (known ? std::string(": ") + known->what : std::string());
}

void tRequestLog::note(const tRequest& request, tStatus2& status) {
    if (count++ == failing && failure != 0) raise(status, std::exchange(failure, 0));
    if (!keepsAll && requests.size() == 2 * kKeptRequests)
        requests.erase(requests.begin(), requests.end() - kKeptRequests);
    requests.push_back(request);
}

bool tRequestLog::givesBack(const tRequest& request) {
    const tKnownRequest* known = find(request);
    return known && known->givesBack;
}

}
