/*
 * Follows the drops of a scene from the server's messages to the player's bag and checks what is
 * visible at each stage. A drop arrives through an event, falls for about a second, and then shows
 * its picture and name. Drops in reach are requested from the server, and its answer starts a
 * flight to the bag and a line with the item's name. The fixture slows game time to a fiftieth:
 * Wait counts game seconds for the fall and the requests, while Step counts real seconds for
 * flights and lines.
 */
#include <cmath>
#include <set>

#include "core/game_event.h"
#include "engine/physics/physics.h"
#include "engine/show/audio.h"
#include "engine/show/tween.h"
#include "hud/drops/drop_mgr.h"
#include "hud/drops/drop_tip_mgr.h"
#include "hud_world.h"
#include "kit/front_world.h"
#include "kit/panel_world.h"
#include "kit/rows.h"
#include "messages/items.h"
#include "messages/scene.h"
#include "ui/over_point.h"
#include "ui/widgets/mesh_effects.h"

using engine::Vec3;

namespace {

// The player has server id 9. Salt has quality 3, Gold 0 and Star 7, the highest; the dmeshid of
// Odd has no part after '#', which makes it a bad row.
struct Drops : WithHud<WithPanels<FrontWorld>> {
    void SetUp() override {
        WithHud::SetUp();
        LuaMgr::DoString(kit::kRowScripts);
        LuaMgr::DoString("ConfigData.ItemConfig.BagInitSize, ConfigData.ItemConfig.StorageInitSize = 1, 1");
        // The tests rely on these values: a drop 3 units away is out of reach, and a visible drop
        // is requested once 9 seconds have passed since it arrived, not yet after 8.
        kit::Row("GetConsts", 420, "fval = 3");
        kit::Row("GetConsts", 427, "fval = 9");
        const auto item = [](int id, const char* name, int quality, const char* looks) {
            kit::Row("GetItemCfg", id,
                     engine::Format("name = '{0}', quality = {1}, dmeshid = '{2}'", name, quality, looks));
        };
        item(1, "Salt", 3, "Drop:potion#Effect/skill/remain/fx_diaoluo_baoxiang");
        item(2, "Gold", 0, "Drop:potion#Effect/skill/remain/fx_diaoluo_jinbi");
        item(3, "Odd", 0, "Drop:potion");
        item(4, "Star", 7, "Drop:potion#Effect/skill/remain/fx_diaoluo_baoxiang");
        VRN_ModuleMgr::MM()->Initialize();
        player = AddPlayer(kPlace);
        player->serverID = 9;
        Fire(GE_AFTER_LOADSCENE, EventParameter::Get());
        engine::Clock::SetScale(0.02f);  // here, because loading a scene sets the scale to 1
        SkipRequests();
    }
    // `way` leads from the player to the drop.
    void Arrive(std::int64_t id, int config = 1, Vec3 way = {1, 0, 0}, std::int64_t owner = 9) {
        // The message gives the place in thousandths, with the scene's z in PosY and no height.
        // For a way of {2.9, 0, 0} the drop is at x 42.9 and z 20, sent as 42900 and 20000.
        const Vec3 at = kPlace + way;
        auto item = std::make_shared<MsgData_sSceneObjectEnterItem>();
        item->Guid = id, item->ConfigID = config, item->Owner = owner, item->Count = 2;
        item->PosX = int(at.x * 1000), item->PosY = int(at.z * 1000);
        Fire(GE_OBJ_ITEM_ENTER, [&](EventParameter& p) { p.objParameter = item; });
    }
    // Plays the server's answer for one drop. Result 0 means that the player got it; the negative
    // results used below are refusals.
    void Answer(std::int64_t id, int result) {
        auto answer = std::make_shared<MsgData_sPickUpItem>();
        answer->Data.push_back(std::make_shared<PickUpItem_Result>());
        answer->Data[0]->ID = id, answer->Data[0]->Result = result;
        Fire(GE_ITEM_PICKUP, EventParameter::Get(answer));
    }
    // Waits for seconds of game time, which runs fifty times slower than real time (see `SetScale` above).
    void Wait(double seconds) { Step(seconds * 50, 1); }
    void ExpectRequest(const std::vector<std::int64_t>& ids) {
        MsgData_cPickUpItem request;
        request.DataSize = u32(ids.size()), request.IDs = ids;
        const sample::GameRequest next = Next();
        EXPECT_EQ(next.cmd, MsgData_cPickUpItem::kId);
        EXPECT_EQ(next.body, sample::Pack(request));
    }
    static std::string Labels() {
        std::string labels;
        for (const VRN_DropText* label : Shown<VRN_DropText>()) labels += TextAt(*label, "Text") + " ";
        return labels;
    }
    static VRN_DropMgr& drops() { return *VRN_ModuleMgr::MM()->GDropMgr; }
    static constexpr Vec3 kPlace{40, 0, 20};
    CPlayerObject* player = nullptr;
};

TEST_F(Drops, EachDropInReachIsRequestedOnce) {
    Arrive(1, 1, {2.9f, 0, 0});
    Arrive(2, 4, {0, 0, 3});  // a drop at exactly this distance is out of reach
    // Owner 8 isn't the player, whose id is 9, so this drop isn't counted: four arrivals give a
    // count of 3.
    Arrive(3, 1, {1, 0, 1}, 8);
    Arrive(4, 1, {-1, 0, 0});
    EXPECT_EQ(drops().DropCount(), 3u);
    EXPECT_EQ(Labels(), "");
    Wait(1.1);
    EXPECT_EQ(Labels(), "Saltx2 Starx2 Saltx2 ");
    // The camera moves while the drops lie still, so the names have to move in the interface to
    // stay over them. The factor (1, 1, 0) leaves the depth out of the comparison.
    scene->node()->Translate({1, 0, 0});
    Wait(0.1);
    for (const VRN_DropText* label : Shown<VRN_DropText>()) {
        const Vec3 drop = scene->WorldToScreen(label->dropItemObj->node()->position());
        EXPECT_LT(engine::Distance(interface->WorldToScreen(label->node()->position()) * Vec3(1, 1, 0),
                                   drop * Vec3(1, 1, 0)),
                  1);
    }
    // Only 1.2 seconds have passed since the arrival. The next 8 bring it to 9.2, past the 9 of
    // row 427.
    EXPECT_TRUE(NothingWasSent());
    Wait(8);
    ExpectRequest({1, 4});
    // After result -1 the drop is requested again within 0.1 seconds, after -3 it isn't. Together
    // the two refusals give one message.
    Answer(4, -1);
    Answer(1, -3);
    EXPECT_EQ(Tips(), "doc_1602_|");
    Wait(0.1);
    ExpectRequest({4});
    Answer(4, 0);
    EXPECT_EQ(Labels(), "Saltx2 Starx2 ");
    EXPECT_EQ(Shown<VRN_DropItemFly>().size(), 1u);
    // The connection is resumed: the server sends the same drops again, and they are requested again.
    Fire(GE_OBJ_CLEAR);
    EXPECT_EQ(drops().DropCount(), 0u);
    Arrive(1);
    // An id that is already there doesn't add a second drop, and the request below has it once.
    Arrive(1);
    EXPECT_EQ(drops().DropCount(), 1u);
    Wait(8);
    EXPECT_TRUE(NothingWasSent()) << "the player sees it fall first";
    Wait(1.1);
    ExpectRequest({1});
    EXPECT_EQ(Labels(), "Saltx2 ");
    Fire(GE_OBJ_ITEM_LEAVE, std::int64_t(1));
    EXPECT_EQ(Labels(), "");
}

// The same pooled objects are used again for other drops.
TEST_F(Drops, FallForASecondThenShowTheirPicture) {
    const auto looks = [] {
        const engine::Node& drop = *Shown<VRN_DropItemShow>().at(0)->node();
        std::string parts;
        for (const auto& part : drop.Children())
            if (part->Owner()->Active()) parts += part->Name() + " ";
        return parts;
    };
    const std::string ring = "fx_baoxiangpinzhi_cheng(Clone) ";
    // With a turned camera the check of the rotation means something: a picture that isn't turned
    // towards it would differ.
    scene->node()->SetEulerAngles({40, 30, 0});
    ShipFile("UI/Sprites/potion.asset", R"({"kind": "sprite", "width": 40, "height": 30})");
    // The second round follows drops with and without a ring, so a ring, picture or icon that a
    // pooled object keeps from its last use shows up as a difference.
    for (const int use : {1, 2}) {
        SCOPED_TRACE(use);
        Arrive(use, 1);
        const engine::Node& drop = *Shown<VRN_DropItemShow>().at(0)->node();
        EXPECT_EQ(looks(), "fallObj " + ring);
        EXPECT_EQ(drop.Child("fx_baoxiangpinzhi_cheng(Clone)")->position(), drop.position());
        Wait(1.1);
        EXPECT_EQ(looks(), "dropItem " + ring);
        EXPECT_NEAR(engine::Distance(drop.Child("dropItem")->position(), drop.position()), 0.3f, 1e-4)
            << "half of the picture would be under the ground";
        EXPECT_EQ(drop.rotation(), scene->node()->rotation()) << "the picture faces the player";
        const auto* picture = drop.Child("dropItem/Image")->Get<engine::Image>();
        EXPECT_EQ(picture->sprite->name, "potion");
        EXPECT_EQ(picture->rect()->size(), engine::Vec2(40, 30));
        const auto icon = [] { return Shown<VRN_DropText>().at(0)->node()->Child("Icon")->Get<engine::Image>(); };
        EXPECT_EQ(icon()->sprite, picture->sprite) << "the page draws only the label";
        Fire(GE_OBJ_ITEM_LEAVE, std::int64_t(use));
        for (const int plain : {2, 4}) {  // gold, and an item of the highest quality, have no ring
            Arrive(use, plain);
            EXPECT_EQ(looks(), "fallObj ");
            Wait(1.1);
            EXPECT_EQ(looks(), "dropItem ");
            EXPECT_EQ(icon()->enabled(), plain == 4);
            Fire(GE_OBJ_ITEM_LEAVE, std::int64_t(use));
        }
    }
}

TEST_F(Drops, DropsBeyondThePoolsLimitWaitForAFreePlace) {
    for (int id = 1; id <= 25; ++id) Arrive(id, 1, {50, 0, 0});
    // Drops 1 to 21 take the places of the pool, and 22 to 25 wait.
    EXPECT_EQ(Shown<VRN_DropItemShow>().size(), 21u);
    Arrive(26);  // the player gets it although it isn't shown
    // This is a single frame. A drop that isn't shown has no fall to wait for, so it is requested
    // at once.
    Wait(0.02);
    ExpectRequest({26});
    for (const int id : {25, 26}) Fire(GE_OBJ_ITEM_LEAVE, std::int64_t(id));  // these were never shown
    Wait(1.2);
    // Three places become free for 22, 23 and 24, which still wait, so 21 drops are visible again,
    // 18 of them on the ground.
    for (int id = 1; id <= 3; ++id) Fire(GE_OBJ_ITEM_LEAVE, std::int64_t(id));
    Wait(0.02);
    EXPECT_EQ(Shown<VRN_DropItemShow>().size(), 21u);
    // The drops that took the free places are still falling, so they have no name yet.
    EXPECT_EQ(Shown<VRN_DropText>().size(), 18u);
    // With 1 as the parameter, a teleport keeps the 21 drops that are left of 26 after five have
    // gone. With 0 it removes them.
    Fire(GE_TELEPORT, [](EventParameter& p) { p.intParameter1 = 1; });
    EXPECT_EQ(drops().DropCount(), 21u);
    Fire(GE_TELEPORT, [](EventParameter& p) { p.intParameter1 = 0; });
    EXPECT_TRUE(Shown<VRN_DropItemShow>().empty());
    EXPECT_EQ(Labels(), "");
}

// A cutscene with its own camera hides the names and flights: they would be far from their drops. The lines wait.
TEST_F(Drops, HaveTheirNamesAfterACutscene) {
    MainPanelMgr& panels = *MainPanelMgr::Instance();
    const auto visible = [] {
        const auto isShown = [](const char* root) { return engine::Find(root) && engine::Find(root)->Active(); };
        EXPECT_EQ(isShown("DropTextRoot"), isShown("DropFlyRoot"));
        return isShown("DropTextRoot");
    };
    panels.HideOtherUIRoots(true);
    Arrive(1);
    Arrive(2, 4);
    Wait(1.1);
    Answer(2, 0);
    // Five real seconds are far more than a flight takes, so the line for Star is due and has to
    // wait until the interface is back.
    Step(5, 0.1);
    EXPECT_FALSE(visible());
    panels.HideOtherUIRoots(false);
    EXPECT_TRUE(visible());
    EXPECT_EQ(Labels(), "Saltx2 ");
    Step(0.1, 0.1);
    ASSERT_EQ(Shown<VRN_DropItemGet>().size(), 1u);
    EXPECT_EQ(Shown<VRN_DropItemGet>()[0]->mItemText->text, "Star x2");
    panels.SetOtherUIRootState(false);  // only hides bars and texts over actors
    EXPECT_TRUE(visible());
}

TEST_F(Drops, NothingIsShownForBadRowsOrDuringALoad) {
    // One error for each bad row: 99 has no row at all, and the dmeshid of item 3 lacks its second
    // part.
    ExpectErrors(2);
    Arrive(1, 99);
    Arrive(2, 3);
    EXPECT_EQ(log[log.size() - 2].text, "config error:id 99 no config data");
    EXPECT_EQ(log.back().text, "item config error:3;Drop:potion");
    Fire(GE_BEGIN_LOADSCENE, EventParameter::Get());
    Arrive(3);
    EXPECT_EQ(drops().DropCount(), 0u);
}

// The message brings no height, so the drop has to find the ground itself. The box is 6 high with
// its middle at height 0, which puts its top, and the drop, at 3.
TEST_F(Drops, LieOnTheGroundAlsoOnHills) {
    engine::SceneObject* hill = engine::NewObject("hill");
    hill->layer = engine::LayerOf("ground");
    hill->node()->SetPosition(kPlace + Vec3(5, 0, 0));
    hill->Add<engine::BoxCollider>()->size = {4, 6, 4};
    Step();
    Arrive(1, 1, {5, 0, 0});
    EXPECT_NEAR(Shown<VRN_DropItemShow>()[0]->node()->position().y, 3, 0.01);
}

TEST_F(Drops, APickedItemFliesToTheBagAndItsNameIsShown) {
    Arrive(1, 4);
    Arrive(2, 1);
    Arrive(3, 2);
    Wait(1.1);
    for (const VRN_DropText* label : Shown<VRN_DropText>())
        EXPECT_EQ(label->node()->Child("Bg")->AsRect()->size().x, 60);
    const auto gradient = [](const UIGradient* colors) { return colors->enabled(); };
    const auto label = [](std::size_t i) { return Shown<VRN_DropText>()[i]->node()->Child("Text"); };
    EXPECT_TRUE(gradient(label(0)->Get<UIGradient>()));
    EXPECT_NE(label(0)->Get<UIGradient>()->topColor, engine::Color32());
    EXPECT_FALSE(gradient(label(1)->Get<UIGradient>()));
    // Gold has quality 0, whose usual red is 143 of 255, or 0.56. A value above 0.9 therefore
    // can't come from the quality.
    EXPECT_GT(label(2)->Get<engine::Text>()->color.r, 0.9f) << "gold has a colour of its own";

    ShipFile("sound/coins.sound", R"({"kind": "audioclip", "length": 1})");
    kit::Row("GetAudioDesc", 900014, "triggerRatio = 100, fileName_0 = 'sound/coins'");
    CoreEntry::flags.cfg_bEaxToggle = true;
    for (int id : {1, 2, 3}) Answer(id, 0);
    EXPECT_EQ(engine::Audio::Started().back().clip->name, "coins");
    ASSERT_EQ(Shown<VRN_DropItemFly>().size(), 2u);  // gold isn't shown
    EXPECT_EQ(Shown<VRN_DropItemFly>()[1]->mItemIcon->sprite->name, "potion");
    EXPECT_TRUE(Shown<VRN_DropGoldFly>().empty());
    std::string tips;
    float palest = 1;
    // Thirty steps are 3 real seconds but only 0.06 seconds of game time, so flights and lines
    // must not follow the slowed clock.
    for (int i = 0; i < 30; ++i) {
        Step(0.1, 0.1);
        EXPECT_TRUE(i > 4 || Shown<VRN_DropItemFly>().size() == 2) << "they arrive after 0.6 seconds";
        for (const VRN_DropItemGet* tip : Shown<VRN_DropItemGet>()) {
            // Adds a text only when it differs from the last one, so a line that stays for many
            // frames counts once. If two lines were visible together for several frames, their
            // names would alternate and the final comparison would fail.
            if (!tips.ends_with(tip->mItemText->text)) tips += "|" + tip->mItemText->text;
            EXPECT_EQ(gradient(tip->mItemText->Get<UIGradient>()), tip->mItemText->text == "Star x2");
            EXPECT_EQ(tip->mItemText->color.b < 0.5f, tip->mItemText->text == "Salt x2");  // yellow
            palest = std::min(palest, tip->mItemText->color.a);
        }
    }
    EXPECT_TRUE(Shown<VRN_DropItemFly>().empty());
    EXPECT_EQ(tips, "|Star x2|Salt x2");
    EXPECT_LT(palest, 0.5f) << "the lines fade";

    // A new scene removes names, flights and lines, also those that wait.
    Arrive(4);
    Arrive(5);
    Answer(4, 0);
    // One line appears and the second still waits. The load has to remove both, and the 3 seconds
    // of steps after it would reveal one that survived.
    for (int i = 0; i < 2; ++i) Fire(GE_DROP_FLY_TIPS, [](EventParameter& p) { p.stringParameter = "Salt"; });
    Step(0.1, 0.1);
    EXPECT_EQ(Shown<VRN_DropItemGet>().size(), 1u);
    Fire(GE_BEGIN_LOADSCENE, EventParameter::Get());
    EXPECT_TRUE(Shown<VRN_DropItemFly>().empty());
    for (int i = 0; i < 30; ++i) {
        EXPECT_TRUE(Shown<VRN_DropItemGet>().empty());
        Step(0.1, 0.1);
    }
}

TEST_F(Drops, APickedItemFliesFromItsPlaceToTheBagWhichSwells) {
    ShipFile("ui/main.sceneobject", R"({"template": "UI/Templates/root/Panel", "children": [
        {"name": "ChatInfoHolder", "rect": {}, "children": [{"name": "Bag", "rect": {"pos": [300, -200]}}]}]})");
    LuaMgr::DoString("t_MainPanelUI = {{panelName = 'UIMain', type = 1, templatePath = 'ui/main'}}");
    Panels().InitBase();
    Panels().Open("UIMain");
    const engine::Node* bag = drops().BagNode();
    ASSERT_TRUE(bag);
    ShipFile("UI/Sprites/potion.asset", R"({"kind": "sprite", "width": 40, "height": 30})");
    const auto apart = [](Vec3 a, Vec3 b) { return engine::Length({a.x - b.x, a.y - b.y, 0}); };  // on the screen
    for (const int use : {1, 2}) {
        Arrive(use);
        const Vec3 place = Shown<VRN_DropItemShow>().at(0)->node()->position();
        Answer(use, 0);
        const engine::Node* icon = Shown<VRN_DropItemFly>().at(0)->node();
        EXPECT_LT(apart(icon->position(), OverPoint(place).value()), 1);
        EXPECT_EQ(icon->AsRect()->size(), engine::Vec2(40, 30));
        Vec3 last{0};
        float size = 0;
        for (int i = 0; i < 140; ++i) {
            // Keeps the last position in flight, because after the arrival the icon is no longer
            // visible and its position doesn't count.
            if (!Shown<VRN_DropItemFly>().empty()) last = icon->position();
            if (i == 20) {
                EXPECT_GT(apart(last, bag->position()), 50) << "it takes 0.6 seconds";
            }
            Step(0.01, 0.01);
            size = std::max(size, bag->localScale().x);
        }
        EXPECT_LT(apart(last, bag->position()), 15);
        EXPECT_GT(size, 1.15f);
        EXPECT_EQ(bag->localScale().x, 1);
    }
}

