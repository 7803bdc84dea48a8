/*
 * Checks the texts that rise over actors, the gains at a fixed place and the popups for changed
 * attributes. A hit or an event decides the type and the words, and a manager shows the text at
 * once or lets it wait; the text then moves and fades until its object can be used again. Texts
 * over the local player, gains and popups wait for each other, so the tests step through time to
 * see their order, the gaps between them and what clears those that wait.
 */
#include <set>

#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/ui_util.h"
#include "engine/show/audio.h"
#include "hud/texts/fixed_fly_manager.h"
#include "hud/texts/fly_attr_manager.h"
#include "hud/texts/fly_text_manager.h"
#include "hud_world.h"
#include "kit/rows.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "navigation/maps/map_mgr.h"
#include "script/lua_mgr.h"
#include "ui/over_point.h"
#include "ui/widgets/number_scroll.h"

using engine::Vec3;

namespace {

using Type = FlyTextType;

struct Texts : WithHud<Actors> {
    void SetUp() override {
        WithHud::SetUp();
        // Each localised text is its id, followed by its first parameter.
        LuaMgr::DoString("Common.GetDoc = function(id) return id == 1420 and 'NewHp:supreme' or id .. ':{0}' end");
        flying = engine::FindAny<VRN_FlyTextManager>();
        Step(1);
    }
    static std::shared_ptr<MsgData_sCastEffect> Effect(int flags, double damage, int skill = 1) {
        auto effect = std::make_shared<MsgData_sCastEffect>();
        effect->Flags = flags;
        effect->Damage = damage;
        effect->SkillID = skill;
        return effect;
    }
    static void Hit(const CActorObject& target, int flags, double damage) {
        auto effect = Effect(flags, damage);
        effect->TargetID = target.serverID;
        Fire(GE_SC_SKILLEFFECT, EventParameter::Get(effect));
    }
    static std::string Flying() {
        std::string texts;
        for (const VRN_FlyText* text : Shown<VRN_FlyText>()) texts += text->ShowText->text + " ";
        return texts;
    }
    VRN_FlyTextManager* flying = nullptr;
};

TEST_F(Texts, ArePlacedOverActorsOnly) {
    engine::SceneObject* trap = engine::NewObject("trap");
    engine::SceneObject* text = engine::NewObject("text");
    text->node()->SetPosition({7, 7, 7});
    EXPECT_FALSE(CommonTools::SetFlyTextRootPos(nullptr, trap, "", text->node()));
    EXPECT_EQ(text->node()->position(), engine::Vec3(7));
    CommonTools::SetFlyTextRootPos(nullptr, NewActor()->object(), "", text->node());
    EXPECT_NE(text->node()->position(), engine::Vec3(7));
}

TEST_F(Texts, ArePlacedOverTheNamedNodeOrTheHead) {
    engine::Node* owner = engine::NewObject("owner")->node();
    owner->SetPosition({0, 0, 10});
    const auto child = [&](const char* name, Vec3 at) {
        engine::NewObject(name, std::make_unique<engine::Node>(), owner)->node()->SetLocalPosition(at);
    };
    child("hand", {3, 1, 0});
    child("E_top", {0, 2, 0});
    engine::Node* text = engine::NewObject("text")->node();
    // An empty name and the unknown "foot" both lead to the child E_top. The hand is asked for
    // again after the head, so a place remembered from the last call would fail.
    const auto place = [&](const char* name) {
        CommonTools::SetBindPosition(text, owner, name);
        return text->position();
    };
    // The owner is at z 10, so E_top at local (0, 2, 0) lies at (0, 2, 10) in the scene. OverPoint
    // turns that into a place in the interface.
    const Vec3 head = OverPoint({0, 2, 10}).value(), hand = OverPoint({3, 1, 10}).value();
    EXPECT_EQ(place("hand"), hand);
    EXPECT_EQ(place(""), head);
    EXPECT_EQ(place("hand"), hand);
    EXPECT_EQ(place("foot"), head);
}

TEST_F(Texts, DependOnTheFlagsOfTheEffect) {
    // Skills 63 and 69 get a showtype that replaces the usual words by texts of their own.
    Row("GetSkillTable", 63, "showtype = 63");
    Row("GetSkillTable", 69, "showtype = 69");
    enum {
        kMiss = 1,
        kCrit = 2,
        kKill = 8,
        kStiff = 64,
        kSuper = 1024,
        kRealm = 2048,
        kKing = 0x1000000,
        kSupreme = 0x2000000
    };
    // Each of these flags alone, without damage, gives one text. Its {0} stays as it is, since
    // there is no number to put in.
    const std::map<int, EffectText> words = {
        {1, {Type::Buff, "1318:{0}"}},        {4, {Type::Buff, "1319:{0}"}},
        {16, {Type::Buff, "1320:{0}"}},       {128, {Type::Buff, "1322:{0}"}},
        {512, {Type::Buff, "1317:{0}"}},      {2048, {Type::Special, "1323:{0}"}},
        {4096, {Type::Special, "1321:{0}"}},  {0x800000, {Type::VipEquip, "1324:{0}", 1}},
        {0x4000000, {Type::Buff, "9880:{0}"}}};
    for (const auto& [flag, word] : words)
        EXPECT_EQ(TextsOf(*Effect(flag, 0), AT_MONSTER, AT_MONSTER), std::vector{word}) << flag;
    // The damage is cut to a whole number, so 0.7 gives no text and 35.9 gives "35". Healing comes
    // as negative damage: -120 becomes "+120", and -1e300 ends at the largest signed 64-bit value.
    // A miss shows text 1318 with skill 1 but nothing with skill 69.
    const struct {
        // Several flags may meet. kSuper and kRealm give two texts in this order, but with kKill
        // and the local player as the target only the number is left. kKing has its number in a
        // second text, which is left out when the damage is 0.
        int flags;
        double damage;
        ActorType target;
        std::vector<EffectText> texts;
        int skill = 1;
        // The caster matters for a critical hit on the local player: from a monster the text has
        // the type of a normal hit, from a boss it has the type Crit.
        ActorType caster = AT_MONSTER;
    } cases[] = {
        {0, 0.7, AT_MONSTER, {}},
        {0, -120, AT_MONSTER, {{Type::AddHP, "+120"}}},
        {0, 35.9, AT_MONSTER, {{Type::MonsterNormal, "35"}}},
        {0, 5e9, AT_LOCAL_PLAYER, {{Type::PlayerNormal, "5000000000"}}},
        {0, -1e300, AT_MONSTER, {{Type::AddHP, "+9223372036854775807"}}},
        {kCrit | kKill, 50, AT_MONSTER, {{Type::Crit, "1316:50"}}},
        {kCrit, 0, AT_MONSTER, {}},
        {kCrit, 50, AT_LOCAL_PLAYER, {{Type::PlayerNormal, "1316:50"}}},
        {kCrit, 50, AT_LOCAL_PLAYER, {{Type::Crit, "1316:50"}}, 1, AT_BOSS},
        {kStiff, 50, AT_MONSTER, {}},
        {kKill, 50, AT_MONSTER, {{Type::MonsterNormal, "50"}}},
        {kKill, -50, AT_MONSTER, {{Type::AddHP, "+50"}}},
        {kSuper | kRealm, 9, AT_MONSTER, {{Type::Special, "1314:9"}, {Type::Special, "1323:{0}"}}},
        {kSuper | kRealm | kKill, 9, AT_LOCAL_PLAYER, {{Type::PlayerNormal, "9"}}},
        {kKing, 9, AT_MONSTER, {{Type::VipEquip, "1325:{0}", 2}, {Type::VipEquipNum, "9"}}},
        {kKing, 0, AT_MONSTER, {{Type::VipEquip, "1325:{0}", 2}}},
        {kSupreme, 0, AT_MONSTER, {{Type::VipEquip, "1326:{0}", 3}}},
        {8192, 9, AT_MONSTER, {{Type::Special, "1315:9"}}},
        {kCrit, 9, AT_MONSTER, {{Type::Mochong, "1311:9"}}, 63},
        {kCrit, -9, AT_MONSTER, {{Type::Mochong, "1310:9"}}, 63},
        {kCrit, 9, AT_MONSTER, {{Type::Huanling, "1313:9"}}, 69},
        {kCrit, -9, AT_MONSTER, {{Type::Huanling, "1312:9"}}, 69},
        {kMiss, 0, AT_MONSTER, {}, 69},
    };
    for (const auto& c : cases)
        EXPECT_EQ(TextsOf(*Effect(c.flags, c.damage, c.skill), c.target, c.caster), c.texts) << &c - cases;
}

TEST_F(Texts, OverTheLocalPlayerAppearOneAfterTheOther) {
    CPlayerObject* player = NewMainPlayer();
    PlayerData::Instance()->RoleID = player->serverID;
    Fighter* wolf = NewActor();
    for (int damage : {1, 2, 3}) {
        Hit(*player, 0, damage);
        Hit(*wolf, 0, damage * 10);
    }
    // The texts over the wolf appear with the hit itself. Those over the player wait for the next
    // frame and come one at a time: the first after 0.05 seconds, no other by 0.1, the second by
    // 0.16.
    EXPECT_EQ(Flying(), "10 20 30 ");
    Step(0.05, 0.05);
    EXPECT_EQ(Shown<VRN_FlyText>().size(), 4u);
    Step(0.05, 0.05);
    EXPECT_EQ(Shown<VRN_FlyText>().size(), 4u);
    Step(0.06, 0.06);
    EXPECT_EQ(Shown<VRN_FlyText>().size(), 5u);
    // The queue is cleared when the player dies, and when another role is chosen.
    auto dead = std::make_shared<MsgData_sObjDeadInfo>();
    // The third text still waits when the player dies. The count stays at 5 because it never
    // appears and the visible ones haven't ended yet.
    dead->ID = player->serverID;
    Fire(GE_SC_OBJ_DEAD, EventParameter::Get(dead));
    Step(0.3);
    EXPECT_EQ(Shown<VRN_FlyText>().size(), 5u);
    Hit(*player, 0, 4);
    Fire(GE_CLEANUP_USER_DATA, EventParameter::Get());
    Step(0.3);
    EXPECT_EQ(Flying().find("4 "), std::string::npos);
}

TEST_F(Texts, OverTheLocalPlayerFollowToTheNextShape) {
    CPlayerObject* player = NewMainPlayer({5, 0, 0});
    Hit(*player, 0, 7);
    // The text still waits when a new object takes the player's place and the old one is recycled.
    // It must appear over the new one and not hold on to the old.
    NewMainPlayer({5, 0, 0});
    player->RecycleObj();
    Step(0.2, 0.2);
    const auto shown = Shown<VRN_FlyText>();
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_NEAR(interface->WorldToScreen(shown[0]->node()->position()).x, scene->WorldToScreen({5, 0, 0}).x, 0.1f);
}

TEST_F(Texts, EndSoonAfterABigFight) {
    CPlayerObject* player = NewMainPlayer();
    // One and two hits in turn, ten frames a second, make 900 hits in a minute. The texts left at
    // the end must be gone after 4 seconds, so those that wait can't simply pile up during the
    // fight.
    for (int frame = 0; frame < 600; ++frame) {
        for (int bite = 0; bite < 1 + frame % 2; ++bite) Hit(*player, 0, 5);
        Step(0.1, 0.1);
    }
    EXPECT_GT(flying->ActiveFlyTextCount(), 5);
    Step(4);
    EXPECT_EQ(flying->ActiveFlyTextCount(), 0);
}

TEST_F(Texts, RiseFromThePlaceOfTheHit) {
    NewMainPlayer({0, 0, 0});
    Fighter* wolf = NewActor(AT_MONSTER, {2, 0, 0});
    Hit(*wolf, 0, 5);
    const auto shown = Shown<VRN_FlyText>();
    ASSERT_EQ(shown.size(), 1u);
    engine::Node* text = shown[0]->ShowText->node();
    Step();
    const Vec3 start = text->localPosition();
    wolf->node()->SetPosition({-2, 0, 0});  // the text stays at the place of the hit
    Step(0.4);
    const Vec3 wanted = scene->WorldToScreen({2, 2, 0});
    EXPECT_NEAR(interface->WorldToScreen(shown[0]->node()->position()).x, wanted.x, 0.1f);
    EXPECT_GT(text->localPosition().y, start.y + 20);
    Step(0.3);
    EXPECT_LT(shown[0]->ShowText->color.a, 0.9f);
    scene->node()->Translate({1, 0, 0});  // the text keeps its place in the scene
    Step();
    EXPECT_NEAR(interface->WorldToScreen(shown[0]->node()->position()).x, scene->WorldToScreen({2, 2, 0}).x, 0.1f);
    // Remembers the object, to see that the end of the text switches it off and that the same
    // object serves again below.
    const engine::SceneObject* pooled = shown[0]->object();
    Step(0.3);
    EXPECT_FALSE(pooled->Active());

    // The pooled text is used again. Texts beyond the limit are dropped.
    for (int i = 0; i < 40; ++i) Hit(*wolf, 0, 5);
    EXPECT_EQ(Shown<VRN_FlyText>().size(), 30u);
    EXPECT_TRUE(pooled->Active());
    EXPECT_EQ(UiUtil::GetFlyRoot()->ChildCount(), 32u);  // the texts, and the two parents of fixed texts
}

// So that the numbers of several hits don't cover each other, each begins at another place. Those over actors left
// of the player drift to the left.
TEST_F(Texts, BeginAtRandomPlacesAndDriftAwayFromThePlayer) {
    NewMainPlayer({0, 0, 0});
    for (const float side : {-2.0f, 2.0f})
        for (const bool close : {false, true}) {
            Fighter* wolf = NewActor(AT_MONSTER, {side, 0, 0});
            Vec3 low(1000), high(-1000);
            for (int i = 0; i < 60; ++i) {
                // The hit only brings a text out of the pool. Init then starts it again with the
                // fields that the test has changed.
                Hit(*wolf, 0, 5);
                VRN_FlyText& text = *Shown<VRN_FlyText>().at(0);
                text.IsReduceRandom = close;
                // The curve runs from 0 to 1 in one second, so half a second after the start it
                // gives 0.5. The text must then be 50 units from where it began, to the left for
                // an actor at -2 and to the right for one at 2.
                text.AniCurve->x = engine::Curve({{0, 0}, {1, 1}});
                text.Init(wolf->object(), "5", Type::MonsterNormal, 0);
                text.UpdateItem(text.AniStart);
                const Vec3 begin = text.ShowText->node()->localPosition();
                low = glm::min(low, begin), high = glm::max(high, begin);
                text.UpdateItem(text.AniStart + 0.5);
                EXPECT_NEAR(text.ShowText->node()->localPosition().x, begin.x + (side < 0 ? -50 : 50), 0.1f);
                Step(1.1, 0.55);
            }
            const Vec3 least = close ? Vec3(-10, -10, 0) : Vec3(-40, -40, 0);
            const Vec3 most = close ? Vec3(-1, 4, 0) : Vec3(38, 78, 0);
            EXPECT_TRUE(glm::all(glm::greaterThanEqual(low, least)) && glm::all(glm::lessThanEqual(high, most)));
            // The 60 beginnings must spread over more than half of the allowed width, which is 39
            // of 78 units, or 4.5 of 9 when close. A fixed place inside the limits would pass the
            // check above.
            EXPECT_GT(high.x - low.x, (most.x - least.x) / 2);
        }
}

TEST_F(Texts, CanBeShownByEvents) {
    Fighter* wolf = NewActor();
    const auto show = [&](int type, std::int64_t value, const char* text) {
        Fire(GE_FLYTEXT, [&](EventParameter& p) {
            p.intParameter = type, p.longParameter = value, p.goParameter = wolf->object();
            p.objParameter = engine::Value(text);
        });
    };
    show(Type::MonsterNormal, 0, "");
    show(Type::Crit, 7, "");
    show(Type::AddHP, -8, "");
    show(Type::Buff, 0, "Haste");
    // These numbers lie outside the types, and such events must show nothing.
    for (int type : {-1, 11, 1000}) show(type, 5, "");
    EXPECT_EQ(Flying(), "1327:7 +8 Haste ");
    Fire(GE_FLY_BUFF_IMAGE, [&](EventParameter& p) { p.stringParameter = "NewHp:chief"; });
    const VRN_FlyText* icon = Shown<VRN_FlyText>().back();
    EXPECT_EQ(icon->ShowImage->sprite->name, "chief");
    Step(0.3);
    EXPECT_EQ(icon->ShowImage->color.a, 1);  // the template's picture is transparent

    // For this flag the picture comes from text 1420, which SetUp makes "NewHp:supreme". The part
    // after the colon is the name of the sprite.
    Hit(*wolf, 0x2000000, 0);
    for (const VRN_FlyText* text : Shown<VRN_FlyText>())
        if (text->object()->name.starts_with("FlyText_VipEquip")) {
            EXPECT_EQ(text->ShowImage->sprite->name, "supreme");
            EXPECT_EQ(text->ShowImage->rect()->size(), engine::Vec2(64));
        }

    // A template without the text component leaves no object behind.
    ShipFile("UI/Templates/FlyText/FlyText_Special.sceneobject", R"({"name": "Broken", "rect": {}})");
    const std::size_t before = UiUtil::GetFlyRoot()->ChildCount();
    show(Type::Special, 0, "?");
    Step();
    EXPECT_EQ(UiUtil::GetFlyRoot()->ChildCount(), before);
}

TEST_F(Texts, GainedExperienceRisesAtAFixedPlace) {
    // Below a million the number stands in full. From there it is counted in ten thousands with
    // text 4, so 1234567 gives 123, and 2500000000 is counted in hundred millions with text 5,
    // which gives 25. The rest is cut off.
    EXPECT_EQ(VRN_FixedFlyManager::NumberConvert(999999), "999999");
    EXPECT_EQ(VRN_FixedFlyManager::NumberConvert(1000000), "4:100");
    EXPECT_EQ(VRN_FixedFlyManager::NumberConvert(1234567), "4:123");
    EXPECT_EQ(VRN_FixedFlyManager::NumberConvert(2500000000), "5:25");
    EXPECT_EQ(VRN_FixedFlyManager::PercentConvertEx(0), "");
    EXPECT_EQ(VRN_FixedFlyManager::PercentConvertEx(15), "(+15%)");
    // A fraction is rounded to whole percent: 12.6 gives 13, and 12.5 gives 12. What rounds to 0,
    // as 0.4 does, gives an empty text.
    EXPECT_EQ(VRN_FixedFlyManager::PercentConvert(0.126f), "(+13%)");
    EXPECT_EQ(VRN_FixedFlyManager::PercentConvert(0.125f), "(+12%)");
    EXPECT_EQ(VRN_FixedFlyManager::PercentConvert(0.004f), "");

    for (int gain : {0, 10, 20, 30}) Fire(GE_TYPE_EXP, gain);
    std::string seen;
    for (int i = 0; i < 8; ++i) {
        Step(0.1, 0.1);
        seen += std::to_string(Shown<VRN_FixedFlyItem>().size());
    }
    // One digit for each step of 0.1 seconds. The gain of 0 shows nothing, and the others begin at
    // 0.1, 0.4 and 0.7 seconds, 0.3 seconds apart.
    EXPECT_EQ(seen, "11122233");
    EXPECT_EQ(Shown<VRN_FixedFlyItem>()[0]->ShowText->text, "1306:10");
    EXPECT_EQ(Shown<VRN_FixedFlyItem>()[0]->node()->Parent()->Name(), "ExpParent");
    const auto height = [](int i) {
        return Shown<VRN_FixedFlyItem>()[std::size_t(i)]->ShowText->node()->localPosition().y;
    };
    EXPECT_GT(height(0), height(1) + 15);  // the texts don't cover each other
    // Texts wait until a cutscene is over.
    MainPanelMgr::Instance()->HideOtherUIRoots(true);
    Fire(GE_TYPE_EXP, 40);
    Step(2, 0.1);
    MainPanelMgr::Instance()->HideOtherUIRoots(false);
    Step(0.1, 0.1);
    // The three earlier texts are still there beside the new one, so their time stood still while
    // the interface was hidden.
    EXPECT_EQ(Shown<VRN_FixedFlyItem>().size(), 4u);
    Fire(GE_TYPE_EXP, 50);
    Fire(GE_CLEANUP_USER_DATA, EventParameter::Get());  // the next role sees none of them
    EXPECT_TRUE(Shown<VRN_FixedFlyItem>().empty());
    Step(1);
    EXPECT_TRUE(Shown<VRN_FixedFlyItem>().empty());

    // The gain since an earlier level: the rest of that level, all levels in between, and what the player has now.
    BaseAttr& own = PlayerData::Instance()->BaseAttr;
    own.SetLevel(4), own.SetJingJieLevel(4);
    own.SetExp(5), own.SetJingJieExp(5);
    own.SetWorldLevelExpAdd(0.2f);
    for (const int level : {2, 3, 4}) {
        Row("GetLevelUpInfoCfg", level, "exp = 100");
        Row("GetDianFengInfoCfg", level, "exp = 1000");
    }
    VRN_FixedFlyManager& gains = *engine::FindAny<VRN_FixedFlyManager>();
    // The player had 80 at level 2 and now has 5 at level 4. With 100 for a level that is 20 + 100
    // + 5 = 125, and with 1000 for a level it is 920 + 1000 + 5 = 1925.
    const auto before = EventParameter::Get();
    before->intParameter = 2, before->longParameter = 80;
    gains.OnPlayerExp(before.get());
    gains.OnPlayerJingJieExp(before.get());
    Step(0.5, 0.1);
    std::set<std::string> texts;
    for (const VRN_FixedFlyItem* item : Shown<VRN_FixedFlyItem>()) texts.insert(item->ShowText->text);
    EXPECT_EQ(texts, (std::set<std::string>{"1306:125", "1307:1925"}));
    Step(1);
    engine::FindAny<VRN_FixedFlyManager>()->ShowFixedFly(FixedFlyType::Mochong, "roar");
    ASSERT_EQ(Shown<VRN_FixedFlyItem>().size(), 1u);
    EXPECT_TRUE(Shown<VRN_FixedFlyItem>()[0]->EffectGo->Active());
}

// A skill kills many monsters at once. Each gives experience of both kinds.
TEST_F(Texts, ManyGainsAddUpAndStayLegible) {
    const auto before = EventParameter::Get();
    // Counting from -10 to the player's 0 makes each call a gain of 10.
    before->longParameter = -10;
    for (int i = 0; i < 12; ++i) {
        engine::FindAny<VRN_FixedFlyManager>()->OnPlayerJingJieExp(before.get());
        Fire(GE_TYPE_EXP, 10);
    }
    std::string newest;
    for (int i = 0; i < 30; ++i) {
        Step(0.05, 0.05);
        // The map sorts the texts, so neighbours in it are neighbours on the screen, and checking
        // the gap between them is enough.
        std::map<float, std::string> texts;  // by their height
        for (const VRN_FixedFlyItem* item : Shown<VRN_FixedFlyItem>())
            texts[item->ShowText->node()->localPosition().y] = item->ShowText->text;
        for (auto text = texts.begin(); text != texts.end() && std::next(text) != texts.end(); ++text)
            EXPECT_GT(std::next(text)->first - text->first, 15);
        // A new text starts below the others and rises, so the lowest is the newest.
        newest = texts.begin()->second;
    }
    // Ten gains of 10 have been added up in this text. The two kinds stay apart, as its id 1307
    // shows.
    EXPECT_EQ(newest, "1307:100");
}

TEST_F(Texts, ChangesOfAnAttributeAreMerged) {
    enum { kAttack = BaseAttrType::Attack, kHit = BaseAttrType::Hit };
    std::deque<FlyAttrInfo> waiting;
    // The second change of attack continues the first, 1000 to 1100 and then to 1250. They become
    // one, which keeps the first one's place before the change of kHit.
    AddChange(waiting, {kAttack, 1000, 1100});
    AddChange(waiting, {kHit, 5, 9});
    AddChange(waiting, {kAttack, 1100, 1250});
    EXPECT_EQ(waiting, (std::deque<FlyAttrInfo>{{kAttack, 1000, 1250}, {kHit, 5, 9}}));
    // Back at 1000, where it began, the merged change is no change any more and is removed.
    AddChange(waiting, {kAttack, 1250, 1000});
    EXPECT_EQ(waiting, (std::deque<FlyAttrInfo>{{kHit, 5, 9}}));
    AddChange(waiting, {kHit, 7, 8});  // not merged: it doesn't start at 9, where the first change ends
    EXPECT_EQ(waiting.size(), 2u);
}

TEST_F(Texts, ChangedAttributesAreShownInPopups) {
    LuaMgr::DoString("ModelManager = {FlyTextModel = {isShowPowerFlyAttr = true}}");
    BaseAttr::Values now{};
    // `now` lasts through the whole test, so each call is compared with what the last one left.
    // The old values have to be read before the new ones are written.
    const auto change = [&](std::initializer_list<std::pair<int, double>> values) {
        const auto before = FlyAttrManager::GetShowAttr(now);
        for (const auto& [type, value] : values) now[std::size_t(type)] = value;
        Fire(GE_FLY_ATTR, [&](EventParameter& p) {
            p.objParameter = before;
            p.objParameter1 = FlyAttrManager::GetShowAttr(now);
        });
    };
    const auto shown = [] {
        std::string texts;
        for (const ItemFlyAttr* item : Shown<ItemFlyAttr>())
            texts += (item->ValueText ? item->ValueText : item->ChangeText)->text + " ";
        return texts;
    };
    // This change is lost, not kept for later: after the load the popup shows +120, the step from
    // 1000 to 1120.
    change({{BaseAttrType::Attack, 1000}});
    Step(1);
    EXPECT_EQ(shown(), "");  // no scene is loaded yet
    Fire(GE_LOADSCENE_FINISH, EventParameter::Get());
    change({{BaseAttrType::Attack, 1120},
            {BaseAttrType::Defence, -35},
            {BaseAttrType::Hit, 0.6},
            {BaseAttrType::Crit, 1}});
    Fire(GE_BEGIN_LOADSCENE, EventParameter::Get());
    Step(1);
    EXPECT_EQ(shown(), "");  // they wait for the end of the load
    Fire(GE_LOADSCENE_FINISH, EventParameter::Get());
    Step(0.1, 0.1);
    EXPECT_EQ(shown(), "+120 ");
    EXPECT_EQ(Shown<ItemFlyAttr>()[0]->NameText->text, BaseAttr::GetBasicAttrName(BaseAttrType::Attack));
    Step(0.4, 0.1);
    EXPECT_EQ(shown(), "+120 -35 ");
    const auto place = [](std::size_t i) { return Shown<ItemFlyAttr>()[i]->AniCurve->SelfRT->anchoredPosition(); };
    EXPECT_GT(place(0).y, place(1).y + 15);  // the popups don't cover each other
    EXPECT_GE(place(1).y, 50);
    EXPECT_EQ(place(1).x, 200);
    Step(2);
    EXPECT_EQ(shown(), "");
    // While a cutscene hides the popups, changes wait. Afterwards they appear one after the other.
    MainPanelMgr::Instance()->HideOtherUIRoots(true);
    change({{BaseAttrType::Attack, 1130}, {BaseAttrType::Defence, -45}});
    Step(2, 0.1);
    MainPanelMgr::Instance()->HideOtherUIRoots(false);
    Step(0.1, 0.1);
    EXPECT_EQ(shown(), "+10 ");
    Step(4, 0.1);

    // Finds the popup of the power, which is the one with a scrolling number. Call it only while
    // such a popup is visible.
    const auto number = [] {
        const auto all = Shown<ItemFlyAttr>();
        return (*std::ranges::find_if(all, [](const ItemFlyAttr* item) { return bool(item->Scroll); }))
            ->Scroll->node();
    };
    LuaMgr::DoString(kit::kRowScripts);
    ShipFile("sound/power.sound", R"({"kind": "audioclip", "length": 1})");
    kit::Row("GetAudioDesc", 900028, "triggerRatio = 100, fileName_0 = 'sound/power'");
    CoreEntry::flags.cfg_bEaxToggle = true;
    change({{BaseAttrType::Power, 5e9}});
    // The power doesn't wait for a frame as the other attributes do: its popup and its sound are
    // there as soon as the event has been fired.
    EXPECT_EQ(shown(), "+5000000000 ");
    EXPECT_EQ(engine::Audio::Started().size(), 1u);
    EXPECT_EQ(number()->AsRect()->size().x, 230);  // wide enough for all digits
    const auto size = [] { return Shown<ItemFlyAttr>()[0]->AniCurve->SelfRT->localScale().x; };
    EXPECT_FLOAT_EQ(size(), 0.6f);
    Step(0.2);
    EXPECT_EQ(size(), 1);
    // A new change of the power replaces the visible popup, so only the second difference, 4e9 -
    // 5e9, is left.
    change({{BaseAttrType::Power, 4e9}});
    EXPECT_EQ(shown(), "-1000000000 ");
    Step(2);
    // The power changes again after another popup has ended.
    change({{BaseAttrType::Attack, 1200}});
    Step(0.6, 0.1);
    change({{BaseAttrType::Power, 5e9}});
    EXPECT_EQ(number()->Get<engine::Text>()->text, "4000000000");  // counts from the old power
    Step(0.6, 0.1);
    EXPECT_EQ(number()->Get<engine::Text>()->text, "5000000000");
    EXPECT_EQ(shown(), "+1000000000 ");
    change({{BaseAttrType::Power, 7e9}});
    EXPECT_EQ(shown(), "+2000000000 ");
    EXPECT_EQ(Shown<ItemFlyAttr>()[0]->Effect->node()->ChildCount(), 1u) << "the last use returned its effect";
    EXPECT_TRUE(Shown<ItemFlyAttr>()[0]->Effect->Active());
    Step(2);
    EXPECT_EQ(shown(), "");
    // The popup of the power is visible at once while that of attack still waits, so the cleanup
    // has to remove both.
    change({{BaseAttrType::Attack, 1500}, {BaseAttrType::Power, 6e9}});
    Fire(GE_CLEANUP_USER_DATA, EventParameter::Get());  // the next role sees neither of them
    EXPECT_EQ(shown(), "");
    Step(0.6, 0.1);
    EXPECT_EQ(shown(), "");
    // While a role is being chosen, changed attributes show nothing. The direct calls of
    // ShowTextChange below still do.
    MapMgr::Instance()->m_curMapType = MapMgr::Map_SelectRole;
    change({{BaseAttrType::Power, 8e9}, {BaseAttrType::Attack, 1300}});
    Step(0.6, 0.1);
    EXPECT_EQ(shown(), "");
    engine::FindAny<FlyAttrManager>()->ShowTextChange("Luck", 1, 2, 0);
    ASSERT_EQ(shown(), "+1 ");
    EXPECT_EQ(Shown<ItemFlyAttr>()[0]->NameText->text, "Luck");
    Step(2);
    // The last argument is a delay: with 0.5 nothing is visible after 0.4 seconds, and the popup
    // is there after 0.6.
    engine::FindAny<FlyAttrManager>()->ShowTextChange("Luck", 2, 1, 0.5f);
    Step(0.4);
    EXPECT_EQ(shown(), "");
    Step(0.2);
    EXPECT_EQ(shown(), "-1 ");
    EXPECT_EQ(Shown<ItemFlyAttr>()[0]->node()->localScale(), engine::Vec3(1));
}

}  // namespace
