// Components of templates that react to touches.
#include <algorithm>

#include "actor/kinds/main_player.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/interface/input.h"
#include "engine/interface/pointer_hits.h"
#include "engine/physics/nav_mesh.h"
#include "engine/services/device.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/movers/player_auto_move.h"
#include "view/camera/camera_mgr.h"
#include "view/controls/touch_mgr.h"

using engine::Input;
using engine::TouchPhase;
using engine::Vec2;

static bool IsPhone() {
    const engine::Platform platform = engine::Device().platform;
    return platform == engine::Platform::Android || platform == engine::Platform::IOS;
}

// ---- VRN_LevelUpGuildTouch

static bool IsTouched() {
    const auto onGuild = [] {
        return std::ranges::any_of(engine::HitsAt(Input::Pointer()),
                                   [](const auto& hit) { return hit->tag == "levelupGuild"; });
    };
    if (!IsPhone()) return Input::ButtonHeld() && !onGuild();
    // Only a touch that has just begun is checked against the guild's objects. One that moves or
    // rests counts wherever it is.
    return std::ranges::any_of(Input::Touches(), [&](const engine::Touch& touch) {
        if (touch.phase == TouchPhase::Began) return !onGuild();
        return touch.phase == TouchPhase::Moved || touch.phase == TouchPhase::Stationary;
    });
}

void VRN_LevelUpGuildTouch::OnTick() {
    if (bClose || !IsTouched()) return;
    // Keeps a further tick from destroying the object again before it is gone.
    bClose = true;
    engine::Destroy(object());
}

// ---- VRN_TouchMove

static std::optional<Vec2> TouchedPoint() {
    // The mouse gives a point only in the frame in which the button goes down. Touches give one in
    // each frame while they last, and the last finger in the list counts.
    if (!IsPhone()) return Input::ButtonWentDown() ? std::optional(Input::Pointer()) : std::nullopt;
    const auto& touches = Input::Touches();
    return touches.empty() ? std::nullopt : std::optional(touches.back().position);
}

// Where the ray meets no ground within 1000 units, the nearest point of the navigation mesh within
// 100 units is taken instead. The result is empty if there is none either.
static std::optional<engine::Vec3> GroundAt(const engine::Camera& camera, Vec2 screen) {
    const engine::Ray ray = camera.ScreenRay(screen);
    if (const auto hit = engine::Physics::Raycast(ray.origin, ray.direction, 1000, engine::LayerMask({"ground"})))
        return hit->point;
    return engine::NavMesh::OfScene().Nearest(camera.ScreenToWorld({screen.x, screen.y, 0}), 100);
}

void VRN_TouchMove::OnTick() {
    const bool isInFight = CoreEntry::flags.GameStart && CoreEntry::flags.InFightScene;
    if ((!MapMgr::Instance()->InMainCity && !isInFight) || CommonTools::CheckGuiRaycastObjects()) return;
    CPlayerObject* player = MainPlayer();
    const auto point = TouchedPoint();
    if (!point) {
        // Automatic movement is allowed again as soon as no point is touched.
        if (player) player->m_bAutoMove = true;
        return;
    }
    const engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!camera) return;
    if (player) {
        player->m_bAutoMove = false;
        // The automatic walk is stopped before the callback gets the new goal, so that the old
        // walk can't go on alongside it.
        if (player->m_AutoMove) player->m_AutoMove->Stop(true);
    }
    // The callback's owner may be gone by now, so it is called only while alive.
    if (const auto ground = GroundAt(*camera, *point); ground && m_callbackMove.Alive())
        m_callbackMove(*ground, true);
}

void VRN_TouchMove::HitBack() {
    CPlayerObject* player = MainPlayer();
    if (!player) return;
    player->PlayAction("hit002");
    player->UseCurveData1("hit002", 1, true);
}
