/*
 * Fixes the order in which the parts of an output task are committed, started, stopped and
 * uncommitted, with four lists for either generation. A step pairs a part with one kind of control
 * operation and may be limited to tasks with DMA or with interrupts. The tables hold no logic:
 * tDeprecatedAODeviceExpert passes the first set to its base class, and its _addOperation turns a
 * part and a kind into operations on its own primitives.
 */
#include "plugin/analog_output/device/control_lists.h"

namespace nZVQLX100 {
namespace {

using enum tOutputPart;
using enum tOutputStep::tWhen;

// In the second generation labRoute is committed first and uncommitted last, so it is in place for
// as long as the parts between are. A step without a third entry takes the default, always,
// whatever the transfer.
constexpr u32 commit = tControlOperation::kCommit, uncommit = tControlOperation::kUncommit;
// The timing comes last in both start lists, when the data path is already running. The FIFO of
// the first generation is prepared before the DMA expert starts, but after both streams when
// interrupts are used. In the second generation the transfers are prepared before the expert or
// streams that feed them start, and are themselves started afterwards.
constexpr u32 prepare = tControlOperation::kPrepareStart, start = tControlOperation::kStart;
// Stopping begins with the timing, so that no new samples are clocked while the data path is taken
// down. The transfers of the second generation enclose their feeders here too: stop the transfer,
// stop the expert or streams, then finish the transfer.
constexpr u32 stop = tControlOperation::kStop, finish = tControlOperation::kFinishStop;

// clang-format off
constexpr tOutputStep
    kFirstCommit[]{
        {ground,            commit},
        {groundRequest,     commit},
        {dmaExpert,         commit,   withDMA},
        {userStream,        commit,   withInterrupts},
        {kernelStream,      commit,   withInterrupts},
        {channels,          commit},
        {dacTransfer,       commit},
        {fifo,              commit},
        {timingExpert,      commit}},
    kFirstStart[]{
        {fifo,              prepare,  withDMA},
        {dmaExpert,         start,    withDMA},
        {userStream,        start,    withInterrupts},
        {kernelStream,      start,    withInterrupts},
        {fifo,              prepare,  withInterrupts},
        {fifo,              start},
        {timing,            start}},
    kFirstStop[]{
        {timing,            stop},
        {fifo,              stop},
        {fifo,              finish},
        {dacTransfer,       stop},
        {writers,           stop},
        {dmaExpert,         stop,     withDMA},
        {userStream,        stop,     withInterrupts},
        {kernelStream,      stop,     withInterrupts}},
    kFirstUncommit[]{
        {ground,            uncommit},
        {timingExpert,      uncommit},
        {fifo,              uncommit},
        {dacTransfer,       uncommit},
        {channels,          uncommit},
        {dmaExpert,         uncommit, withDMA},
        {userStream,        uncommit, withInterrupts},
        {kernelStream,      uncommit, withInterrupts}},

    kSecondCommit[]{
        {labRoute,          commit},
        {dacs,              commit},
        {groundRequest,     commit},
        {sampleClockWait,   commit},
        {timingExpert,      commit},
        {dmaTransfer,       commit},
        {dmaExpert,         commit,   withDMA},
        {interruptTransfer, commit},
        {userStream,        commit,   withInterrupts},
        {kernelStream,      commit,   withInterrupts}},
    kSecondStart[]{
        {timing,            prepare},
        {sampleClockWait,   prepare},
        {dmaTransfer,       prepare},
        {dmaExpert,         start,    withDMA},
        {dmaTransfer,       start},
        {interruptTransfer, prepare},
        {userStream,        start,    withInterrupts},
        {kernelStream,      start,    withInterrupts},
        {interruptTransfer, start},
        {timingExpert,      start}},
    kSecondStop[]{
        {timingExpert,      stop},
        {immediateTransfer, stop},
        {dmaTransfer,       stop},
        {dmaExpert,         stop,     withDMA},
        {dmaTransfer,       finish},
        {interruptTransfer, stop},
        {userStream,        stop,     withInterrupts},
        {kernelStream,      stop,     withInterrupts},
        {interruptTransfer, finish},
        {timing,            finish}},
    kSecondUncommit[]{
        {dmaExpert,         uncommit, withDMA},
        {dmaTransfer,       uncommit},
        {userStream,        uncommit, withInterrupts},
        {kernelStream,      uncommit, withInterrupts},
        {interruptTransfer, uncommit},
        {timingExpert,      uncommit},
        {sampleClockWait,   uncommit},
        {dacs,              uncommit},
        {labRoute,          uncommit}};
// clang-format on

}

// The lists must follow the member order commit, start, stop, uncommit; they all convert to the
// same span type, so the compiler would accept a swap. The extern declaration in the header gives
// these constants external linkage. The spans point into the static tables above.
constexpr tOutputControlLists kFirstGenerationLists{kFirstCommit, kFirstStart, kFirstStop, kFirstUncommit},
    kSecondGenerationLists{kSecondCommit, kSecondStart, kSecondStop, kSecondUncommit};

}
