#include "combat/buff_effects.h"

#include "actor/actor_object.h"
#include "actor/base_tool.h"
#include "assets/pools/effect_pools.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "combat/air_motion.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/services/text.h"
#include "navigation/maps/map_mgr.h"

using engine::Vec3;

// ---- the visual effect, which all kinds show

float VRN_BaseBuffEffect::Param(const char* name) const {
    return engine::ParseFloat(effectDesc.GetOr<std::string>(name)).value_or(0);
}

std::vector<VRN_BaseBuffEffect*> VRN_BaseBuffEffect::Others() const {
    std::vector<VRN_BaseBuffEffect*> others;
    if (!owner) return others;
    for (const auto& buff : owner->GetBufflist())
        for (const auto& effect : buff->effects)
            if (const auto& other = *effect; buff.get() != ownerBuff && typeid(other) == typeid(*this))
                others.push_back(effect.get());
    return others;
}

// Returns the effects of the actor's equal buffs, if they share one visual effect.
std::vector<VRN_BaseBuffEffect*> VRN_BaseBuffEffect::Sharing() const {
    if (effectDesc.GetOr<int>("max_over") < 2) return {};
    auto equal = Others();
    std::erase_if(equal, [&](const auto* other) { return other->ownerBuff->mBuffType != ownerBuff->mBuffType; });
    return equal;
}

void VRN_BaseBuffEffect::ShowEffect() {
    GiveBack();
    CActorObject* actor = owner.Get();
    if (!actor || actor->IsDeath()) return;
    // Where players may fight each other, only harmful buffs are shown.
    constexpr int kHarm = 2, kAlwaysShown = 209002;
    if (MapMgr::Instance()->IsPKMode() && effectDesc.GetOr<int>("buff_type") != kHarm &&
        ownerBuff->mBuffType != kAlwaysShown)
        return;
    if (std::ranges::any_of(Sharing(), [](const auto* other) { return bool(other->boneEffect); })) return;
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->Instantiate(
        "Effect/skill/buff/" + effectDesc.GetOr<std::string>("buff_param3"));
    if (!effect) return;
    boneEffect = effect;

    constexpr const char* kPoints[] = {"", "E_top", "E_Spine", "E_Root", "", "E_back"};
    const int index = effectDesc.GetOr<int>("buff_param4");
    const std::string_view point = index >= 0 && index < int(std::size(kPoints)) ? kPoints[index] : "";
    engine::Node* place = point.empty() ? actor->node() : VRN_BaseTool::FindChildTransform(actor->object(), point);
    if (place) {
        effect->node()->SetParent(place);
        effect->node()->SetLocalPosition(Vec3(0));
        effect->node()->SetLocalRotation({1, 0, 0, 0});
    } else {
        effect->node()->SetPosition(actor->GetPosition() + Vec3(0, 0.1f, 0));
        effect->node()->SetRotation({1, 0, 0, 0});
    }
    OnStealth(actor->m_bStealthState);
}

void VRN_BaseBuffEffect::GiveBack() {
    engine::SceneObject* effect = std::exchange(boneEffect, nullptr).Get();
    if (!effect) return;
    if (const auto others = Sharing(); !others.empty())
        others.front()->boneEffect = effect;
    else
        CoreEntry::gGameObjPoolMgr()->Destroy(effect);
}

void VRN_BaseBuffEffect::OnStealth(bool bStealth) {
    CommonTools::SetActiveEx(boneEffect.Get(), !bStealth);
    // The actor shows its effects again when it is no longer hidden.
    if (owner && !owner->mVisiable) CommonTools::SetTagActive(boneEffect.Get(), "effect", false);
}

// ---- what the kinds do to their actor

void VRN_BaseBuffEffect::OnEnter() {
    ShowEffect();
    if (owner) Begin();
}
void VRN_BaseBuffEffect::OnExit() {
    GiveBack();
    if (owner && Others().empty()) End();
}
void VRN_BaseBuffEffect::ReplaceBuff() {
    if (owner) Begin();
}

float VRN_BaseBuffEffect::Left() const { return float(ownerBuff->BuffLife); }
float VRN_BaseBuffEffect::Longest() const {
    float longest = Left();
    for (const auto* other : Others())
        if (!other->IsFinished()) longest = std::max(longest, other->Left());
    return longest;
}

namespace {

// The actor has the size that its newest buff of this kind says.
class VRN_SizeBuffEffect : public VRN_BaseBuffEffect {
    Vec3 ownSize_;  // the actor's size before the first of these buffs

    void Init() override {
        ownSize_ = owner->node()->localScale();
        for (const auto& buff : owner->GetBufflist())
            if (const auto* earlier = buff->GetBuffEffect<VRN_SizeBuffEffect>()) ownSize_ = earlier->ownSize_;
        Begin();  // before the visual effect appears, which would grow with the actor
    }
    void Begin() override { owner->node()->SetLocalScale(Vec3(Param("buff_param"))); }
    void End() override { owner->node()->SetLocalScale(ownSize_); }
    void OnExit() override {
        VRN_BaseBuffEffect::OnExit();
        if (const auto others = Others(); !others.empty())
            static_cast<VRN_SizeBuffEffect*>(others.back())->Begin();
    }
};

// Revives its actor once.
class VRN_RebirthBuffEffect : public VRN_BaseBuffEffect {
    void OnEnter() override {
        ShowEffect();
        events_.On(GE_EVENT_DIE, this, &VRN_RebirthBuffEffect::OnDeath);
    }
    void OnExit() override {
        GiveBack();
        events_.Clear();
    }
    void OnDeath(EventArg event) {
        if (!event || IsFinished() || !owner || event->goParameter != owner->object()) return;
        if (owner->m_curHP > 0) return;  // another buff of this kind has just revived it
        owner->ForceToRevive();
        ownerBuff->FinishEffect();
    }
    Listeners events_;
};

class VRN_InvincibleBuffEffect : public VRN_BaseBuffEffect {
    float Left() const override {
        const float protection = Param("buff_param");
        return protection > 0 ? protection - float(ownerBuff->mLife - ownerBuff->BuffLife)
                              : VRN_BaseBuffEffect::Left();
    }
    void Begin() override { owner->RecoverHealth(Longest() * 0.001f); }
    void End() override { owner->ResetRecoverHealth(); }
};

// Disarms the actor. Only the actor's own timer ends that, not the end of the buff.
class VRN_DisarmBuffEffect : public VRN_BaseBuffEffect {
    void Begin() override {
        auto param = std::make_shared<VRN_DisarmParam>();
        param->keepTime = Longest();
        param->iState = 1;
        owner->OnEnterDisarm(param);
    }
};

class VRN_LimitBuffEffect : public VRN_BaseBuffEffect {
    enum LimitType { kStun = 1, kStop = 2, kSleep = 6, kKnockDown = 9 };
    int m_type = 0;
    std::shared_ptr<VRN_LimitParam> limit;

