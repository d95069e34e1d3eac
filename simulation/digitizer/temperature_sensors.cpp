#include "simulation/digitizer/temperature_sensors.h"

#include "framework/runtime/hardware_primitive.h"
#include "framework/runtime/identifiers.h"
#include "framework/runtime/resource_pool.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/streaming/stream.h"
#include "plugin/settings/fields/general_primitive.h"
#include "simulation/supervisors/sent_settings.h"

#include <atomic>
#include <cmath>
#include <cstring>
#include <utility>

namespace nSimulation {
namespace {

using nZVGPL4QLR100::iHardwarePrimitive;
using nZVMRL100::tPhase;
using tResource = iTypeSafeResource<iHardwarePrimitive*>;

struct tModel {
    const char* primitiveClass;
    double step; // degrees
};

// clang-format off
constexpr tModel kModels[]{
    {"nZVDSS100::tWZTTemperatureSensorQXMCore",      1.0},
    {"nZVDSS100::tWZTTemperatureSensorKRVLM183",     1.0},
    {"nZVDSS100::tWZTTemperatureSensorThessel0Core", 1.0},
    {"nZVDSS100::tWZTTemperatureSensorThessel1Core", 1.0},
    {"nZVHSDR100::tUSBTemperatureSensor",            255.0 / 1024}};
// clang-format on

class tCarrierSupervisor final : public nZVMRL100::iKernelSupervisor {
  public:
    ~tCarrierSupervisor() {
        tStatus2 dropped;
        release(dropped);
    }

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
        const auto sent = readSettings<nZVGPL4QLR100::tGeneralPrimitiveFields>(externalForm, status);
        const auto* const wanted = castTo<tGeneralIdentifier>(sent.identifier.get(), status);
        if (!wanted) return;
        if (wanted->name != kModels[tTemperatureSensors::kCarrier].primitiveClass) return raise(status, kUndefined);
        if (sensor && !identifier.equalTo(*wanted)) return raise(status, kWrongState);
        identifier = *wanted;
    }

    void enter(u32 phase, tStatus2& status) override {
        if (phase == tPhase::kUnreserve) release(status);
        if (phase != tPhase::kReserve) return;
        if (const auto* const granted = tResourcePool::instance().reserveResource(identifier, status))
            sensor = castTo<tResource>(granted)->getResource();
    }

    void control(u32, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*, tStatus2& status) override {
        raise(status, kOutOfRange);
    }
    nZVORB100::tObject* getStream() override { return sensor; }

  private:
    void release(tStatus2& status) {
        if (std::exchange(sensor, nullptr))
            always(status, [&](tStatus2& own) { tResourcePool::instance().releaseResource(identifier, own); });
    }

    tGeneralIdentifier identifier;
    iHardwarePrimitive* sensor = nullptr; // while it is reserved
};

}

// It converts all the time, so it needs no configuration.
class tTemperatureSensors::tSensor final
    : public nZVORB100::tInterface<tSensor, iHardwarePrimitive, nZVMSRL100::iInputStream> {
  public:
    tSensor(tBoard& owner, const tModel& model)
        : identifier(owner.getGUID(), model.primitiveClass, 0), board(owner), step(model.step) {}
    ~tSensor() override {
        tStatus2 dropped;
        if (isInPool) tResourcePool::instance().removeResource(identifier, dropped);
    }

    void addToPool(tStatus2& status) {
        auto resource =
            createInstanceOf<iLeafResourcePool>("nZVGPL4QLR100::tSingularHardwarePrimitiveResource", status);
        if (auto* const value = castTo<tResource>(resource.get(), status)) value->setResource(this, status);
        tResourcePool::instance().addResource(identifier, std::move(resource), status);
        isInPool = status.isNotFatal();
    }

    u32 read(u32 reads, u32, std::span<u8> buffer, nZVMSRL100::iReadCallbacks*, tStatus2& status) override {
        const std::lock_guard guard(board.lock);
        board.log.run({tRequest::tReceiver::temperatureSensor, 0}, status, [&](tStatus2& own) {
            const auto code = static_cast<i32>(std::lround(degrees / step));
            if (buffer.size() < reads * sizeof code) return raise(own, kOutOfRange);
            for (u32 i = 0; i < reads; ++i) std::memcpy(&buffer[i * sizeof code], &code, sizeof code);
            position += reads;
        });
        return status.isFatal() ? 0 : reads;
    }
    u32 getBufferedCount(tStatus2& status) override {
        raise(status, kNeedsBuffer);
        return 0;
    }
    u64 getPosition() override { return position; }
    void restart() override { position = 0; }

    void configure(const iPrimitiveSettings&, tStatus2&) override {}
    void unconfigure(tStatus2&) override {}
    tObject* getObject(tStatus2&) override { return nullptr; }
    void control(u32, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*, tStatus2& status) override {
        raise(status, kOutOfRange);
    }

    const tGeneralIdentifier identifier;
    std::atomic<double> degrees = 25.0;

  private:
    tBoard& board;
    const double step;
    u64 position = 0;
    bool isInPool = false;
};

tTemperatureSensors::tTemperatureSensors(tBoard& board, tStatus2& status) {
    for (const tModel& model : kModels)
        sensors.emplace_back(std::make_unique<tSensor>(board, model))->addToPool(status);
}

tTemperatureSensors::~tTemperatureSensors() = default;

void tTemperatureSensors::setTemperature(tName sensor, double degrees) { sensors[sensor]->degrees = degrees; }

bool tTemperatureSensors::isReserved(tName sensor) const {
    tStatus2 dropped;
    return tResourcePool::instance().isReserved(sensors[sensor]->identifier, dropped);
}

std::unique_ptr<nZVMRL100::iKernelSupervisor> createTemperatureSupervisor(std::string_view className) {
    if (className != "nZVHSDR100::tTemperatureSensorSupervisor") return nullptr;
    return std::make_unique<tCarrierSupervisor>();
}

}
