// The calibration manager of a device on another host. It forwards what needs no password to the device's own manager,
// which a supervisor on that host creates for each call. The rest gives kInternal.

#include "framework/calibration/calibration_manager.h"
#include "framework/devices/driver_requests.h"
#include "framework/platform/host_name.h"
#include "framework/status/catalogue/calibration.h"
#include "plugin/calibration/managers/remoting.h"
#include "plugin/calibration/managers/step_failure.h"
#include "plugin/hardware/runtime/scoped_runtime.h"
#include "plugin/module/device_part.h"
#include "plugin/settings/service.h"

namespace nZVQLR100 {
namespace {

using namespace nRemoteCalibration;
using tBlock = tFixedSizeControlParameterBlock;

class tRemotingCalibrationManager final
    : public tRegistered<tRemotingCalibrationManager, nZVCAL110::iCalibrationManager, iRemoteCalibration> {
  public:
    void initialize(const tDriverProxy& device, tStatus2& status) override {
        guarded(status, [&] {
            settings.productID = device.query(nDriverRequest::kGetProductID, status);
            if (status.isFatal()) return;
            settings.device = device.getDeviceGUID();
            hostName = device.getHostName();
        });
    }
    void setRemoteManagerClass(std::string_view className) override { settings.managerClass = className; }
    nZVORB100::tObject* queryInterface(const nZVORB100::tClass&, tStatus2&) override { return nullptr; }

    void openExternalSession(std::u16string_view, u32&, tStatus2& status) override { raise(status, kInternal); }
    void closeExternalSession(u32, u32&, tStatus2& status) override { raise(status, kInternal); }
    void changePassword(std::u16string_view, std::u16string_view, tStatus2& status) override {
        raise(status, kInternal);
    }
    void restoreCalibration(tStatus2& status) override { raise(status, kInternal); }

    tFixedTime getLastCalibrationDate(u32 area, tStatus2& status) override {
        return forward(tFixedTime(), status, [&](const tCall& call) {
            tBlock answer = call.askAbout(area, kGetDate, 16);
            return readDate(answer, status);
        });
    }
    double getLastCalibrationTemperature(u32 area, tStatus2& status) override {
        return forward(-1.0, status,
                       [&](const tCall& call) { return call.askAbout(area, kGetTemperature, 8).readF64(status); });
    }
    std::u16string getInformationText(tStatus2& status) override {
        return forward(std::u16string(), status, [&](const tCall& call) {
            const u32 longest = call.ask(kGetTextLength, 4).readU32(status);
            return call.ask(kGetText, getTextAnswerSize(longest, status)).readWideString(status);
        });
    }
    void setInformationText(std::u16string_view text, tStatus2& status) override {
        forward(status, [&](const tCall& call) {
            tBlock block(2 * text.size() + 4);
            block.writeWideString(text, status);
            call.ask(kSetText, 0, &block);
        });
    }
    u32 getInformationTextMaximumLength(tStatus2& status) override {
        return askNumber(kGetTextLength, 0xFFFFFFFF, status);
    }
    bool isSelfCalibrationSupported(tStatus2& status) override {
        return askNumber(kIsSelfCalibrationSupported, 0, status);
    }
    u32 getCalibrationRecordValue(tStatus2& status) override { return askNumber(kGetRecordValue, 0xFFFFFFFF, status); }
    void selfCalibrate(tStatus2& status) override {
        forward(status, [&](const tCall& call) {
            call.ask(kSelfCalibrate, 0);
            replaceStepFailure(kSelfCalibrationFailed, status);
        });
    }

  private:
    struct tCall {
        tBlock ask(u32 request, std::size_t answerSize, tBlock* in = nullptr) const {
            tBlock answer(answerSize);
            runtime.control(primitiveID, request, in, answerSize != 0 ? &answer : nullptr, status);
            return answer;
        }
        tBlock askAbout(u32 area, u32 request, std::size_t answerSize) const {
            auto block = tBlock::fromFields(area);
            return ask(request, answerSize, &block);
        }

        tScopedRuntime& runtime;
        u32 primitiveID;
        tStatus2& status;
    };

    template <class Use> void forward(tStatus2& status, Use use) {
        if (isLocalHost(hostName)) raise(status, kUndefined);
        guarded(status, [&] {
            callRemoteSupervisor(hostName, settings, kSupervisorClass, status, [&](tScopedRuntime& runtime, u32 id) {
                use(tCall{runtime, id, status});
            });
        });
    }
    template <class T, class Ask> T forward(T onFailure, tStatus2& status, Ask ask) {
        T result{};
        forward(status, [&](const tCall& call) { result = ask(call); });
        return std::move(status.isFatal() ? onFailure : result);
    }
    u32 askNumber(u32 request, u32 onFailure, tStatus2& status) {
        return forward(onFailure, status, [&](const tCall& call) { return call.ask(request, 4).readU32(status); });
    }

    std::string hostName;
    tRemotingCalibrationManagerSettings settings;
};

}
}

REGISTER_CLASS(nZVQLR100, tRemotingCalibrationManager);
