// The identities of the interfaces that accessories use in a scan.

#include "framework/accessories/control_operation_sequence.h"
#include "framework/accessories/scanning.h"
#include "framework/accessories/scanning_master.h"

DEFINE_IDENTITY(nZVSCI100::iSynchronousScanningProtocol);
DEFINE_IDENTITY(nZVSCI100::iTrackHoldProtocol);
DEFINE_IDENTITY(nZVSCI100::iSynchronousScanningMaster);
DEFINE_IDENTITY(nZVSCI100::tSynchronousScanningMaster);
DEFINE_IDENTITY(nZVSCI100::iAccessoryControlOperationSequence);
DEFINE_IDENTITY(nZVSCI100::tAccessoryControlOperationSequence);
