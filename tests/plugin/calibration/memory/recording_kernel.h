/*
 * Sits between the plugin and a kernel, so that a test can check the exact bytes of a request or
 * step in before it is served. Requests come directly through controlDriver or through a
 * supervisor, which is wrapped when it is created; both ways lead through note and then on to the
 * served kernel. A phase entered on a supervisor is noted like a request without blocks. The
 * recorder has to outlive the supervisors it hands out, as they refer back to it.
 */
#pragma once
// Passes requests on to a simulated computer, and keeps the last block that was sent with each request.

#include "simulation/computer.h"

#include <functional>

class tRecordingKernel final : public nZVMRL100::iKernel {
    using tBlock = tFixedSizeControlParameterBlock;

  public:
    explicit tRecordingKernel(iKernel& served) : kernel(served) {}

    nZVMRL100::tDriverClasses getDriverClasses(const nZVORB100::tGUID& device, tStatus2& status) override {
        return kernel.getDriverClasses(device, status);
    }
    void controlDriver(const nZVORB100::tGUID& device, u32 request, tBlock* in, tBlock* out,
                       tStatus2& status) override {
        note(request, in, out, status);
        // The condition is the count to insert, 1 or 0, so requests 2 and 3 alone are kept, in
        // order and with their device.
        switched.insert(switched.end(), request == 2 || request == 3, {request, device});
        kernel.controlDriver(device, request, in, out, status);
    }
    std::unique_ptr<nZVMRL100::iKernelSupervisor> createSupervisor(std::string_view name, u32 runtime,
                                                                   tStatus2& status) override {
        return std::make_unique<tSupervisor>(*this, kernel.createSupervisor(name, runtime, status));
    }

    // Can set the status, which is then passed on with the request.
    std::function<void(u32 request, tStatus2& status)> onRequest; // before it is served
    std::map<u32, std::string> blocks;                            // hexadecimal
    bool hadAnswerBlock = false;
    std::vector<std::pair<u32, nZVORB100::tGUID>> switched;

  private:
    struct tSupervisor final : nZVMRL100::iKernelSupervisor {
        tSupervisor(tRecordingKernel& kernel, std::unique_ptr<iKernelSupervisor> real)
            : owner(kernel), served(std::move(real)) {}
        void setSettings(std::span<const u8> form, tStatus2& status) override { served->setSettings(form, status); }
        void control(u32 request, tBlock* in, tBlock* out, tStatus2& status) override {
            owner.note(request, in, out, status);
            served->control(request, in, out, status);
        }
        void enter(u32 phase, tStatus2& status) override {
            owner.note(phase, nullptr, nullptr, status);
            served->enter(phase, status);
        }
        nZVORB100::tObject* getStream() override { return served->getStream(); }
        tRecordingKernel& owner;
        std::unique_ptr<iKernelSupervisor> served;
    };

    void note(u32 request, const tBlock* in, const tBlock* out, tStatus2& status) {
        if (onRequest) onRequest(request, status);
        hadAnswerBlock = out != nullptr;
        // Emptied first, so a request without a block does not show the bytes of an earlier one
        // with the same number.
        std::string& text = blocks[request] = "";
        for (const u8 byte : in ? in->getBytes() : std::span<const u8>())
            text += {"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
    }

    iKernel& kernel;
    // Declared last and so destroyed first, while the members used by note still exist.
    nZVMRL100::tKernelConnection connection{{}, *this};
};

// Lets expected blocks be written with a blank between their fields.
inline std::string withoutBlanks(std::string text) {
    std::erase(text, ' ');
    return text;
}
