#pragma once
#include "engine/services/log.h"

namespace engine {

// Returns a sink that passes on equal lines only once in `seconds`. Repeats are held back until a later line, and
// then passed on as one entry, with their number and the time of the last one:
//
//     SetLogSink(OncePer(1, print));
std::function<void(const LogEntry&)> OncePer(double seconds, std::function<void(const LogEntry&)> sink);

}  // namespace engine