TEST_F(Drops, NamesAndRingsHaveTheColourOfTheQuality) {
    using Colours = std::vector<std::array<long, 3>>;
    for (int quality = 0; quality < 8; ++quality) {
        kit::Row("GetItemCfg", 20 + quality,
                 engine::Format("quality = {0}, dmeshid = 'Drop:potion#{1}'", quality,
                                "Effect/skill/remain/fx_diaoluo_baoxiang"));
        Arrive(quality, 20 + quality);
    }
    Arrive(8, 2);  // gold
    // The first 18 characters are the common "fx_baoxiangpinzhi_", which leaves names such as
    // "lv(Clone)". Quality 7 and gold have no ring and add nothing.
    std::string rings;
    for (const auto& drop : drops().m_DropItemList)
        if (drop.dropQualityEftObj) rings += drop.dropQualityEftObj->name.substr(18);
    EXPECT_EQ(rings, "lv(Clone)lan(Clone)zi(Clone)cheng(Clone)fen(Clone)hong(Clone)caise(Clone)");
    Wait(1.1);
    Colours seen;
    for (const VRN_DropText* label : Shown<VRN_DropText>()) {
        const engine::Color colour = label->node()->Child("Text")->Get<engine::Text>()->color;
        seen.push_back({std::lround(colour.r * 255), std::lround(colour.g * 255), std::lround(colour.b * 255)});
    }
    // The eight qualities in order, then gold. Qualities 4 and 6 share a colour, and 7 is white
    // because its colours come from the gradient.
    EXPECT_EQ(seen, (Colours{{143, 255, 144},
                             {123, 224, 249},
                             {255, 126, 250},
                             {245, 216, 82},
                             {255, 179, 81},
                             {254, 85, 101},
                             {255, 179, 81},
                             {255, 255, 255},
                             {255, 186, 51}}));
}

