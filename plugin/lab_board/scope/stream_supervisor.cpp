// The input stream of one channel of the lab board's oscilloscope.

#include "plugin/digitizer/runtime/stream_supervisor.h"

namespace nZVQLR100 {

class tHarlo2LanvexStreamSupervisor final
    : public tRegisteredDerived<tHarlo2LanvexStreamSupervisor, nZVHSDR4QLR100::tStreamSupervisor> {};

}

REGISTER_CLASS(nZVQLR100, tHarlo2LanvexStreamSupervisor);
