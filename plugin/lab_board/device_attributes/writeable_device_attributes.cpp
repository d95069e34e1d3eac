// The attributes of the lab board's generator and supplies that need no task. Each is one request to the instrument's
// supervisor, through a runtime of its own.
#include "framework/attributes/catalogue/lab_board.h"
#include "framework/devices/device_attributes.h"
#include "framework/status/catalogue/lab_board.h"
#include "plugin/boards/lab_instruments.h"
#include "plugin/hardware/eeprom/brackets.h"
#include "plugin/lab_board/device_attributes/limit_codes.h"
#include "plugin/lab_board/storage/eeprom_runtime_manager.h"
#include "plugin/lab_board/storage/unusable_constants.h"
#include "plugin/module/device_part.h"
#include "plugin/settings/lab_board.h"
#include "plugin/support/primitive_names.h"

namespace nZVQLR100 {
namespace {

using namespace nInstrumentRequest;
using nBoards::kLabGenerator, nBoards::kLabSupply, nBoards::tSupplyChannel;
using tBlock = tFixedSizeControlParameterBlock;

constinit std::mutex calibrationLock; // one read of constants at a time, whatever the device

template <class Channel> const Channel* findHarlo2ChannelRecord(std::span<const Channel> list, const tText& name) {
    const auto found =
        std::ranges::find_if(list, [&](const Channel& channel) { return name == std::u16string_view(channel.name); });
    return found == list.end() ? nullptr : &*found;
}

tLimits getSupplyLimits(const tSupplyChannel& supply, tStatus2& status) {
    if (supply.polarity == nBoards::kNegativePolarity) return {-kLabSupply.highest, -kLabSupply.lowest};
    if (supply.polarity != nBoards::kPositivePolarity) raise(status, kUndefined);
    return {kLabSupply.lowest, kLabSupply.highest};
}

// The value is 0 after a failure.
void assignReading(iValue& value, double reading, tStatus2& status) {
    if (status.isNotFatal()) return value.assign(tValue(reading), status);
    tStatus2 dropped;
    value.assign(tValue(0.0), dropped);
}

}

class tHarlo2WriteableDeviceAttributes final
    : public tRegistered<tHarlo2WriteableDeviceAttributes, iDevicePart, nZVDCL100::iReadableDeviceAttributes,
                         nZVDCL100::iWriteableDeviceAttributes> {
  public:
    void initialize(const tDevice& device, tStatus2&) override {
        proxy = &device.proxy;
        channels = device.board.channels;
    }

    void getAttribute(u32 id, const tText& channel, iValue& value, tStatus2& status) override {
        guarded(status, [&] {
            switch (id) {
            case kInstrumentState: return value.assign(tValue(queryOrZero(channel, kGetState, 1, status)), status);
            case kOption11971: return value.assign(tValue(queryOrZero(channel, kGetWord, 4, status)), status);
            case kInstrumentLevel: {
                const tCoefficientPair toVolts = _readChannelCalibration(channel, status);
                return assignReading(value, toVolts(query(channel, kGetCode, 2, status)), status);
            }
            case kInstrumentFrequency:
                if (!isGenerator(channel)) break;
                return assignReading(
                    value, query(channel, kGetTuningWord, 4, status) / kLabGenerator.getCodesPerHertz(), status);
            }
            raise(status, kNotAnswered);
        });
    }

    void setAttribute(u32 id, const tText& channel, const iValue& value, tStatus2& status) override {
        guarded(status, [&] {
            if (id != kInstrumentState) return raise(status, kNotAnswered);
            const auto* state = castTo<tValue<u32>>(&value, status);
            const tSupplyChannel* supply = findSupply(channel);
            if (!supply && !isGenerator(channel)) raise(status, kNotAnswered);

            const tCoefficientPair toVolts = _readChannelCalibration(channel, status);
            const tLimits limits = supply ? getSupplyLimits(*supply, status)
                                          : tLimits{kLabGenerator.amplitude.lowest, kLabGenerator.amplitude.highest};
            if (status.isFatal()) return;
            const auto [low, high] = computeLimitCodes(limits, toVolts);
            auto block = tBlock::fromFields(static_cast<u8>(state->get()), low, high);
            if (supply) return sendVPSSupervisorControl(*supply, state->get(), kSetState, &block, nullptr, status);
            sendFGenSupervisorControl(1, kSetState, &block, nullptr, status);
        });
    }

    void resetAttribute(u32 id, const tText& channel, tStatus2& status) override {
        setAttribute(id, channel, tValue<u32>(0), status);
    }

  private:
    const tSupplyChannel* findSupply(const tText& name) const {
        return findHarlo2ChannelRecord(channels.powerSupplies, name);
    }
    bool isGenerator(const tText& name) const { return findHarlo2ChannelRecord(channels.functionGenerators, name); }

    // The answer of the channel's instrument, a number of so many bytes.
    u32 query(const tText& channel, u32 request, u32 size, tStatus2& status) const {
        tBlock answer(size);
        if (const tSupplyChannel* supply = findSupply(channel))
            sendVPSSupervisorControl(*supply, 0, request, nullptr, &answer, status);
        else if (isGenerator(channel))
            sendFGenSupervisorControl(0, request, nullptr, &answer, status);
        else
            raise(status, kNotAnswered);
        return size == 1 ? answer.readU8(status) : size == 2 ? answer.readU16(status) : answer.readU32(status);
    }

    u32 queryOrZero(const tText& channel, u32 request, u32 size, tStatus2& status) const {
        tStatus2 outcome;
        const u32 answer = query(channel, request, size, outcome);
        if (outcome.getCode() == kNoInstrumentAnswer) return 0;
        status.merge(outcome);
        return answer;
    }

    // From codes to volts; raises kUndefined without usable constants, kNullPointer before `initialize`.
    tCoefficientPair _readChannelCalibration(const tText& channel, tStatus2& status) const {
        if (!proxy) raise(status, kNullPointer);
        if (status.isFatal()) return {};
        const bool isOfGenerator = channel.contains(u"fgen");
        tInstrumentConstant wanted{channel, nInstrumentItem::kSupplyVoltage};
        if (isOfGenerator) {
            tBlock function(4);
            sendFGenSupervisorControl(0, kGetFunctionType, nullptr, &function, status);
            wanted.item = function.readU32(status) == tFGenFields::kSquare ? nInstrumentItem::kSquareAmplitude
                                                                           : nInstrumentItem::kAmplitude;
        }
        const tCoefficientPair pair = readFromEEPROM(wanted, status);
        if (!pair.isUsable()) raise(status, kUndefined, nZVQLX100::becauseUnusable().onChannel(channel));
        if (status.isFatal()) return {};
        return isOfGenerator ? pair.inverted() : pair;
    }

    tCoefficientPair readFromEEPROM(const tInstrumentConstant& wanted, tStatus2& status) const {
        tHarlo2EEPROMRuntimeManager storage;
        storage.initialize(*proxy, status);
        const std::lock_guard guard(calibrationLock);
        const auto session = openStorage(storage, status);
        const auto reading = accessStorage(storage, tAccess::reading, status);
        return readCoefficientPair(
            [&](u32 address, std::span<u8> target, tStatus2& own) { storage.readBytes(target, address, own); }, wanted,
            status);
    }

    void sendFGenSupervisorControl(u32 settingsWord, u32 request, tBlock* in, tBlock* out, tStatus2& status) const {
        tFGenSettings settings;
        settings.identifier = tGeneralIdentifier(proxy->getDeviceGUID(), std::string(nPrimitives::kLabGenerator), 0);
        settings.settingsWord = settingsWord;
        send(settings, kGeneratorSupervisorClass, request, in, out, status);
    }

    void sendVPSSupervisorControl(const tSupplyChannel& supply, u32 settingsWord, u32 request, tBlock* in, tBlock* out,
                                  tStatus2& status) const {
        tVPSSettings settings;
        settings.identifier = tGeneralIdentifier(proxy->getDeviceGUID(), std::string(nPrimitives::kLabPowerSupply),
                                                 static_cast<i32>(supply.supervisorNumber));
        settings.settingsWord = settingsWord;
        send(settings, kSupplySupervisorClass, request, in, out, status);
    }

    void send(iPrimitiveSettings& settings, std::string_view supervisorClass, u32 request, tBlock* in, tBlock* out,
              tStatus2& status) const {
        constexpr u32 kEnvironmentNumber = 10;
        tScopedRuntime runtime(proxy->getHostName(), status);
        const u32 primitive = runtime.add(settings, supervisorClass,
                                          {tEnvironmentID::kKernel, kEnvironmentNumber, proxy->getHostName()}, status);
        runtime.commit(status);
        runtime.control(primitive, request, in, out, status);
        runtime.close(status);
    }

    const tDriverProxy* proxy = nullptr;
    nBoards::tChannels channels;
};

}

REGISTER_CLASS(nZVQLR100, tHarlo2WriteableDeviceAttributes);
