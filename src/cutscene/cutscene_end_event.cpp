/*
 * Records what a running cutscene changes outside itself and tells PlotAniMgr when it ends.
 * SetMask keeps two older masks per camera: `before`, from the first change, for GiveBack, and
 * `back`, for ReturnMask and ReturnMasks. OnTick and OnDeactivate both report a break-off, which
 * the manager ignores unless this cutscene is still its current one.
 */
#include "cutscene/cutscene_end_event.h"

#include <algorithm>

#include "core/core_entry.h"
#include "core/small_components.h"
#include "cutscene/plot_ani_mgr.h"
#include "cutscene/story_mgr.h"
#include "engine/objects/frame.h"
#include "ui/panels/panel_mgr.h"

void CutsceneEndEvent::SetMask(engine::Camera& camera, std::uint32_t mask, bool comesBack) {
    auto known = std::ranges::find(masks_, engine::Ref(&camera), &Mask::camera);
    if (known == masks_.end()) known = masks_.insert(known, {&camera, camera.cullingMask, {}});
    // Has to read the mask before the next line overwrites it. Going from 7 to 3 and then to 1,
    // both with comesBack, keeps 7 here until ReturnMask empties it.
    if (comesBack && !known->back) known->back = camera.cullingMask;
    camera.cullingMask = mask;
}

void CutsceneEndEvent::ReturnMask(engine::Camera& camera) {
    const auto known = std::ranges::find(masks_, engine::Ref(&camera), &Mask::camera);
    if (known == masks_.end() || !known->back) return;
    camera.cullingMask = *std::exchange(known->back, std::nullopt);
}

void CutsceneEndEvent::ReturnMasks() {
    for (Mask& mask : masks_)
        if (const auto back = std::exchange(mask.back, std::nullopt); back && mask.camera)
            mask.camera->cullingMask = *back;
}

void CutsceneEndEvent::GiveBack() {
    StoryMgr::Instance()->IsInStory = false;
    for (const Mask& mask : std::exchange(masks_, {}))
        if (mask.camera) mask.camera->cullingMask = mask.before;
    if (std::exchange(hidesShadows, false)) StoryMgr::ShowShadows(true);
    if (std::exchange(stopsQuests, false)) StoryMgr::FollowQuests(true);
    while (!panels.empty()) ClosePanel(panels.front());
}

// Takes a copy, because GiveBack passes panels.front(), which the erase below removes while the
// name is still needed. The name is erased even if the panel is no longer shown, otherwise the
// loop in GiveBack wouldn't end.
void CutsceneEndEvent::ClosePanel(std::string panel) {
    MainPanelMgr& manager = *MainPanelMgr::Instance();
    if (!std::erase(panels, panel) || !manager.IsShow(panel)) return;
    if (manager.CurPanelName() == panel)
        manager.ReturnPrePanel(true);  // shows the panels again that it covered
    else
        manager.Close(panel);
}

void CutsceneEndEvent::HideBars() {
    const auto cameras = object()->AllBelow<engine::Camera>(engine::SceneObject::Which::All);
    // Also true when there is no camera at all, so the bars stay then.
    if (std::ranges::none_of(cameras, [](const auto& camera) { return !camera->target; })) return;
    hidesBars_ = true;
    MainPanelMgr::Instance()->HideOtherUIRoots(true);
}

void CutsceneEndEvent::ReturnBars() {
    if (std::exchange(hidesBars_, false)) MainPanelMgr::Instance()->HideOtherUIRoots(false);
}

// Ends a cutscene that has no end clip when its timeline is over, unless a `VRN_AutoRemove` will remove it.
void CutsceneEndEvent::OnTick() {
    const auto* player = Get<engine::Timeline>();
    // A cutscene without a Timeline counts as over at once.
    if (player && player->IsPlaying()) return;
    if (const auto* remover = Get<VRN_AutoRemove>(); remover && remover->enabled()) return;
    PlotAniMgr::Instance()->OnBreakOff(*this);
}

void CutsceneEndEvent::OnDeactivate() {
    if (engine::Quitting()) return;
    ReturnBars();
    PlotAniMgr::Instance()->OnBreakOff(*this);
}
