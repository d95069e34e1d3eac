#pragma once
// How analog-input samples travel, as settings objects.

#include "plugin/settings/fields/ai_transfer.h"

namespace nZVQLR100 {

class tAIImmediateTransferSettings final : public tSettings<tAIImmediateTransferSettings, tAIImmediateTransferFields> {
};
class tAIInterruptTransferSettings final : public tSettings<tAIInterruptTransferSettings, tAIInterruptTransferFields> {
};
class tAI_DMATransferSettings final : public tSettings<tAI_DMATransferSettings, tAI_DMATransferFields> {};
class tAIDeviceFIFOSettings final : public tSettings<tAIDeviceFIFOSettings, tAIDeviceFIFOFields> {};
class tAI_WFNSCSettings final : public tSettings<tAI_WFNSCSettings, tAI_WFNSCFields> {};

}