// A boss drops many items, and the player picks them all at once.
TEST_F(Drops, TheNamesOfManyPickedItemsAllAppearSoon) {
    const auto tell = [](int name) {
        Fire(GE_DROP_FLY_TIPS, [&](EventParameter& p) { p.stringParameter = engine::ToText(name); });
    };
    std::set<std::string> seen;
    // Steps for about the given time and collects the visible names. The result is the size of
    // `seen`, so names from earlier calls count too.
    const auto watch = [&](double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.1) {
            Step(0.1, 0.1);
            for (const VRN_DropItemGet* tip : Shown<VRN_DropItemGet>()) seen.insert(tip->mItemText->text);
        }
        return seen.size();
    };
    for (int i = 1; i <= 20; ++i) tell(i);
    EXPECT_EQ(watch(10), 20u);
    seen.clear();
    // With about one new name a second the lines take their time and fall behind, so some still
    // wait after the last announcement. Ten more seconds must clear them.
    for (int i = 1; i <= 60; ++i) tell(i), watch(1);
    EXPECT_LT(seen.size(), 60u);
    EXPECT_EQ(watch(10), 60u);
}

TEST_F(Drops, APickedObjectFliesToAnElementOfTheInterface) {
    engine::SceneObject* model = engine::NewObject("coin");
    model->Add<VRN_DropPickFly>();
    auto pool = std::make_shared<VRN_SceneObjectPool>(model, nullptr, 1, 1, 5);
    engine::SceneObject* coin = pool->ObtainTemplateInstance();
    // The target is a point of the interface, while the coin flies in the scene. The screen links
    // the two cameras, so the end is checked there, near (900, 50).
    const Vec3 corner = interface->ScreenToWorld({900, 50, 1});
    coin->Get<VRN_DropPickFly>()->Init({0, 0, 0}, corner, pool);
    // The fixture's slow clock would stretch the flight, so it runs at normal speed here. The
    // limit of 500 frames ends the loop if the coin never arrives.
    engine::Clock::SetScale(1);
    for (int i = 0; i < 500 && coin->Active(); ++i) Step();
    EXPECT_FALSE(coin->Active());
    EXPECT_EQ(pool->UnrecycledTemplateCount(), 0);
    const Vec3 seen = scene->WorldToScreen(coin->node()->position());
    EXPECT_NEAR(seen.x, 900, 10);
    EXPECT_NEAR(seen.y, 50, 10);
}

}  // namespace
