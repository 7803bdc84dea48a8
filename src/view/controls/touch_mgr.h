#pragma once
#include <optional>

#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "lua/script_fn.h"

class CActorObject;
class VRN_CCollectionObject;
class LuaTable;

// Makes of taps on the scene what the player means by them: walking, talking, gathering, aiming at somebody. They
// come from the first finger, when nothing of the interface lies below it, and as GE_TOUCH_CLICK_OUT_UI.
class VRN_TouchMgr : public engine::Component {
public:
    // What of the scene lies under the point, trees aside.
    static std::optional<engine::RayHit> HitAt(engine::Vec2 screen);

    void CheckClick();  // a tap where the pointer is

    void OnActivate() override {
        events_.On(GE_TOUCH_CLICK_OUT_UI, this, &VRN_TouchMgr::CheckClick);
        events_.On(GE_CC_StoryStart, this, &VRN_TouchMgr::OnStoryStart);
        events_.On(GE_CC_StoryEnd, this, &VRN_TouchMgr::OnStoryEnd);
    }
    void OnTick() override;
    void OnDeactivate() override { events_.Clear(); }

private:
    void OnStoryStart() { looksOn = true; }
    void OnStoryEnd() { looksOn = false; }
    void OnNpc(const engine::RayHit& hit);
    void OnPlant(engine::SceneObject& object);
    void OnFighter(engine::SceneObject& object);
    void OnPlayer(const engine::RayHit& hit);
    void OnGround(const engine::RayHit& hit);

    void Gather(VRN_CCollectionObject& plant, const LuaTable& row);
    bool IsNear(engine::Vec3 point);  // else the player walks there
    void TalkTo(CActorObject& npc);
    void LeaveTalk();

    ScriptFn<void()> reviveFunc{"ModelManager.PlayerModel.PlayerRevive"};
    Listeners events_;
    double dt = engine::Clock::RealTime();  // when the player last reached for somebody
    bool bCollectFinish = true;             // no plant's progress bar runs
    bool looksOn = false;                   // a cutscene runs: nobody in it can be touched
    bool cancelAuto = false;                // a tap on the ground may end an automatic walk: the first only warns
    engine::Ref<CActorObject> targetObj;    // whom the player talks to
};

// Ends its object with the first touch anywhere but on parts tagged "levelupGuild".
class VRN_LevelUpGuildTouch : public engine::Component {
public:
    void OnTick() override;
    static void Describe(engine::Class<VRN_LevelUpGuildTouch>& c);

private:
    bool bClose = false;
};

// Hands tapped points of the ground to whoever walks there.
class VRN_TouchMove : public engine::Component {
public:
    using gc_MoveToPos = engine::Delegate<void(engine::Vec3 position, bool changesState)>;
    void SetCallbackMoveFun(const gc_MoveToPos& callback) { m_callbackMove = callback; }
    void OnTick() override;
    void HitBack();
    static void Describe(engine::Class<VRN_TouchMove>& c);

private:
    gc_MoveToPos m_callbackMove;
};
