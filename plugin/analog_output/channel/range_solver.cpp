/*
 * Turns the limits of an output, and whatever range, reference or offset the user has set, into a
 * DAC setup with its codes. chooseOutputRange builds a short-lived tSolver, whose solve() first
 * applies the user's range, then coerces the offset, checks the limits against the board and fills
 * in what is still open. All steps write to one shared tOutputRange, and later steps read what
 * earlier ones left there, so their order matters. Errors go to the caller's status, which is
 * tested between stages. Limits that a chosen range does not fully reach are clipped to it at the
 * end.
 */
#include "plugin/analog_output/channel/range_solver.h"

#include "framework/attributes/catalogue/analog_output.h"
#include "framework/status/catalogue/channels.h"
#include "framework/status/catalogue/output.h"
#include "framework/status/report.h"

#include <algorithm>

namespace nZVQLX100 {
namespace {

using nBoards::tOutputInterval;
using nZVQLR100::kDACOffsets;
using nZVQLR100::kDACReferences;
using nZVQLR100::tDACVoltage;

// Slack in volts or amperes for limits that miss a bound by rounding alone. Comparisons through
// tTolerantValue do not use it.
constexpr double kTolerance = 1e-7;

bool isSame(double first, double second) { return tTolerantValue{first}.equals(second); }

// Looks the voltage up by tolerant comparison. A value without a row raises an error and still
// gives the code of ground, so the result counts only if the status is good.
i32 toCode(std::span<const tDACVoltage> table, double volts, tStatus2& status) {
    for (const tDACVoltage& row : table)
        if (isSame(row.volts, volts)) return row.code;
    raise(status, kUndefined, tReport().refused(volts));
    return nZVQLR100::tDACSource::kGround;
}

// Each end is compared with its own bound alone, so limits that are the wrong way round may fit.
bool encloses(const tLimits& outer, const tLimits& inner) {
    return tTolerantValue{inner.low}.isGreaterOrEqual(outer.low) &&
           tTolerantValue{inner.high}.isLessOrEqual(outer.high);
}

// The order of the list decides the result. References have to ascend for the first fit to be the
// smallest one, and back() is taken as the largest.
template <class Fits> std::optional<double> findFirst(std::span<const double> values, Fits fits) {
    const auto found = std::ranges::find_if(values, fits);
    return found == values.end() ? std::nullopt : std::optional(*found);
}

std::vector<double> listOf(std::span<const double> values) { return {values.begin(), values.end()}; }

// The range that does not depend on the reference, if there is one.
std::optional<tOutputInterval> getBounds(const nBoards::tAnalogOutput& output, const tOutputRangeRequest& request) {
    return output.fixedRange || !request.isAudio ? output.fixedRange : output.audioRange;
}

// Works on a single request: range starts from its defaults and is filled in step by step, so each
// request needs a new solver.
class tSolver {
  public:
    // Dereferences the product's analogOutput at once, so the board must have one.
    tSolver(const tDeviceDescriptor& product, const tOutputRangeRequest& wanted, tOutputGeneration kind, tStatus2& own)
        : output(*product.analogOutput), hasOffsetTerminals(!product.getOffsetTerminals().empty()), request(wanted),
          generation(kind), status(own) {}

