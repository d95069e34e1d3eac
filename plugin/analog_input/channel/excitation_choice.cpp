/*
 * Matches a request for excitation with what a front end offers to one channel. The offers are
 * first narrowed to those for this channel and measurement, then source, quantity and value are
 * checked in that order, and the first that does not fit is reported together with what would be
 * allowed. After an error the returned choice is empty, so callers have to look at the status
 * first.
 */
#include "plugin/analog_input/channel/excitation_choice.h"

#include "framework/attributes/catalogue/sensors.h"
#include "framework/status/report.h"
#include "plugin/support/tolerant_value.h"

#include <algorithm>

namespace nZVQLX100 {
namespace {

using namespace nBoards;

constexpr double kTolerance = 1e-9;

// The status is local, so an error in comparing the two never reaches the caller.
bool isSame(const tSIValueOfKind& first, const tSIValueOfKind& second) {
    tStatus2 notAligned;
    return scaledValuesEqual(first, second, notAligned);
}

// What is offered to one channel.
class tOffers {
  public:
    // Two entries can offer the same excitation, such as one by terminal and one by measurement.
    // It is listed once, because isOnly and getOnlyValue go by the size of the list.
    tOffers(const tExcitation& frontEnd, const tInputChannel& channel, u32 measurement) {
        for (const tExcitationOffer& offer : frontEnd.offers)
            if (isFor(offer, channel, measurement) && !contains(offer.excitation)) list.push_back(offer.excitation);
    }

    bool contains(const tSIValueOfKind& wanted) const {
        return std::ranges::any_of(list, [&](const auto& offered) { return isSame(offered, wanted); });
    }
    bool isOnly(const tSIValueOfKind& wanted) const { return list.size() == 1 && isSame(list.front(), wanted); }
    std::optional<double> getOnlyValue() const {
        return list.size() == 1 ? std::optional(siValueToDouble(list.front().value)) : std::nullopt;
    }
    double getHighest() const {
        double highest = 0.0;
        for (const auto& offered : list) highest = std::max(highest, siValueToDouble(offered.value));
        return highest;
    }
    std::vector<tSIValueOfKind> getInternal(u16 unit) const {
        std::vector<tSIValueOfKind> found;
        for (const auto& offered : list)
            if (offered.kind == nExcitation::internal && offered.value.unit == unit) found.push_back(offered);
        return found;
    }

    // No excitation counts as internal too, since an internal source with the value 0 can lead to
    // it. Repeated entries are left for refuse to remove.
    std::vector<i32> getSources() const {
        std::vector<i32> sources;
        for (const auto& offered : list) {
            if (offered.kind != nExcitation::external) sources.push_back(i32(tExcitationSource::internal));
            if (offered.kind == nExcitation::external) sources.push_back(i32(tExcitationSource::external));
            if (offered.kind == nExcitation::none) sources.push_back(i32(tExcitationSource::none));
        }
        return sources;
    }
    std::vector<i32> getQuantities() const {
        std::vector<i32> quantities;
        if (!getInternal(kVolts).empty()) quantities.push_back(i32(tExcitationVoltageOrCurrent::voltage));
        if (!getInternal(kAmperes).empty()) quantities.push_back(i32(tExcitationVoltageOrCurrent::current));
        return quantities;
    }

  private:
    // The key is a terminal or a measurement depending on offeredFor, so it must not be compared
    // without it.
    static bool isFor(const tExcitationOffer& offer, const tInputChannel& channel, u32 measurement) {
        using tFor = tExcitationOffer::tFor;
        switch (offer.offeredFor) {
        case tFor::everyChannel: return true;
        case tFor::firstTerminal: return offer.key == channel.getFirstTerminal();
        case tFor::secondTerminal: return offer.key == channel.secondTerminal;
        case tFor::measurement: return offer.key == measurement;
        }
        return false;
    }

    std::vector<tSIValueOfKind> list;
};

void refuse(u32 attribute, i32 value, std::vector<i32> allowed, tStatus2& status) {
    // unique drops only neighbours that are equal, so the list has to be sorted first.
    std::ranges::sort(allowed);
    allowed.erase(std::ranges::unique(allowed).begin(), allowed.end());
    tReport report = about(attribute).refused(tEnumValue(value));
    for (const i32 taken : allowed) report.add(tReportKey::allowedValues, tEnumValue(taken));
    raise(status, kValueNotAllowed, report);
}

void refuseValue(const tOffers& offers, u16 unit, double value, tStatus2& status) {
    std::vector<double> allowed;
    for (const auto& offered : offers.getInternal(unit)) allowed.push_back(siValueToDouble(offered.value));
    if (offers.contains(kNoExcitation)) allowed.push_back(0.0);
    std::ranges::sort(allowed);
    allowed.erase(std::ranges::unique(allowed).begin(), allowed.end());
    raise(status, kValueNotAllowed, about(kExcitationValue).refused(value).allowed(allowed));
}

}

tExcitationChoice chooseExcitation(const tExcitation& frontEnd, const tInputChannel& channel, u32 measurement,
                                   const tExcitationRequest& requested, tStatus2& status) {
    if (status.isFatal()) return {};
    const tOffers offers(frontEnd, channel, measurement);
    const bool isVoltage = requested.quantity == tExcitationVoltageOrCurrent::voltage;
    if (!isVoltage && requested.quantity != tExcitationVoltageOrCurrent::current) {
        raise(status, kUndefined, about(kExcitationQuantity).refused(requested.quantity));
        return {};
    }
    const u16 unit = isVoltage ? kVolts : kAmperes;
    // A value that the user left alone gives way to the only offer, if there is just one. With
    // several offers the default is matched like a value that was set.
    const double value = requested.isDefault ? offers.getOnlyValue().value_or(requested.value) : requested.value;

    if (requested.source == tExcitationSource::external && offers.contains(kExternalExcitation))
        return {kExternalExcitation, value};
    if (requested.source == tExcitationSource::none && offers.contains(kNoExcitation)) return {kNoExcitation, 0.0};
    if (requested.source != tExcitationSource::internal) {
        refuse(kExcitationSource, i32(requested.source), offers.getSources(), status);
        return {};
    }

    const auto internal = offers.getInternal(unit);
    // Where no excitation is the only offer, the quantity is let through, so that 0 is accepted
    // below and another value is refused as a value.
    if (internal.empty() && !offers.isOnly(kNoExcitation)) {
        refuse(kExcitationQuantity, i32(requested.quantity), offers.getQuantities(), status);
        return {};
    }
    const tTolerantValue wanted{value, kTolerance};
    if (wanted.equals(0.0) && offers.contains(kNoExcitation)) return {kNoExcitation, 0.0};
    const auto& limit = isVoltage ? frontEnd.highestVoltage : frontEnd.highestCurrent;
    const tSIValueOfKind* best = nullptr;
    // With offers of 2.5 V and 10 V and no limit of the front end, 5 V gives 2.5 V, while 2 V lies
    // under both and 12 V above the highest, so these two are refused. A limit of 12 V would let
    // 12 V through and give 10 V.
    if (wanted.isGreater(0.0) && wanted.isLessOrEqual(limit ? siValueToDouble(*limit) : offers.getHighest()))
        for (const auto& offered : internal)
            if (wanted.isGreaterOrEqual(siValueToDouble(offered.value)) &&
                (!best || siValueToDouble(offered.value) > siValueToDouble(best->value)))
                best = &offered;
    if (best) return {*best, siValueToDouble(best->value)};
    refuseValue(offers, unit, value, status);
    return {};
}

}
