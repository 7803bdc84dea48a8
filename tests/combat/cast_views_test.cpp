// What players see of a cast: effects, marks, projectiles, allies, and where actors end up. Each kind of step is
// cast by another player or a boss, as the server reports it: on level ground, on a slope far away, and while the
// caster begins another cast, or the same again. Then the local player casts it, too. It must always look the
// same.
#include <map>

#include "actor/actor_object_mgr.h"
#include "actor/base_tool.h"
#include "actor/kinds/other_player.h"
#include "casts.h"
#include "engine/physics/physics.h"
#include "kit/map_world.h"
#include "messages/skills.h"

namespace {

using engine::Vec3;

// Something that is visible for a while. Places are relative to where the caster stood: to its right, above the
// ground, and ahead.
struct View {
    std::string name;
    double from = 0, to = 0;  // seconds since the cast began
    Vec3 first{0}, last{0}, size{1};
    auto Key() const { return std::tuple(name, std::round(first.x), std::round(first.z), from); }
};

struct Case {
    const char* name;
    std::string cells;
    std::vector<View> views;  // actors are listed only when they have moved
    std::string area = "range = 2, distance = 10";
    ActorType caster = AT_REMOTE_PLAYER;
    bool staysLevel = false;  // also on a slope
    std::string length = "skillEfxLength = 2.5";
};

constexpr double kEnd = 3;  // seconds that each cast is watched

class CastViews : public Casts {
protected:
    void SetUp() override {
        Casts::SetUp();
        ShipClip("dash", 1);
        ShipFile("Effect/glow.sceneobject", R"({"tag": "shown"})");
        ShipFile("Effect/scence/fx_shandian.sceneobject", R"({"tag": "shown"})");
        for (const char* mark : {"fx_yujing_yuan", "fx_yujing_changfang", "fx_yujing_shanxing"})
            ShipFile("Effect/skill/remain/" + std::string(mark) + ".sceneobject",
                     R"({"tag": "shown", "children": [{"name": "liquan", "tag": "shown"}]})");
        Pooled("Skill/Cell/VRN_PositionCell", R"({"class": "VRN_PositionCell"},
            {"class": "SphereCollider", "fields": {"radius": 0.5, "isTrigger": true}})");
        constexpr int kSize = 700;
        ShipFile("Data/MapData/open.bytes", GridFile(kSize, kSize, 1, std::string(kSize * kSize, '\0')));
        ShipFile("Data/MapData/1.xml", "<root/>");
        Row("GetMapCfg", 1, "path = 'open'");
        Row("GetModel", 900, engine::Format("skl = '{0}', type = 2", kModel));
        MapMgr::Instance()->EnterMapId = 1;
        VRN_SceneDataMgr::Instance()->LoadSceneData();
        hill_ = engine::NewObject("Hill");
        hill_->layer = engine::LayerOf("ground");
        auto* slope = hill_->Add<engine::HeightCollider>();
        slope->columns = 2;
        slope->cell = kSize;
        slope->heights = {0, 0.1f * kSize, 0.25f * kSize, 0.35f * kSize};
    }