    // What the user has set, besides the limits, leaves one of four choices. A lower end that is that of the unipolar
    // ranges asks for a polarity, and decides on no reference.
    //
    //   user-set                              chosen here
    //   neither range, reference nor offset   the reference and the polarity, without an offset
    //   offset                                the reference and the polarity, for limits around the offset
    //   range or reference                    the polarity; limits that only an offset would reach are refused
    //   range or reference, and offset        the polarity
    tOutputRange solve() {
        const bool isSettled = applyUserRange();
        // This has to follow applyUserRange and precede the choices below, which add range.offset
        // to the ends they try.
        if (request.offset)
            range.offset = coerce(kOutputOffsetValue, *request.offset, output.offsets, request.hasExternalOffset,
                                  {output.externalOffset.low, output.externalOffset.high});
        // The limits are checked before anything is chosen for them, so that the choices work only
        // on limits that the board can reach.
        checkLimit(kOutputMaximum, request.limits.high);
        checkLimit(kOutputMinimum, request.limits.low);
        if (status.isFatal()) return range;

        if (!isSettled)
            request.offset ? chooseAroundOffset() : chooseFreely();
        else
            request.offset ? choosePolarity() : chooseOffset();
        if (status.isFatal()) return range;

        // An external source has no row in the tables, so its code keeps the default from
        // tOutputRange.
        if (!request.hasExternalOffset) range.offsetCode = toCode(kDACOffsets, range.offset, status);
        if (!request.hasExternalReference) range.referenceCode = toCode(kDACReferences, range.reference, status);
        coerceLimits();
        checkOverlap();
        // Clipping can make the ends cross although checkOverlap was content. With a unipolar
        // range of 0 to 5 and limits of -4 to -2, the low end is raised to 0 while the high one
        // stays at -2.
        if (range.limits.low > range.limits.high)
            raise(status, kNoSuitableRange,
                  conflict(kOutputMaximum, request.limits.high)
                      .with(kOutputMinimum, request.limits.low)
                      .with(kOutputOffsetValue, request.offset.value_or(0.0)));
        // Where the board has a fixed or audio range, the codes span that, whatever the reference
        // and the offset are.
        range.dac = bounds ? tLimits{bounds->low, bounds->high} : getReach();
        return range;
    }

  private:
    // Gives whether the user's values have decided on the reference.
    bool applyUserRange() {
        const bool hasBothEnds = request.high && !request.reference; // these are judged together
        if (fixed && request.low && !isSame(*request.low, fixed->low) && !hasBothEnds)
            refuseFixed(kOutputRangeLow, *request.low, fixed->low);
        else if (request.reference)
            applyReference(*request.reference);
        else if (request.high)
            applyHigh(*request.high);
        else if (request.low && !wantsUnipolar())
            cover({*request.low, -*request.low}, kOutputRangeLow, *request.low);
        else {
            // Provisional, as no reference is known yet. A lower end that is set at this point is
            // the unipolar one, so it rules out bipolar; chooseAroundOffset relies on this flag.
            range.isBipolar = output.isBipolar && !request.low;
            return false;
        }
        return true;
    }

    // False also when the user has set no lower end, in which case the polarity may still be open.
    bool wantsUnipolar() const { return output.isUnipolar && request.low && isSame(*request.low, output.unipolarLow); }

    void applyReference(double wanted) {
        const double reference = coerce(kOutputReferenceValue, wanted, output.references, request.hasExternalReference,
                                        {-output.externalReference, output.externalReference});
        if (request.hasExternalReference && isSame(reference, 0.0)) // the gain would be infinite
            raise(status, kValueNotAllowed,
                  about(kOutputReferenceValue).refused(wanted).between(kTolerance, output.externalReference));
        // Bipolar is only a wish here: setPolarity drops it on a board without bipolar ranges, and
        // choosePolarity or chooseOffset may still turn to unipolar if no lower end is set.
        setReference(reference, !wantsUnipolar(), fixed);
        if (request.high && fixed && *request.high > fixed->high)
            refuseFixed(kOutputRangeHigh, *request.high, fixed->high);
        if (request.high && !fixed && tTolerantValue{*request.high}.isGreater(reference))
            raise(status, kValueNotAllowed,
                  conflict(kOutputRangeHigh, *request.high).with(kOutputReferenceValue, wanted));
        if (request.low && !fixed && !wantsUnipolar() && tTolerantValue{*request.low}.isLess(-reference))
            raise(status, kValueNotAllowed,
                  conflict(kOutputRangeLow, *request.low).with(kOutputReferenceValue, wanted));
    }

