#pragma once
// The base of the builders of a wiring. A builder declares its accessors in the order in which they are updated:
//
//   struct tDelayBuilder final : tBuilder {
//       using tBuilder::tBuilder;
//       tReads<double> delay = reads(kReferenceTriggerDelay), period = reads(attributes.clockPeriod);
//
//       void compute(tStatus2& status) override {
//           const double seconds = delay.getDesiredValue(status);
//           if (seconds < 0.0) raise(status, kValueNotAllowed, refusal(delay, seconds).atLeast(0.0));
//           k.acquisition.userTriggerDelay = toSampleCount(seconds, period.getValue(status), status);
//       }
//   };

#include "framework/status/catalogue/digitizer_builders.h"
#include "plugin/digitizer/builders/builder_report.h"
#include "plugin/digitizer/builders/wiring.h"
#include "plugin/digitizer/graph/verification_utilities.h"

namespace nZVHSDE4QLR100 {

// An entry of a list among the capabilities; raises kDigitizerInternal and returns zero when there is none.
template <class T> T entryOf(const std::optional<std::vector<T>>& list, std::size_t index, tStatus2& status,
                             std::source_location where = std::source_location::current()) {
    if (list && index < list->size()) return (*list)[index];
    raise(status, kDigitizerInternal, where);
    return {};
}

class tBuilder : public tGavrikSettingsBuilder {
  public:
    explicit tBuilder(const tWiring& wiring) : tBuilder(wiring, wiring.attributes) {}

  protected:
    // The attribute IDs that the builder names refer to `ownBlock`.
    tBuilder(const tWiring& wiring, const tAttributeBlock& ownBlock);

    // Only the initializers of members may call these: the wiring's status is gone afterwards.
    template <class T> tReads<T> reads(iAccessible<T>& value) { return {*this, value}; }
    template <class T> tDesires<T> desires(iAccessible<T>& value) { return {*this, value}; }
    template <class T> tWrites<T> writes(iAccessible<T>& value) { return {*this, value, wiringStatus}; }
    template <class T> tCoerces<T> coerces(iAccessible<T>& value) { return {*this, value, wiringStatus}; }
    template <class T> tReads<T> reads(tAttributeID<T> id) { return reads(block[id]); }
    template <class T> tDesires<T> desires(tAttributeID<T> id) { return desires(block[id]); }
    template <class T> tWrites<T> writes(tAttributeID<T> id) { return writes(block[id]); }
    template <class T> tCoerces<T> coerces(tAttributeID<T> id) { return coerces(block[id]); }

    // One accessor for each channel.
    template <class T> std::vector<tReads<T>> readsEach(tAttributeID<T> id) {
        std::vector<tReads<T>> list;
        for (u32 i = 0; i < attributes.getChannelCount(); ++i) list.push_back(reads(attributes.channel(i)[id]));
        return list;
    }

    // Values that are updated first and make the builder run again, although it does not look at them.
    struct tLinks {};
    template <class... Values> tLinks waitsFor(Values&&... values) {
        (reads(values), ...);
        return {};
    }

    bool hasHardware() const { return attributes[kIsSimulated].getDefaultValue() == 0; }

    // A report names the device, and in a channel's builder the channel.
    virtual tBuilderReport report() const { return tBuilderReport(deviceGuid); }
    template <class T, class Value>
    tBuilderReport refusal(const tAttributeAccessor<T>& attribute, const Value& value) const {
        return report().offending(attribute.getAttributeID(), value);
    }

    // The hardware code of an enumerated value. A value without a code is refused, with the table's values as the
    // allowed ones.
    template <class T> std::optional<u32> lookUp(const tValueAccessor<T>& attribute,
                                                 std::type_identity_t<tCodeTable<T>> table, tStatus2& status,
                                                 i32 refusedWith = kValueNotAllowed) const {
        const T value = attribute.getDesiredValue(status);
        const auto code = findCode(value, table);
        if (!code) raise(status, refusedWith, refusal(attribute, value).choices(table));
        return code;
    }
    // Raises kValueNotAllowed and returns false when the value is not in the list.
    template <class T>
    bool checkListed(const tValueAccessor<T>& attribute, T value, const std::vector<T>& list, tStatus2& status) const {
        if (std::ranges::count(list, value) != 0) return true;
        raise(status, kValueNotAllowed, refusal(attribute, value).listOf(list));
        return false;
    }

    tAttributes& attributes;
    const nZVHSDR4QLR100::iEepromMap& eeprom;
    nZVHSDR4QLR100::tGroupedKFields& k;
    nZVHSDR4QLR100::tGroupedUFields& u;
    tRouteSpecifiers& routes;

  private:
    const tAttributeBlock& block;
    tStatus2& wiringStatus;
};

// A builder whose attribute IDs refer to the attributes of its channel.
class tChannelBuilder : public tBuilder {
  public:
    tChannelBuilder(const tWiring& wiring, u32 index);

  protected:
    tBuilderReport report() const override;

    const u32 channelIndex;
    tChannelBlock& channel;
    nZVHSDR4QLR100::tGroupedKChannelRecord& kChannel;
    nZVHSDR4QLR100::tGroupedUChannelRecord& uChannel;
};

}
