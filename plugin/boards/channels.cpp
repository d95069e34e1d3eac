#include "plugin/boards/channels.h"

#include "framework/attributes/catalogue/common_values.h"
#include "framework/values/case_folding.h"

#include <algorithm>

namespace nBoards {
namespace {

using namespace nMeasurement;

constexpr i32 kTerminalConfigurations[]{
    i32(tTerminalConfiguration::differential), i32(tTerminalConfiguration::otherDifferential),
    i32(tTerminalConfiguration::groundReferenced), i32(tTerminalConfiguration::senseReferenced)};

constexpr u32 kUsageTypes[]{// analog input
                            1000010134, 1000010351, 1000010278, 1000010300, 1000010311, 1000010301, 1000010302,
                            1000010303, 1000010322, 1000010350, 1000010323, 1000010354, 1000010356, 1000014835,
                            1000015899, 1000015895, 1000015902, 1000015905, 1000015908, 1000015966,
                            // analog output
                            1100010134, 1100010322, 1100014750,
                            // counter input and output
                            1400010125, 1400010179, 1400010256, 1400010359, 1400010289, 1400010267, 1400015864,
                            1400015865, 1400015866, 1400010360, 1400010361, 1500010062, 1500010063, 1500010064,
                            1500010119, 1500010268, 1500010269,
                            // digital input and output
                            1200010420, 1300010421};
constexpr std::size_t kInputUsageTypes = 20;
constexpr u32 kInputChannelType = 1000000000; // stands in front of what is measured

// clang-format off
constexpr u32 kDifferential[]{nWiring::differential},
              kSingleEnded[] {nWiring::senseReferenced, nWiring::groundReferenced},
              kAnyWiring[]   {nWiring::differential, nWiring::senseReferenced, nWiring::groundReferenced},
              kGrounded[]    {nWiring::groundReferenced};
constexpr std::span<const u32> kWirings[]{{}, kDifferential, kSingleEnded, kAnyWiring, kGrounded};

constexpr u32 kSensors[]             {0, 2, 3, 4, 5, 6, 7, 8, 10},
              kCurrents[]            {current},
              kVoltageOrTemperature[]{voltage, temperatureSensor},
              kVoltage[]             {voltage},
              kMultimeter[]          {0, 1, 2, 5, 6, 7, 8, 9},
              kOutputVoltage[]       {outputVoltage},
              kOutputCurrent[]       {outputCurrent},
              kGeneratedFunction[]   {22},
              kDigital[]             {digitalInput, digitalOutput},
              kDigitalInput[]        {digitalInput},
              kDigitalOutput[]       {digitalOutput},
              kCounting[]            {23, 24, 25, 26, 27, 28, 29, 30, 31, 32, 33, 37, 38, 39},
              kFrequency[]           {37};
constexpr std::span<const u32> kMeasurements[]{
    {}, kSensors, kCurrents, kVoltageOrTemperature, kVoltage, kVoltage, kMultimeter, kOutputVoltage, kOutputCurrent,
    kGeneratedFunction, kDigital, kDigitalInput, kDigitalOutput, kCounting, kFrequency};
// clang-format on

constexpr bool allBelow(std::span<const std::span<const u32>> lists, std::size_t limit) {
    return std::ranges::all_of(lists, [=](std::span<const u32> codes) {
        return std::ranges::all_of(codes, [=](u32 code) { return code < limit; });
    });
}
static_assert(allBelow(kWirings, std::size(kTerminalConfigurations)));
static_assert(std::size(kUsageTypes) == 42 && allBelow(kMeasurements, std::size(kUsageTypes)));
static_assert(std::size(kWirings) == static_cast<std::size_t>(tWirings::grounded) + 1);
static_assert(std::size(kMeasurements) == static_cast<std::size_t>(tMeasurements::frequency) + 1);

template <class T> std::optional<u32> findCode(std::span<const T> values, T value) {
    const auto found = std::ranges::find(values, value);
    return found == values.end() ? std::nullopt : std::optional(static_cast<u32>(found - values.begin()));
}

template <class Channel> const Channel* find(std::span<const Channel> list, std::u16string_view name) {
    const auto found = std::ranges::find_if(
        list, [&](const Channel& channel) { return compareCaseInsensitive(channel.name, name) == 0; });
    return found == list.end() ? nullptr : &*found;
}

}

std::span<const u32> codesOf(tWirings wirings) { return kWirings[static_cast<std::size_t>(wirings)]; }
std::span<const u32> codesOf(tMeasurements measurements) {
    return kMeasurements[static_cast<std::size_t>(measurements)];
}
bool supports(tWirings wirings, u32 code) { return std::ranges::count(codesOf(wirings), code) != 0; }
bool supports(tMeasurements measurements, u32 code) { return std::ranges::count(codesOf(measurements), code) != 0; }

i32 terminalConfigurationOf(u32 wiringCode) { return kTerminalConfigurations[wiringCode]; }
u32 usageTypeOf(u32 measurementCode) { return kUsageTypes[measurementCode]; }

std::optional<u32> findWiring(i32 terminalConfiguration) {
    return findCode<i32>(kTerminalConfigurations, terminalConfiguration);
}
std::optional<u32> findInputMeasurement(i32 usageType) {
    return findCode<u32>(std::span(kUsageTypes).first(kInputUsageTypes),
                         kInputChannelType + static_cast<u32>(usageType));
}

const tInputChannel* findNamedEntry(const tChannels& channels, std::u16string_view name) {
    for (const auto list : {channels.inputs, channels.calibration, channels.internal})
        if (const tInputChannel* found = find(list, name)) return found;
    return nullptr;
}

const tChannel* findNamedEntryInList(std::span<const tChannel> outputs, std::u16string_view name) {
    return find(outputs, name);
}

const tDigitalChannel* findDigitalEntry(const tChannels& channels, std::u16string_view name) {
    return find(channels.digital, name);
}

}
