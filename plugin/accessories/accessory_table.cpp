#include "plugin/accessories/accessory_table.h"

#include "framework/values/case_folding.h"
#include "framework/values/number_text.h"
#include "plugin/support/text_conversion.h"

#include <algorithm>

namespace nZVQLX100 {
namespace {

// clang-format off
constexpr u8
    kBlockGrounds[]    {67, 67, 32, 64, 29, 27, 59, 24, 67, 32, 64, 29, 27, 59, 24, 56,
                        67, 67, 32, 64, 29, 27, 59, 24, 67, 32, 64, 29, 27, 59, 24, 56},
    kCarrierGrounds[]  {24, 27, 29, 32, 67, 64, 59, 56, 24, 27, 29, 32, 67, 64, 59, 56,
                        24, 27, 29, 32, 67, 64, 59, 56, 24, 27, 29, 32, 67, 64, 59, 56},
    kCarrierGrounds80[]{24, 27, 29, 32, 67, 64, 59, 56, 24, 27, 29, 32, 67, 64, 59, 56,
                         1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,
                         1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,
                         1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,
                         1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1,  1},
    kBuiltInGrounds[]  { 3,  6,  9, 12, 19, 22, 25, 28,  3,  6,  9, 14, 19, 22, 25, 30,
                        38, 41, 44, 51, 54, 57, 60, 35, 38, 41, 44, 51, 54, 57, 60, 62};
// On boards with 80 inputs only those of the first 16 are documented.
constexpr std::span<const u8>
    kFirstBlockGrounds   = std::span(kBlockGrounds).first(16),
    kFirstBuiltInGrounds = std::span(kBuiltInGrounds).first(16);

constexpr tCJCChannelEntry
    kTKB_68Channels[]  {{u"",     "nZVQLX100::tTKB_68AIChanARI"},
                        {u"ai0",  "nZVQLX100::tTKB_68CJCChanARI",   u"nZVQLX100::tTKB_68CJCSensorARI"},
                        {u"ai16", "nZVQLX100::tTKB_68CJCChanARI",   u"nZVQLX100::tTKB_68CJCSensorARI"}},
    kTKC_68Channels[]  {{u"",     "nZVQLX100::tTKC_68AIChanARI"},
                        {u"ai7",  "nZVQLX100::tTKC_68CJCChanARI",   u"nZVQLX100::tTKC_68CJCSensorARI"},
                        {u"ai23", "nZVQLX100::tTKC_68CJCChanARI",   u"nZVQLX100::tTKC_68CJCSensorARI"}},
    kBNC_1870Channels[]{{u"",     "nZVQLX100::tBNC_1870AIChanARI"},
                        {u"ai0",  "nZVQLX100::tBNC_1870CJCChanARI", u"nZVQLX100::tBNC_1870CJCSensorARI"},
                        {u"ai16", "nZVQLX100::tBNC_1870CJCChanARI", u"nZVQLX100::tBNC_1870CJCSensorARI"}};
constexpr tCJCSensor
    kTKB_68  {0, kTKB_68Channels},
    kTKC_68  {7, kTKC_68Channels},
    kBNC_1870{0, kBNC_1870Channels};

// Product, name, variant, connection, pins, ground pins, sensor. The first row that fits counts.
constexpr tAccessoryDescription kAccessories[]{
    {0x0,    "Connector36",      0, true,   36},
    {0x0,    "Connector6",       0, true,    6},
    {0x0,    "Connector2",       0, true,    2},
    {0x0,    "Connector10",      0, true,   10},
    {0x44A,  "Accessory44A",     0, true,   68, kBlockGrounds,        &kTKB_68},
    {0x44A,  "Accessory44A",     1, true,   68, kFirstBlockGrounds,   &kTKB_68},
    {0x454,  "Accessory454",     0, true,   68, kBlockGrounds},
    {0x454,  "Accessory454",     1, true,   68, kFirstBlockGrounds},
    {0x45F,  "Accessory45F",     0, false,  68},
    {0x461,  "Accessory461",     0, false,  68},
    {0x46C,  "Accessory46C",     0, false,  68},
    {0x46D,  "Accessory46D",     0, false,  68},
    {0x46E,  "Accessory46E",     0, false,  68},
    {0x46F,  "Accessory46F",     0, false,  68},
    {0x492,  "Accessory492",     0, true,   68},
    {0x492,  "Accessory492",     1, true,   68},
    {0x493,  "Accessory493",     0, false,  68, {},                   &kTKB_68},
    {0x493,  "Accessory493",     1, false,  68, {},                   &kTKB_68},
    {0x4D8,  "Accessory4D8",     0, false,  68},
    {0x4D9,  "Accessory4D9",     0, false,  68},
    {0x4E7,  "Accessory4E7",     0, false,  68, {},                   &kBNC_1870},
    {0x4E7,  "Accessory4E7",     1, false,  68, {},                   &kBNC_1870},
    {0x4EC,  "Accessory4EC",     0, true,   68},
    {0x70A4, "Accessory70A4",    0, true,   10},
    {0x70FA, "Accessory70FA",    0, true,   64},
    {0x70FB, "Accessory70FB",    0, true,   96},
    {0x7179, "Accessory7179",    0, true,   68},
    {0x7179, "Accessory7179",    1, true,   68},
    {0x717A, "Accessory717A",    0, true,   16},
    {0x7184, "Accessory7184",    3, true,   37},
    {0x7184, "Accessory7184",    2, true,   37},
    {0x7184, "Accessory7184",    4, true,   37},
    {0x7185, "Accessory7185",    2, true,   37},
    {0x7185, "Accessory7185",    3, true,   37},
    {0x7185, "Accessory7185",    4, true,   37},
    {0x7186, "Accessory7186",    3, true,   37},
    {0x7186, "Accessory7186",    2, true,   37},
    {0x7186, "Accessory7186",    4, true,   37},
    {0x71A1, "Accessory71A1",    0, true,   25},
    {0x71B3, "Accessory71B3",    0, true,   37},
    {0x71C8, "Accessory71C8",    0, true,   68, kCarrierGrounds,      &kTKC_68},
    {0x71C8, "Accessory71C8",    1, true,   68, kCarrierGrounds80,    &kTKC_68},
    {0x71F7, "Accessory71F7",    0, true,   68},
    {0x71F7, "Accessory71F7",    1, true,   68},
    {0x71FF, "Accessory71FF",    3, true,   37},
    {0x71FF, "Accessory71FF",    2, true,   37},
    {0x7252, "64Terminals",      0, true,   64, kBuiltInGrounds},
    {0x7253, "128Terminals",     0, true,  128, kBuiltInGrounds},
    {0x7253, "128Terminals",     1, true,  128, kFirstBuiltInGrounds},
    {0x726F, "SorvathTerminals", 0, true,   64},
    {0x7272, "SorvathPins",      0, true,   32},
    {0x7286, "Accessory7286",    3, true,   37},
    {0x7286, "Accessory7286",    2, true,   37},
    {0x7286, "Accessory7286",    4, true,   37},
    {0x76B4, "Accessory76B4",    0, true,   68, kBlockGrounds,        &kTKB_68},
    {0x76B4, "Accessory76B4",    1, true,   68, kFirstBlockGrounds,   &kTKB_68},
};
// clang-format on

}

std::span<const tAccessoryDescription> getAccessoryDescriptions() { return kAccessories; }

const tAccessoryDescription* findAccessoryDescription(u32 productID, const tDeviceDescriptor* board) {
    const u32 variant = board && board->connector ? board->connector->variant : 0;
    const auto fits = [&](const tAccessoryDescription& row) { return variant == 0 || row.variant == variant; };
    for (const tAccessoryDescription& row : kAccessories)
        if (row.productID == productID && fits(row)) return &row;
    if (!board || !board->hasBuiltInTerminals()) return nullptr;
    const std::u16string name = widenBytes(board->connector->typeName);
    for (const tAccessoryDescription& row : kAccessories)
        if (fits(row) && row.name.size() == name.size() && compareCaseInsensitive(widenBytes(row.name), name) == 0)
            return &row;
    return nullptr;
}

const tCJCChannelEntry* findCJCChannelEntry(u32 productID, std::u16string_view channel,
                                            const tDeviceDescriptor& board) {
    const tAccessoryDescription* const accessory = findAccessoryDescription(productID, &board);
    if (channel.empty() || !accessory || !accessory->cjc) return nullptr;
    for (const tCJCChannelEntry& entry : accessory->cjc->channels)
        if (compareCaseInsensitive(entry.channel, channel) == 0) return &entry;
    return &accessory->cjc->channels.front();
}

std::u16string getConnectorName(u32 connector) { return u"Connector " + toText(u64(connector)); }

std::u16string getCJCChannelName(u32 productID, u32 connector, const tDeviceDescriptor& board) {
    const auto pinout = board.connector ? board.connector->pinout : std::span<const nBoards::tPin>();
    const std::u16string name = getConnectorName(connector);
    const auto first = std::ranges::find_if(
        pinout, [&](const nBoards::tPin& pin) { return pin.connector.empty() || pin.connector == name; });
    const tAccessoryDescription* const accessory = findAccessoryDescription(productID, nullptr);
    const u32 offset = accessory && accessory->cjc ? accessory->cjc->channelOffset : 0;
    return u"ai" + toText(static_cast<u64>(first - pinout.begin()) + offset);
}

}
