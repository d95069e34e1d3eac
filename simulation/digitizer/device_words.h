#pragma once
// The words and bytes of a simulated digitizer that have no part in an acquisition: what is written can be read back.

#include "plugin/settings/fields/digitizer/requests.h"

#include <array>
#include <map>

namespace nSimulation {

class tDeviceWords {
  public:
    // Raises kOutOfRange for a request that is none of these. What was never written reads as 0.
    void serve(u32 request, tFixedSizeControlParameterBlock& in, tFixedSizeControlParameterBlock& out,
               tStatus2& status);

    u32 deviceValue = 0;                                  // the answer to kGetDeviceValue
    u32 phaseDacCode = 0;                                 // the answer to kGetPhaseDac
    std::vector<u8> buffer;                               // the answer to kReadBuffer; null while empty
    std::vector<nZVHSDR4QLR100::tDeviceCommand> commands; // those that came with kSendCommand

  private:
    std::map<std::array<u32, 2>, u32> words;
    std::map<std::array<u32, 6>, u64> longWords;
    std::map<std::array<u32, 3>, std::vector<u8>> bytes;
};

}
