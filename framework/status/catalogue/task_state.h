// The status codes of requests that the state of a task does not allow.
#pragma once

#include "framework/status/code.h"

STATUS_CODE(kNeedsActiveTask, -200973, "The attribute can be read only while the task has the device");
