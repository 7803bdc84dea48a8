#pragma once
#include <string>

namespace engine {

// Returns a text of the interface by its key, from the built-in JSON file "Data/InterfaceTexts". Returns the key
// itself when the file lacks it. Main thread only.
std::string InterfaceText(const std::string& key);

}  // namespace engine