    void applyHigh(double high) {
        if (request.low && high <= *request.low)
            return raise(status, kNoSuitableRange,
                         about(kOutputRangeLow).value(*request.low).attributeID(kOutputRangeHigh).value(high));
        // Without a lower end the range is taken to begin at the unipolar one, so a high end of 7
        // with references 5 and 10 selects 10.
        const tLimits wanted{request.low.value_or(output.unipolarLow), high};
        const bool isBipolarRequest = request.low && !wantsUnipolar();
        if (!fixed) {
            const double largest = output.references.back();
            // Decides which end gets the blame if no reference fits. With a largest reference of
            // 10, ends of -12 and 8 are refused for the -12, since 8 alone would fit; ends of -5
            // and 12 are refused for the 12.
            if (isBipolarRequest && tLimits{-largest, largest}.contain(high, kTolerance))
                return cover(wanted, kOutputRangeLow, *request.low);
            return cover(wanted, kOutputRangeHigh, high);
        }
        if (isBipolarRequest) return refuseFixed(kOutputRangeLow, *request.low, output.unipolarLow);
        if (!encloses({fixed->low, fixed->high}, wanted)) return refuseFixed(kOutputRangeHigh, high, fixed->high);
        setReference(output.references.front(), false, fixed);
    }

    // Takes the smallest reference whose range holds the user's; else the report names the attribute.
    void cover(const tLimits& wanted, u32 attribute, double value) {
        // The test uses the symmetric span even for a unipolar request. A lone lower end of -3
        // arrives as -3 to 3 and gets reference 5 out of 5 and 10, which makes the range -5 to 5.
        if (const auto found = findFirst(output.references, [&](double r) { return encloses({-r, r}, wanted); }))
            return setReference(*found, !wantsUnipolar(), {});
        const double largest = output.references.back();
        raise(status, kValueNotAllowed,
              generation == tOutputGeneration::first
                  ? about(attribute).refused(value).between(-largest, largest)
                  : about(kOutputReferenceValue).refused(request.defaultReference).allowed(listOf(output.references)));
    }

    void refuseFixed(u32 attribute, double value, double allowed) {
        raise(status, kValueNotAllowed, about(attribute).refused(value).allowed(std::vector{allowed}));
    }

    // A user's reference or offset: one of the internal values, or any within the limits of an external source.
    double coerce(u32 attribute, double value, std::span<const double> internal, bool isExternal,
                  const tLimits& external) {
        // External values are taken as they are, and without tolerance at the bounds.
        if (isExternal) {
            if (!external.contain(value))
                raise(status, kValueNotAllowed, about(attribute).refused(value).between(external.low, external.high));
            return value;
        }
        const auto found = findFirst(internal, [&](double known) { return isSame(known, value); });
        if (!found) raise(status, kValueNotAllowed, about(attribute).refused(value).allowed(listOf(internal)));
        // Gives the table's own value instead of the user's, so rounding in the request does not
        // spread into the range. After a refusal the user's value comes back, for use beside the
        // error only.
        return found.value_or(value);
    }

    void checkLimit(u32 attribute, double value) {
        // Stays silent after an earlier error, so exceedsBoard is set only where this check raises
        // the error itself.
        if (status.isFatal() || allowed.contain(value, kTolerance)) return;
        range.exceedsBoard = true;
        raise(status, kValueNotAllowed, about(attribute).refused(value).between(allowed.low, allowed.high));
    }

    // The reference must be stored before setPolarity runs, which derives the lower end from it.
    // Given ends replace those that follow from the reference.
    void setReference(double reference, bool isBipolar, const std::optional<tOutputInterval>& ends) {
        range.reference = reference;
        range.high = ends ? ends->high : reference;
        setPolarity(isBipolar, ends);
    }

    // Leaves the reference and the upper end alone, so the polarity can be changed again after a
    // reference has been chosen.
    void setPolarity(bool isBipolar, const std::optional<tOutputInterval>& ends) {
        range.isBipolar = isBipolar && output.isBipolar;
        range.low = ends ? ends->low : range.isBipolar ? -range.reference : output.unipolarLow;
    }

    // The smallest one that holds the limits.
    std::optional<double> findReference(double offset, bool isBipolar) const {
        // A board without unipolar ranges has no unipolar candidate. The bipolar case is not
        // checked here, as setPolarity has the last word on it.
        if (!isBipolar && !output.isUnipolar) return {};
        return findFirst(output.references, [&](double reference) {
            return encloses({offset + (isBipolar ? -reference : output.unipolarLow), offset + reference},
                            request.limits);
        });
    }

