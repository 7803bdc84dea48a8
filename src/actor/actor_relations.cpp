// An actor's attributes from the server, its friends and enemies, and its revival.
#include "actor/actor_object.h"
#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/numbers.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "assets/pools/effect_pools.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/show/clip_player.h"
#include "features/social/guild_data.h"
#include "messages/scene.h"
#include "script/config/config_data_mgr.h"
#include "script/gamedb/game_db_mgr.h"

// ---- attributes

void CActorObject::UpdateAttr(const std::vector<std::shared_ptr<MsgData_sClientAttr>>& attrs) {
    BaseAttr& attr = Attr();
    const auto hp = attr.CurHP();
    const int level = attr.Level();
    for (const auto& change : attrs) {
        if (!change) continue;
        const int type = BaseAttr::GetBasicAttrTypeFromStatType(change->AttrType);
        if (type == BaseAttrType::CurHP) m_curHP = engine::TruncToInt64(change->AttrValue);
        if (type != BaseAttrType::Unkonw)
            attr.SetBasicAttrValue(type, change->AttrValue);
        else
            OnUpdateOtherAttr(change->AttrType, change->AttrValue);
    }
    if (!mHealth) return;
    if (attr.Level() != level) {
        mHealth->OnCreateHPBar(0);
        if (IsRiding()) mHealth->OnNodeChange(object(), "Wing_E_top");
    } else if (attr.CurHP() != hp) {
        mHealth->OnHPChange();
    }
}

// ---- friend or enemy

namespace {

enum CampRelation { kNeutral = 0, kFriend = 1, kEnemy = 2 };

int RelationOf(int faction1, int faction2) {
    return ConfigDataMgr::Instance()->Common().GetCampRelation(faction1, faction2);
}

}  // namespace

bool CActorObject::IsSameCamp() {
    constexpr int kFirstCamp = 14, kLastCamp = 16;
    return mFaction >= kFirstCamp && mFaction <= kLastCamp && mFaction == PlayerData::Instance()->BaseAttr.Faction;
}

bool CActorObject::IsSkillAim(int AimType, CActorObject* target) {
    if (!target) return false;
    switch (AimType) {
        case SkillFactionType::FACTION_SELF:
            return target == this;
        case SkillFactionType::FACTION_FRIEND:
            return RelationOf(mFaction, target->mFaction) == kFriend;
        case SkillFactionType::FACTION_ENEMY:
            return IsAimActorType(target);
        case SkillFactionType::FACTION_NEUTRAL:
            return RelationOf(mFaction, target->mFaction) == kNeutral;
        default:
            return false;
    }
}

bool CActorObject::IsAimActorType(CActorObject* target) {
    return target && IsAimActorType(mFaction, target->mFaction);
}
bool CActorObject::IsAimActorType(int faction1, int faction2) { return RelationOf(faction1, faction2) == kEnemy; }

bool CActorObject::CheckBelong(CActorObject* target) {
    return !target || target->mBelongType != Belong_Guild || target->mBelongID == 0 ||
           target->mBelongID == PlayerData::Instance()->GuildData().GuildID();
}

// ---- revival

void CActorObject::StartRevive() {
    ForceToRebirth();
    ForceToRevive();
}

void CActorObject::ForceToRebirth() {
    if (!IsMainPlayer()) return;
    engine::SceneObject* effect =
        CoreEntry::gGameObjPoolMgr()->InstantiateEffect("Effect/skill/buff/fx_buff_fuhuo");
    if (effect) effect->GetOrAdd<VRN_EffectDestroyPool>()->Init(GetPosition(), 2);
}

void CActorObject::ForceToRevive() {
    if (mHealth) mHealth->OnResetHP();
}

void CActorObject::DoRevive() {
    if (!RequestChangeState(NewState(AS_STAND, 1))) return;
    Recover(true);
    if (mHealth) mHealth->OnResetHP();
}

void CActorObject::GetUp() {
    VRN_EnterState(NewState(AS_STAND, 1));
    Recover(false);
}

void CActorObject::Recover(bool needResetPos) {
    CoreEntry::gActorMgr()->AddActorObj(this);
    if (!m_bStealthState) SetHidden(HiddenBy::Stealth, false);
    RecoverCollider();
    if (mVisiable) ShowBlobShadow();
    // The death has stopped the clip of the wing.
    if (auto* wing = mWing ? mWing->Get<engine::ClipPlayer>() : nullptr)
        if (wing->playOnWake && !wing->IsPlaying()) wing->Play();
    SetCurHp(maxHp());
    m_curHP = maxHp();
    if (IsMainPlayer()) {
        const auto& start = CoreEntry::gGameDBMgr()->PlayerSpawnPoint();
        if (needResetPos && start && start->pos != engine::Vec3(0)) SetPosition(start->pos);
        if (m_actorAI) m_actorAI->object()->SetActive(true);
        Fire(GE_UPDATE_CAMERA_POSITION_IMMEDIATE);
        if (m_actorAI) m_actorAI->SetEnabled(false);
    }
    ClearAllSkillCD();
    Fire(GE_EVENT_REBORN, [this](EventParameter& p) {
        p.goParameter = object();
        p.objParameter = engine::Value(this);
        p.intParameter = -1;
    });
}
