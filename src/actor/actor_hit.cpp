// Hits on an actor, their effects, and its death.
#include "actor/actor_object.h"
#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/base_tool.h"
#include "actor/states/states_behit.h"
#include "assets/pools/effect_pools.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "combat/air_motion.h"
#include "combat/combat_records.h"
#include "combat/tween_position_y.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "engine/objects/single.h"
#include "engine/physics/physics.h"
#include "engine/services/text.h"
#include "engine/show/clip_player.h"
#include "engine/show/curve_animator.h"
#include "engine/show/renderer.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/map_types.h"
#include "script/config/config_data_mgr.h"

using engine::Color;
using engine::SceneObject;
using engine::Vec3;

namespace {

constexpr int kAimsAtEnemies = 4;  // value of "faction_limit": the skill hits enemies
constexpr const char* kBlood = "Effect/skill/hurt/fodder_blood0";
constexpr int kBloods = 5;

SceneObject* ObjectOf(const CActorObject* actor) { return actor ? actor->object() : nullptr; }

LuaTable MapRow() { return ConfigDataMgr::Instance()->Map().GetMapConfig(MapMgr::Instance()->EnterMapId); }

SceneObject* TakeEffect(const std::string& path) { return CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path); }

// Shows the effect on the node for `seconds`. It counts towards the limit of hit effects.
void ShowOn(engine::Node* node, SceneObject* effect, float seconds) {
    effect->node()->SetParent(node);
    effect->node()->SetLocalScale(Vec3(1));
    effect->node()->SetLocalRotation(engine::Quat(1, 0, 0, 0));
    effect->GetOrAdd<VRN_EffectDestroyPool>()->Init(node->position(), seconds);
    CoreEntry::gActorMgr()->AddBehitEffectTime(seconds);
}

float LengthOf(const SceneObject& effect) {
    float length = 0;
    for (const auto& part : effect.AllBelow<engine::CurveAnimator>())
        length = std::max(length, part->delay + part->duration);
    return length > 0.001f ? length : 1.5f;
}

}  // namespace

// ---- hits

void CActorObject::OnSkillBeHit(std::shared_ptr<VRN_BehitParam> behitParam) {
    if (!behitParam || !behitParam->damgageInfo) return;
    const auto damage = behitParam->damgageInfo;
    const int skillID = damage->skillID;
    const ActorRef attacker = damage->attackActor, behit = damage->behitActor;
    if (!OnDamage(behitParam->hp, skillID, behit && behit->IsMainPlayer(), behitParam)) return;

    const LuaTable row = GetCurSkillDesc(skillID);
    const bool reels = row.GetOr<int>("faction_limit") == kAimsAtEnemies;
    if (reels && m_isRecoverHealth) return;
    if (row) OnPlayBehitEfx(skillID);
    if (behit && behit->m_ActorType == AT_BOSS)
        GetEffect("Effect/skill/dun/yinbao_02", behit->m_behitEfxTransform.Get());
    else if (behit && behit->m_ActorType == AT_MONSTER)
        GetEffect("Effect/skill/dun/yinbao_01", behit->m_behitEfxTransform.Get());
    if (!reels) return;
    const LuaTable map = MapRow();
    if (!map || (map.GetOr<int>("escape") == 1 && m_ActorType == AT_MONSTER)) return;

    if (m_behitParam && m_behitParam != behitParam) m_behitParam->clean();
    m_behitParam = behitParam;
    const StateRequest request = NewState(AS_BEHIT, skillID);
    request->AttackActor = attacker;
    if (RequestChangeState(request)) return;
    if (auto* state = State<BehitState>()) state->PlayBehitSound(this, attacker.Get(), row);
}

