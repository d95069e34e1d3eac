/*
 * Tries the sources in a fixed order: facts about the device, analog input, analog output, then
 * digital. The first of these to give an answer ends the search. If none does and no error was
 * raised, the counter library is asked, and a failure there is reported as kNotAnswered. Questions
 * need a successful initialization, which setting the board pointer marks.
 */
#include "plugin/module/attribute_reflector.h"

#include "framework/attributes/catalogue/device.h"
#include "framework/status/guard.h"

REGISTER_CLASS(nZVQLR100, tAttributeReflector);

namespace nZVQLR100 {
namespace {

tAnswer answerDevice(const tDeviceDescriptor& board, u32 attributeID) {
    switch (attributeID) {
    case kOption9020: return u32{0};
    case kHasAnalogTriggers: return u32{board.getAnalogTrigger() != nullptr};
    case kOption10629: return u32{!board.getTopographyClass().empty()};
    default: break;
    }
    // The answers above need no timebase. Without one, the attributes below stay unanswered and go
    // on to the next source.
    if (!board.timebase) return {};
    switch (attributeID) {
    case kNamedTimebaseCount: return u32{0};
    case kHasReferenceClock: return u32{board.timebase->referenceClock != 0.0};
    case kDeviceReferenceClockRate:
        // A rate of 0.0 means that there is no reference clock, so the rate is left unanswered
        // instead of being given as zero.
        return board.timebase->referenceClock != 0.0 ? tAnswer(board.timebase->referenceClock) : tAnswer();
    case kOption10743: return u32{0};
    default: return {};
    }
}

bool isAnswer(const tAnswer& answer) { return !std::holds_alternative<tNotAnswered>(answer); }

}

void tAttributeReflector::initialize(std::string_view hostName, const nZVORB100::tGUID& device,
                                     const tDeviceDescriptor& descriptor, tStatus2& status) {
    guarded(status, [&] {
        digital.emplace(descriptor, device, hostName, status);
        counters.initialize(descriptor.productID, status);
        // Set last, so that after a failed first initialization getAttribute stops at its check
        // and _answer never meets a null board.
        if (status.isNotFatal()) board = &descriptor;
    });
}

tAnswer tAttributeReflector::_answer(u32 attributeID, std::u16string_view qualifier, tStatus2& status) {
    if (tAnswer answer = answerDevice(*board, attributeID); isAnswer(answer)) return answer;
    if (tAnswer answer = answerAnalogInput(*board, attributeID, qualifier, status); isAnswer(answer)) return answer;
    if (tAnswer answer = answerAnalogOutput(*board, attributeID, qualifier, status); isAnswer(answer)) return answer;
    return digital->answer(attributeID, qualifier, status);
}

void tAttributeReflector::getAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier, iValue& value,
                                       tStatus2& status) {
    guarded(status, [&] {
        if (!board) return raise(status, kNotAnswered);
        const tAnswer answer = _answer(attributeID, qualifier, status);
        if (isAnswer(answer)) {
            // an empty list goes out together with the error that says why it is empty
            tStatus2 assigning;
            std::visit(
                [&]<class T>(const T& content) {
                    // The visitor must compile for each alternative, though isAnswer has already
                    // ruled this one out.
                    if constexpr (!std::is_same_v<T, tNotAnswered>) value.assign(tValue<T>(content), assigning);
                },
                answer);
            return status.merge(assigning);
        }
        // An error raised by the sources is kept as it is, and the counters are not asked.
        if (status.isFatal()) return;
        tStatus2 unknown;
        counters.getAttribute(attributeID, qualifier, value, unknown);
        if (unknown.isFatal()) raise(status, kNotAnswered);
    });
}

}
