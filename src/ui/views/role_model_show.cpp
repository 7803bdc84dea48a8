/*
 * Builds the figure of a new role from separate models: the body first, then the weapon on its
 * hands and the wing on its back. Each call of `SetModel` discards the former figure and starts
 * anew. A body or weapon that can't be loaded is replaced by the default for the profession, while
 * a missing weapon or wing leaves the rest of the figure standing. The voice plays from a source
 * on the figure itself, so it comes last, and drags are ignored until the entrance time has
 * passed.
 */
#include "ui/views/role_model_show.h"

#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "engine/show/audio.h"
#include "navigation/agents/player_agent.h"
#include "script/config/config_data_mgr.h"
#include "sound/sound_mgr.h"
#include "ui/widgets/ui_event_listener.h"

using engine::Node;
using engine::SceneObject;

namespace {

constexpr float kTurn = 10;         // degrees for each drag event
constexpr double kEntrance = 5;     // seconds; the player can't turn the figure during its entrance
constexpr float kHeardUpTo = 5000;  // units
constexpr int kDefaultBody = 1, kDefaultWeapon = 9;

LuaTable RoleRow(int model) { return ConfigDataMgr::Instance()->Role().GetModelConfig(model); }

// Loads the model that `row` has for the screens before the game (column "skllogin"). When it can't be loaded,
// returns the default model and sets `row` to its row; both are null when there is no default model.
std::shared_ptr<engine::Template> Load(LuaTable& row, int defaultKind, int job) {
    // Captures `row` by reference, so the second call below reads the default's row.
    const auto load = [&] { return CoreEntry::gResLoader()->Load(row.GetOr<std::string>("skllogin")); };
    if (auto own = load()) return own;
    // Changes the caller's row too, so messages built from it later name the template that was
    // really used.
    row = RoleRow(CommonTools::GetDefaultModelId(defaultKind, job));
    return row ? load() : nullptr;
}

}  // namespace

void RoleModelShow::OnWake() {
    modelParent = engine::Find(Path);
    if (!mModelDragUI) return;
    UIEventListener* listener = UIEventListener::Get(*mModelDragUI);
    listener->onDrag = {this, &RoleModelShow::OnDragEvent};
    listener->onPointerClick = {this, &RoleModelShow::OnClickEvent};
}

void RoleModelShow::SetModel(const std::string&, int mainModelID, int weaponModelId, int wingModelID,
                             bool doubleBlade, int audioID, int enterAudioID, int job) {
    // Empties the reference first, so each early return below leaves no figure, and drags then do
    // nothing.
    if (SceneObject* old = std::exchange(mRoleModel, nullptr).Get()) engine::DestroyNow(old);
    CancelCalls();
    SoundMgr::PlayUISound(audioID);
    LuaTable body = RoleRow(mainModelID);
    if (!body) return LogMgr::ConsoleLog("CreatureDisplayId : " + engine::ToText(mainModelID));
    const auto source = Load(body, kDefaultBody, job);
    if (!source) return;
    // Created inactive, so that its agent is switched off and its layer set before the figure
    // comes to life.
    mRoleModel = engine::Instantiate(source->Root(), {.active = false});
    if (auto* agent = mRoleModel->Get<PlayerAgent>()) agent->SetEnabled(false);  // this figure never fights
    // The platform may not have been there yet in `OnWake`, so look again.
    if (!modelParent) modelParent = engine::Find(Path);
    engine::Attach(mRoleModel->node(), modelParent ? modelParent->node() : nullptr);
    CommonTools::SetMainLayer(mRoleModel.Get(), mainModelID);
    mRoleModel->SetActive(true);

    ShowWeapon(weaponModelId, doubleBlade, job,
               engine::Format("modelID:{0} template:{1}", mainModelID, body.GetOr<std::string>("skllogin")));
    ShowWing(wingModelID);
    // An entrance that starts at 100 blocks drags until 105.
    m_enterFinishTime = engine::Clock::Now() + kEntrance;
    Speak(enterAudioID);
}

void RoleModelShow::ShowWeapon(int model, bool dual, int job, const std::string& body) {
    LuaTable row = RoleRow(model);
    // The default weapon stands in only when a row exists but its model can't be loaded. An id
    // without a row gives a figure with empty hands.
    const auto source = row ? Load(row, kDefaultWeapon, job) : nullptr;
    if (!source) return;
    SceneObject* weapon = engine::Instantiate(source->Root(), {.active = true});
    CommonTools::SetMainLayer(weapon, model);
    // Returns whether the hand exists, not whether something was hung on it: a null `part` still
    // gives true. The caller reports a missing part itself.
    const auto hang = [&](Node* part, const char* hand) {
        Node* found = mRoleModel->node()->DeepFindChild(hand);
        if (!found) LogMgr::LogError("{0} has no point:{1}", body, hand);
        if (found && part) AttachUnscaled(part, found);
        return found != nullptr;
    };
    if (!dual) {
        // Without a hand the weapon would stay loose in the scene.
        if (!hang(weapon->node(), "DM_R_Hand")) engine::Destroy(weapon);
        return;
    }
    // A dual weapon is one template with a part for each hand. Each part is moved to its own hand,
    // and one that fails doesn't stop the other.
    for (const auto& [part, hand] : {std::pair{"DM_R_wuqi01", "DM_R_Hand"}, {"DM_L_wuqi01", "DM_L_Hand"}}) {
        Node* found = weapon->node()->Child(part);
        hang(found, hand);
        if (!found)
            LogMgr::LogError("modelID:{0} template:{1} has no point:{2}", model,
                             row.GetOr<std::string>("skllogin"), part);
    }
    // The parts now hang on the hands, so only their former holder goes, along with a part that
    // found no hand.
    engine::Destroy(weapon);
}

void RoleModelShow::ShowWing(int model) {
    const LuaTable row = RoleRow(model);
    // The point is looked up before the wing is made, so a body without it leaves no loose wing
    // behind.
    Node* back = row ? mRoleModel->node()->DeepFindChild("E_back") : nullptr;
    SceneObject* wing = back ? ResLoader::Make(row.GetOr<std::string>("skllogin")) : nullptr;
    if (!wing) return;
    CommonTools::SetMainLayer(wing, model);
    AttachUnscaled(wing->node(), back);
    wing->SetActive(true);
}

void RoleModelShow::Speak(int sound) {
    auto* source = mRoleModel->GetOrAdd<engine::AudioSource>();
    // With the sound switched off, the figure still gets its source, but no clip is loaded.
    if (!CoreEntry::flags.cfg_bEaxToggle) return;
    const std::string file = SoundMgr::GetAudioPath(sound), number = engine::ToText(sound);
    if (file.empty()) return LogMgr::ConsoleError("无效音效ID:" + number);
    const auto clip = CoreEntry::gResLoader()->Load<engine::AudioClip>(file);
    if (!clip) return LogMgr::ConsoleError("音效配置错误 路径:" + file + "  id" + number);
    source->spatialBlend = 0;
    source->minDistance = 1;
    source->maxDistance = kHeardUpTo;
    source->rolloff = engine::AudioSource::Rolloff::Linear;
    source->clip = clip;
    source->Play();
}

void RoleModelShow::Do3DModleStandbyAni() {
    if (mAnimator) mAnimator->Play(standy);
}

void RoleModelShow::OnDragEvent(SceneObject*, const std::shared_ptr<const engine::PointerEvent>& drag) {
    if (mRoleModel && engine::Clock::Now() >= m_enterFinishTime)
        mRoleModel->node()->Rotate(DragTurn(drag->movement, kTurn));
}