bool CActorObject::OnDamage(int hp, int skillID, bool bIsMainPlayer,
                            const std::shared_ptr<VRN_BehitParam>& behitParam) {
    if (!behitParam || !behitParam->damgageInfo) return false;
    const auto damage = behitParam->damgageInfo;
    const ActorRef attacker = damage->attackActor;
    if (!attacker) return false;
    const auto tell = [&](GameEvent ge) {
        Fire(ge, [&](EventParameter& p) {
            p.intParameter = skillID;
            p.goParameter = object();
            p.objParameter = engine::Value(this);
            p.goParameter1 = ObjectOf(attacker.Get());
            p.objParameter1 = engine::Value(attacker.Get());
        });
    };
    if (hp < 0) tell(GE_EVENT_CURE);
    if (hp > 0 && m_isRecoverHealth) return false;
    if (__builtin_sub_overflow(m_curHP, std::int64_t(hp), &m_curHP))
        m_curHP = hp > 0 ? std::numeric_limits<std::int64_t>::min() : std::numeric_limits<std::int64_t>::max();
    if (m_curHP <= 0) tell(GE_EVENT_DIE);
    if (damage->IsClient) return true;

    DoDamage(hp, bIsMainPlayer, behitParam);
    Fire(GE_DAMAGE_CHANGE, [&](EventParameter& p) {
        p.intParameter = m_nEntity;
        p.intParameter1 = static_cast<int>(m_curHP);
        p.intParameter2 = hp;
        p.goParameter = object();
        p.objParameter = engine::Value(this);
        p.goParameter1 = ObjectOf(attacker.Get());
        p.objParameter1 = engine::Value(attacker.Get());
        p.objParameter2 = engine::Value(behitParam);
    });
    if (behitParam->displayType == DDT_DOUBLE)
        Fire(GE_EVENT_DOUBLEDAMAGE, [&](EventParameter& p) {
            CActorObject* behit = damage->behitActor.Get();
            p.intParameter = damage->skillID;
            p.intParameter1 = static_cast<int>(m_curHP);
            p.intParameter2 = hp;
            p.goParameter = ObjectOf(attacker.Get());
            p.objParameter = engine::Value(attacker.Get());
            p.goParameter1 = ObjectOf(behit);
            p.objParameter1 = engine::Value(behit);
        });
    if (!IsDeath()) return true;
    OnDead(skillID, attacker.Get(), behitParam);
    return false;
}

void CActorObject::DoSuck(const std::shared_ptr<VRN_BehitParam>& behitParam) {
    if (behitParam && behitParam->damgageInfo)
        OnDamage(behitParam->hp, behitParam->damgageInfo->skillID, IsMainPlayer(), behitParam);
}

void CActorObject::Suicide() {
    auto damage = std::make_shared<VRN_DamageParam>();
    damage->attackActor = damage->behitActor = this;
    auto hit = std::make_shared<VRN_BehitParam>();
    hit->hp = engine::TruncToInt(double(maxHp()));
    hit->damgageInfo = damage;
    OnDamage(hit->hp, 0, true, hit);
}

// Players and bosses refuse the hit state, but are knocked back all the same.
void CActorObject::OnHitBack(CActorObject* attack, int MotionSpeed, float PosX, float PosY, float MotionTime) {
    if (IsDeath()) return;  // a thrown body must still land, and a revived actor must not be carried away
    // The actor would end elsewhere than the server has it if it still dashed or was pulled. A thrown actor falls.
    const auto* flight = Get<TweenPositionY>();  // stays after the throw, disabled
    flight && flight->enabled() ? FallDown() : EndPulls(*this);
    const Vec3 from = GetPosition();
    const Vec3 end = VRN_BaseTool::GetLineReachablePos(from, {PosX, from.y, PosY});
    const StateRequest request = NewState(AS_BEHIT);
    request->IsHitBack = true;
    request->AttackActor = attack;
    RequestChangeState(request);
    if (auto* state = State<BehitState>())
        state->OnBehitMove(engine::Distance(from, end), MotionTime, end, engine::Normalized(end - from),
                           MotionSpeed);
}

void CActorObject::RecoverHealth(float protectTime) {
    m_isRecoverHealth = true;
    RestartCall<&CActorObject::ResetRecoverHealth>(protectTime);
}
void CActorObject::ResetRecoverHealth() {
    CancelCalls<&CActorObject::ResetRecoverHealth>();
    m_isRecoverHealth = false;
}

bool CActorObject::IsHitDownState() { return curActorState() == AS_BEHIT && State<BehitState>()->IsHitDown(); }

// ---- death

