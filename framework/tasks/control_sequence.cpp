#include "framework/tasks/control_sequence.h"

#include "framework/status/always.h"

#include <algorithm>

namespace nZVMEL200 {
namespace {

constexpr std::pair<u32, u32> kOpposites[]{{tControlOperation::kCommit, tControlOperation::kUncommit},
                                           {tControlOperation::kStart, tControlOperation::kStop},
                                           {tControlOperation::kPrepareStart, tControlOperation::kFinishStop}};

}

void tControlSequence::run(tRuntime& runtime, const tControlOperations& operations, tStatus2& status) {
    guarded(status, [&] { inEffect.reserve(inEffect.size() + operations.list.size()); });
    for (const tControlOperation& operation : operations.list) {
        if (status.isFatal()) return;
        runtime.control(operation.primitiveID, operation.kind, nullptr, nullptr, status);
        if (status.isNotFatal()) note(operation);
    }
}

void tControlSequence::finish(tRuntime& runtime, const tControlOperations& operations, tStatus2& status) {
    for (const tControlOperation& operation : operations.list) send(runtime, operation, status);
}

void tControlSequence::undo(tRuntime& runtime, tStatus2& status) {
    while (!inEffect.empty()) {
        const auto [primitiveID, kind] = inEffect.back();
        send(runtime, {primitiveID, std::ranges::find(kOpposites, kind, &std::pair<u32, u32>::first)->second}, status);
    }
}

void tControlSequence::send(tRuntime& runtime, const tControlOperation& operation, tStatus2& status) {
    always(status,
           [&](tStatus2& own) { runtime.control(operation.primitiveID, operation.kind, nullptr, nullptr, own); });
    note(operation);
}

// What has no opposite leaves nothing behind.
void tControlSequence::note(const tControlOperation& done) {
    for (const auto& [kind, opposite] : kOpposites) {
        if (done.kind == kind) inEffect.push_back(done);
        if (done.kind != opposite) continue;
        const auto undone = std::ranges::find(inEffect, tControlOperation{done.primitiveID, kind});
        if (undone != inEffect.end()) inEffect.erase(undone);
    }
}

}
