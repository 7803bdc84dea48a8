#include "actor/player_hp.h"

#include "actor/base_attr.h"
#include "actor/kinds/main_player.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "lua/script_fn.h"

// Returns the id of the title that the actor wears. The scripts store the local player's title; the titles of
// other players are among their attributes.
int WornHeroTitle(const CActorObject& actor) {
    if (actor.IsLocalPlayer()) return ScriptGlobals().GetPath<int>("ModelManager.HeroTitleModel.IDWear");
    return actor.m_BaseAttr ? actor.m_BaseAttr->HeroTitle : 0;
}

VRN_PlayerHP::VRN_PlayerHP(CActorObject* actor) : actor_(actor) {}

::ActorType VRN_PlayerHP::ActorType() const { return actor_->m_ActorType; }
std::int64_t VRN_PlayerHP::MaxHp() const { return actor_->maxHp(); }
std::int64_t VRN_PlayerHP::CurHp() const { return actor_->curHp(); }

float VRN_PlayerHP::HPProgress() const {
    const std::int64_t max = MaxHp();
    return max > 0 ? float(CurHp()) / float(max) : 1;
}

template <class F>
void VRN_PlayerHP::Tell(GameEvent event, F&& fill) {
    Fire(event, [&](EventParameter& p) {
        p.objParameter = shared_from_this();
        fill(p);
    });
}

void VRN_PlayerHP::Update(float elapsed) {
    if (mHPBarHideCount <= 0) return;
    mHPBarHideCount -= elapsed;
    if (mHPBarHideCount > 0) return;
    mHPBarHideCount = 0;
    if (!ComesAndGoes()) return;
    CPlayerObject* player = MainPlayer();
    if (!player || player->m_SelectTargetObject != actor_.Get()) OnRemoveHPBar(false);
}

void VRN_PlayerHP::ShowHPBar(float duration) {
    mHPBarHideCount = std::max(mHPBarHideCount, duration);
    if (mHPBarHideCount > 0) OnCreateHPBar(0);
}

void VRN_PlayerHP::OnCreateHPBar(int bossNormalHP) {
    // No new bar for a dead actor. The bar of a pet shows only its name, and is hidden with the pet.
    if (actor_ && (actor_->IsDeath() || (ActorType() == AT_PET && !actor_->mVisiable))) return;
    Tell(GE_HPBAR_CREATE, [&](EventParameter& p) { p.intParameter = bossNormalHP; });
}

void VRN_PlayerHP::Refresh() { ComesAndGoes() ? OnHPChange() : OnCreateHPBar(0); }

void VRN_PlayerHP::OnRemoveHPBar(bool force) {
    if (force) mHPBarHideCount = 0;
    if (mHPBarHideCount > 0) return;
    Tell(GE_HPBAR_DESTORY, [&](EventParameter& p) { p.intParameter = force; });
}

// For scripts: the client's own bars read the health in each frame.
void VRN_PlayerHP::OnHPChange() {
    Tell(GE_HPBAR_UPDATE, [](EventParameter&) {});
}

void VRN_PlayerHP::OnPetLevelChange() {
    Tell(GE_PET_LEVEL_UPDATE, [](EventParameter&) {});
}

void VRN_PlayerHP::OnNodeChange(engine::SceneObject* go, const std::string& node) {
    Tell(GE_HPBAR_CHANGENODE, [&](EventParameter& p) { p.goParameter = go, p.stringParameter = node; });
}

void VRN_PlayerHP::OnPKModeStatus() {
    Tell(GE_HPBAR_PKSTATUS, [](EventParameter&) {});
}

void VRN_PlayerHP::OnHeroTitleChange(int titleId) {
    Tell(GE_CC_ChangeHeroTitle, [&](EventParameter& p) { p.intParameter = titleId; });
}

void VRN_PlayerHP::OnChangeFaction(int camp) {
    Tell(GE_CC_ChangeFacion, [&](EventParameter& p) { p.intParameter = camp; });
}

void VRN_PlayerHP::OnChangeBelong(int nBelongType, std::int64_t nBelongID) {
    Tell(GE_CC_ChangeBelong,
         [&](EventParameter& p) { p.intParameter = nBelongType, p.longParameter = nBelongID; });
}
