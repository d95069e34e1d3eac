#pragma once
// What a simulated board was asked lately, in order. Any of the requests can be made to fail, once. The contents of
// requests are not kept: some of them are secret.

#include "framework/status/guard.h"
#include "framework/status/status.h"

#include <string>
#include <vector>

namespace nSimulation {

struct tRequest {
    enum class tReceiver : u8 {
        driver,
        eeprom,
        pwm,
        router,
        comparator,
        frequencyOutput,
        lineFilter,
        instrument,
        instrumentPhase,
        analogInput,
        analogInputPhase,
        analogOutput,
        analogOutputPhase,
        digital,
        digitalPhase,
        listener,
        temperatureSensor,
        digitizer,
        digitizerPhase,
        processing,
        processingPhase
    };

    tReceiver receiver;
    u32 number;

    std::string toString() const; // "driver 11: product ID"
    friend bool operator==(const tRequest&, const tRequest&) = default;
};

class tRequestLog {
  public:
    // The log keeps at least so many of the latest requests, and at most twice as many.
    static constexpr std::size_t kKeptRequests = 4096;

    // Notes the request and runs what it does. A request that is to fail does nothing, but one that gives something
    // back does so all the same, as closing a file does.
    template <class Action> void run(tRequest request, tStatus2& status, Action action) {
        if (status.isFatal()) return;
        tStatus2 outcome;
        guarded(outcome, [&] { note(request, outcome); });
        if (outcome.isNotFatal() || givesBack(request)) {
            tStatus2 own;
            guarded(own, [&] { action(own); });
            outcome.merge(own);
        }
        status.merge(outcome);
    }

    // The next request has the index 0.
    void failRequest(std::size_t index, i32 code) { failing = count + index, failure = code; }

    const std::vector<tRequest>& getRequests() const { return requests; }
    void clear() { requests.clear(); }
    // From now on only `clear` makes it forget requests.
    void keepAll() { keepsAll = true; }

  private:
    void note(const tRequest& request, tStatus2& status);
    static bool givesBack(const tRequest& request);

    std::vector<tRequest> requests;
    bool keepsAll = false;
    std::size_t count = 0, failing = 0; // among all requests that there ever were
    i32 failure = 0;                    // 0 once it has happened
};

}
