#pragma once
#include <optional>

#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "lua/script_fn.h"

class CActorObject;

// Turns taps on the scene into actions: walking, talking, gathering, selecting a target. It handles taps of the
// first finger that hit no element of the interface, and taps that arrive as GE_TOUCH_CLICK_OUT_UI.
class VRN_TouchMgr : public engine::Component {
public:
    // Returns what the scene shows at a point of the screen, except objects of the layers "tree" and "ignore", and
    // walls that have faded.
    static std::optional<engine::RayHit> HitAt(engine::Vec2 screen);

    void CheckClick();  // handles a tap at the pointer's position

    void OnActivate() override {
        events_.On(GE_TOUCH_CLICK_OUT_UI, this, &VRN_TouchMgr::OnTap);
        events_.On(GE_CC_StoryStart, this, &VRN_TouchMgr::OnStoryStart);
        events_.On(GE_CC_StoryEnd, this, &VRN_TouchMgr::OnStoryEnd);
    }
    void OnTick() override;
    void OnDeactivate() override { events_.Clear(); }

private:
    void OnStoryStart() { looksOn = true; }
    void OnStoryEnd() { looksOn = false; }
    void OnTap(EventArg event);
    void Click(const std::optional<engine::RayHit>& hit);
    void OnNpc(const engine::RayHit& hit);
    void OnPlant(engine::SceneObject& object);
    void OnFighter(engine::SceneObject& object);
    void OnPlayer(const engine::RayHit& hit);
    void OnGround(const engine::RayHit& hit);

    bool IsOnErrand() const;          // true while the player runs for a quest or travels to another map
    bool IsNear(engine::Vec3 point);  // true within 4.2 units of the player; otherwise sends the player there
    void TalkTo(CActorObject& npc);
    void LeaveTalk();

    ScriptFn<void()> reviveFunc{"ModelManager.PlayerModel.PlayerRevive"};
    Listeners events_;
    double dt = engine::Clock::RealTime();  // latest call of `IsNear`; `OnTick` ignores taps for a second after it
    bool looksOn = false;                   // a cutscene is running: taps do nothing
    bool cancelAuto = false;  // the player has been warned: the next tap on the ground ends the automatic walk
    engine::Ref<CActorObject> targetObj;     // the NPC that the player talks to
    std::optional<engine::Vec3> tappedGoal;  // where the last tap on a distant character sent the player
};

// Destroys its object at the first touch that isn't on an element tagged "levelupGuild". On phones a touch that
// stays on such an element counts, too, from its second frame on.
class VRN_LevelUpGuildTouch : public engine::Component {
public:
    void OnTick() override;
    static void Describe(engine::Class<VRN_LevelUpGuildTouch>& c);

private:
    bool bClose = false;
};

// Passes touched points of the ground to its callback: on phones in each frame of a touch, elsewhere once for each
// press of the mouse button.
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
