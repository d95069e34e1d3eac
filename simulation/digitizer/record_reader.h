#pragma once
// How the samples of a simulated digitizer's acquisition are asked for and transferred.

#include "simulation/digitizer/record_acquisition.h"

namespace nSimulation {

// What a test can do to transfers. By default, a transfer is complete at once.
struct tTransferBehaviour {
    // Unless 0, the progress with each kWaitForData; ignored when the whole transfer is waited for.
    u32 samplesPerWait = 0;
    bool isStalled = false;
    bool refusesDirect = false;
};

// The caller holds the lock of the board's subsystems.
class tRecordReader {
  public:
    using tState = nZVHSDR4QLR100::tFetchStateBlock;
    // Lets time pass until the condition holds, which is also looked at first. It may give up.
    using tWait = std::function<void(const std::function<bool()>& condition)>;

    explicit tRecordReader(std::shared_ptr<const tRecordAcquisition> taken) : acquisition(std::move(taken)) {}

    tState query(tState question) const;
    // The bytes of the region that holds one record, for frames of that many channels.
    u32 getRegionBytes(u32 stride) const;

    nZVHSDR4QLR100::tFetchDataReply fetch(const tState& wanted, const tWait& wait, const tTransferBehaviour& behaviour,
                                          tStatus2& status);
    // Moves the transfer of the last fetch on.
    nZVHSDR4QLR100::tTransferProgress continueTransfer(const tTransferBehaviour& behaviour);
    // The places of the records of the last fetch.
    std::span<const nZVHSDR4QLR100::tRecordPlace> getPlaces() const { return places; }

    nZVHSDR4QLR100::tRecordsFetchReply fetchRecord(const tState& wanted, const std::span<u8>* targets,
                                                   const tWait& wait, tStatus2& status) const;

  private:
    using tRecord = tRecordAcquisition::tRecord;

    std::vector<u32> getFrameChannels(const tState& wanted, tStatus2& status) const;
    std::optional<u64> findFirstPosition(const tRecord* record, const tState& wanted, tStatus2& status) const;
    tState describe(tState state, std::optional<u64> position) const;
    tState waitForSamples(const tState& wanted, const tWait& wait, tStatus2& status) const;
    void fillRings(const tState& wanted, std::span<const u32> channels, tState& reply, tStatus2& status);
    u64 getRingLength() const;

    const std::shared_ptr<const tRecordAcquisition> acquisition;
    std::vector<nZVHSDR4QLR100::tRecordPlace> places;
    // The last transfer. What a slow one has not brought yet waits in `pending`.
    std::vector<u8> buffer, pending;
    std::size_t frameBytes = 0;
    u32 samples = 0, transferred = 0;
};

}
