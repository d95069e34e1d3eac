#include "framework/status/code_text.h"

#include "framework/status/codes.h"

#include <algorithm>

namespace {

struct tCodeText {
    i32 code;
    std::u16string_view text;
};

// clang-format off
constexpr tCodeText kTexts[] = {
    {0, u"No error"},

    // the framework's
    {kOutOfMemory,      u"There is not enough memory"},
    {kUndefined,        u"Something with this name, number or form is not known"},
    {kOutOfRange,       u"The request is not supported, or a position is out of range"},
    {kDoesNotFit,       u"A number is too large for its place"},
    {kNullPointer,      u"Something that is needed is missing"},
    {kNoDevice,         u"There is no such device"},
    {kWrongState,       u"This is not possible in the present state"},
    {kCannotOpen,       u"A file or a setting cannot be opened"},
    {kInternal,         u"A step was taken out of order"},
    {kWrongInterface,   u"An object does not offer the interface that is needed"},
    {kNotInstantiable,  u"Objects of this class cannot be created"},
    {-50000,            u"The oldest version that is accepted is newer than the newest one"},
    {-50104,            u"The timer to wait for was never started"},
    {-50202,            u"The settings of the machine cannot be read"},
    {-50252,            u"Only versions newer than the installed one are accepted"},
    {-50253,            u"Only versions are accepted that are too old for the installed one"},
    {-52005,            u"A text is too long"},
    {-52019,            u"A text does not fit where it is to go"},
    {50202,             u"The clock went backwards"},

    // the driver's
    {kUnknownProduct,   u"This product is not known"},
    {kValueNotAllowed,  u"The value is not allowed"},
    {kNotAnswered,      u"The device does not know this attribute"},
    {kLocked,           u"The attribute cannot be changed now"},
    {kNotKnown,         u"A value that is needed is not known yet"},
    {-200010,           u"The samples were not read in time, and some are lost"},
    {-200072,           u"The task measures this input already"},
    {-200081,           u"The sample clock is too fast for the convert clock"},
    {-200082,           u"No range of the input holds these values, or the highest is not above the lowest"},
    {-200106,           u"All channels of a task need the same value here"},
    {-200128,           u"Channels of one instrument need the same setting here"},
    {-200131,           u"A start trigger can only watch the first channel of the task"},
    {-200132,           u"A rate cannot be reached while that of its timebase is not known"},
    {-200149,           u"A time cannot be counted while the rate of its timebase is not known"},
    {-200157,           u"The stored calibration constants are not what the driver expects"},
    {-200168,           u"The task has more channels than the device can scan"},
    {-200170,           u"The device has no such channel"},
    {-200213,           u"Fewer samples are asked for than the reference trigger needs"},
    {-200215,           u"Reads that the program makes itself cannot be buffered"},
    {-200217,           u"Only samples on a hardware clock can be buffered"},
    {-200218,           u"Samples on demand cannot be transferred this way"},
    {-200257,           u"All channels of a task need the same excitation"},
    {-200260,           u"Reads that the program makes itself cannot be buffered"},
    {-200263,           u"A pause trigger can only watch a channel that is alone in its task"},
    {-200264,           u"A reference trigger can only watch a channel that is alone in its task"},
    {-200265,           u"The source of the trigger is no channel of the task"},
    {-200278,           u"The acquisition has ended, and all its samples were read"},
    {-200306,           u"More samples are asked for than the board can count"},
    {-200324,           u"The device is not there to be read"},
    {-200332,           u"The sample clock is too fast"},
    {-200335,           u"The convert clock is too fast for its timebase"},
    {-200336,           u"The delay to the first conversion is too short"},
    {-200337,           u"The delay to the first conversion is too long"},
    {-200435,           u"There is no delay to the first conversion when the convert clock comes from outside"},
    {-200452,           u"The channels of this device cannot be moved to other inputs"},
    {-200455,           u"This needs a buffer"},
    {-200474,           u"The samples did not come in time"},
    {-200478,           u"No channel takes part in the timing of the task"},
    {-200486,           u"The task has no such channel"},
    {-200573,           u"All channels of a task need the same source"},
    {-200575,           u"More samples are asked for after the reference trigger than the board can count"},
    {-200690,           u"These settings exclude each other when samples are not buffered"},
    {-200691,           u"Reads of a buffer cannot wait this way"},
    {-200734,           u"The device cannot transfer single samples this way"},
    {-200768,           u"Without a buffer this way of transferring data cannot be used"},
    {-200769,           u"Single samples on a hardware clock cannot be transferred this way"},
    {-200810,           u"A text has characters that cannot be converted for the system"},
    {-200811,           u"A text from the system cannot be read"},
    {-200845,           u"Interrupts need a buffer"},
    {-200847,           u"Samples that are read one by one have no buffer"},
    {-200864,           u"Only an acquisition with samples before a reference trigger can be transferred when it is complete"},
    {-200865,           u"The device cannot hold that many samples until the acquisition is complete"},
    {-200877,           u"The buffer has to hold a whole number of transfers"},
    {-200924,           u"Single reads cannot wait this way"},
    {-200943,           u"This condition needs the number of samples that start a transfer"},
    {-200944,           u"The number of samples that start a transfer needs the condition that uses it"},
    {-200945,           u"Only transfers by DMA can start with a number of samples"},
    {-200974,           u"The reference cannot be external and connected to ground at once"},
    {-200989,           u"A read and the wait for the next sample clock have to wait the same way"},
    {-200997,           u"Single samples on a hardware clock need a sample clock"},
    {-201025,           u"Samples on the clock of this device need a buffer"},
    {-201026,           u"Samples on the clock of this device cannot be read one by one"},
    {-201054,           u"This range is not calibrated"},
    {-201096,           u"The pulse of each conversion needs a convert clock whose rate is known"},
    {-201098,           u"All channels of a task need the same auto-zero"},
    {-201125,           u"Coupling and input source contradict each other"},
    {-201127,           u"A bridge needs its excitation for scaling"},
    {-201172,           u"A sensor that is driven by a current needs AC coupling"},
    {-201187,           u"The channel beside a cold junction has to measure a thermocouple"},
    {-201194,           u"Read the state first; the names belong to it"},
    {-201208,           u"This mode of the converter is too slow for the rate"},
    {-201262,           u"This is a setting for devices on USB"},
    {-209800,           u"A sample was not read before the next one came"},
    {209800,            u"A sample was not read before the next one came"},
    {-209802,           u"The sample clock had come already"},
    {209802,            u"The sample clock had come already"},
    {-213705,           u"No channel of the task gives samples"},
    {-223400,           u"A number below zero was given where none can be"},
    {-223744,           u"A value is not one that the device knows"},
    {-223749,           u"The converter has no such mode"},
    {200011,            u"The converter is faster than its accuracy is specified for"},
    {200012,            u"The converter may not settle between two channels"},
    {200016,            u"The device was not calibrated the way that the driver expects; its constants are taken as they are"},
    {200017,            u"The sample clock cannot be that slow; it runs at its lowest rate"},
    {200018,            u"The convert clock cannot be that slow; it runs at its lowest rate"},
    {200038,            u"The converter may not settle while the filter is on"},
    {200041,            u"The calibration of the device is not credible; nominal constants are used in its place"},
};
// clang-format on

}

std::u16string_view textOfCode(i32 code) {
    const auto found = std::ranges::find(kTexts, code, &tCodeText::code);
    if (found != std::end(kTexts)) return found->text;
    return code < 0 ? u"The operation failed" : u"The operation ended with a warning";
}
