/*
 * Passes actions to the engine's queue and calls the scripts' update in each frame from a helper
 * object created on first use.
 */
#include "core/main_handler.h"

#include "engine/objects/post.h"
#include "engine/objects/single.h"

void VRN_MainHandler::AddAction(std::function<void()> action) { engine::Post(std::move(action)); }

VRN_FrameHelper* VRN_FrameHelper::Instance() {
    if (!instance) {
        instance = engine::NewObject("VRN_FrameHelper")->Add<VRN_FrameHelper>();
        engine::OnResetSingles([] { LuaInit = false; });
    }
    return instance.Get();
}

void VRN_FrameHelper::OnWake() { engine::Persist(object()); }

void VRN_FrameHelper::OnTick() {
    // Both conditions matter only until the first update.
    if (LuaInit && luaUpdateFunc) scriptsUpdate = true;
    if (scriptsUpdate) luaUpdateFunc.Try();
}
