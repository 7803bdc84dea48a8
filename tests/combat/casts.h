#pragma once
#include <set>
#include <unordered_set>

#include "assets/pools/spawn_pool.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/scene.h"
#include "kit/actors.h"
#include "script/gamedb/game_db_mgr.h"

struct Hit {
    int skill;
    CActorObject* target;
    double time;
};

inline constexpr const char* kCells[] = {
    "VRN_DamageCell",        "VRN_ActionCell",         "VRN_BreakPrepareCell", "VRN_CompositedSkillCell",
    "VRN_FireflyCell",       "VRN_LightningChainCell", "VRN_FrameStopCell",    "VRN_FrameStopCellEx",
    "VRN_CollideDamageCell", "VRN_CurveDamageCell",    "VRN_PositionCell",     "VRN_StealthCell",
    "VRN_ImmuneCell",        "VRN_FocusAttackCell",    "VRN_ThrowCell",        "VRN_SummonCell",
    "VRN_CurveMoveCell",     "VRN_BuffFactoryCell",    "VRN_ForceFactoryCell"};

// A step of a cast that shoots. The arguments add attributes to the element and to its <bullet>, or replace the
// usual ones: of two attributes with the same name, the first one counts.
inline std::string Shots(const std::string& attributes = "", const std::string& bullet = "",
                         const std::string& inside = "") {
    return "<fireFlyAttack " + attributes + R"( prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine"
        fireTime="0.1" flyTime="1" neerDistance="30" bThroughFlag="0" flySpeed="1"><bullet )" +
           bullet + R"( prefab="Skill/VRN_Bullet" angle="0" num="1"/>)" + inside + "</fireFlyAttack>";
}

