/*
 * Puts an expert below a channel that measures volts, so that the user sees amperes or ohms. All
 * conversions rest on one factor, the volts per unit: the shunt for current, the excitation for
 * resistance. Requested limits go to the parent as volts, the actual ones come back divided, and
 * takeActualLimits also stores the factor by which getInputExpression scales samples. Queries that
 * this expert can't answer go on to the parent, which must outlive it.
 */
#include "framework/experts/sensor_channel_expert.h"

#include "framework/broker/instance.h"
#include "framework/values/utf.h"

#include <limits>

namespace nZVMEL200 {
namespace {

using nZVMSEL200::iInputProviderExpert;

constexpr std::u16string_view kSensorsWithShunt[]{u"nZVQLX100::nDMMSensor::tSensorChannelARI",
                                                  u"nZVQLX100::nCurrentSensor::tSensorChannelARI"};

}

// Null with a good status means that the channel needs no such expert: it names no initializer
// class, or one that isn't in the list above.
std::unique_ptr<tSensorChannelExpert> tSensorChannelExpert::createFor(iChannelExpert& parent, iTaskFacade& task,
                                                                      tStatus2& status) {
    auto* const named = castTo<tAttribute<tText>>(parent.queryChannelAttributePtr(kSensorRangesClass, status));
    if (!named) return nullptr;
    const std::u16string_view initializerClass = named->getActualValue(status);
    if (std::ranges::count(kSensorsWithShunt, initializerClass) == 0) return nullptr;

    std::unique_ptr<tSensorChannelExpert> sensor(new tSensorChannelExpert(parent, task));
    for (tAttributeBase* attribute : sensor->listAttributes()) attribute->setOwner(&task);
    if (const auto initializer = createInstanceOf<iAttributeRangeInitializer>(toUtf8(initializerClass), status))
        initializer->initialize(*sensor, status);
    const double factor = sensor->getRequestedFactor(status);
    static constexpr tRange<double> anyNumber = kAnyNumber;
    for (tAttribute<double>* limit : {&sensor->minimum, &sensor->maximum}) {
        const tAttribute<double>* volts = sensor->getOfParent(limit->getID(), status);
        // The parent's defaults are in volts: 5 V across a shunt of 250 ohms gives a default of
        // 0.02 A.
        if (volts) limit->setDefaultValue(volts->getDefaultValue() / factor, status);
        // The range is passed by address, so it is static and stays valid after this call.
        limit->setRange(&anyNumber);
    }
    // The parent learns of its child only when all steps before have succeeded.
    if (status.isFatal()) return nullptr;
    parent.setChildChannelExpert(sensor.get(), status);
    return sensor;
}

// The parent must not keep a pointer to a destroyed child. A destructor can't report an error, so
// it is dropped.
tSensorChannelExpert::~tSensorChannelExpert() {
    tStatus2 dropped;
    parent.setChildChannelExpert(nullptr, dropped);
}

tAttribute<double>* tSensorChannelExpert::getOfParent(u32 id, tStatus2& status) {
    return castToAttribute<tAttribute<double>>(parent.queryChannelAttributePtr(id, status), status);
}

// The search starts at the parent. Started here, it would find this expert itself for the scaler
// and the input provider, and their calls would recurse without end.
template <class T> T* tSensorChannelExpert::findInParents(tStatus2& status) {
    return castTo<T>(parent.queryChannelExpertInterfaceChainToParent(&T::___classID, status), status);
}

// Volts are amperes times the shunt, or ohms times the excitation, which is an attribute of the
// parent. Null stands for a factor of 1.
tAttribute<double>* tSensorChannelExpert::findFactor(tStatus2& status) {
    switch (getActualValue(kMeasurementType, parent.queryChannelAttributePtr(kMeasurementType, status), status)) {
    case tUsageTypeAI::current:
    case tUsageTypeAI::acCurrent: return &shunt;
    case tUsageTypeAI::resistance:
    case tUsageTypeAI::resistance10301:
    case tUsageTypeAI::resistance10302: return getOfParent(kExcitationValue, status);
    default: return nullptr;
    }
}

double tSensorChannelExpert::getRequestedFactor(tStatus2& status) {
    const tAttribute<double>* factor = findFactor(status);
    if (!factor) return 1.0;
    // The factor is a divisor elsewhere, so zero and negative values are refused. The value is
    // returned even then, and callers have to look at the status.
    if (factor->getRequestedValue() <= 0.0) {
        // For a double, min() is the smallest positive normal number, not the most negative one.
        tReport report = factor->refused().add(tReportKey::lowerBound, std::numeric_limits<double>::min());
        // For resistance, an excitation source of none is named in the report too, as it may be
        // the attribute that the user has to set.
        const bool lacksSource =
            factor != &shunt &&
            getActualValue(kExcitationSource, parent.queryChannelAttributePtr(kExcitationSource, status), status) ==
                tExcitationSource::none;
        if (lacksSource)
            report.addReportItem(tReportKey::missingAttributeID,
                                 std::make_shared<nZVMDBG100::tPropertyIDReportable>(kExcitationSource));
        raise(status, kValueNotAllowed, report);
    }
    return factor->getRequestedValue();
}

// A maximum of 0.02 A at 250 ohms asks the parent for 5 V.
void tSensorChannelExpert::requestLimits(tStatus2& status) {
    const double factor = getRequestedFactor(status);
    for (const tAttribute<double>* limit : {&minimum, &maximum})
        if (tAttribute<double>* volts = getOfParent(limit->getID(), status))
            volts->setValue(tAttributeState::byExpert, limit->getRequestedValue() * factor, status);
}

// Run this once the parent has its actual limits. If it chose 10 V for a requested 5 V, the actual
// maximum at 250 ohms is 0.04 A.
void tSensorChannelExpert::takeActualLimits(tStatus2& status) {
    const double requested = getRequestedFactor(status);
    for (tAttribute<double>* limit : {&minimum, &maximum})
        if (tAttribute<double>* volts = getOfParent(limit->getID(), status))
            limit->setActualValue(volts->getActualValue(status) / requested);
    // The limits above use the requested factor, while samples are scaled by the actual one, which
    // can differ from it.
    tAttribute<double>* factor = findFactor(status);
    voltsPerUnit = factor ? factor->getActualValue(status) : 1.0;
}

const iInputExpression* tSensorChannelExpert::getInputExpression(bool& changed, tStatus2& status) {
    auto* const provider = findInParents<iInputProviderExpert>(status);
    const iInputExpression* volts = provider ? provider->getInputExpression(changed, status) : nullptr;
    // With a factor of 1 the parent's expression serves as it is.
    if (!volts || voltsPerUnit == 1.0) return volts;
    fromVolts.setInput(volts);
    // At 250 ohms the slope is 0.004, which turns 5 V into 0.02 A. The expression returned is a
    // member, so it lives only as long as this expert.
    fromVolts.setScalingValues(1.0 / voltsPerUnit, 0.0);
    return &fromVolts;
}

double tSensorChannelExpert::scale(double value, u32 selector, tScaling scaling, u32 parameter, u32* indicator,
                                   tStatus2& status) {
    const double factor = getRequestedFactor(status);
    if (status.isFatal()) return value;
    // This expert is the last child, so in these two directions its own factor is the whole
    // conversion and the parent isn't asked.
    if (scaling == tScaling::fromHereToLastChild) return value / factor;
    if (scaling == tScaling::fromLastChildToHere) return value * factor;

    // In a locked task the limits are left as they are.
    if (!task.isLocked(status)) requestLimits(status); // the parent chooses its range by them
    auto* const scaler = findInParents<iChannelExpertScaler>(status);
    if (!scaler) return value;
    // Towards the board the factor is applied before the parent scales, and on the way back after
    // it, so the parent deals in volts both times.
    if (scaling == tScaling::fromHereToFirstParent)
        return scaler->scale(value * factor, selector, scaling, parameter, indicator, status);
    return scaler->scale(value, selector, scaling, parameter, indicator, status) / factor;
}

// The chain ends here: any call raises an error, even one with null.
void tSensorChannelExpert::setChildChannelExpert(iChannelExpert*, tStatus2& status) { raise(status, kInternal); }

iAttribute* tSensorChannelExpert::getAttribute(u32 id, tStatus2& status) {
    for (tAttributeBase* attribute : listAttributes())
        if (status.isNotFatal() && attribute->getID() == id) return attribute;
    return nullptr;
}

// Own attributes hide those of the parent with the same ID. Thus minimum and maximum are found in
// the sensor's unit, while getOfParent still reaches the ones in volts.
iAttribute* tSensorChannelExpert::queryChannelAttributePtr(u32 id, tStatus2& status) {
    iAttribute* const own = getAttribute(id, status);
    return own ? own : parent.queryChannelAttributePtr(id, status);
}

// With a channel name the query goes straight to the parent, without a look at the attributes
// here.
iAttribute* tSensorChannelExpert::queryChannelAttributePtr(u32 id, std::u16string_view channelName, tStatus2& status) {
    return parent.queryChannelAttributePtr(id, channelName, status);
}

// There is no child below, so the query towards the children covers just this expert and can serve
// as the first step upwards.
nZVORB100::tObject* tSensorChannelExpert::queryChannelExpertInterfaceChainToParent(nZVORB100::tClassID wanted,
                                                                                   tStatus2& status) {
    nZVORB100::tObject* const own = queryChannelExpertInterfaceChainToChild(wanted, status);
    return own ? own : parent.queryChannelExpertInterfaceChainToParent(wanted, status);
}

nZVORB100::tObject* tSensorChannelExpert::queryChannelExpertInterfaceChainToChild(nZVORB100::tClassID wanted,
                                                                                  tStatus2& status) {
    // Identities are compared by address. Other interfaces, iChannelExpert among them, are left to
    // the parents.
    const bool isOwn = wanted == &iChannelExpertScaler::___classID || wanted == &iInputProviderExpert::___classID;
    return status.isNotFatal() && isOwn ? this : nullptr;
}

void tSensorChannelExpert::exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    for (const tAttributeBase* attribute : listAttributes()) attribute->exportUserDesiredValue(writer, status);
    parent.exportChannelAttributes(writer, status);
}

}
