#pragma once
// The files of the catalogue in which a digitizer's attributes stand.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/digitizer.h"
#include "framework/attributes/catalogue/digitizer_channel.h"
#include "framework/attributes/catalogue/digitizer_clocks.h"
#include "framework/attributes/catalogue/digitizer_fetch.h"
#include "framework/attributes/catalogue/digitizer_options.h"
#include "framework/attributes/catalogue/digitizer_processing.h"
#include "framework/attributes/catalogue/digitizer_triggers.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/attributes/catalogue/triggers.h"
