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
    for (const tControlOperation& operation : operations.list) {
        if (status.isFatal()) return;
        runtime.control(operation.primitiveID, operation.kind, nullptr, nullptr, status);
        if (status.isNotFatal()) note(operation);
    }
}

void tControlSequence::finish(tRuntime& runtime, const tControlOperations& operations, tStatus2& status) {
    for (const tControlOperation& operation : operations.list) {
        always(status,
               [&](tStatus2& own) { runtime.control(operation.primitiveID, operation.kind, nullptr, nullptr, own); });
        note(operation);
    }
}

void tControlSequence::undo(tRuntime& runtime, tStatus2& status) {
    tControlOperations opposites;
    for (auto done = inEffect.rbegin(); done != inEffect.rend(); ++done)
        opposites.list.push_back({done->primitiveID, std::ranges::find(kOpposites, done->kind, [](const auto& pair) {
                                                         return pair.first;
                                                     })->second});
    finish(runtime, opposites, status);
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
