#pragma once
// Simulated boards that are up, on a clock of their own, and ways to look at what their tasks report.

#include "framework/broker/byte_stream.h"
#include "framework/tasks/measurement_task.h"
#include "tests/plugin/module/machine.h"
#include "tests/virtual_clock.h"

class BoardFixture : public Machine {
  protected:
    static constexpr i32 kInjected = -4711;

    // The board that was plugged last is the one that the other functions work with.
    void plug(u32 productID) {
        board = &computer.plug({.productID = productID});
        tDriverBroker::startDevice(proxyOf(*board), status);
        ASSERT_EQ(status.getCode(), 0);
    }
    // The channel is named after its physical channel.
    void add(tMeasurementTask& task, const std::u16string& channel, tStatus2& outcome) {
        task.addChannel(computer.configuration.getDeviceName(board->getGUID(), outcome) + u"/" + channel, channel,
                        outcome);
    }

    // Each request of the flow fails once in turn: the error comes back, nothing stays held, the next try works.
    template <class Flow> void sweepRequests(std::size_t fewestRequests, Flow flow) {
        const auto run = [&] {
            tStatus2 outcome;
            flow(outcome);
            EXPECT_EQ(board->getHeldCount(), 0u);
            return outcome.getCode();
        };
        board->log.keepAll();
        board->log.clear();
        ASSERT_EQ(run(), 0);
        const auto requests = board->log.getRequests();
        ASSERT_GE(requests.size(), fewestRequests);
        for (std::size_t i = 0; i < requests.size(); ++i) {
            // A digital task detaches its primitives while its runtime is destroyed.
            const bool isDropped = requests[i].receiver == nSimulation::tRequest::tReceiver::digitalPhase &&
                                   requests[i].number == nZVMRL100::tPhase::kDetach;
            board->log.failRequest(i, kInjected);
            EXPECT_EQ(run(), isDropped ? 0 : kInjected) << "request " << i;
            EXPECT_EQ(run(), 0) << "after request " << i;
        }
    }

    tVirtualClock clock{1};
    nSimulation::tBoard* board = nullptr;
    tStatus2 status;
};

// The items of a failure that are texts, each after its key: "0=ai0 30=ai99".
inline std::string listTextItems(const tStatus2& status) {
    std::string list;
    if (const auto* description = status.getDescription())
        for (const auto& [key, item] : description->getItems())
            if (const auto* texts = castTo<nZVMDBG100::tIntrinsicTypeReportable<std::u16string>>(item.get()))
                list += (list.empty() ? "" : " ") + std::to_string(u32(key)) + '=' + toUtf8(texts->getValues().at(0));
    return list;
}

// The IDs in the external form of attributes, in their order; the candidates tell them from other numbers.
inline std::vector<u32> listExportedIDs(const nZVORB100::tByteWriter& exported, const std::vector<u32>& candidates) {
    std::map<std::ptrdiff_t, u32> byPlace;
    const auto& bytes = exported.getBytes();
    for (const u32 id : candidates) {
        nZVORB100::tByteWriter form;
        i32 code = 0;
        form.writeU32(id, code);
        const auto found = std::ranges::search(bytes, form.getBytes());
        if (!found.empty()) byPlace[found.begin() - bytes.begin()] = id;
    }
    std::vector<u32> ids;
    for (const auto& [place, id] : byPlace) ids.push_back(id);
    return ids;
}
