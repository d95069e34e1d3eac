#pragma once
// What the reflector's parts say to a question: an answer, or that it is for somebody else.

#include "framework/values/case_insensitive_string.h"
#include "plugin/boards/device_descriptor.h"

#include <variant>

namespace nZVQLR100 {

struct tNotAnswered {};
using tTexts = std::vector<tCaseInsensitiveBasicString>;
using tAnswer = std::variant<tNotAnswered, u32, i32, double, std::vector<i32>, std::vector<double>, tTexts>;

// What users call the things that answers list.
namespace nValueID {
constexpr i32 differential = 10106, pseudoDifferential = 12529, groundReferenced = 10083, senseReferenced = 10078;
constexpr i32 finite = 10178, continuous = 10123, singlePoint = 12522;          // lengths of acquisitions
constexpr i32 dma = 10054, interrupts = 10204, programmed = 10264, usb = 12590; // transfers of data
constexpr i32 onDemand = 10390, sampleClock = 10388;
constexpr i32 alternatingCurrent = 10045, directCurrent = 10050; // couplings
}

// How long a task can take or give samples on a board.
inline std::vector<i32> getAcquisitionTypes(const tDeviceDescriptor& board) {
    using namespace nValueID;
    return board.isPlugIn() ? std::vector{finite, continuous, singlePoint} : std::vector{finite, continuous};
}

tAnswer answerAnalogInput(const tDeviceDescriptor& board, u32 attributeID, std::u16string_view channel,
                          tStatus2& status);
tAnswer answerAnalogOutput(const tDeviceDescriptor& board, u32 attributeID, std::u16string_view channel,
                           tStatus2& status);

}
