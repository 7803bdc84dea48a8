#pragma once
#include <span>
#include <string>
#include <string_view>

#include "engine/services/files.h"

// Base64 with the standard alphabet and its padding. Reading throws std::invalid_argument for all that isn't
// exactly that, white space too.
std::string ToBase64(std::span<const std::uint8_t> bytes);
engine::Bytes FromBase64(std::string_view text);
