/*
 * Hides the choice between two generations of output experts behind one class that the framework
 * can create. initialize makes the inner expert; the other public methods first ask isReady and
 * then pass their arguments and the status on unchanged. A call with a fatal status therefore
 * never reaches the inner expert, and the methods that return a pointer give null in that case.
 */
#pragma once
// The expert of analog output that the framework asks for. It creates the one of the board's generation and passes
// everything on to it; without one, after a failed initialization, each call gives kNullPointer.

#include "framework/broker/instance.h"
#include "framework/broker/registered.h"
#include "framework/experts/device_expert.h"

namespace nZVQLX100 {

class tAODeviceExpert final : public tRegistered<tAODeviceExpert, iDeviceExpert> {
  public:
    void initialize(nZVMEL200::iTaskFacade& task, IwqsObjectEZPtr configuration, tStatus2& status) override;

    // The inner expert is linked to the parent directly; this wrapper keeps no record of parents
    // or children.
    void setParentExpert(iDeviceExpert& parent, tStatus2& status) override {
        if (isReady(status)) inner->setParentExpert(parent, status);
    }
    void addChildExpert(iDeviceExpert& child, tStatus2& status) override {
        if (isReady(status)) inner->addChildExpert(child, status);
    }
    nZVMEL200::iChannelExpert* createChannel(std::u16string_view name,
                                             const tPhysicalChannelConfigurationItr& connectedTo,
                                             tStatus2& status) override {
        return isReady(status) ? inner->createChannel(name, connectedTo, status) : nullptr;
    }
    void disableChannel(std::u16string_view name, tStatus2& status) override {
        if (isReady(status)) inner->disableChannel(name, status);
    }
    void exportDeviceAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override {
        if (isReady(status)) inner->exportDeviceAttributes(writer, status);
    }
    void analyzeChannels(tStatus2& status) override {
        if (isReady(status)) inner->analyzeChannels(status);
    }
    void analyzeTiming(tStatus2& status) override {
        if (isReady(status)) inner->analyzeTiming(status);
    }
    void compile(tStatus2& status) override {
        if (isReady(status)) inner->compile(status);
    }
    // The query is answered by the inner expert alone, so an interface added to this wrapper would
    // not be found here.
    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) override {
        return isReady(status) ? inner->queryExpertInterface(wanted, status) : nullptr;
    }
    nZVMEL200::iAttribute* queryDeviceAttributePtr(u32 id, tStatus2& status) override {
        return isReady(status) ? inner->queryDeviceAttributePtr(id, status) : nullptr;
    }

  private:
    // True means that inner may be dereferenced. An error already in the status is left as it is,
    // and kNullPointer is raised only when there was none.
    bool isReady(tStatus2& status) const;

    // Empty until initialize succeeds, and then the same object for the rest of this expert's
    // life.
    std::unique_ptr<iDeviceExpert> inner;
};

}
