// Ctrl-C as a request that a verb looks at between two blocks of its work, so that it ends in good order.
#pragma once

// From now on Ctrl-C no longer ends the program by itself.
void catchInterrupt();
bool isInterrupted();
// Writes what is buffered. False when the verb has to stop: it was interrupted, or its output cannot be written.
bool flushAndContinue();