    void chooseAroundOffset() {
        const tLimits shifted{range.isBipolar ? output.lowest : range.offset + output.unipolarLow,
                              fixed ? fixed->high : output.highest};
        // The limits without the offset are what the DAC itself must supply: limits of 2 to 8
        // around an offset of 5 leave -3 to 3.
        if (!shifted.contain(request.limits.low - *request.offset, kTolerance) ||
            !shifted.contain(request.limits.high - *request.offset, kTolerance))
            return raise(status, output.externalReference == 0.0 ? kLimitsBeyondOffset : kLimitsNeedExternalReference,
                         describeLimits().with(kOutputOffsetValue, *request.offset));
        // Unipolar is tried first. For limits of 2 to 8 and an offset of 5 it fails, as the range
        // would begin at 5; the bipolar attempt below then finds reference 5, which reaches from 0
        // to 10.
        const auto unipolar = findReference(range.offset, false);
        if (unipolar || !range.isBipolar)
            return setReference(unipolar.value_or(output.references.back()), false, fixed);
        const auto bipolar = findReference(range.offset, true);
        setReference(bipolar.value_or(output.references.back()), true, bipolar ? fixed : bounds);
    }

    // The narrowest range wins, and a unipolar one where spans are alike. Only the first offset is tried.
    void chooseFreely() {
        range.offset = output.offsets.front();
        const auto unipolar = findReference(range.offset, false);
        const auto bipolar = request.low ? std::nullopt : findReference(range.offset, true);
        // A bipolar range spans twice its reference. For limits of 0 to 8, references 5 and 10 and
        // a unipolar low of 0, both searches give 10, and 20 is not below 10, so 0 to 10 wins.
        // Limits of -3 to 4 have no unipolar fit and get -5 to 5.
        if (bipolar && (!unipolar || 2 * *bipolar < std::trunc(*unipolar - output.unipolarLow)))
            return setReference(*bipolar, true, bounds);
        // If nothing fits, the largest reference is taken and coerceLimits clips. A user's
        // unipolar low of 0 with limits of -3 to 4 thus ends in limits of 0 to 4.
        setReference(unipolar.value_or(output.references.back()), !unipolar && !request.low, bounds);
    }

    void choosePolarity() {
        // A lower end from the user has already settled the polarity.
        if (request.low) return;
        const tLimits unipolar{range.offset + output.unipolarLow, range.offset + range.reference};
        // With reference 10 and offset 5, limits of 6 to 14 fit the unipolar 5 to 15, while 2 to 8
        // need the bipolar -5 to 15.
        setPolarity(!output.isUnipolar || !encloses(unipolar, request.limits), fixed);
    }

    // An offset is never added unless the user has set it, but the error tells when one would help.
    void chooseOffset() {
        // Takes the first offset that fits, so zero has to stand first in the board's list;
        // otherwise limits that need no offset could be refused for another one.
        const auto findOffset = [&](double low) {
            return findFirst(output.offsets, [&](double offset) {
                return encloses({offset + low, offset + range.high}, request.limits);
            });
        };
        std::optional<double> found;
        if (request.low ? !range.isBipolar : output.isUnipolar) {
            found = findOffset(output.unipolarLow);
            if (found) setPolarity(false, bounds);
        }
        if (!found && range.isBipolar) {
            // Must come before the search, which reads range.low.
            if (!request.low) setPolarity(true, bounds);
            found = findOffset(range.low);
        }
        range.offset = found.value_or(output.offsets.front());
        // No fit at all is no error here, since the limits are clipped later. Reference 5 with
        // offsets 0 and 5 shows both cases: limits of 0 to 12 fit nowhere and pass, whereas 2 to 8
        // would fit a bipolar range around 5, so they are refused with a hint at the offset.
        if (!found || isSame(*found, 0.0)) return;
        if (request.reference)
            raise(status, kLimitsNeedOffsetOrReference,
                  describeLimits().with(kOutputReferenceValue, *request.reference));
        else
            raise(status, kLimitsNeedOffsetOrRange, describeUserRange());
    }

