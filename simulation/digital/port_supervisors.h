#pragma once
// The supervisors of a simulated board's ports, and of the primitives that read and write them on demand.

#include "framework/digital/settings.h"
#include "framework/streaming/stream.h"
#include "simulation/digital/digital_supervisor.h"

namespace nSimulation {

// Holds the lines that a task uses of one port, and releases those of an input at the commit.
class tPortSupervisor final : public tDigitalSupervisor {
  public:
    using tDigitalSupervisor::tDigitalSupervisor;
    void setSettings(std::span<const u8> form, tStatus2& status) override { _receive(form, settings, status); }

    u32 getPort() const { return static_cast<u32>(settings.identifier.number); }

    nZVCDR110::tImmedDigFields settings;

  private:
    void _reserve(tStatus2& status) override;
    void _unreserve() override { _getEngine().lines.giveBack(this); }
    void _serve(u32 request, tFixedSizeControlParameterBlock*, tStatus2&) override;
};

// Moves a record between memory and lines, with the lock of the subsystems held.
template <bool isOutput> class tRecordSupervisor : public tDigitalSupervisor {
  public:
    using tDigitalSupervisor::tDigitalSupervisor;
    using tRecord = std::conditional_t<isOutput, const u8*, u8*>;

    virtual u32 getBytes() const = 0;
    virtual void access(tRecord record, tBoardTime time) const = 0;

  protected:
    // A source whose records have another size gives kOutOfRange.
    const tRecordSupervisor* _findSource(u32 id, u32 bytes, tStatus2& status) const {
        const auto* const source = _find<tRecordSupervisor>(id, status);
        if (source && source->getBytes() != bytes) raise(status, kOutOfRange);
        return source;
    }
};

// The reader or the writer of one port.
template <bool isOutput> class tPortAccessSupervisor final : public tRecordSupervisor<isOutput> {
  public:
    using tRecordSupervisor<isOutput>::tRecordSupervisor;
    void setSettings(std::span<const u8> form, tStatus2& status) override { this->_receive(form, settings, status); }

    u32 getBytes() const override { return settings.bytes; }
    void access(typename tRecordSupervisor<isOutput>::tRecord record, tBoardTime time) const override;

  private:
    void _reserve(tStatus2& status) override;

    nZVCDR100::tImmedDigStreamFields settings;
    u32 port = 0;
};

// Combines readers, or splits among writers.
template <bool isOutput> class tSplittingCombiningSupervisor final : public tRecordSupervisor<isOutput> {
  public:
    using tRecordSupervisor<isOutput>::tRecordSupervisor;
    void setSettings(std::span<const u8> form, tStatus2& status) override { this->_receive(form, settings, status); }

    u32 getBytes() const override;
    void access(typename tRecordSupervisor<isOutput>::tRecord record, tBoardTime time) const override;

  private:
    void _reserve(tStatus2& status) override;

    nZVCDR100::tSplittingCombiningFields settings;
    std::vector<const tRecordSupervisor<isOutput>*> parts;
};

template <bool isOutput> class tPortStreamSupervisor : public tRecordSupervisor<isOutput> {
  public:
    using tRecordSupervisor<isOutput>::tRecordSupervisor;
    void setSettings(std::span<const u8> form, tStatus2& status) override { this->_receive(form, settings, status); }

    u32 getBytes() const override { return settings.bytes; }
    void access(typename tRecordSupervisor<isOutput>::tRecord record, tBoardTime time) const override {
        source->access(record, time);
    }

  protected:
    // Reads or writes each record now, and gives their number.
    u32 _accessNow(u32 count, std::span<std::remove_pointer_t<typename tRecordSupervisor<isOutput>::tRecord>> records,
                   tStatus2& status) const;

  private:
    void _reserve(tStatus2& status) override {
        source = this->_findSource(settings.sourcePrimitiveID, settings.bytes, status);
    }
    void _unreserve() override { source = nullptr; }

    nZVCDR100::tDigStreamFields settings;
    const tRecordSupervisor<isOutput>* source = nullptr;
};

class tPortInputStreamSupervisor final : public tPortStreamSupervisor<false>, public nZVMSRL100::iInputStream {
  public:
    using tPortStreamSupervisor::tPortStreamSupervisor;
    nZVORB100::tObject* getStream() override { return this; }

  private:
    u32 read(u32 reads, u32, std::span<u8> buffer, nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status) override;
    u32 getBufferedCount(tStatus2& status) override;
    u64 getPosition() override { return position; }
    void restart() override { position = 0; }

    u64 position = 0;
};

class tPortOutputStreamSupervisor final : public tPortStreamSupervisor<true>, public nZVMSRL100::iOutputStream {
  public:
    using tPortStreamSupervisor::tPortStreamSupervisor;
    nZVORB100::tObject* getStream() override { return this; }

  private:
    u32 write(u32 writes, u32, std::span<const u8> values, tStatus2& status) override;
    u32 getBufferedCount(tStatus2&) override { return 0; }
};

}
