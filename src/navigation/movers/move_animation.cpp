/*
 * Switches a model's clip player each frame by whether at least one of its renderers is visible.
 * The renderers are collected once at the start, so later ones don't count.
 */
#include "navigation/movers/move_animation.h"

#include <algorithm>

#include "core/core_entry.h"
#include "engine/show/clip_player.h"
#include "engine/show/renderer.h"
#include "navigation/maps/scene_mgr.h"

void MoveAnimation::OnBegin() {
    ani = object()->Get<engine::ClipPlayer>();
    renders = object()->AllBelow<engine::Renderer>();
}

void MoveAnimation::OnTick() {
    if (!ani) return;
    const bool isSeen = std::any_of(renders.begin(), renders.end(), [](const auto& r) { return r && r->visible; });
    ani->SetEnabled(isSeen || CoreEntry::gSceneMgr()->IsLoading());
}