    tLimits getReach() const { return {range.offset + range.low, range.offset + range.high}; }

    // Needs the final offset, polarity and ends. A limit beyond the reach moves to its end: a
    // reach of 0 to 10 turns a requested low of -3 into 0.
    void coerceLimits() {
        const auto [low, high] = getReach();
        range.limits = request.limits;
        if (low > request.limits.low || allowed.low > low) range.limits.low = std::max(allowed.low, low);
        if (high < request.limits.high || allowed.high < high) range.limits.high = std::min(allowed.high, high);
    }

    // Limits may reach beyond a range that the user has set, but not lie outside it altogether.
    void checkOverlap() {
        // A coarse test against a span that is symmetric around zero, whatever the polarity. With
        // reference 5 and no offset, limits of 6 to 9 are refused, while 3 to 9 overlap and have
        // been clipped to 3 to 5.
        const double top = range.reference + (request.offset ? range.offset : 0.0);
        const bool beginsBelowTop = request.limits.low < top, overlaps = beginsBelowTop && request.limits.high > -top;
        if (request.reference && request.offset && !beginsBelowTop)
            raise(status, kLimitsBeyondOffsetReference,
                  describeLimits().with(kOutputReferenceValue, range.reference).with(kOutputOffsetValue, range.offset));
        if (overlaps) return;
        if (request.reference && !request.offset)
            raise(status, hasOffsetTerminals ? kLimitsNeedOffsetOrReference : kLimitsBeyondReference,
                  describeLimits().with(kOutputReferenceValue,
                                        hasOffsetTerminals ? *request.reference : range.reference));
        // Without a range from the user there is nothing to hold against the limits here; the
        // comparison of the clipped ends in solve() remains.
        if (!request.high && !request.low) return;
        if (!request.offset)
            return raise(status, hasOffsetTerminals ? kLimitsNeedOffsetOrRange : kLimitsBeyondRange,
                         describeUserRange());
        raise(status, kLimitsBeyondOffsetRange,
              describeLimits()
                  .with(kOutputRangeLow, range.low)
                  .with(kOutputRangeHigh, range.high)
                  .with(kOutputOffsetValue, range.offset));
    }

    tReport describeLimits() const {
        return conflict(kOutputMinimum, request.limits.low).with(kOutputMaximum, request.limits.high);
    }

    // Names only the ends that the user has set, so no chosen value shows up as the user's own.
    tReport describeUserRange() const {
        tReport report = describeLimits();
        if (request.high) report.with(kOutputRangeHigh, *request.high);
        if (request.low) report.with(kOutputRangeLow, *request.low);
        return report;
    }

    // The solver keeps references to the caller's board, request and status, so it must not
    // outlive them.
    const nBoards::tAnalogOutput& output;
    const bool hasOffsetTerminals;
    const tOutputRangeRequest& request;
    const tOutputGeneration generation;
    tStatus2& status;
    // Members are initialized in the order of their declaration. These read output and request, so
    // they must stay below them.
    const std::optional<tOutputInterval> fixed = output.fixedRange, bounds = getBounds(output, request);
    const tLimits allowed = getOutputLimits(output, request);
    tOutputRange range;
};

}

tLimits getOutputLimits(const nBoards::tAnalogOutput& output, const tOutputRangeRequest& request) {
    // One external source is enough to put the external limits in place of the board's own ranges,
    // the fixed one included.
    if (request.hasExternalReference || request.hasExternalOffset)
        return {-output.externalReference, output.externalReference};
    const auto bounds = getBounds(output, request);
    return bounds ? tLimits{bounds->low, bounds->high} : tLimits{output.lowest, output.highest};
}

tOutputRange chooseOutputRange(const tDeviceDescriptor& board, const tOutputRangeRequest& request,
                               tOutputGeneration generation, tStatus2& status) {
    // After an earlier error the result is a default range with all voltages at zero, which
    // callers must not use as a setup.
    return status.isFatal() ? tOutputRange() : tSolver(board, request, generation, status).solve();
}

}
