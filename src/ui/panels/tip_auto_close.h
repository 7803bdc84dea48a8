#pragma once
#include <functional>
#include <string>

#include "engine/services/log.h"

// A dialog that counts down and then closes by itself.
struct TipAutoClose {
    using GetTimerNoteDelegate = std::function<std::string(int left)>;  // the text for so many seconds left
    static void Show(int /*seconds*/, const std::string& /*title*/, GetTimerNoteDelegate /*note*/) { NOT_BUILT(); }
};
