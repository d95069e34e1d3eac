#include "host/interrupt.h"

#include <atomic>
#include <csignal>
#include <iostream>

namespace {
std::atomic<bool> interrupted = false;
}

void catchInterrupt() {
    std::signal(SIGINT, [](int) { interrupted = true; });
}

bool isInterrupted() { return interrupted; }

bool flushAndContinue() { return std::cout.flush() && !interrupted; }
