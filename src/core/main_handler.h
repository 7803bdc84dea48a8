#pragma once
#include <functional>

#include "engine/objects/object.h"
#include "lua/script_fn.h"

// Lets other threads run code on the main thread: `CoreEntry::gMainHandler()`.
class VRN_MainHandler : public engine::Component {
public:
    // Can be called on any thread. Actions run on the main thread in the next frame, in the order in which they
    // were added. An exception in an action is logged and doesn't affect the others.
    static void AddAction(std::function<void()> action);

    static void Describe(engine::Class<VRN_MainHandler>& c);
};

// A component on a persistent object of its own. It runs the routines of objects that aren't components, and calls
// the scripts' `ModelManager:DoUpdate` in each frame.
class VRN_FrameHelper : public engine::Component {
public:
    static VRN_FrameHelper* Instance();
    static inline bool LuaInit = false;  // set when the scripts have started: from then on they are updated

    void OnWake() override;
    void OnTick() override;

    static void Describe(engine::Class<VRN_FrameHelper>& c);

private:
    static inline engine::Ref<VRN_FrameHelper> instance;
    ScriptMethod<void()> luaUpdateFunc{"ModelManager", "DoUpdate"};
    bool scriptsUpdate = false;  // stays true after the first update, even if `LuaInit` becomes false
};
