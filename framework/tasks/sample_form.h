#pragma once
// A task reads and writes either values in the units of its user or the codes of the converters.

namespace nZVMEL200 {

enum class tSampleForm { values, codes };

}

using nZVMEL200::tSampleForm;
