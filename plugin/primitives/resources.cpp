#include "plugin/primitives/resources.h"

REGISTER_CLASS(nZVGPL4QLR100, tGeneralResource);
REGISTER_CLASS(nZVGPL4QLR100, tGeneralSingularResource);
REGISTER_CLASS(nZVGPL4QLR100, tGeneralSharedResource);
REGISTER_CLASS(nZVGPL4QLR100, iHardwarePrimitiveResource);
REGISTER_CLASS(nZVGPL4QLR100, tSingularHardwarePrimitiveResource);
REGISTER_CLASS(nZVGPL4QLR100, tSharedHardwarePrimitiveResource);
