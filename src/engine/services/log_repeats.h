#pragma once
#include "engine/services/log.h"

namespace engine {

// Returns a sink that passes on equal lines only once in `seconds`, with the number of repeats:
//
//     SetLogSink(OncePer(1, print));
std::function<void(const LogEntry&)> OncePer(double seconds, std::function<void(const LogEntry&)> sink);

}  // namespace engine
