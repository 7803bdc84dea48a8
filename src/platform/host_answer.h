#pragma once
#include <cstdint>
#include <stdexcept>

#include "engine/services/json.h"

constexpr int kHostRefused = 0, kHostOk = 1;

// Returns the field "re" of a host's answer: `kHostOk` for success. Throws when it isn't an integer. Payments
// depend on this value, so it is never rounded or truncated.
inline int ResultOf(const engine::Json& answer) {
    const auto* result = answer.At("re").If<std::int64_t>();
    if (!result || *result != static_cast<int>(*result)) throw std::runtime_error("\"re\" isn't an integer");
    return static_cast<int>(*result);
}
