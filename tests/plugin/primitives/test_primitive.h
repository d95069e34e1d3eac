// A hardware primitive in the resource pool: it keeps its configuration, gives back the samples that were written, and
// can fail any call once.
#pragma once

#include "framework/runtime/hardware_primitive.h"
#include "framework/runtime/identifiers.h"
#include "framework/runtime/resource_pool.h"
#include "framework/streaming/stream.h"
#include "tests/external_form.h"

#include <deque>

class tTestPrimitive final : public nZVORB100::tInterface<tTestPrimitive, nZVGPL4QLR100::iHardwarePrimitive,
                                                          nZVMSRL100::iInputStream, nZVMSRL100::iOutputStream> {
  public:
    static constexpr i32 kFailure = -7;

    tTestPrimitive(std::vector<std::string>& log, std::string name,
                   std::string_view resourceClass = "nZVGPL4QLR100::tSingularHardwarePrimitiveResource")
        : identifier({{0xD1}}, std::move(name), 0), calls(log) {
        tStatus2 status;
        auto resource = createByName<iLeafResourcePool>(resourceClass);
        value = castTo<iTypeSafeResource<iHardwarePrimitive*>>(resource.get());
        if (value) value->setResource(this, status);
        tResourcePool::instance().addResource(identifier, std::move(resource), status);
        EXPECT_EQ(status.getCode(), 0);
    }
    ~tTestPrimitive() override {
        tStatus2 status;
        tResourcePool::instance().removeResource(identifier, status);
        EXPECT_EQ(status.getCode(), 0) << "still held";
    }

    bool isHeld() const {
        tStatus2 status;
        return tResourcePool::instance().isReserved(identifier, status);
    }

    void configure(const iPrimitiveSettings& settings, tStatus2& status) override {
        if (note("configure", status)) configuration = copyOf(settings, status);
    }
    void unconfigure(tStatus2& status) override {
        if (note("unconfigure", status)) configuration.reset();
    }
    tObject* getObject(tStatus2& status) override { return note("object", status) ? configuration.get() : nullptr; }
    // Answers the sum of the request and the number that it was sent.
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override {
        if (note("control", status) && in && out) out->writeU64(request + in->readU64(status), status);
    }

    u32 write(u32 writes, u32, std::span<const u8> values, tStatus2& status) override {
        if (!note("write", status)) return 0;
        samples.insert(samples.end(), values.begin(), values.begin() + writes);
        return writes;
    }
    u32 read(u32 reads, u32, std::span<u8> buffer, nZVMSRL100::iReadCallbacks*, tStatus2& status) override {
        u32 count = 0;
        if (note("read", status))
            for (; count < reads && !samples.empty(); samples.pop_front(), ++position)
                buffer[count++] = samples.front();
        return count;
    }
    u32 getBufferedCount(tStatus2&) override { return static_cast<u32>(samples.size()); }
    u64 getPosition() override { return position; }

    const tGeneralIdentifier identifier;
    iTypeSafeResource<iHardwarePrimitive*>* value; // of its resource
    tOwned<iPrimitiveSettings> configuration;
    int callsBeforeFailure = -1;
    const tStatus2Description* failureDescription = nullptr;

  private:
    bool note(const char* call, tStatus2& status) {
        if (status.isFatal()) return false;
        calls.push_back(identifier.name + " " + call);
        if (callsBeforeFailure-- != 0) return true;
        failureDescription ? raise(status, kFailure, *failureDescription) : raise(status, kFailure);
        return false;
    }

    std::vector<std::string>& calls;
    std::deque<u8> samples;
    u64 position = 0;
};