    // `next`: the skill that the caster casts half a second later; 0: none.
    std::vector<View> Watch(int skill, ActorType type, bool onHill = false, int next = 0) {
        hill_->SetActive(onHill);
        Step();
        const Vec3 start = Ground(onHill ? Vec3(600, 0, 600) : Vec3(50, 0, 50));
        turn_ = engine::FromEuler({0, onHill ? 90 : 0, 0});
        CActorObject* caster = player;
        if (type == AT_REMOTE_PLAYER) caster = NewActor<VRN_COtherPlayer>(type);
        if (type == AT_BOSS) caster = NewFighter(1, start, type);
        caster->SetPosition(start);
        caster->node()->SetRotation(turn_);
        caster->mFaction = 1;
        Fighter* target = NewFighter(2, Ground(start + turn_ * Vec3(0, 0, 6)));
        NewFighter(2, Ground(start + turn_ * Vec3(3, 0, 8)));
        Step();

        began_ = engine::Clock::Now(), start_ = start;
        views_.clear(), shown_.clear();
        std::map<engine::SceneObject*, std::string> actors{{caster->object(), "caster"},
                                                           {target->object(), "target"}};
        for (const auto& [actor, name] : actors) See(*actor, name);
        if (type == AT_LOCAL_PLAYER) {
            player->SelectTarget(target);
            player->OnCastSkill(skill);
        } else {
            Report(*caster, *target, skill);
        }
        while (engine::Clock::Now() - began_ < kEnd) {
            Step();
            if (next && engine::Clock::Now() - began_ > 0.5) Report(*caster, *target, std::exchange(next, 0));
            const auto before = std::exchange(shown_, {});
            const auto see = [&](engine::SceneObject& object, const std::string& name) {
                if (const auto found = before.find(&object); found != before.end()) shown_.insert(*found);
                See(object, name);
            };
            for (const auto& [actor, name] : actors) see(*actor, name);
            for (const auto& effect : engine::FindAllTagged("shown"))
                see(*effect, effect->name.substr(0, effect->name.find('(')));
            for (const auto& shot : engine::FindAllTagged("bullet")) see(*shot, "shot");
            for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors())
                if (actor && actor->m_bSummonMonster && !actor->IsDeath()) see(*actor->object(), "ally");
        }
        std::erase_if(views_, [](const View& v) {
            return (v.name == "caster" || v.name == "target") && engine::Distance(v.first, v.last) < 0.1f;
        });
        std::ranges::sort(views_, {}, &View::Key);
        for (const auto& actor : std::vector(CoreEntry::gActorMgr()->GetAllActors()))
            if (actor && actor.Get() != player) engine::DestroyNow(actor->object());
        Step(1.5);
        return views_;
    }

    static constexpr int kNext = 999;  // the other cast shows nothing

private:
    static Vec3 Ground(Vec3 at) { return {at.x, VRN_BaseTool::GroundToWalkOn(at).value_or(0), at.z}; }

    // The server reports a cast.
    static void Report(const CActorObject& caster, const CActorObject& target, int skill) {
        auto cast = std::make_shared<MsgData_sCastBegan>();
        cast->CasterID = caster.serverID, cast->TargetID = target.serverID, cast->SkillID = skill;
        cast->CasterPosX = int(std::round(caster.GetPosition().x * 1000));
        cast->CasterPosY = int(std::round(caster.GetPosition().z * 1000));
        Fire(GE_SC_OTHER_CASTSKILL_BEGIN, cast);
    }

    void See(engine::SceneObject& object, const std::string& name) {
        const Vec3 at = object.node()->position(),
                   place = glm::inverse(turn_) * Vec3(at.x - start_.x, at.y - Ground(at).y, at.z - start_.z);
        const double time = engine::Clock::Now() - began_;
        const auto [found, isNew] = shown_.try_emplace(&object, views_.size());
        if (isNew) views_.push_back({name, time, time, place, place});
        View& view = views_[found->second];
        if (view.to == view.from) view.size = object.node()->localScale();  // set in its first frames
        view.to = time;
        view.last = place;
    }

    engine::Ref<engine::SceneObject> hill_;
    std::vector<View> views_;
    std::map<engine::SceneObject*, std::size_t> shown_;  // indices in `views_`
    double began_ = 0;
    Vec3 start_{0};
    engine::Quat turn_{1, 0, 0, 0};  // the direction in which the caster looks
};

std::string Text(const std::vector<View>& views) {
    std::ostringstream text;
    const auto number = [](double n, int parts) { return std::round(n * parts) / parts + 0.0; };
    const auto add = [&](Vec3 v) {
        text << ", {" << number(v.x, 10) << ", " << number(v.y, 10) << ", " << number(v.z, 10) << "}";
    };
    for (const View& v : views) {
        text << "{\"" << v.name << "\", " << number(v.from, 100) << ", " << number(v.to, 100);
        add(v.first), add(v.last);
        if (v.size != Vec3(1)) add(v.size);
        text << "},\n";
    }
    return text.str();
}

void ExpectSame(const std::vector<View>& views, const std::vector<View>& expected, float far) {
    SCOPED_TRACE("seen:\n" + Text(views) + "expected:\n" + Text(expected));
    ASSERT_EQ(views.size(), expected.size());
    for (std::size_t i = 0; i < views.size(); ++i) {
        const View &view = views[i], &other = expected[i];
        EXPECT_EQ(view.name, other.name);
        EXPECT_NEAR(view.from, other.from, 0.05) << view.name;
        EXPECT_NEAR(view.to, other.to, 0.11) << view.name;
        EXPECT_LT(engine::Distance(view.first, other.first), far) << view.name;
        EXPECT_LT(engine::Distance(view.last, other.last), far) << view.name;
        EXPECT_LT(engine::Distance(view.size, other.size), 0.1f) << view.name;
    }
}

