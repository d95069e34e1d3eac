#pragma once
// What every timed task of a board has in common: the sample clock, the timebase that feeds it, and the number that
// divides this. The timing experts of analog input and output build on it. In each pass they call, in this order:
//
//   const f64k timebaseRate = _applyTimebase(divisor, u"ai/SampleClockTimebase", tTimebaseUse::chosen, false, status);
//   const tSampleClock clock = resolveTimebase({2, 0xFFFFFFFF}, u"ai/SampleClock", {}, status);
//   const f64k rate = getSampleRate(status);

#include "framework/attributes/catalogue/timing.h"
#include "framework/devices/configuration_store.h"
#include "framework/experts/timing_expert.h"
#include "plugin/boards/device_descriptor.h"
#include "plugin/experts/routes/output_route_expert.h"
#include "plugin/experts/timing/clock_divisors.h"
#include "plugin/experts/timing/reference_clock_sub_expert.h"
#include "plugin/experts/timing/timebase_sub_expert.h"

namespace nZVQLX100 {

struct tSampleClock {
    tInputRouteExpert::tTerminalAttribute* externalSource = nullptr; // null for the task's own clock
    u32 factor = 0;                                                  // of the divisor's step, if it has one
};

class tTimingExpert : public tRegistered<tTimingExpert, nZVMEL200::iTimingExpert> {
  public:
    // Without a device there are attributes, but no clocks and routes. Raises kUndefined without a board.
    virtual void initialize(nZVMEL200::iTaskFacade* task, const IwqsObjectEZPtr& configuration,
                            iTerminalUtilities& terminals, const nZVORB100::tGUID& device,
                            const tDeviceDescriptor* board, const tAttributeHash& attributeHash,
                            std::u16string_view sampleClockTerminal, tStatus2& status);

    nZVMEL200::iAttribute* getAttribute(u32 id, tStatus2& status) override {
        return attributes.getAttribute(id, status);
    }
    void exportAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override {
        attributes.exportAttributes(writer, status);
    }

    virtual void addCommitControlOperations(tControlOperationAdder& operations, tStatus2& status);
    virtual void addUncommitControlOperations(tControlOperationAdder& operations, tStatus2& status);
    virtual void addStartControlOperations(tControlOperationAdder&, tStatus2&) {}
    virtual void addStopControlOperations(tControlOperationAdder&, tStatus2&) {}

  protected:
    // Routes the timebase that the sub-expert chooses and gives its rate. A task with an external sample clock gets the
    // fastest one, unless it is to keep its own.
    f64k _applyTimebase(u32 divisor, std::u16string_view destination, tTimebaseUse use, bool keepsTimebase,
                        tStatus2& status);

    // Routes the sample clock. For the task's own clock it works out divisor and rate; the wanted rate is the user's,
    // unless one is given here. A rate that is too high raises kSampleRateTooHigh, one that is too low the warning
    // kSampleRateTooLow; both are coerced to the limit.
    tSampleClock resolveTimebase(const tDivisorLimits& limits, std::u16string_view destination, const f64k& wantedRate,
                                 tStatus2& status);
    // Returns 0 when the rate of the external clock is not declared. A declared rate that differs from that of the
    // terminal's signal raises kExternalClockRateConflict.
    f64k getSampleRate(tStatus2& status);
    void releaseSampleClock(tStatus2& status);

    // Brings the board's reference clock to the terminals of the user.
    void exportReferenceClock(tStatus2& status);

    // An empty source stands for the user's source and edge.
    void routeSampleClockFrom(std::u16string_view source, std::u16string_view destination, u32 signalModifiers,
                              tStatus2& status);

    // Narrows the candidate timebases, at first all of them, to those from which a clock can get the rate (see
    // findTimebases). Returns the divisor of the first one.
    u32 _findClockDivisor(const f64k& wantedRate, double smallestDivisor, double largestDivisor,
                          tTimebaseDivisors& candidates, tStatus2& status);

    // Reports a conflict between attributes that set the rate in different ways, while the timebase's rate is not
    // known.
    void _reportRateConflict(tStatus2& status, std::source_location where = std::source_location::current());

    const tDeviceDescriptor* board = nullptr;
    bool isWithoutHardware = false;
    bool hasExternalClock = false; // instead of the task's own sample clock, as _applyTimebase found it
    tQIOAttributeMap attributes;
    tAttribute<double> rate{kSampleClockRate};
    tAttribute<u32> divisor{kSampleClockDivisor};
    tAttribute<tCaseInsensitiveBasicString> sampleClockTerminal{kSampleClockTerminal};
    tMRURouteSpecifierStrategyParamBlock parameterBlock;

    // These are null without a device; the first two also on boards that can't be locked to a reference clock.
    std::unique_ptr<tOutputRouteExpert> referenceClockExport;
    std::unique_ptr<tRefClkSubExpert> referenceClock;
    tOwned<tTimebaseSubExpert> timebase;
    std::unique_ptr<tEdgeInvertibleInputRouteExpert> sampleClock;

  private:
    std::array<tRouteExpert*, 5> getRoutes();
    bool isReady(tStatus2& status) const;
    void chooseOwnDivisor(const tDivisorLimits& limits, double wantedRate, tSampleClock& clock, tStatus2& status);
    void checkExternalRate(tStatus2& status);
};

}
