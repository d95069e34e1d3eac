/*
 * Defines the identities of the three interfaces around a channel's experts.
 */
#include "framework/experts/channel_expert.h"

DEFINE_IDENTITY(nZVMEL200::iChannelExpert);
DEFINE_IDENTITY(nZVMEL200::iChannelExpertScaler);
DEFINE_IDENTITY(nZVMEL200::iChannelTaskFacade);
