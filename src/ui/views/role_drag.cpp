/*
 * Shows one figure in a view of its own and lets the player turn it and click through its skill
 * clips. `SetModel` creates the view on first use, then swaps the figure when the id changes.
 * Showing and hiding the panel switches the view on and off, and removing the panel destroys it.
 * `m_lastActionOverTime` blocks clicks while a skill clip runs, and `Stand` lifts that block.
 */
#include "ui/views/role_drag.h"

#include <algorithm>

#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "ui/widgets/ui_event_listener.h"

using engine::SceneObject;

namespace {

constexpr float kTurn = 6;  // degrees for each drag event
constexpr const char* kStand = "standby";
constexpr const char* kSkills[] = {"skill003", "skill001", "skill002"};
constexpr float kToSkill = 0.2f, kToStand = 0.3f;  // seconds of cross-fading

}  // namespace

// ---- the view

void RoleDrag::OnWake() {
    ViewImage::OnWake();
    UIEventListener::Get(*object())->onPointerClick = {this, &RoleDrag::OnClickEvent};
}
void RoleDrag::OnShown() {
    if (!CameraObj || CameraObj->ActiveSelf()) return;
    CameraObj->SetActive(true);
    Stand();  // hiding the figure has ended its clip
}
void RoleDrag::OnHidden() {
    if (CameraObj) CameraObj->SetActive(false);
}
void RoleDrag::OnRemove() {
    if (CameraObj) engine::DestroyNow(CameraObj.Get());
}

void RoleDrag::LoadParent() {
    SceneObject* scene = NewViewScene(modelParentPath, this);
    if (!scene) return;
    // The old view goes only once the new one exists, so a template that fails to load leaves the
    // old one in place.
    if (CameraObj) engine::DestroyNow(CameraObj.Get());
    CameraObj = scene;
    // The old figure went with the old view. Without this reset, `SetModel` would take the same id
    // for already shown and leave the new view empty.
    preCreatureDisplayId = 0;
    modelParent = PlaceForModels(scene->node()->Child("modelParent"), modelParentPath);
}

// ---- the figure

void RoleDrag::SetModel(int CreatureDisplayId) {
    if (!modelParent) LoadParent();
    if (!modelParent || CreatureDisplayId == preCreatureDisplayId) return;
    const LuaTable row = ViewModelRow(CreatureDisplayId);
    if (!row) return LogMgr::ConsoleLog("CreatureDisplayId : " + engine::ToText(CreatureDisplayId));
    const auto path = row.GetOr<std::string>("skl");
    // The "_DL" variant comes first: for "a/b" this tries "a/b_DL", then "a/b".
    auto source = CoreEntry::gResLoader()->Load(path + "_DL");
    if (!source) source = CoreEntry::gResLoader()->Load(path);
    if (!source) return LogMgr::ConsoleLog("模型路径错误: " + path);

    // From here on nothing can fail; the returns above keep the old figure and its id.
    preCreatureDisplayId = CreatureDisplayId;
    if (mRoleModel) engine::DestroyNow(mRoleModel.Get());
    mRoleModel = engine::Instantiate(source->Root());
    engine::Attach(mRoleModel->node(), modelParent->node());
    actionNameIndex = 0;
    mAnimator = mRoleModel->Get<engine::ClipPlayer>();
    Stand();
}

void RoleDrag::Stand() {
    m_lastActionOverTime = 0;
    if (mAnimator) mAnimator->Play(kStand);
}

bool RoleDrag::findAction(const std::string& text) const {
    const auto clips = mAnimator ? mAnimator->Each() : std::vector<std::shared_ptr<engine::ClipPlayer::State>>();
    // Matches part of a name: "skill" finds "skill003". An empty text matches if there is at least
    // one clip.
    return std::ranges::any_of(clips, [&](const auto& clip) { return clip->name.find(text) != text.npos; });
}

void RoleDrag::OnDrag(engine::Vec2 movement) {
    if (mRoleModel) mRoleModel->node()->Rotate(DragTurn(movement, kTurn));
}

void RoleDrag::OnClickEvent(SceneObject*) {
    const double now = engine::Clock::Now();
    if (now < m_lastActionOverTime || !mAnimator) return;
    if (const auto& clip = mAnimator->defaultClip) LogMgr::ConsoleLog("mAnimator.clip.name:" + clip->name);
    const std::string skill = kSkills[actionNameIndex];
    // Moves on before the check for the clip, so a figure that lacks one skill still reaches the
    // next on the following click. The index runs 0, 1, 2, 0.
    actionNameIndex = (actionNameIndex + 1) % std::size(kSkills);
    if (!mAnimator->Has(skill)) return LogMgr::ConsoleError("没有找到 clip : " + skill);
    // A clip of 1.5 seconds started at 10 blocks clicks until 11.5.
    m_lastActionOverTime = now + mAnimator->Length(skill);
    mAnimator->CrossFade(skill, kToSkill);
    mAnimator->FadeNext(kStand, kToStand);
}
