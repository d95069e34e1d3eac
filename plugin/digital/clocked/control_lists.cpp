#include "plugin/digital/clocked/control_lists.h"

namespace nZVQLX100 {
namespace {

using enum tCDIOPart;

constexpr u32 commit = tControlOperation::kCommit, uncommit = tControlOperation::kUncommit;
constexpr u32 prepare = tControlOperation::kPrepareStart, start = tControlOperation::kStart;
constexpr u32 stop = tControlOperation::kStop, finish = tControlOperation::kFinishStop;

// clang-format off
constexpr tCDIOStep
    kInputCommit[]{
        {userBuffer, commit}, {fifo, commit}, {interruptTransfer, commit}, {immediateTransfer, commit},
        {dmaTransfer, commit}, {extraLines, commit}, {changeDetection, commit},
        {dmaExpert, commit}},
    kInputStart[]{
        {dmaExpert, start},
        {fifo, prepare}, {interruptTransfer, prepare}, {dmaTransfer, prepare},
        {userBuffer, start}, {interruptTransfer, start}, {immediateTransfer, start}, {dmaTransfer, start},
        {changeDetection, start}},
    kInputStop[]{
        {dmaTransfer, stop}, {interruptTransfer, stop}, {immediateTransfer, stop}, {userBuffer, stop},
        {dmaTransfer, finish}, {interruptTransfer, finish}, {fifo, finish},
        {changeDetection, stop},
        {dmaExpert, stop}},
    kInputUncommit[]{
        {dmaExpert, uncommit},
        {changeDetection, uncommit}, {dmaTransfer, uncommit}, {interruptTransfer, uncommit},
        {immediateTransfer, uncommit}, {fifo, uncommit}, {userBuffer, uncommit}},

    kOutputCommit[]{
        {userBuffer, commit},
        {dmaExpert, commit},
        {dmaTransfer, commit}, {interruptTransfer, commit}, {immediateTransfer, commit}, {fifo, commit}},
    kOutputStart[]{
        {dmaTransfer, prepare}, {interruptTransfer, prepare}, {fifo, prepare},
        {userBuffer, start},
        {dmaExpert, start},
        {interruptTransfer, start}, {immediateTransfer, start}, {dmaTransfer, start}},
    kOutputStop[]{
        {dmaTransfer, stop}, {interruptTransfer, stop}, {immediateTransfer, stop},
        {dmaExpert, stop},
        {userBuffer, stop},
        {fifo, finish}, {interruptTransfer, finish}, {dmaTransfer, finish}},
    kOutputUncommit[]{
        {fifo, uncommit}, {interruptTransfer, uncommit}, {immediateTransfer, uncommit}, {dmaTransfer, uncommit},
        {dmaExpert, uncommit},
        {userBuffer, uncommit}};
// clang-format on

}

constexpr tCDIOControlLists kDigitalInputLists{kInputCommit, kInputStart, kInputStop, kInputUncommit},
    kDigitalOutputLists{kOutputCommit, kOutputStart, kOutputStop, kOutputUncommit};

}
