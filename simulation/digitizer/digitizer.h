#pragma once
// A simulated digitizer: it serves the requests of one user at a time, on the platform's clock and without a thread.

#include "simulation/digitizer/device_words.h"
#include "simulation/digitizer/record_reader.h"

namespace nSimulation {

constexpr u32 kProductWithDigitizer = 0x73E7; // the only one in the table of boards

// Can be used from any thread. Tests set the public members while no request is being served.
class tDigitizer final : private iSubsystem {
  public:
    // A sender of requests. While a user is aborted, its fetches end at once and bring nothing.
    struct tUser {
        std::atomic<bool> isAborted = false;
    };

    // If no board's analog model is given, the digitizer makes one of its own.
    tDigitizer(tTerminals& signals, tAnalogModel* ofBoard);

    // Takes the digitizer for the user, and discards the records; raises kWrongState while another one has it.
    void commit(const tUser& user, const nZVHSDR4QLR100::tGroupedKFields& settings, tStatus2& status);
    // Stops at once and lets go, if the user has it. The records stay readable until the next commit.
    void release(const tUser& user);
    // Starts anew with the committed settings. The caller holds the board's lock.
    void initiate(const tUser& user, tFixedSizeControlParameterBlock* out, tStatus2& status);
    // Serves all other requests. They may wait, so the caller holds no lock.
    void serve(const tUser& user, u32 request, tFixedSizeControlParameterBlock* in,
               tFixedSizeControlParameterBlock* out, tStatus2& status);

    // Onboard processing has a user of its own. Its words act from the next start on; raises kWrongState while another
    // one has it.
    void commitProcessing(const void* user, const tSignalPath::tWords& sent, tStatus2& status);
    void releaseProcessing(const void* user);
    // Changes the gains, frequencies and phases of the committed words. They take effect at once.
    void changeProcessing(tSignalPath::tWords changed);
    // Returns nothing while onboard processing has no user.
    std::optional<tSignalPath::tWords> getProcessingSettings();

    bool isAcquiring();
    // The settings as last committed, with the present thresholds; nothing while the digitizer has no user.
    std::optional<nZVHSDR4QLR100::tGroupedKFields> getSettings();
    // `drive(kFirstScopeTerminal + channel, signal)` puts a signal on an input.
    tAnalogModel& getInputs() { return ownInputs ? *ownInputs : *boardInputs; }

    tDigitizerOptions options; // these two act from the next start on
    tFrontEndErrors errors;
    tTransferBehaviour transfers;
    tDeviceWords words;

  private:
    using tLock = std::unique_lock<std::recursive_mutex>;
    using tBlock = tFixedSizeControlParameterBlock;

    bool isRunning() const override { return acquisition && acquisition->isRunning(); }
    void advance(tBoardTime until) override { acquisition->advance(until); }
    void giveUp() override { acquisition->giveUp(); }
    void breakOff() override {} // it looks at the signals anew

    tLock lockAndCatchUp();
    void drop();
    void pause(tLock& lock, u64 nanoseconds);
    void stop(const tUser& user, tLock& lock);
    void setThreshold(const nZVHSDR4QLR100::tThresholdChange& change, tStatus2& status);
    void serveReader(const tUser& user, u32 request, tBlock& in, tBlock& out, tLock& lock, tStatus2& status);
    tRecordReader::tWait makeWait(const tUser& user, u32 timeout, tLock& lock, tStatus2& status);

    tTerminals& terminals;
    tAnalogModel* const boardInputs;
    std::unique_ptr<tAnalogModel> ownInputs;
    const tUser* owner = nullptr;
    std::optional<nZVHSDR4QLR100::tGroupedKFields> committed; // while there is an owner
    const void* processingOwner = nullptr;
    std::optional<tSignalPath::tWords> processing;   // while that has an owner
    std::shared_ptr<tRecordAcquisition> acquisition; // the last one
    std::shared_ptr<tRecordReader> reader;           // of that acquisition
};

}
