#pragma once
// One analog-input channel of a task: the user's attributes become an entry of the scan list, and raw samples volts.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/transfer.h"
#include "plugin/analog_input/channel/auto_zero.h"
#include "plugin/analog_input/channel/bridge.h"
#include "plugin/analog_input/channel/coupling.h"
#include "plugin/analog_input/channel/excitation.h"
#include "plugin/analog_input/channel/filter.h"
#include "plugin/analog_input/channel/resistance.h"
#include "plugin/analog_input/channel/wiring.h"
#include "plugin/experts/scaling_channel_expert.h"
#include "plugin/experts/triggers/trigger_source.h"

namespace nZVQLX100 {

class tAIChannelExpert;

// What a channel has to know of its task to be compiled.
struct tInputScan {
    std::span<tAIChannelExpert* const> channels = {};
    f64k sampleRate = {}; // scans a second; not known without a sample clock
    u32 conversions = 1;  // in a scan
};

class tAIChannelExpert final
    : public tRegisteredDerived<tAIChannelExpert, tScalingChannelExpert, nZVMSEL200::iInputProviderExpert>,
      private iIntervalOwner {
  public:
    // This is called once, before anything else. The channel shares with the first channel of the task what the board
    // has only once; the first channel itself is given null.
    void initialize(const tInputDevice& inputDevice, std::u16string_view name,
                    const tPhysicalChannelConfiguration& physical, iChannelExpert* parentExpert,
                    tAIChannelExpert* firstChannel, tStatus2& status);

    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override;
    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, std::u16string_view name, tStatus2& status) override;
    void exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;
    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) override;

    // Null until an accessory has asked for it, through queryExpertInterface.
    iSynchronousScanningProtocol* getScanningProtocol() { return scanning ? &*scanning : nullptr; }
    iTrackHoldProtocol* getTrackHoldProtocol() { return trackHold ? &*trackHold : nullptr; }

    // The channels must be compiled in the order of the scan. A failure names the channel.
    void compileChannelScanEntry(const tInputScan& scan, tInputTaskSettings& shared, nZVQLR100::tAIScanListEntry& entry,
                                 tStatus2& status);
    // Whether one entry of the scan list can stand for both channels.
    bool isCompatibleChannel(tAIChannelExpert& other, tStatus2& status);
    // Keeps the time that the track and hold takes. An accessory that holds signals knows a time of its own.
    void updateTrackHoldSettling(f64k& seconds, tStatus2& status);

    // Sets the channel's transfer attributes to the values that the task uses.
    void takeTransferSettings(const tInputTaskSettings& used);
    // Whether the channel takes part in what the channels of a task have in common.
    bool isSharing(tStatus2& status) { return sharing.getActualValue(status) != 0; }
    tCoupling getCoupling(tStatus2& status) { return coupling.coupling.getActualValue(status); }
    tADCTimingMode getTimingMode(tStatus2& status) { return timingMode.getActualValue(status); }
    void setTimingMode(tADCTimingMode mode) { timingMode.setActualValue(mode); }
    // The shunt in ohms across which the channel is measured, on boards that can connect a resistor.
    std::optional<double> getShunt(tStatus2& status);
    // The channel as an analog trigger sees it; the index is its place in the scan.
    tTriggerSource getTriggerSource(u32 index, tStatus2& status);

    // Whether the last compile found that the channel takes no part in the scan. It then gives no samples.
    bool isSkipped() const { return skipped; }
    const std::u16string& getName() const { return channelName; }
    const nBoards::tInputChannel& getInput() const { return terminal.getChannel(); }
    std::u16string_view getPhysicalChannel() const { return getInput().name; }
    // How many bytes of a record the channel takes.
    void setSampleSize(u32 bytes);

    // Rebuilds the expression, if anything has changed, for samples at `byteOffset` in the primitive's records. Then
    // advances the offset past them.
    void buildInputScaling(u32 primitive, u32& byteOffset, tStatus2& status);
    const iInputExpression* getInputExpression(bool& changed, tStatus2& status) override;

  protected:
    // These scale from codes to volts and back. The parameter says whether a value outside the range is moved to its
    // end.
    double _scaleTowardsChild(double value, u32 selector, u32 parameter, u32* indicator, tStatus2& status) override;
    double _scaleTowardsParent(double value, u32 selector, u32 parameter, u32* indicator, tStatus2& status) override;

  private:
    // construction
    using tScalingChannelExpert::initialize;
    void _shareWith(tAIChannelExpert& first, tStatus2& status);
    bool _isOffered(u32 id) const;
    bool _hasShunt() const { return getInput().measurements == nBoards::tMeasurements::voltage; }

    // compile
    void _compileEntry(const tInputScan& scan, tInputTaskSettings& shared, nZVQLR100::tAIScanListEntry& entry,
                       tStatus2& status);
    void _resolveTimingMode(const tInputScan& scan, tStatus2& status);
    void _compileShared(const tInputScan& scan, tInputTaskSettings& shared, tStatus2& status);
    void _shareSamplesInFIFO(tInputTaskSettings& shared, tStatus2& status);
    void _checkColdJunction(const tInputScan& scan, tStatus2& status) const;
    bool _isServedByAccessory() const { return scanning && scanning->getNeeds().isWithoutTerminal; }

    // scaling
    void _resolveScaling(tStatus2& status);
    void checkExpectedValue(const tAttribute<double>& attribute, const tInterval& limits, double tolerance,
                            u32 counterpart, tStatus2& status) override;
    void changeRange(const tSIRange& range, tStatus2& status) override;
    std::vector<double> _getCoefficients(const tSIRange& range, tStatus2& status);
    std::vector<double> _toUsersUnit(std::vector<double> coefficients) const;
    void _buildExpression(const tSIRange& range, const std::vector<double>& coefficients, tStatus2& status);
    double _coerceToRange(double value, bool isAllowed, tStatus2& status);

    const tInputDevice* device = nullptr;
    std::optional<nZVSCI100::tSynchronousScanningProtocol> scanning;
    std::optional<nZVSCI100::tTrackHoldProtocol> trackHold;
    tQIOAttributeMap attributes;

    tAIAutoZeroSubExpert autoZero;
    tAITerminalSubExpert terminal;
    tAICouplingSubExpert coupling;
    tAIResistanceSubExpert resistance;
    tAIBridgeSubExpert bridge;
    tAIFilterSubExpert filter;
    tAIExcitationSubExpert excitation;
    tAIIntervalSubExpert interval;
    std::optional<tAIWiringSubExpert> wiring; // created on first request

    tAttributeEnum<tADCTimingMode> timingMode{kADCTimingMode};
    tAttribute<tCaseInsensitiveBasicString> coldJunctionChannel{kColdJunctionChannel};
    tAttribute<double> offset{kCodeOffset}; // in codes
    tAttribute<tCaseInsensitiveBasicString> text6438{kOption6438};
    tAttributeEnum<tChannelType> channelType{kChannelType};
    tAttributeEnum<tCJCCapability> coldJunctionCapability{kColdJunctionCapability};
    tAttributeEnum<tBuiltInSensor> builtInSensor{kBuiltInSensor};
    tAttribute<u32> word9048{kOption9048};
    tAttributeEnum<tDataTransferActiveTransferMode> transferMechanism{kAITransferMechanism};
    tAttributeEnum<tInputDataTransferCondition> requestCondition{kAITransferCondition};
    tAttribute<u32> samplesInFIFO{kAITransferThreshold};
    tAttribute<u32> scanWord{kScanWord};
    tAttribute<u32> isMemoryMapped{kAIMemoryMapped};
    tAttribute<u32> word6392{kOption6392};
    tAttribute<double> shunt{kInputShunt};
    tAttributeEnum<tAINativeUnits> nativeUnits{kNativeUnits};
    tAttribute<u32> word12692{kOption12692};
    tAttributeEnum<tDataJustification> justification{kRawSampleJustification};
    tAttribute<u32> rawSampleBits{kRawSampleSize};
    tAttribute<std::vector<double>> usedCoefficients{kScalingCoefficients};
    tAttribute<std::vector<i32>> coldJunctionCoefficients{kColdJunctionCoefficients};
    tAttribute<tCaseInsensitiveBasicString> sensorRangesClass{kSensorRangesClass};
    tAttribute<double> trackHoldSettling{kTrackHoldSettlingTime};
    tAttribute<u32> usbRequests{kAIUsbRequestCount}, usbRequestBytes{kAIUsbRequestSize};
    tAttribute<u32> word10748{kOption10748};
    tAttribute<u32> sharing{kIsInScan};

    // The transfer attributes that were set on the task when this channel was added; it follows them by default.
    std::vector<u32> inherited;
    bool skipped = false;
    u32 sampleSize = 0;
    double leftShift = 1.0; // the factor by which left-justified samples are too large

    bool isOutdated = true; // the expression has to be built anew
    bool wasRebuilt = true; // not fetched since it was built
    const iInputExpression* expression = nullptr;
    tInputDataSpecification samples;
    tInputPolynomialScaleExpression polynomial;
    tInputPieceWisePolynomialScaleExpression pieces;
    tInputLinearScaleExpression excited;
};

}
