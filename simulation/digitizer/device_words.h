#pragma once
// The words and bytes of a simulated digitizer that have no part in an acquisition: what is written can be read back.

#include "plugin/settings/fields/digitizer/requests.h"

#include <array>
#include <map>

namespace nSimulation {

class tDeviceWords {
  public:
    // -50003 for a request that is none of these. What was never written reads as 0.
    void serve(u32 request, tFixedSizeControlParameterBlock& in, tFixedSizeControlParameterBlock& out,
               tStatus2& status);

    u32 deviceValue = 0;                                  // the answer to request 271
    u32 phaseDacCode = 0;                                 // to request 279
    std::vector<u8> buffer;                               // to request 275; a null address while it is empty
    std::vector<nZVHSDR4QLR100::tDeviceCommand> commands; // that came with request 274

  private:
    std::map<std::array<u32, 2>, u32> words;
    std::map<std::array<u32, 6>, u64> longWords;
    std::map<std::array<u32, 3>, std::vector<u8>> bytes;
};

}
