// Requests on their way to a driver: the bytes of their blocks, and which host and device they reach.

#include "framework/broker/registered.h"
#include "framework/devices/driver_requests.h"
#include "framework/runtime/driver_broker.h"

#include <gtest/gtest.h>

namespace {

using nZVMRL100::iKernel;
using nZVMRL100::iKernelSupervisor;
using nZVMRL100::tDriverClasses;
using nZVMRL100::tKernelConnection;
using nZVORB100::tGUID;

// Requests start at a tDriverProxy, go to the kernel connected under the proxy's host name, and
// come back in a control block. The tests check the bytes of such blocks, the choice of the
// kernel, and the broker, which creates the client class that the kernel names and initializes it
// with the proxy. Two kernels that differ in their answer show which one was reached.
constexpr tGUID kDevice{{1}};

// Answers the request number 11 with a number of its own and fails every other one.
class tKernelWithOneDevice final : public iKernel {
  public:
    explicit tKernelWithOneDevice(u32 number) : answer(number) {}

    // The third name has to match the one under which the client is registered below, since the
    // broker finds the class by it.
    tDriverClasses getDriverClasses(const tGUID&, tStatus2&) override { return {"", "", "tTestDriverClient"}; }
    void controlDriver(const tGUID& device, u32 request, tFixedSizeControlParameterBlock*,
                       tFixedSizeControlParameterBlock* out, tStatus2& status) override {
        // An earlier failure is kept, and the device is checked before the request, so an unknown
        // device gives kNoDevice whatever was asked.
        if (status.isFatal()) return;
        if (device != kDevice) return raise(status, kNoDevice);
        if (request != 11) return raise(status, kOutOfRange);
        out->writeU32(answer, status);
    }
    std::unique_ptr<iKernelSupervisor> createSupervisor(std::string_view, u32, tStatus2&) override { return nullptr; }

  private:
    u32 answer;
};

// Takes only devices whose number is even.
class tTestDriverClient final : public nZVORB100::tRegistered<tTestDriverClient, nZVMRL120::iDriverClient> {
  public:
    ~tTestDriverClient() override { --alive; }
    // The number comes from the kernel behind the proxy, so the kernel's answer decides the
    // outcome: 1 fails with kUnknownProduct, 2 passes.
    void initialize(const tDriverProxy& device, tStatus2& status) override {
        if (device.query(nDriverRequest::kGetProductID, status) % 2 != 0) raise(status, kUnknownProduct);
    }
    void checkDeviceIdentity(tStatus2&) override {}
    void resetDevice(tStatus2&) override {}
    nZVORB100::tObject* queryInterface(const nZVORB100::tClass&, tStatus2&) override { return nullptr; }

    // Goes up in the constructor and down in the destructor, so anything but 0 after a test means
    // that a client was left over.
    inline static int alive = 0;
    tTestDriverClient() { ++alive; }
};
REGISTER_CLASS_AS("tTestDriverClient", tTestDriverClient);

TEST(ControlBlock, LaysFieldsOutLowByteFirstAndEndsWhereItEnds) {
    // The fields take 4 + 2 + 4 + 1 = 11 bytes without padding; -2 becomes FE FF FF FF.
    auto block = tFixedSizeControlParameterBlock::fromFields(u32{0x01020304}, u16{0x0506}, i32{-2}, u8{7});
    EXPECT_EQ(std::vector<u8>(block.getBytes().begin(), block.getBytes().end()),
              (std::vector<u8>{4, 3, 2, 1, 6, 5, 0xFE, 0xFF, 0xFF, 0xFF, 7}));
    tStatus2 status;
    // Each read moves on by its width, so the reads must follow the order of the fields. After 4 +
    // 2 + 4 bytes one is left, too few for a u16, which then reads as 0.
    EXPECT_EQ(block.readU32(status), 0x01020304u);
    EXPECT_EQ(block.readU16(status), 0x0506);
    EXPECT_EQ(block.readI32(status), -2);
    EXPECT_EQ(block.readU16(status), 0); // one byte is left
    EXPECT_EQ(status.getCode(), kOutOfRange);
    // A status of its own, since the other one already holds kOutOfRange and would prove nothing.
    // The fields fill the block, so not even one more byte fits.
    tStatus2 writing;
    block.writeU8(1, writing);
    EXPECT_EQ(writing.getCode(), kOutOfRange);
}

TEST(DriverProxy, ReachesTheKernelOfItsHost) {
    tStatus2 noDriver;
    // No kernel is connected at this point, which gives the same code as an unknown host.
    tDriverProxy(kDevice).query(nDriverRequest::kGetProductID, noDriver);
    EXPECT_EQ(noDriver.getCode(), kNoDevice);

    tKernelWithOneDevice here(1), there(2);
    // A connection lasts as long as its object. The empty name stands for this host and is also
    // reached as "localhost".
    const tKernelConnection local("", here), remote("bench-4", there);
    tStatus2 status;
    EXPECT_EQ(tDriverProxy(kDevice, "localhost").query(nDriverRequest::kGetProductID, status), 1u);
    EXPECT_EQ(tDriverProxy(kDevice, "bench-4").query(nDriverRequest::kGetProductID, status), 2u);
    EXPECT_EQ(status.getCode(), 0);
    tDriverProxy(kDevice, "bench-5").query(nDriverRequest::kGetProductID, status);
    EXPECT_EQ(status.getCode(), kNoDevice);
}

TEST(DriverBroker, KeepsNoClientWhoseInitialisationFailed) {
    tKernelWithOneDevice odd(1), even(2);
    {
        // The inner block ends this connection before the next one is made under the same name.
        const tKernelConnection connection("", odd);
        tStatus2 status;
        EXPECT_EQ(tDriverBroker::createDriverClient(tDriverProxy(kDevice), status), nullptr);
        EXPECT_EQ(status.getCode(), kUnknownProduct);
        // The client was created before its initialization failed, so the broker has to destroy it
        // again and not just return nullptr.
        EXPECT_EQ(tTestDriverClient::alive, 0);
    }
    const tKernelConnection connection("", even);
    tStatus2 status;
    // The client returned here is a temporary that is gone at the end of the statement, hence the
    // count of 0 afterwards.
    EXPECT_NE(tDriverBroker::createDriverClient(tDriverProxy(kDevice), status), nullptr);
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_EQ(tTestDriverClient::alive, 0);
}

}
