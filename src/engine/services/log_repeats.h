#pragma once
#include "engine/services/log.h"

namespace engine {

// A sink that passes on equal lines once a second at most, with their number:
//
//     SetLogSink(OncePer(1, print));
std::function<void(const LogEntry&)> OncePer(double seconds, std::function<void(const LogEntry&)> sink);

}  // namespace engine
