/*
 * Replaces driver, storage and sensor beneath a calibration procedure, so that tests can set its
 * data, follow the storage calls and make one fail. Bench fills in the device record, sets the
 * static pointer to itself and then plugs a board whose options name the registered client. That
 * client has no other link to the test than the pointer, and reaches record, storage and
 * temperature through it. The storage keeps values in memory and logs its operations as words in
 * calls.
 */
#pragma once
// A device for what the lab board's procedure never reaches. Its record, storage and temperature are the
// test's own.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/calibration_procedure.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/calibration/calibration_manager.h"
#include "framework/calibration/calibration_storage.h"
#include "framework/status/catalogue/calibration.h"
#include "plugin/calibration/procedure/info_provider.h"
#include "tests/board_fixture.h"
#include "tests/plugin/calibration/context_of.h"

// Keeps values by a short form of their context, and notes its operations.
class tBenchStorage final : public nZVORB100::tInterface<tBenchStorage, nZVCAL110::iCalibrationStorage> {
  public:
    using tValues = std::map<std::string, tCalibrationContext>;

    void open(tStatus2& status) override { note("open", status); }
    // Staged values are lost on closing even if the call failed, so uncommitted ones do not reach
    // the next session.
    void close(tStatus2& status) override { note("close", status), staged.clear(); }
    void setCalibrationArea(u32 wanted, tStatus2& status) override {
        if (note("area", status)) area = wanted;
    }
    u32 getCalibrationArea(tStatus2&) override { return area; }
    u32 queryUnsupported(tStatus2&) override { return 0; }
    void beginReadAccess(tStatus2& status) override { note("beginRead", status); }
    void beginWriteAccess(tStatus2& status) override { note("beginWrite", status); }
    void endAccess(tStatus2& status) override { note("end", status); }
    void commitStagedWrites(tStatus2& status) override {
        // Staged values stay until close, so a second commit would write them again.
        if (note("commit", status))
            for (const auto& [name, value] : staged) values[name] = value;
    }
    void sendRequest270(tStatus2&) override {}
    // Logged without moving any value, so tests see that it was asked for and not its effect.
    void copyExternalToSelfArea(tStatus2& status) override { note("copy", status); }

    void writeValue(const tContext& context, const iValue& value, tStatus2& status) override {
        if (note("write", status)) values[nameOf(context)].setEntry(0, &value, status);
    }
    void stageValue(const tContext& context, const iValue& value, tStatus2& status) override {
        if (note("stage", status)) staged[nameOf(context)].setEntry(0, &value, status);
    }
    // The procedure is expected to read through readStagedValue; a call here shows up as an error.
    void readValue(const tContext&, iValue&, tStatus2& status) override { raise(status, kInternal); }
    void readStagedValue(const tContext& context, iValue& value, tStatus2& status) override {
        if (!note("read", status)) return;
        // Looks among the committed values, so what is staged is not found before the commit.
        const iValue* stored = find(nameOf(context));
        stored ? value.assign(*stored, status) : raise(status, kOutOfRange);
    }

    // The pointer belongs to the map and holds until that entry is replaced; null means that
    // nothing is stored.
    const iValue* find(const std::string& name) const {
        const auto found = values.find(name);
        return found == values.end() ? nullptr : found->second.getEntries().at(0).get();
    }
    double getNumber(const std::string& name) const {
        tStatus2 status;
        return find(name) ? tValue<double>(*find(name), status).get() : -4711;
    }

    tValues values, staged;
    std::string calls, failing;
    u32 area = 0;

  private:
    // A fatal status on entry leaves no word in the log and makes the caller do nothing. The
    // failing call itself is still logged, but returns false as well.
    bool note(const std::string& call, tStatus2& status) {
        if (status.isFatal()) return false;
        calls += call + ' ';
        if (call == failing) raise(status, -4711);
        return status.isNotFatal();
    }
    // "14692" for a text, "14694:6245" for an item of an area's header, "ch0:14684" for a constant.
    std::string nameOf(const tContext& context) const {
        tStatus2 status;
        if (context.contains(kInformationItem)) return std::to_string(context.getValue(kInformationItem, status));
        // Header items are kept apart by area; constants below carry no area, so two areas share
        // one entry for them.
        if (!context.contains(kPhysicalChannel))
            return std::to_string(area) + ':' + std::to_string(context.getEntries().begin()->first);
        return toUtf8(context.getValue(kPhysicalChannel, status)) + ':' +
               std::to_string(context.getValue(kCoefficientKind, status));
    }
};

struct tBench {
    nBoards::tCalibrationProcedure procedure{"nZVCALPR4QLR100::tDataCollector"};
    nBoards::tCalibration calibration{
        .boardCalibratorClass = {}, .inputLimits = {}, .outputLimits = {}, .procedure = &procedure};
    tDeviceDescriptor product;
    tBenchStorage storage;
    double temperature = 23.5;
    i32 temperatureCode = 0;
    bool hasStorage = true;

    // Set by the constructor of Bench; a client made without a live bench has nothing to read.
    static inline tBench* current = nullptr;
};

class tBenchClient final
    : public tRegistered<tBenchClient, nZVMRL120::iDriverClient, nZVCAL100::iCalibrationTemperature> {
  public:
    void initialize(const tDriverProxy& device, tStatus2& status) override {
        provider.initialize({device, tBench::current->product, false}, status);
    }
    void checkDeviceIdentity(tStatus2&) override {}
    void resetDevice(tStatus2&) override {}
    tObject* queryInterface(const nZVORB100::tClass& wanted, tStatus2&) override {
        if (wanted.getName() == nZVCAL110::kInfoProviderClass) return &provider;
        // Without storage the query ends in the client itself, which does not implement the
        // storage interface.
        if (wanted.getName() == "nZVCAL110::iCalibrationStorage" && tBench::current->hasStorage)
            return &tBench::current->storage;
        return this;
    }
    double getTemperature(tStatus2& status) override {
        status.merge(tStatus2(tBench::current->temperatureCode));
        return tBench::current->temperature;
    }

  private:
    nZVQLR100::tCalInfoProvider provider;
};
// Inline, so that the class is registered once however many test files include this header.
inline const nZVORB100::tRegistration<tBenchClient> benchClient("tBenchClient");

class Bench : public BoardFixture, public tBench {
  protected:
    Bench() {
        current = this;
        product.calibration = &calibration;
        nSimulation::tBoardOptions options{.productID = 0x70AF};
        options.driver.client = "tBenchClient";
        board = &computer.plug(std::move(options));
    }

    // Resets the status as well, so that the next step starts without an error.
    i32 takeCode() { return std::exchange(status, {}).getCode(); }
};