void CActorObject::OnDead(int skillID, CActorObject* attackObj, std::shared_ptr<VRN_BehitParam> behitParam) {
    const auto damage = behitParam ? behitParam->damgageInfo : nullptr;
    const ActorRef attacker = damage ? damage->attackActor : ActorRef();
    if (auto* state = State<BehitState>(); state && attacker)
        state->PlayBehitSound(this, attacker.Get(), GetCurSkillDesc(skillID));

    const StateRequest request = NewState(AS_DEATH, skillID);
    request->AttackActor = attackObj;
    if (RequestChangeState(request) && damage) {
        if (attacker) FaceTo(attacker->GetPosition());
        Fire(GE_EVENT_KILL, [&](EventParameter& p) {
            p.intParameter = skillID;
            p.goParameter = ObjectOf(attacker.Get());
            p.objParameter = engine::Value(this);
            p.goParameter1 = ObjectOf(damage->behitActor.Get());
            p.objParameter1 = engine::Value(attacker.Get());
        });
    }
    if (IsRiding()) GetDownHorse(true);
    if (IsWing()) {
        if (auto* body = Get<engine::ClipPlayer>()) body->Play(StateParameter::ANI_NAME_DIE);
        if (auto* wing = mWing->Get<engine::ClipPlayer>()) wing->StopAll();
    }
    if (behitParam) behitParam->clean();
}

void CActorObject::LieDead() {
    const StateRequest request = NewState(AS_DEATH);
    request->isKnown = true;
    RequestChangeState(request);
}

// ---- hit effects; ActorObjectMgr limits their number

void CActorObject::OnPlayBehitEfx(int skillID) {
    if (engine::Node* attach = GetBehitEfxTransform(skillID)) {
        const LuaTable row = GetCurSkillDesc(skillID);
        if (!row || IsHiddenBy(HiddenBy::DisplayLimit) || CoreEntry::gActorMgr()->BehitEffectLimit()) return;
        std::string paths = row.GetOr<std::string>("pfx_hurt");
        if (paths.empty() && row.GetOr<int>("faction_limit") == 2) paths = "Effect/skill/hurt/fx_beiji03";
        if (row.GetOr<int>("behitEfxPos") == 0) attach = node();
        if (!paths.empty())
            for (const auto& path : engine::Split(paths, ';'))
                if (SceneObject* effect = TakeEffect(std::string(path))) ShowOn(attach, effect, LengthOf(*effect));
    } else {
        LogMgr::LogError("can't find behit efx attach transform");
    }
    if (m_ActorType != AT_MONSTER && m_ActorType != AT_BOSS) return;
    if (SceneObject* blood = TakeEffect(kBlood + engine::ToText(engine::Random::Int(1, kBloods + 1))))
        blood->GetOrAdd<VRN_EffectDestroyPool>()->Init(VRN_BaseTool::OnGround(GetPosition()), 1.5f);
}

void CActorObject::GetEffect(const std::string& path, engine::Node* obj) {
    if (!obj || !map_types::ShowsShields(MapRow().GetOr<int>("type")) ||
        CoreEntry::gActorMgr()->BehitEffectLimit())
        return;
    if (SceneObject* effect = TakeEffect(path)) ShowOn(obj, effect, 7);
}

void CActorObject::PreloadCommonObj() {
    for (int i = 1; i <= kBloods; ++i)
        CoreEntry::gGameObjPoolMgr()->Destroy(TakeEffect(kBlood + engine::ToText(i)));
}

// Returns the node for hit effects. It is chosen once, by the first skill whose row names a place or is missing.
// Null before that.
engine::Node* CActorObject::GetBehitEfxTransform(int skillID) {
    if (m_behitEfxTransform) return m_behitEfxTransform.Get();
    const auto take = [this](std::initializer_list<const char*> names) {
        m_behitEfxTransform = node();
        for (const char* name : names)
            if (engine::Node* found = VRN_BaseTool::FindChildTransform(object(), name)) {
                m_behitEfxTransform = found;
                break;
            }
    };
    const LuaTable row = GetCurSkillDesc(skillID);
    const int place = row.GetOr<int>("behitEfxPos");
    if (!row)
        take({});
    else if (place == 1)
        take({"E_Root"});
    else if (place == 2)
        take({"DM_mount", "Bip01"});
    return m_behitEfxTransform.Get();
}

Vec3 CActorObject::GetBehitEfxPosition() {
    for (const char* name : {"E_Spine", "Bip001", "Bip01", "Bone001"})
        if (!m_behitEfxPosition) m_behitEfxPosition = VRN_BaseTool::FindChildTransform(object(), name);
    if (!m_behitEfxPosition) m_behitEfxPosition = node();
    return m_behitEfxPosition->position();
}

// ---- flash of a hit actor, and other changes to its materials

