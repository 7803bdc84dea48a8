#pragma once
#include <string>

namespace engine {

// The interface's own texts by key, from the built-in text "Data/InterfaceTexts": a JSON object. The key itself
// when the table lacks it. Main thread only.
std::string InterfaceText(const std::string& key);

}  // namespace engine
