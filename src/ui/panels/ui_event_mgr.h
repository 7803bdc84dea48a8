#pragma once
#include <array>
#include <map>
#include <string>
#include <vector>

#include "engine/objects/delegate.h"
#include "engine/objects/value.h"

enum class UIEventParam : int { Param1 = 0, Param2 = 1, Param3 = 2, Param4 = 3, Param5 = 4 };

// The interface's own events, by name: the sender fills the slots it needs, the handlers read them while they run.
// Slots keep their last values.
struct VRN_UIEventMgr {
    using UIOnEvent = engine::Delegate<void()>;

    static void SetArg(UIEventParam slot, engine::Value value);
    static engine::Value GetArg(UIEventParam slot);  // "null" when it was never set
    static void RegisterEvent(const std::string& name, const UIOnEvent& handler);
    static void UnRegisterEvent(const std::string& name, const UIOnEvent& handler);
    static void SendEvent(const std::string& name);
    static const std::string& sEvent();  // the one being delivered
};