// The same again half a second later.
std::vector<View> Twice(std::vector<View> views) {
    for (View again : std::vector(views)) {
        again.from += 0.52;
        again.to = std::min(kEnd, again.to + 0.52);
        views.push_back(again);
    }
    std::ranges::sort(views, {}, &View::Key);
    return views;
}

std::string Cell(const std::string& element, const std::string& cell, const std::string& attributes,
                 const std::string& inside = "") {
    return "<" + element + " prefabPath=\"Skill/Cell/" + cell + "\" " + attributes + ">" + inside + "</" +
           element + ">";
}
std::string Shot(const std::string& attributes, const std::string& bullet = "VRN_Bullet",
                 const std::string& more = "") {
    return Shots(R"(flyTime="1.5" )" + attributes, engine::Format(R"(prefab="Skill/{0}" {1})", bullet, more));
}
std::string Allies(int count, int place) {
    return Cell("summonCell", "VRN_SummonCell", engine::Format("posType=\"{0}\"", place),
                engine::Format(R"(<npc npcID="900" count="{0}" dis="2" lifeTime="2" summonType="1"/>)", count));
}
std::string Effect(const std::string& attributes) {
    return Cell("actionCell", "VRN_ActionCell", R"(name="" )" + attributes, R"(<efx value="Effect/glow"/>)");
}
// An effect that stays at the place of the cast, which this cell moves.
std::string Moved(const std::string& attributes, const std::string& inside = "") {
    return Cell("positionCell", "VRN_PositionCell", attributes, inside) + Effect(R"(shouldAttachToOwner="0")");
}