    void Init() override { m_type = effectDesc.GetOr<int>("limitType"); }
    void Begin() override {
        if (m_type == kStun) {
            auto stun = std::make_shared<VRN_DizzyParam>();
            stun->keepTime = float(ownerBuff->mLife);
            return owner->OnEnterDizzy(stun);
        }
        if (m_type != kStop && (m_type < 4 || m_type > kKnockDown)) return;
        // A renewed buff keeps its object, because the actor's state refers to it.
        if (!limit) limit = std::make_shared<VRN_LimitParam>();
        limit->keepTime = float(ownerBuff->mLife);
        limit->iState = m_type;
        limit->bStopActor = m_type == kStop;
        if (m_type == kSleep) limit->buffid = ownerBuff->mBuffType;
        if (m_type == kKnockDown) {
            limit->originalActor = giver;
            limit->param = Param("buff_param4") * 0.001f;
        }
        owner->OnEnterLimit(limit);
    }
    void OnExit() override {
        GiveBack();
        if (!owner || !limit) return;
        // A throw sets the actor's position in each frame until its own time is over: end it, too.
        auto* flight = m_type == kKnockDown ? owner->Get<VRN_HitFlyMotionBase>() : nullptr;
        if (flight) flight->Stop();
        owner->EndLimit(limit);
    }
    void ReplaceBuff() override {
        if (owner) owner->OnResetTimerState(AS_LIMIT);
        OnEnter();
    }
};

class SheepBuffEffect : public VRN_BaseBuffEffect {
    void Begin() override {
        auto sheep = std::make_shared<VRN_SheepParam>();
        sheep->keepTime = Longest();
        sheep->iState = 1;
        sheep->iResID = engine::TruncToInt(Param("buff_param"));
        owner->OnEnterSheep(sheep);
    }
    void End() override {
        const Vec3 place = owner->GetPosition();
        owner->OnEnterSheep(std::make_shared<VRN_SheepParam>());
        constexpr float kSeconds = 3;
        if (engine::SceneObject* puff = CoreEntry::gGameObjPoolMgr()->Instantiate(
                "Effect/skill/buff/" + effectDesc.GetOr<std::string>("buff_param2")))
            puff->GetOrAdd<VRN_EffectDestroyPool>()->Init(place, kSeconds);
    }
};

class VRN_ScareBuffEffect : public VRN_BaseBuffEffect {
    void Begin() override {
        auto fear = std::make_shared<VRN_FearParam>();
        fear->keepTime = Longest();
        fear->iState = 1;
        fear->minDistance = Param("buff_param");
        fear->maxDistance = Param("buff_param2");
        owner->OnEnterFear(fear);
    }
    void End() override { owner->OnEnterFear(std::make_shared<VRN_FearParam>()); }
};

std::shared_ptr<VRN_BaseBuffEffect> Make(int actionType) {
    switch (BuffEffectType(actionType)) {
        case BuffEffectType::SCALE:
            return std::make_shared<VRN_SizeBuffEffect>();
        case BuffEffectType::REBORN:
            return std::make_shared<VRN_RebirthBuffEffect>();
        case BuffEffectType::LIMIT:
            return std::make_shared<VRN_LimitBuffEffect>();
        case BuffEffectType::RECOVER:
            return std::make_shared<VRN_InvincibleBuffEffect>();
        case BuffEffectType::SHEEP:
            return std::make_shared<SheepBuffEffect>();
        case BuffEffectType::FEAR:
            return std::make_shared<VRN_ScareBuffEffect>();
        case BuffEffectType::DISARM:
        case BuffEffectType::ICE:
        case BuffEffectType::FLAG:
            return std::make_shared<VRN_DisarmBuffEffect>();
        case BuffEffectType::EFFECT:
        case BuffEffectType::STEALTH:
        case BuffEffectType::MAT:
        case BuffEffectType::CHARM:
        case BuffEffectType::ATT:
            return std::make_shared<VRN_BaseBuffEffect>();
        default:
            return nullptr;
    }
}
}  // namespace

std::shared_ptr<VRN_BaseBuffEffect> VRN_BaseBuffEffect::CreateBuffEffect(const LuaTable& desc, Buff& buff) {
    auto effect = desc && buff.mAttack ? Make(desc.GetOr<int>("action_type")) : nullptr;
    if (!effect) return nullptr;
    effect->ownerBuff = &buff;
    effect->owner = buff.mAttack;
    effect->giver = buff.mTarget;
    effect->effectDesc = desc;
    effect->Init();
    return effect;
}
