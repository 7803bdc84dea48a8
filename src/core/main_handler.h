#pragma once
#include <functional>

#include "engine/objects/object.h"
#include "lua/script_fn.h"

// The queue through which worker threads hand work to the main thread: `CoreEntry::gMainHandler()`.
class VRN_MainHandler : public engine::Component {
public:
    // Any thread: runs in the next frame, in the order of adding. An action that fails is logged and ends alone.
    static void AddAction(std::function<void()> action);

    static void Describe(engine::Class<VRN_MainHandler>& c);
};

// Runs the routines of plain objects, on a persistent object of its own, and the scripts' update in each frame.
class VRN_FrameHelper : public engine::Component {
public:
    static VRN_FrameHelper* Instance();
    static inline bool LuaInit = false;  // the scripts are ready

    void OnWake() override;
    void OnTick() override;

    static void Describe(engine::Class<VRN_FrameHelper>& c);

private:
    static inline engine::Ref<VRN_FrameHelper> instance;
    ScriptMethod<void()> luaUpdateFunc{"ModelManager", "DoUpdate"};
    bool scriptsUpdate = false;  // once begun, whatever LuaInit says later
};
