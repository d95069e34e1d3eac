/*
 * Describes kinds of tasks as data, so that a test can loop over kTaskKinds and treat them alike.
 * An entry names a product, a channel, the direction of its samples and its timing, and setUp
 * turns these into a channel and settings on an empty task. It neither writes data nor starts the
 * task, which is left to the caller.
 */
#pragma once
// One task of each kind, for tests that treat them all alike.

#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/digital.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/tasks/measurement_task.h"

struct tTaskKind {
    // The value none is for channels that generate without samples from the program, such as
    // freqout.
    enum tSamples { none, input, output };
    // With byDefault, setUp leaves the timing of the task untouched.
    enum tTiming { byDefault, buffered, unbuffered };

    // The channel is named "c". A clock comes from TXF0.
    void setUp(tMeasurementTask& task, const std::u16string& device, tStatus2& status) const {
        // The fixed name lets tests reach the channel's attributes without knowing which physical
        // channel it is.
        task.addChannel(device + u'/' + channel, u"c", status);
        const bool isDigital = channel.starts_with(u"port"), isOutput = samples == output;
        // Port names serve both directions, so the direction has to be set for an output. For
        // analog channels the name already tells it.
        if (isDigital && isOutput) task.set(kChannelType, u"c", tChannelType::digitalOutput, status);
        if (isOutput && !isDigital) task.set(kOutputMaximum, u"c", 5.0, status);
        // Applies to ao0 alone; the other analog output in the table, vpsPos, goes without it.
        if (channel == u"ao0") task.set(kOutputReferenceMayBeGround, u"c", 1u, status);
        if (timing == byDefault) return;
        task.set(kTimingType, tSampleTimingType::sampleClock, status);
        task.set(kSampleClockSource, u"TXF0", status);
        // A size of 0 asks for no buffer, while 2000 is small enough for a test to overfill with
        // one long write.
        task.set(isOutput ? kOutputBufferSize : kInputBufferSize, u64(timing == buffered ? 2000 : 0), status);
        // Digital channels without a buffer also need a transfer mechanism that does without one.
        // For an analog channel a test chooses the mechanism itself.
        if (isDigital && timing == unbuffered)
            task.set(isOutput ? kDOTransferMechanism : kDITransferMechanism, u"c",
                     tDataTransferActiveTransferMode::immediate, status);
    }

    // The table below fills these members by position, so their order matters.
    u32 product;
    std::u16string channel;
    tSamples samples;
    tTiming timing = byDefault;
};

// Being inline, the table is one object for all files that include it. Entries without a timing
// use byDefault.
inline const tTaskKind kTaskKinds[]{{0x70AF, u"ai0", tTaskKind::input},
                                    {0x70AF, u"ai0", tTaskKind::input, tTaskKind::buffered},
                                    {0x70AF, u"ao0", tTaskKind::output},
                                    {0x70AF, u"ao0", tTaskKind::output, tTaskKind::buffered},
                                    {0x70AF, u"port0/line0:3", tTaskKind::input, tTaskKind::buffered},
                                    {0x70AF, u"port0/line0:3", tTaskKind::output, tTaskKind::buffered},
                                    {0x70AF, u"freqout", tTaskKind::none},
                                    {0x73E7, u"ai0", tTaskKind::input, tTaskKind::buffered},
                                    {0x73E7, u"ao0", tTaskKind::output, tTaskKind::buffered},
                                    {0x73E7, u"port0/line0:3", tTaskKind::input},
                                    {0x73E7, u"port0/line0:3", tTaskKind::output},
                                    {0x70AF, u"port0/line0:3", tTaskKind::input, tTaskKind::unbuffered},
                                    {0x70AF, u"port0/line0:3", tTaskKind::output, tTaskKind::unbuffered},
                                    {0x73E7, u"dmm", tTaskKind::input},
                                    {0x73E7, u"fgen", tTaskKind::none},
                                    {0x73E7, u"vpsPos", tTaskKind::output},
                                    {0x73E7, u"scopeCh0", tTaskKind::input}};
