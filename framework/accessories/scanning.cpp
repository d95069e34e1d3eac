/*
 * Defines the identities of the two protocol interfaces of a scan.
 */
#include "framework/accessories/scanning.h"

DEFINE_IDENTITY(nZVSCI100::iSynchronousScanningProtocol);
DEFINE_IDENTITY(nZVSCI100::iTrackHoldProtocol);
