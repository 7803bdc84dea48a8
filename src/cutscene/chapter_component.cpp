/*
 * Plays the two clips of a chapter banner, and on a click returns to the previous panel, showing
 * UIMain when that call yields true.
 */
#include "cutscene/chapter_component.h"

#include "engine/show/clip_player.h"
#include "ui/panels/panel_mgr.h"

namespace {
void Play(const engine::Component& banner, const char* clip) {
    // Without a ClipPlayer on the object, nothing plays.
    if (auto* player = banner.Get<engine::ClipPlayer>()) player->Play(clip);
}
}  // namespace

void VRN_ChapterComponent::ShowOpenAnimation() { Play(*this, "zhangjiekaiqi"); }
void VRN_ChapterComponent::ShowCloseAnimation() { Play(*this, "zhangjiekaiqi_1"); }

void VRN_ChapterComponent::CloseClick() {
    MainPanelMgr& panels = *MainPanelMgr::Instance();
    if (panels.ReturnPrePanel(true)) panels.ShowPanel("UIMain", true);
}
