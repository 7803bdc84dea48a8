#include "view/controls/game_pad_mgr.h"

#include <algorithm>

#include "actor/actor_object_mgr.h"
#include "actor/kinds/main_player.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/interface/input.h"
#include "engine/interface/pointer_hits.h"
#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "ui/panels/panel_mgr.h"
#include "view/camera/camera_mgr.h"

using engine::TouchPhase;
using engine::Vec2;
using engine::Vec3;

void VRN_GamePadMgr::OnWake() { events_.On(GE_JOYSTICK_STATE, this, &VRN_GamePadMgr::OnJoyStickState); }

// ---- showing and hiding. Hiding the stick stops the player, but the finger may still be down.

void VRN_GamePadMgr::OnJoyStickState(EventArg event) { SetIsShow(event->intParameter == 0); }

void VRN_GamePadMgr::SetIsShow(bool shown) {
    isShow = shown;
    if (!shown) LetPlayerStand();
}

void VRN_GamePadMgr::Load() {
    fingerID = -1;
    isTouching = false;
    isInit = true;
    RestJoystick();
}

void VRN_GamePadMgr::Unload() {
    fingerID = -1;
    isTouching = isInit = false;
    LetPlayerStand();
    RestJoystick();
}

void VRN_GamePadMgr::RestJoystick() {
    stick.FitScreen();
    Draw();
}

void VRN_GamePadMgr::Draw() {
    if (positionCallback.Alive()) positionCallback(stick.thumbPos, stick.stickCenterPos);
}

void VRN_GamePadMgr::LetPlayerStand() {
    if (std::exchange(playerRuns, false) && stopCallback.Alive()) stopCallback();
}

// ---- the finger

bool VRN_GamePadMgr::IsPositionOverUI(Vec2 pos) {
    return std::ranges::any_of(engine::HitsAt(pos), [](const auto& hit) { return hit->tag != "UI"; });
}

bool VRN_GamePadMgr::IsMoveOverUI() {
    const engine::Camera* camera = MainPanelMgr::Instance()->uiCamera.Get();
    if (!camera) return false;
    const engine::Ray ray = camera->ScreenRay(engine::Input::Pointer());
    return engine::Physics::Raycast(ray.origin, ray.direction, 1000, engine::LayerMask({"UI"})).has_value();
}

std::optional<Vec2> VRN_GamePadMgr::FindFinger() {
    for (const engine::Touch& touch : engine::Input::Touches()) {
        const bool begins = touch.phase == TouchPhase::Began;
        const bool steers = isTouching
                                ? touch.finger == fingerID && !begins && !IsOver(touch.phase)
                                : begins && stick.Covers(touch.position) && !IsPositionOverUI(touch.position);
        if (!steers) continue;
        fingerID = touch.finger;
        return touch.position;
    }
    if (isTouching && fingerID != kKeys) return std::nullopt;
    const auto pushed = PushByKeys();
    if (pushed) fingerID = kKeys;
    return pushed;
}

// Returns where held keys push the thumb. A key that was pressed before the stick was shown doesn't count, as with
// fingers: the player would walk on behind a portal.
std::optional<Vec2> VRN_GamePadMgr::PushByKeys() const {
    using enum engine::Key;
    constexpr std::tuple<engine::Key, engine::Key, Vec2> kWays[] = {
        {W, Up, {0, 1}}, {S, Down, {0, -1}}, {A, Left, {-1, 0}}, {D, Right, {1, 0}}};
    Vec2 way(0);
    bool holds = false, begins = false;
    for (const auto& [letter, arrow, to] : kWays) {
        const auto either = [&](auto test) { return test(letter) || test(arrow); };
        begins |= either(engine::Input::WentDown);
        if (!either(engine::Input::Held)) continue;
        holds = true;
        way += to;
    }
    if (!isTouching)
        return begins && !IsPositionOverUI(stick.initPos) ? std::optional(stick.initPos) : std::nullopt;
    if (!holds) return std::nullopt;
    if (way == Vec2(0)) return stick.thumbPos;  // opposite keys: the player keeps the direction
    return stick.stickCenterPos + glm::normalize(way) * stick.thumbMaxOffDistance;
}

void VRN_GamePadMgr::OnTick() {
    if (!isInit) return;
    if (!isTouching) fingerID = -1, stick.FitScreen();  // the screen may have changed its size
    if (!isShow) {
        if (isTouching && !FindFinger()) LetGo();
        return;
    }
    auto finger = FindFinger();
    if (isTouching && !finger) {
        End();
        finger = FindFinger();  // the thumb may be down again already
    }
    const bool wasTouching = std::exchange(isTouching, finger.has_value());
    if (finger && wasTouching) {
        stick.Drag(*finger, float(engine::Clock::Delta()));
        Steer();
    } else if (finger) {
        Begin(*finger);
    }
    Draw();
}

void VRN_GamePadMgr::Begin(Vec2 finger) {
    Fire(GE_JOYSTICK_DOWN);
    if (MainPlayer()) stick.Press(finger);
}

void VRN_GamePadMgr::Steer() {
    const Vec2 way = stick.Direction();
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (way == Vec2(0) || !player) return;
    player->m_bAutoMove = false;
    const engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!camera) return;
    Vec3 ahead = camera->node()->forward();
    ahead.y = 0;
    const Vec3 right = engine::Cross(engine::kUp, ahead);
    // The player doesn't turn while the game is paused.
    const bool timePasses = engine::Clock::Delta() > 0;
    const Vec3 direction = timePasses ? engine::Normalized(ahead * way.y + right * way.x) : Vec3(0);
    playerRuns = true;
    if (moveCallback.Alive()) moveCallback(direction);
}

void VRN_GamePadMgr::LetGo() {
    isTouching = false;
    Fire(GE_JOYSTICK_UP);
    stick.Release();
}

void VRN_GamePadMgr::End() {
    LetGo();
    playerRuns = false;
    if (stopCallback.Alive()) stopCallback();
}
