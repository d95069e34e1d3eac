#pragma once
// The onboard processing of a simulated digitizer during one acquisition: from the codes of the front end to the
// samples of a record. Without its settings the codes pass as they are.

#include "plugin/settings/fields/digitizer/osp_settings.h"
#include "simulation/digitizer/front_end.h"

namespace nSimulation {

// As in the front end, a sample can be worked out whenever it is needed. Filter coefficients, equalization and the
// trigger words have no effect.
class tSignalPath {
  public:
    using tWords = nZVHSDR4QLR100::tOspKFields;

    // Raises kOutOfRange for words that a board of that many channels cannot carry out.
    static void check(const tWords& words, u32 channelCount, tStatus2& status);

    // The words may be null.
    tSignalPath(const tFrontEnd& source, u32 codeBytes, const tWords* words);

    // Changes gains, frequencies and phases from that count on. An oscillator goes on from the phase that it has
    // reached.
    void change(const tWords& words, u64 count);

    // Counts from one delivered sample to the next; 0 while no down-converter is enabled.
    double getDecimation() const { return decimation; }
    // The code after gain and offset are applied.
    i32 getCode(u32 channel, u64 count) const;
    // I and Q at a moment that lies a fraction of a count before that one. A channel whose down-converter is not
    // enabled gives its code as I.
    std::array<i32, 2> getPair(u32 channel, u64 count, double fraction) const;

  private:
    struct tConverter {
        nZVHSDR4QLR100::tDdcSettings words;
        u64 step, origin; // the oscillator has made origin + step * count turns, in 2^-48
    };
    struct tPeriod {
        u64 firstCount;
        std::vector<nZVHSDR4QLR100::tOspChannelEntry> channels;
        std::vector<tConverter> converters;
    };

    const tPeriod& findPeriod(u64 count) const;
    std::array<double, 2> mix(u32 ddc, u64 count) const;
    i32 toCode(double value) const;

    const tFrontEnd& frontEnd;
    const double halfScale; // in codes
    double decimation = 0;
    std::vector<tPeriod> periods; // between changes of the words
};

}
