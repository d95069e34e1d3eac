#include "plugin/hardware/eeprom/lab_content_map.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/values/case_folding.h"
#include "plugin/boards/multimeter.h"
#include "plugin/support/tolerant_value.h"

#include <algorithm>
#include <optional>

namespace nZVQLP100 {
namespace {

using namespace nBoards::nMultimeterFunction;
using namespace nInstrumentItem;

struct tItem {
    u32 key, offset;
};

// The constants of one instrument. Its second channel has the next block.
struct tInstrument {
    std::span<const tItem> items;
    u32 selfBase, externalBase;
    u32 blockSize = 0;
    bool hasOffsets = true; // one lies before each gain
};

// clang-format off
constexpr tItem
    kGeneratorItems[]{{kAmplitude, 0}, {kOffsetGain, 8}, {kOffset, 8}, {kSquareAmplitude, 16}, {kSquareOffsetGain, 32},
                      {kSquareOffset, 32}, {kDutyCycle, 24}, {14788, 40}, {14789, 48}},
    kScopeItems[]{{kScopeAmplifier, 0}, {kRange, 0}},
    kSupplyItems[]{{kSupplyVoltage, 0}, {14764, 8}},
    kBaseItems[]{{kShunt10Kilohms, 0}, {kShunt100Ohms, 4}, {kShunt1Ohm, 8}, {kBaseVoltage, 12}};

constexpr tInstrument
    kGenerator{kGeneratorItems, 1856, 1536},
    kScope    {kScopeItems,     1912, 1592, 8},
    kSupply   {kSupplyItems,    1808, 1808, 16},
    kBase     {kBaseItems,      1840, 1840, 0, false};

struct tMultimeterRange {
    u16 measures;
    tSIValue minimum, maximum;
    u32 offset;
};
constexpr tMultimeterRange kMultimeterRanges[]{
    {kDCVolts,    {-100, -3}, {100, -3}, 0},
    {kDCVolts,    {-1, 0},    {1, 0},    8},
    {kDCVolts,    {-10, 0},   {10, 0},   32},
    {kDCVolts,    {-60, 0},   {60, 0},   40},
    {kACVolts,    {-200, -3}, {200, -3}, 48},
    {kACVolts,    {-2, 0},    {2, 0},    60},
    {kACVolts,    {-20, 0},   {20, 0},   72},
    {kDCCurrent,  {-2, 0},    {2, 0},    104},
    {kACCurrent,  {-2, 0},    {2, 0},    112},
    {kACCurrent,  {-500, -3}, {500, -3}, 172},
    {kResistance, {0, 0},     {100, 6},  120},
    {kResistance, {0, 0},     {1, 6},    128},
    {kResistance, {0, 0},     {100, 3},  136},
    {kResistance, {0, 0},     {10, 3},   144},
    {kResistance, {0, 0},     {1, 3},    152},
    {kResistance, {0, 0},     {100, 0},  160},
};
// clang-format on

constexpr u32 kMultimeterExternal = 1624, kMultimeterSelf = 1944;
constexpr u32 kLastSelfOffset = 103; // what lies behind is measured with better instruments only

constexpr u32 kFurtherHeaderItem = 15506;

// The first one that the context holds counts.
constexpr struct {
    u32 attribute, item;
} kHeaderItems[]{{kExternalCalibrationDate, kCalibrationDate},
                 {kSelfCalibrationDate, kCalibrationDate},
                 {kOnboardReferenceVoltage, kReferenceVoltage},
                 {kSelfCalibrationTemperature, kCalibrationTemperature},
                 {kExternalCalibrationTemperature, kCalibrationTemperature},
                 {kOption12374, kFurtherHeaderItem}};

std::u16string_view withoutDevice(std::u16string_view channel) { return channel.substr(channel.rfind(u'/') + 1); }
bool names(std::u16string_view text, std::u16string_view part) { return findCaseInsensitive(text, part) >= 0; }

tEEPROMLocation refuse(tStatus2& status, i32 code, std::source_location where = std::source_location::current()) {
    raise(status, code, where);
    return {};
}

std::optional<u16> whatItMeasures(u32 function) {
    using enum tUsageTypeAI;
    switch (function) {
    case u32(thermocoupleVoltage):
    case u32(voltage): return kDCVolts;
    case u32(current): return kDCCurrent;
    case u32(acVoltage): return kACVolts;
    case u32(acCurrent): return kACCurrent;
    case u32(resistance):
    case u32(resistance10301):
    case u32(resistance10302): return kResistance;
    default: return {};
    }
}

tEEPROMLocation locateOfMultimeter(const tInstrumentConstant& wanted, u32 area, u32 offset, tStatus2& status) {
    if (wanted.item == kInputResistance) return {kMultimeterExternal + 168, 0};
    const auto measures = whatItMeasures(wanted.function);
    if (!measures) return refuse(status, kUndefined);
    const auto* range = std::ranges::find_if(kMultimeterRanges, [&](const tMultimeterRange& candidate) {
        return candidate.measures == *measures &&
               tTolerantValue{siValueToDouble(candidate.minimum)}.equals(wanted.minimum) &&
               tTolerantValue{siValueToDouble(candidate.maximum)}.equals(wanted.maximum);
    });
    if (range == std::end(kMultimeterRanges)) return refuse(status, kOutOfRange);
    offset += range->offset;
    return {offset + (area == kSelfCalibration && offset <= kLastSelfOffset ? kMultimeterSelf : kMultimeterExternal),
            4};
}

tEEPROMLocation locate(const tInstrument& instrument, u32 block, const tInstrumentConstant& wanted, u32 area,
                       tStatus2& status) {
    const auto item = std::ranges::find(instrument.items, wanted.item, &tItem::key);
    const bool isOffset = wanted.kind == tInstrumentConstant::kOffset;
    if (item == instrument.items.end() || (isOffset && !instrument.hasOffsets)) return refuse(status, kOutOfRange);
    const u32 base = area == kSelfCalibration ? instrument.selfBase : instrument.externalBase;
    return {base + block * instrument.blockSize + item->offset + (isOffset || !instrument.hasOffsets ? 0 : 4), 4};
}

}

std::optional<u32> getHarlo2HeaderItemForContext(const tCalibrationContext& context) {
    for (const auto& [attribute, item] : kHeaderItems)
        if (context.contains(attribute)) return item;
    return {};
}

tHarloEEPROMContentMap::tHarloEEPROMContentMap() {
    setLayout({.selfBase = 0,
               .selfSize = 0,
               .externalBase = 0,
               .externalSize = 0,
               .informationTextBase = 0,
               .informationTextSize = 0});
}

tEEPROMLocation tHarloEEPROMContentMap::locateCalibrationItem(const tInstrumentConstant& wanted,
                                                              tStatus2& status) const {
    if (status.isFatal()) return {};
    const bool isOffset = wanted.kind == tInstrumentConstant::kOffset;
    if (!isOffset && wanted.kind != tInstrumentConstant::kGain) return refuse(status, kOutOfRange);
    const u32 area = getArea();
    if (area != kSelfCalibration && area != kExternalCalibration) return refuse(status, kUndefined);

    const std::u16string_view channel = withoutDevice(wanted.channel);
    if (names(channel, u"dmm")) return locateOfMultimeter(wanted, area, isOffset ? 0 : 4, status);
    if (names(channel, u"fgen")) return locate(kGenerator, 0, wanted, area, status);
    if (names(channel, u"vps")) return locate(kSupply, names(channel, u"vpsPos"), wanted, area, status);
    if (names(channel, u"_dutNeg") || names(channel, u"_base")) return locate(kBase, 0, wanted, area, status);
    if (names(channel, u"scopeCh0") || names(channel, u"_ai16")) return locate(kScope, 0, wanted, area, status);
    if (names(channel, u"scopeCh1") || names(channel, u"_ai17")) return locate(kScope, 1, wanted, area, status);
    return refuse(status, kOutOfRange);
}

tEEPROMLocation tHarloEEPROMContentMap::locateCalibrationItem(const tCalibrationContext& context,
                                                              tStatus2& status) const {
    const tText channel = context.getValue(kPhysicalChannel, status);
    tInstrumentConstant wanted{channel, context.getValue(kCalibrationItem, status),
                               context.getValue(kCoefficientKind, status)};
    const bool isKnownKind = wanted.kind == tInstrumentConstant::kGain || wanted.kind == tInstrumentConstant::kOffset;
    if (isKnownKind && names(withoutDevice(channel), u"dmm") && wanted.item != kInputResistance) {
        wanted.function = context.getValue<u32>(kMeasurementType.number, status);
        wanted.minimum = context.getValue(kRangeLow, status);
        wanted.maximum = context.getValue(kRangeHigh, status);
    }
    return locateCalibrationItem(wanted, status);
}

}
