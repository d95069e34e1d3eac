#pragma once
// Chooses the reference, the offset and the polarity of a DAC from the limits of what it is to put out.

#include "framework/status/status.h"
#include "plugin/analog_output/output_device.h"
#include "plugin/settings/fields/ao_codes.h"
#include "plugin/support/limits.h"

namespace nZVQLX100 {

// What the user has asked for; empty where the choice is free.
struct tOutputRangeRequest {
    tLimits limits{0.0, 0.0};
    std::optional<double> low = {}, high = {}; // of the DAC's range, without the offset
    std::optional<double> reference = {}, offset = {};
    bool hasExternalReference = false, hasExternalOffset = false; // each needs its value
    bool isAudio = false;                                         // the channel has the board's audio range
    double defaultReference = 0.0;                                // for reports alone
};

struct tOutputRange {
    double reference = 0.0, offset = 0.0;
    double low = 0.0, high = 0.0; // without the offset
    bool isBipolar = true;
    i32 referenceCode = nZVQLR100::tDACSource::k10Volts,
        offsetCode = nZVQLR100::tDACSource::kGround; // of internal sources
    tLimits dac{0.0, 0.0};                           // what the codes span
    tLimits limits{0.0, 0.0};                        // of the values that it takes
    bool exceedsBoard = false;                       // the error is that of a limit outside getOutputLimits
};

// The bounds within which the limits of the request have to lie.
tLimits getOutputLimits(const nBoards::tAnalogOutput& output, const tOutputRangeRequest& request);

// The board's generation affects only the error for a range that no reference covers.
tOutputRange chooseOutputRange(const tDeviceDescriptor& board, const tOutputRangeRequest& request,
                               tOutputGeneration generation, tStatus2& status);

}