TEST_F(CastViews, AreTheSameFarAwayAndDuringAnotherCast) {
    const Case cases[] = {
        {"an effect on the caster", Effect(R"(delayTime="0.2")"), {{"glow", 0.26, 2.74, {0, 0, 0}, {0, 0, 0}}}},
        {"an aimed shot", Shot(R"(bThroughFlag="0")"), {{"shot", 0.12, 0.64, {0, 1.3, 0}, {0, 1.3, 5.2}}}},
        {.name = "a level shot",
         .cells = Shot(R"(bThroughFlag="1")"),
         .views = {{"shot", 0.12, 1.64, {0, 1.3, 0}, {0, 1.3, 15.2}}},
         .staysLevel = true},
        {"a homing shot",
         Shot(R"(bThroughFlag="0")", "VRN_Bullet", R"(bTraceTarget="1")"),
         {{"shot", 0.12, 0.64, {0, 1.3, 0}, {0, 1.3, 5.2}}}},
        {"a homing arc",
         Shot(R"(bThroughFlag="0" projectile="60")", "VRN_Bullet", R"(bTraceTarget="1")"),
         {{"shot", 0.12, 0.7, {0, 1.3, 0}, {0, 1.5, 5.3}}}},
        {"an arc", Shot(R"(bThroughFlag="0" projectile="60")"), {{"shot", 0.12, 0.74, {0, 1.3, 0}, {0, 2, 5.4}}}},
        {"a homing shot that flies on",
         Shot(R"(bThroughFlag="1")", "VRN_Bullet", R"(bTraceTarget="1")"),
         {{"shot", 0.12, 1.64, {0, 1.3, 0}, {0, 1.3, 15.2}}}},
        {"a fan of shots",
         Cell("fireFlyAttack", "VRN_FireflyCell",
              R"(firePosObj="E_Spine" fireTime="0.1" flyTime="1" neerDistance="30" flySpeed="1" bThroughFlag="1")",
              R"(<bullet prefab="Skill/VRN_Bullet" num="2" angle="40"/>)"),
         {{"shot", 0.12, 1.12, {0, 1.3, 0}, {3.4, 1.3, 9.4}},
          {"shot", 0.12, 1.12, {0, 1.3, 0}, {-6.4, 1.3, 7.7}}}},
        {"a leaping shot",
         Shot(R"(bThroughFlag="0" TanTanLeCount="2" TanTanLeDis="5")", "VRN_TanTanLe"),
         {{"shot", 0.12, 1.02, {0, 1.3, 0}, {2.7, 1.3, 7.7}}}},
        {"an ally beside the caster", Allies(1, 0), {{"ally", 0.04, 2.04, {2, 0, 0}, {2, 0, 0}}}},
        {"an ally ahead", Allies(1, 1), {{"ally", 0.04, 2.04, {0, 0, 2}, {0, 0, 2}}}},
        {"allies behind",
         Allies(3, 2),
         {{"ally", 0.04, 2.04, {-2, 0, -2}, {-2, 0, -2}},
          {"ally", 0.04, 2.04, {0, 0, -2}, {0, 0, -2}},
          {"ally", 0.04, 2.04, {2, 0, -2}, {2, 0, -2}}}},
        {"an ally at the target", Allies(1, 6), {{"ally", 0.04, 2.04, {0, 0, 6}, {0, 0, 6}}}},
        {"lightning",
         R"(<damage prefabPath="Skill/Cell/VRN_LightningChainCell" type="1" hitTime="0.1"/>)",
         {{"fx_shandian", 0.14, 0.86, {0, 1.3, 0}, {0, 1.3, 0}},
          {"fx_shandian", 0.42, 1.16, {0, 1.3, 6}, {0, 1.3, 6}}}},
        {"a rolling effect",
         Moved(R"(speed="10")", R"(<point z="1"/><point z="9"/><point x="4" z="9"/>)"),
         {{"glow", 0.04, 2.22, {0, 0, 1.2}, {4, 0, 9}}}},
        {"a boomerang",
         Moved(R"(speed="7")", R"(<point y="1"/><point y="1" z="9" skipWhenTouch="1"/>
                                  <point x="-2" y="1" z="1" skipWhenTouch="1"/><point x="2" y="1"/>)"),
         {{"glow", 0.04, 2.22, {0, 1, 0.1}, {2, 1, 0}}}},
        {"widening circles",
         Moved("", R"(<point y="1"/><rotation speed="3" beginRadius="1" endRadius="3" duration="4"/>)"),
         {{"glow", 0.04, 2.22, {-0.1, 1, -1}, {-0.7, 1, -2}}}},
        {"blades around the target",
         Moved(R"(attachToActor="1" syncRotation="1" attachOffsetY="1")",
               R"(<rotation speed="0.5" beginRadius="4" endRadius="4" duration="4"/>)"),
         {{"glow", 0.04, 2.22, {0, 1, 2}, {-3.6, 1, 4.2}}}},
        {"an effect before the target",
         Moved(R"(attachToActor="1" attachOffsetZ="-2")"),
         {{"glow", 0.04, 2.22, {0, 0, 4}, {0, 0, 4}}}},
        {"a blink",
         Moved(R"(syncOwnerPosition="1")", R"(<point z="5"/>)"),
         {{"caster", 0, 3, {0, 0, 0}, {0, 0, 5}}, {"glow", 0.04, 2.22, {0, 0, 5}, {0, 0, 5}}}},
        {"a blink behind the target",
         Moved(R"(syncOwnerPosition="1" attachToActor="1" attachOffsetZ="2")"),
         {{"caster", 0, 3, {0, 0, 0}, {0, 0, 8}}, {"glow", 0.04, 2.22, {0, 0, 8}, {0, 0, 8}}}},
        {"enemies pulled together",
         R"(<damage prefabPath="Skill/Cell/VRN_FocusAttackCell" type="1" hitTime="0.1">
                <fun angle="360" radius="5" offDistance="3"/></damage>)",
         {{"target", 0, 3, {0, 0, 6}, {0, 0, 3}}}},
        {"enemies thrown over the caster",
         R"(<damage prefabPath="Skill/Cell/VRN_ThrowCell" type="1" hitTime="0.1">
                <fun angle="360" radius="5" offDistance="3"/></damage>)",
         {{"target", 0, 3, {0, 0, 6}, {0, 0, -6}}}},
        {"a boss's circle",
         "",
         {{"fx_yujing_yuan", 0.02, 1.5, {0, 0, 6}, {0, 0, 6}, {6, 1, 6}},
          {"liquan", 0.02, 1.5, {0, 0, 6}, {0, 0, 6}, {0, 0, 0}}},
         "range = 2, distance = 3",
         AT_BOSS},
        {"a boss's fan",
         "",
         {{"fx_yujing_shanxing", 0.02, 1.52, {0, 0, 0}, {0, 0, 0}, {3, 1, 3}},
          {"liquan", 0.02, 1.52, {0, 0, 0}, {0, 0, 0}, {0, 0, 0}}},
         "range = 3, distance = 3",
         AT_BOSS},
        {"a boss's rectangle",
         "",
         {{"fx_yujing_changfang", 0.02, 1.52, {0, 0, 0}, {0, 0, 0}, {2, 1, 3}},
          {"liquan", 0.02, 1.52, {0, 0, 0}, {0, 0, 3}}},
         "range = 4, distance = 3, angle = 2",
         AT_BOSS,
         true},
        {"a marked rectangle",
         Cell("actionCell", "VRN_ActionCell", R"(name="")", R"(<rect length="4" width="2" offDistance="3"/>)"),
         {{"fx_yujing_changfang", 0.04, 2.22, {0, 0.3, 3}, {0, 0.3, 3}, {2.2, 0, 4.4}},
          {"liquan", 0.04, 2.22, {0, 0.3, 3}, {0, 0.3, 3}}}},
        {"a marked circle",
         Cell("actionCell", "VRN_ActionCell", R"(name="")", R"(<fun angle="360" radius="2" offDistance="3"/>)"),
         {{"fx_yujing_yuan", 0.04, 2.22, {0, 0.4, 3}, {0, 0.4, 3}, {4.4, 4.4, 4.4}},
          {"liquan", 0.04, 2.22, {0, 0.4, 3}, {0, 0.4, 3}}}},
        {"what a hit leaves behind", Damage(R"(hitTime="0.2")"), {{"glow", 0.24, 2.74, {0, 0, 0}, {0, 0, 0}}}},
        {"a hit that leaves nothing behind", Damage(R"(hitTime="0.2" bUseRemain="0")"), {}},
        {.name = "what a hit leaves behind for the length of the clip",
         .cells = Damage(R"(hitTime="0.2")"),
         .views = {{"glow", 0.24, 1.24, {0, 0, 0}, {0, 0, 0}}},
         .length = ""},
        {"a dash, which the server moves",
         R"(<moveAttack prefabPath="Skill/Cell/VRN_CurveMoveCell" moveDistance="3"/>)",
         {},
         "range = 0",
         AT_BOSS},
        {"a dash of the local player",
         R"(<moveAttack prefabPath="Skill/Cell/VRN_CurveMoveCell" moveDistance="3"/>)",
         {{"caster", 0, 3, {0, 0, 0}, {0, 0, 2.7}}},
         "range = 0",
         AT_LOCAL_PLAYER},
    };
    Skill(kNext, Damage(R"(hitTime="0.1")"), "skill_end = 600");
    Row("GetSkillActionTable", kNext, "animation = 'attack'");
    int skill = 0;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Skill(++skill, c.cells, "subtype = 6, skill_end = 2000, effect_1 = 7,");
        Row("GetSkillActionTable", skill,
            "animation = 'dash', skillWarning = 1.5, remain = 'Effect/glow', " + c.length);
        Row("GetEffectTable", 7, c.area);
        const std::vector<View> level = Watch(skill, c.caster);
        ExpectSame(level, c.views, 0.25f);
        if (!c.staysLevel) {
            SCOPED_TRACE("on a slope");
            ExpectSame(Watch(skill, c.caster, true), level, 0.4f);
        }
        {
            SCOPED_TRACE("during another cast");
            ExpectSame(Watch(skill, c.caster, false, kNext), level, 0.25f);
        }
        if (std::ranges::none_of(level, [](const View& v) { return v.name == "caster" || v.name == "target"; })) {
            SCOPED_TRACE("twice at once");
            ExpectSame(Watch(skill, c.caster, false, skill), Twice(level), 0.25f);
        }
        if (c.caster == AT_BOSS) continue;
        SCOPED_TRACE("by the local player");
        ExpectSame(Watch(skill, AT_LOCAL_PLAYER), level, 0.25f);
    }
}

}  // namespace
