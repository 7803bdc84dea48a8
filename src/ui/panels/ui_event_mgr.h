#pragma once
#include <array>
#include <map>
#include <string>
#include <vector>

#include "engine/objects/delegate.h"
#include "engine/objects/value.h"

enum class UIEventParam : int { Param1 = 0, Param2 = 1, Param3 = 2, Param4 = 3, Param5 = 4 };

// The interface's own events, identified by name. The sender first sets the arguments ("slots") that the event
// needs, and the handlers read them. A slot keeps its value after the event.
struct VRN_UIEventMgr {
    using UIOnEvent = engine::Delegate<void()>;

    static void SetArg(UIEventParam slot, engine::Value value);
    static engine::Value GetArg(UIEventParam slot);  // the text "null" when the slot was never set
    static void RegisterEvent(const std::string& name, const UIOnEvent& handler);
    static void UnRegisterEvent(const std::string& name, const UIOnEvent& handler);
    static void SendEvent(const std::string& name);
    static const std::string& sEvent();  // name of the event that is being sent
};