// Casts whose cells, effects and projectiles are small templates of the test.
class Casts : public Actors {
protected:
    void SetUp() override {
        CommonTools::textEncode = false;
        Actors::SetUp();
        ShipClip("attack", 1);
        ShipClip("reel", 0.5f);
        Pooled("Skill/SkillBase", R"({"class": "VRN_SkillBase"})");
        for (const std::string cell : kCells) Pooled("Skill/Cell/" + cell, R"({"class": ")" + cell + R"("})");
        for (const char* cell : {"VRN_CameraShakeCell", "VRN_CameraZoomCell"})
            Pooled("Skill/Cell/" + std::string(cell),
                   R"({"class": ")" + std::string(cell) +
                       R"(", "fields": {"m_animationCurve": [[0, 1], [0.4, 1]]}})");
        Pooled("Skill/Cell/frameStop", R"({"class": "VRN_FrameStopCell"})");
        for (const char* effect : {"Effect/cast", "Effect/scence/fx_shandianlian", "Effect/scence/fx_shandian"})
            Pooled(effect, "");
        const std::string ball = R"({"class": "SphereCollider", "fields": {"radius": 0.3, "isTrigger": true}})";
        for (const std::string kind : {"VRN_Bullet", "VRN_TanTanLe"})
            ShipFile("Skill/" + kind + ".sceneobject",
                     R"({"tag": "bullet", "components": [{"class": ")" + kind + R"("}, )" + ball + "]}");

        Row("GetCampCfg", 1, "faction2 = 2");  // two camps, enemies of each other
        Row("GetCampCfg", 2, "faction1 = 2");
        player = NewMainPlayer({50, 0, 0});
        CoreEntry::gEventMgr()->AddListener(GE_EVENT_DIE, [this](GameEvent, EventArg event) {
            hits.push_back({event->intParameter, event->goParameter->Get<CActorObject>(), engine::Clock::Now()});
        });
    }

    void Pooled(const std::string& path, const std::string& component) {
        ShipFile(path + ".sceneobject", R"({"tag": "pooled", "components": [)" + component + "]}");
    }

    // Adds a skill with a clip of one second that hits enemies around its caster.
    void Skill(int id, const std::string& cells, const std::string& fields = "") {
        const std::string own = std::to_string(id);
        Row("GetSkillTable", id,
            "id = " + own + ", skillDisplayID = " + own + ", skill_action = '" + own +
                "', subtype = 1, e_type_1 = 1, faction_limit = 4, effect_1 = 1, " + fields);
        Row("GetSkillActionTable", id, "animation = 'attack', skilleffect = 'Effect/cast', skillEfxLength = 0.6");
        Row("GetEffectTable", 1, "range = 2, distance = 10, max_num = 9");
        displays_ += engine::Format(R"(<s skillID="{0}" prefabPath="Skill/SkillBase">{1}</s>)", id, cells);
        ShipFile("Data/skill/SkillClassDisplayDesc.xml", "<root>" + displays_ + "</root>");
        CoreEntry::gGameDBMgr()->loadDatas(0);
    }
    static std::string Damage(const std::string& attributes, const std::string& inside = "") {
        return R"(<damage prefabPath="Skill/Cell/VRN_DamageCell" type="1" )" + attributes + ">" + inside +
               "</damage>";
    }

    Fighter* NewFighter(int faction, engine::Vec3 at, ActorType type = AT_MONSTER) {
        Fighter* actor = NewActor(type, at);
        actor->mFaction = faction;
        actor->m_curHP = 0;  // each hit fires GE_EVENT_DIE, by which the test counts it
        return actor;
    }
    // Casts a skill at some targets. The first one is also selected.
    void Cast(CActorObject& caster, int skill, const std::vector<CActorObject*>& targets = {}) {
        caster.m_TargetList.clear();
        for (const CActorObject* target : targets) caster.m_TargetList.push_back(target->serverID);
        caster.m_SelectTargetObject = targets.empty() ? nullptr : targets.front();
        const StateRequest request = NewState(AS_ATTACK, skill);
        request->HitActor = targets.empty() ? nullptr : targets.front();
        caster.RequestChangeState(request);
        start_ = engine::Clock::Now();
    }

    void Run(double seconds) {
        for (double done = 0; done < seconds - 0.01; done += 0.02) {
            Step();
            for (const auto& object : engine::FindAllTagged("pooled")) seen_.insert(object);
        }
    }
    // Returns the names of all pooled objects that are in use.
    std::string Out() {
        std::string all;
        const auto* pool = engine::FindAny<SpawnPool>();
        for (const auto& object : seen_)
            if (object && pool->IsSpawned(object.Get())) all += object->name + " ";
        return all;
    }
    // Returns the delayed calls that pooled objects still wait for.
    std::string OpenCalls() {
        constexpr const char* kCalls[] = {"Begin",
                                          "Start",
                                          "CastSkill",
                                          "SkillEnd",
                                          "SkillAnimationIsOver",
                                          "AutoLookatTarget",
                                          "RemoveWarning",
                                          "DoAction",
                                          "UpdateShowTime",
                                          "CalculateDamage",
                                          "EndCarryOff",
                                          "DoFocusAction",
                                          "Fire",
                                          "BeginShake",
                                          "EndBlur",
                                          "AutoDestory",
                                          "EnterStealth",
                                          "ExitStealth",
                                          "StartImmune",
                                          "AutoDestoryObject"};
        std::string open;
        for (const auto& object : seen_)
            for (const auto& component :
                 object ? object->Components() : std::vector<engine::Ref<engine::Component>>())
                for (const char* call : kCalls)
                    if (component && component->IsCallPending(call)) open += object->name + "." + call + " ";
        return open;
    }
    std::vector<double> HitTimes() const {
        std::vector<double> times;
        for (const Hit& hit : hits) times.push_back(std::round((hit.time - start_) * 10) / 10);
        return times;
    }

    CPlayerObject* player = nullptr;
    std::vector<Hit> hits;
    std::unordered_set<engine::Ref<engine::SceneObject>> seen_;  // every object that the pool has handed out

private:
    std::string displays_;
    double start_ = 0;
};