namespace {

constexpr const char* kBrightenColor = "_fBrightenColor";
constexpr Color kBright{0.7f, 0.7f, 0.7f, 0.5f};

// The bright material that flashing actors get a copy of.
struct BrightMaterial : engine::Single<BrightMaterial> {
    std::shared_ptr<engine::Material> material =
        std::make_shared<engine::Material>(engine::Shader::Find("OrvekMobile/Character"));
    void Init() { material->Set(kBrightenColor, engine::Value(kBright)); }
};

std::shared_ptr<engine::Shader> FindShader(const std::string& name) {
    auto shader = engine::Shader::Find(name);
    if (!shader) LogMgr::Log("can't find shader: {0}", name);
    return shader;
}

// Calls `fn` with the material of each slot. A shared material is copied first, so that only this actor changes.
template <class F>
void EachMaterial(const std::vector<engine::Ref<engine::SkinnedRenderer>>& meshes, F&& fn) {
    for (const auto& mesh : meshes)
        for (std::size_t i = 0; mesh && i < mesh->materials.size(); ++i)
            if (const auto material = mesh->OwnMaterial(i)) fn(*material, *mesh, i);
}

}  // namespace

std::shared_ptr<engine::Material> CActorObject::BehitBrightenMaterial() {
    return BrightMaterial::Instance()->material;
}

void CActorObject::SetBrightenShader() {
    if (mIsBehitBrighten || m_allSkinnedMesh.size() != 1 || !m_allSkinnedMesh[0]) return;
    auto& materials = m_allSkinnedMesh[0]->materials;
    if (materials.empty() || !materials[0]) return;
    mIsBehitBrighten = true;
    mDefaultMaterial = materials[0];
    materials[0] = BehitBrightenMaterial()->Copy();  // a copy for the actor's texture
    materials[0]->Set("_MainTex", mDefaultMaterial->Get("_MainTex"));
}

void CActorObject::CancelBrightenShader() {
    if (!mIsBehitBrighten || m_allSkinnedMesh.size() != 1) return;
    mIsBehitBrighten = false;
    if (m_allSkinnedMesh[0]) m_allSkinnedMesh[0]->materials[0] = std::move(mDefaultMaterial);
}

void CActorObject::SetBrightenColor() {
    CancelBrightenShader();  // when a flash ends, it brings back the material from before
    EachMaterial(m_allSkinnedMesh,
                 [](engine::Material& m, auto&, auto) { m.Set(kBrightenColor, engine::Value(kBright)); });
}

void CActorObject::CancleBrightenColor() {
    CancelBrightenShader();
    EachMaterial(m_allSkinnedMesh, [](engine::Material& m, auto&, auto) {
        m.Remove(kBrightenColor);
        m.Set("fRimLightRampColor", engine::Value(Color{0, 0, 0, 0.5f}));
    });
    BehitBrightenMaterial()->Set("fRimLightScale", 1.0f);
}

bool CActorObject::ChangeShader(const std::string& shaderPath) {
    const auto shader = FindShader(shaderPath);
    if (!shader) return false;
    EachMaterial(m_allSkinnedMesh, [&](engine::Material& m, auto&, auto) {
        m.shader = shader;
        m.SetColor({1, 1, 1, 1});
    });
    return true;
}

bool CActorObject::AddShader(const std::string& shaderPath) {
    const auto shader = FindShader(shaderPath);
    if (!shader) return false;
    EachMaterial(m_allSkinnedMesh, [&](engine::Material& m, engine::Renderer& mesh, std::size_t slot) {
        if (slot != 0) return;
        if (mesh.materials.size() > 1) m.shader = shader;
        m.SetColor({1, 0.3f, 0.3f, 1});
    });
    return true;
}

bool CActorObject::RemoveShader(const std::string& shaderPath) {
    if (!FindShader(shaderPath)) return false;
    EachMaterial(m_allSkinnedMesh, [&](engine::Material& m, engine::Renderer& mesh, std::size_t slot) {
        if (slot == 0 && mesh.materials.size() > 1) m.shader = nullptr;
    });
    return true;
}

void CActorObject::RemoveShader() {
    CancelCalls("RemoveShader");
    RemoveShader("Ulmo/VNContour");
}

bool CActorObject::CancelCollider() {
    for (const auto& collider : m_allCollider)
        if (collider) collider->SetEnabled(false);
    return true;
}
