#pragma once
// One analog output in a task, on a board of either generation: its attributes, the setup of its DAC that follows from
// them, and the way from values to codes.

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/expressions/output_scales.h"
#include "plugin/analog_output/calibration_data_retriever.h"
#include "plugin/analog_output/channel/range_solver.h"
#include "plugin/experts/attribute_map.h"
#include "plugin/experts/scaling_channel_expert.h"
#include "plugin/settings/fields/ao_first_generation.h"

namespace nZVQLX100 {

class tOutputChannelExpert;

// What a channel is built from. The objects live longer than the channel, except for the first one.
struct tOutputChannelOrigin {
    const tOutputDevice& device;
    iAOCalibrationDataRetriever& retriever;
    std::u16string_view name, physicalName;
    u32 index; // on the board
    iChannelExpert* parent = nullptr;
    tOutputChannelExpert* first = nullptr; // the task's first channel, whose transfer settings this one copies
};

// The attributes that all channels of a task have to agree on. The device expert reads the requested values and writes
// the actual ones.
struct tOutputTransferAttributes {
    tAttributeEnum<tDataTransferActiveTransferMode> mechanism{kAOTransferMechanism};
    tAttributeEnum<tOutputDataTransferCondition> condition{kAOTransferCondition};
    tAttribute<u32> usbRequestBytes{kAOUsbRequestSize}, usbRequests{kAOUsbRequestCount};
    tAttribute<u32> memoryMapped{kAOMemoryMapped}, mayGround{kOutputReferenceMayBeGround};
    tAttribute<u32> onboardOnly{kAOOnboardMemoryOnly};
};

class tOutputChannelExpert
    : public nZVORB100::tDerived<tOutputChannelExpert, tScalingChannelExpert, nZVMSEL200::iOutputProviderExpert> {
  public:
    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override;
    nZVMEL200::iAttribute* queryChannelAttributePtr(u32, std::u16string_view, tStatus2&) override { return nullptr; }
    void exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;
    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) override;
    const iOutputExpression* getScaledOutputExpression(u32& count, tStatus2& status) override;

    // Chooses range, reference and offset, unless nothing that they depend on has changed.
    void _verifyAttributes(tStatus2& status);
    // This is called after the verification. The samples go to the records of that primitive.
    virtual void compileScaling(u32 primitive, u32 byteOffset, tStatus2& status);

    using tChannelExpert::_addChannelNameToStatus;
    const tCaseInsensitiveBasicString& getName() const { return channelName; }
    u32 getIndex() const { return index; }

    tOutputTransferAttributes transfer;
    tAttribute<u32> isGrounded{kOutputReferenceIsGround};

  protected:
    // Without an origin the channel has no attributes.
    tOutputChannelExpert() = default;
    void _initialize(const tOutputChannelOrigin& origin, tOutputGeneration kind, tStatus2& status);

    nZVQLR100::tDACSetup _getSetup(i32 updateMode) const;

    // Towards the child a value is a code, towards the parent volts or amperes.
    double _scaleTowardsChild(double value, u32, u32, u32*, tStatus2& status) override;
    double _scaleTowardsParent(double value, u32, u32, u32*, tStatus2& status) override;

    tQIOAttributeMap attributes;

  private:
    void inherit(tOutputTransferAttributes& first, tStatus2& status);
    // Visits the attributes that decide the range. The permission to ground the reference is among them, since it rules
    // out an external reference.
    template <class Function> void forEachRangeAttribute(Function function) {
        [&](auto&... all) { (function(all), ...); }(referenceTerminal, referenceSource, reference, offsetTerminal,
                                                    offsetSource, offset, rangeHigh, rangeLow, maximum, minimum,
                                                    voltageUnits, resolution, transfer.mayGround);
    }
    void verifyRange(tStatus2& status);
    void verifyMemoryMapping(tStatus2& status);
    tOutputRangeRequest getRequest() const;
    void checkExternalReference(tStatus2& status);
    double getCodeStep(tStatus2& status);
    double getCoercedMaximum(tStatus2& status) const;

    const tOutputDevice* device = nullptr;
    iAOCalibrationDataRetriever* retriever = nullptr;
    tOutputGeneration generation = tOutputGeneration::first;
    u32 index = 0;
    bool isAudio = false;

    tAttribute<double> minimum{kOutputMinimum}, maximum{kOutputMaximum};
    tAttribute<double> rangeLow{kOutputRangeLow}, rangeHigh{kOutputRangeHigh};
    tAttribute<double> reference{kOutputReferenceValue}, offset{kOutputOffsetValue};
    tAttributeEnum<tSourceSelection> referenceSource{kOutputReferenceSource}, offsetSource{kOutputOffsetSource};
    tAttribute<tText> referenceTerminal{kOutputReferenceTerminal}, offsetTerminal{kOutputOffsetTerminal};
    tAttribute<u32> reglitch{kReglitch};
    tAttribute<double> resolution{kOutputResolution};
    tAttribute<tNumbers> coefficients{kOutputCoefficients};
    // Nothing depends on the following attributes.
    tAttributeEnum<tVoltageUnits> voltageUnits{kOutputVoltageUnits};
    tAttributeEnum<tCurrentUnits> currentUnits{kOutputCurrentUnits};
    tAttributeEnum<tTerminalConfiguration> terminalConfiguration{kOutputTerminalConfiguration};
    tAttributeEnum<tChannelType> channelType{kChannelType};
    tAttributeEnum<tUsageTypeAO> outputType{kOutputType};
    tAttributeEnum<tResolutionType> resolutionUnits{kOutputResolutionUnits};
    tAttribute<tText> unused{kOption6438};

    std::optional<tOutputRange> range; // none until a verification has succeeded

    tOutputLimitVerifyingExpression limitCheck;
    tOutputLinearScaleExpression calibration, nominalScale;
    tOutputDataSpecification samples;
};

}
