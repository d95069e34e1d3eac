// IDs that have a place in the attribute lists of experts, but no attribute on these boards.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ATTRIBUTE(kMasterTimebaseRate, 5269, void, "rate of the master timebase; reserved");

// With void as the value type there is no object that could hold a value, so these entries serve
// as names for IDs and not as typed settings. The neighbouring 4868 and 4872 are ordinary
// attributes in timing.h.
ATTRIBUTE(kOption4869,  4869,  void, "reserved");
// One below kSampleClockRate (4932), which does have a value; a slip of one digit changes a
// reserved ID into a live setting.
ATTRIBUTE(kOption4931,  4931,  void, "reserved");
ATTRIBUTE(kOption6415,  6415,  void, "reserved");
// Start of an unbroken run of IDs that ends at 8748.
ATTRIBUTE(kOption8734,  8734,  void, "reserved");
ATTRIBUTE(kOption8735,  8735,  void, "reserved");
ATTRIBUTE(kOption8736,  8736,  void, "reserved");
ATTRIBUTE(kOption8737,  8737,  void, "reserved");
ATTRIBUTE(kOption8738,  8738,  void, "reserved");
ATTRIBUTE(kOption8739,  8739,  void, "reserved");
ATTRIBUTE(kOption8740,  8740,  void, "reserved");
ATTRIBUTE(kOption8741,  8741,  void, "reserved");
ATTRIBUTE(kOption8742,  8742,  void, "reserved");
ATTRIBUTE(kOption8743,  8743,  void, "reserved");
ATTRIBUTE(kOption8744,  8744,  void, "reserved");
ATTRIBUTE(kOption8745,  8745,  void, "reserved");
ATTRIBUTE(kOption8746,  8746,  void, "reserved");
ATTRIBUTE(kOption8747,  8747,  void, "reserved");
ATTRIBUTE(kOption8748,  8748,  void, "reserved");
ATTRIBUTE(kOption9554,  9554,  void, "reserved");
// The run of two stops here because 9556 is kTimingControllerTime in timing.h.
ATTRIBUTE(kOption9555,  9555,  void, "reserved");
// Unlike 10592 in timing.h, which has no effect but is declared as i32, this ID has no value type
// at all.
ATTRIBUTE(kOption10593, 10593, void, "reserved");
// IDs 11969 to 11971, shortly before this one, belong to the oscilloscope and instrument
// attributes in lab_board.h.
ATTRIBUTE(kOption11976, 11976, void, "reserved");
// From here to 12025 the IDs follow one another without a gap.
ATTRIBUTE(kOption11991, 11991, void, "reserved");
ATTRIBUTE(kOption11992, 11992, void, "reserved");
ATTRIBUTE(kOption11993, 11993, void, "reserved");
ATTRIBUTE(kOption11994, 11994, void, "reserved");
ATTRIBUTE(kOption11995, 11995, void, "reserved");
ATTRIBUTE(kOption11996, 11996, void, "reserved");
ATTRIBUTE(kOption11997, 11997, void, "reserved");
ATTRIBUTE(kOption11998, 11998, void, "reserved");
ATTRIBUTE(kOption11999, 11999, void, "reserved");
ATTRIBUTE(kOption12000, 12000, void, "reserved");
ATTRIBUTE(kOption12001, 12001, void, "reserved");
ATTRIBUTE(kOption12002, 12002, void, "reserved");
ATTRIBUTE(kOption12003, 12003, void, "reserved");
ATTRIBUTE(kOption12004, 12004, void, "reserved");
ATTRIBUTE(kOption12005, 12005, void, "reserved");
ATTRIBUTE(kOption12006, 12006, void, "reserved");
ATTRIBUTE(kOption12007, 12007, void, "reserved");
ATTRIBUTE(kOption12008, 12008, void, "reserved");
ATTRIBUTE(kOption12009, 12009, void, "reserved");
ATTRIBUTE(kOption12010, 12010, void, "reserved");
ATTRIBUTE(kOption12011, 12011, void, "reserved");
ATTRIBUTE(kOption12012, 12012, void, "reserved");
ATTRIBUTE(kOption12013, 12013, void, "reserved");
ATTRIBUTE(kOption12014, 12014, void, "reserved");
ATTRIBUTE(kOption12015, 12015, void, "reserved");
ATTRIBUTE(kOption12016, 12016, void, "reserved");
ATTRIBUTE(kOption12017, 12017, void, "reserved");
ATTRIBUTE(kOption12018, 12018, void, "reserved");
ATTRIBUTE(kOption12019, 12019, void, "reserved");
ATTRIBUTE(kOption12020, 12020, void, "reserved");
ATTRIBUTE(kOption12021, 12021, void, "reserved");
ATTRIBUTE(kOption12022, 12022, void, "reserved");
ATTRIBUTE(kOption12023, 12023, void, "reserved");
ATTRIBUTE(kOption12024, 12024, void, "reserved");
ATTRIBUTE(kOption12025, 12025, void, "reserved");
// The sequence breaks here: 12026 and 12027 are not listed, nor are 12029 and 12030 after this
// entry. A loop from 11991 to 12035 would thus touch IDs that this header does not declare.
ATTRIBUTE(kOption12028, 12028, void, "reserved");
ATTRIBUTE(kOption12031, 12031, void, "reserved");
ATTRIBUTE(kOption12032, 12032, void, "reserved");
ATTRIBUTE(kOption12033, 12033, void, "reserved");
ATTRIBUTE(kOption12034, 12034, void, "reserved");
ATTRIBUTE(kOption12035, 12035, void, "reserved");
// Between 12035 and this entry lies 12059, which is kSampleClockTerminal in timing.h, so the
// stretch in between is not reserved as a whole.
ATTRIBUTE(kOption12160, 12160, void, "reserved");
// clang-format on

}
