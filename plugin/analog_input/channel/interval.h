#pragma once
// The interval of a channel's values: what the user expects, the range of the converter that serves it, and the limits.

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "plugin/analog_input/channel/signal.h"
#include "plugin/analog_input/input_device.h"
#include "plugin/experts/attribute_map.h"

namespace nZVQLX100 {

// The converter sees an excited signal as a fraction of the excitation. For all other signals the factors are 1.
struct tExcitationFactors {
    double requested = 1.0, actual = 1.0;

    friend bool operator==(const tExcitationFactors&, const tExcitationFactors&) = default;
};

// What the front end makes of the channel.
struct tRangeConditions {
    nBoards::tRangeSet ranges; // those that the configuration leaves
    i32 unit = kVolts;
    tInterval limits;
    tExcitationFactors excitation = {};

    friend bool operator==(const tRangeConditions&, const tRangeConditions&) = default;
};

class iIntervalOwner {
  public:
    virtual ~iIntervalOwner() = default;
    // Refuses a minimum or maximum outside the limits.
    virtual void checkExpectedValue(const tAttribute<double>& attribute, const tInterval& limits, double tolerance,
                                    u32 counterpart, tStatus2& status) = 0;
    // Applies the range to a running task. An error means that the old one is still in force.
    virtual void changeRange(const tSIRange& range, tStatus2& status) = 0;
};

class tAIIntervalSubExpert final
    : public nZVORB100::tInterface<tAIIntervalSubExpert, nZVMEL200::iAttributeCommittalStrategy> {
  public:
    void initialize(const tInputDevice& inputDevice, iIntervalOwner& channel, tQIOAttributeMap& attributes,
                    tStatus2& status);

    // Whether the interval has been worked out under these conditions, and nothing was stored since.
    bool isUpToDate(const tRangeConditions& newConditions);
    // Raises kNoSuitableRange when no range serves what is expected.
    void resolve(const tRangeConditions& newConditions, tStatus2& status);
    bool equals(tAIIntervalSubExpert& other, tStatus2& status);

    // The range is empty, from 0 to 0, until one was chosen.
    const tSIRange& getRange() const { return range; }
    // The volts per code of an ideal converter.
    double getGain() const { return getGain(range); }
    double getGain(const tSIRange& ofRange) const;
    tInterval getLimits(tStatus2& status) {
        return {rangeLow.getActualValue(status), rangeHigh.getActualValue(status)};
    }

    // Applies a changed limit of the range while the task is committed.
    u32 commit(nZVMEL200::iAttribute& attribute, tStatus2& status) override;

    tAttribute<double> minimum{kMinimum}, maximum{kMaximum};
    tAttributeEnum<tVoltageUnits> units{kInputUnits};
    tAttribute<double> absoluteMinimum{kAbsoluteMinimum}, absoluteMaximum{kAbsoluteMaximum};
    tAttribute<double> rangeLow{kRangeLow}, rangeHigh{kRangeHigh};
    tAttributeEnum<tResolutionType> resolutionUnits{kResolutionUnits};
    tAttribute<double> resolution{kResolution};

  private:
    std::array<nZVMEL200::tAttributeBase*, 9> _getAttributes();
    const tAttribute<double>& _getLow() const { return rangeLow.isDefault() ? minimum : rangeLow; }
    const tAttribute<double>& _getHigh() const { return rangeHigh.isDefault() ? maximum : rangeHigh; }
    bool _isOrdered() const { return _getHigh().getRequestedValue() > _getLow().getRequestedValue(); }
    tInterval _getSignal() const;
    const tSIRange* _select(tStatus2& status) const;
    tInterval _clipToWidestRange(const tInterval& limits) const;
    void _take(const tSIRange& chosen);

    const tInputDevice* device = nullptr;
    iIntervalOwner* owner = nullptr;
    tRangeConditions conditions;
    bool isResolved = false; // under these conditions
    tSIRange range;
};

}
