/*
 * Checks the views that show a dressed player: PlayerModelShowInfo for the local one and
 * OtherPlayerModelShow for one whose details were requested. The first reads clothes, weapon and
 * wing from PlayerData when it is shown, and again when events report a changed bag or look. The
 * second takes them from a server message and dresses a figure at each show. CurModeShow points to
 * the current view, whose ModelParent node holds the figure. Several panels can show the local
 * player at once, so hiding that view depends on which pictures are still visible.
 */
#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "core/game_event.h"
#include "engine/interface/graphic.h"
#include "engine/objects/scene.h"
#include "engine/show/renderer.h"
#include "features/growth/tranform_mgr.h"
#include "features/items/numbers.h"
#include "handlers/other_player_data.h"
#include "kit/front_world.h"
#include "messages/other_players.h"
#include "messages/scene.h"
#include "ui/views/other_player_model_show.h"
#include "ui/views/player_model_show_info.h"
#include "ui/views/views.h"
#include "world/actor_loader.h"

using engine::SceneObject;
using engine::Vec3;

namespace {

// Binds the field ModelParent to the node of the same name. Both templates need it, and the one
// for the local player adds its camera.
constexpr const char* kParts = R"("ModelParent": {"node": "ModelParent"})";

// Players can wear clothes 1 and 2, weapons 10 and 11, the dual weapons 12 and 13, and wings 20 and 21. An item
// has the same id as its model.
template <class World>
struct WithLooks : WithModels<World> {
    void SetUp() override {
        // The base class depends on the template parameter, so its members need this-> or the
        // prefix WithModels<World>::. Unqualified names wouldn't be looked up in it.
        WithModels<World>::SetUp();
        for (const int clothes : {1, 2}) {
            this->Model(clothes, "san_idle = 'idle'", "stand idle born");
            kit::Row("GetEquipCfg", clothes, engine::Format("vmesh1 = {0}, vmesh4 = {0}", clothes));
        }
        for (const int weapon : {10, 11, 12, 13}) {
            this->Part(weapon, weapon >= 12);
            kit::Row("GetItemCfg", weapon, engine::Format("vmesh1 = {0}, vmesh4 = {0}", weapon));
        }
        for (const int wing : {20, 21}) {
            this->Part(wing);
            kit::Row("GetNewWingSkinCfg", wing, engine::Format("modelID = {0}", wing));
        }
        BaseAttr& own = PlayerData::Instance()->BaseAttr;
        own.SetProf(1);
        own.Dress = 1, own.Weapon = 10, own.Wing = 20;
        this->View("UI/Templates/RoleInfo/PlayerModelShowInfo", "PlayerModelShowInfo",
                   std::string(kParts) + R"(, "CameraT": {"node": "Camera"})");
        this->View("UI/Templates/RoleInfo/OtherPlayerModelShow", "OtherPlayerModelShow", kParts);
    }
    // Joins the right hand, the left hand and the back in this order, so "10 20 " means weapon 10,
    // an empty left hand and wing 20.
    static std::string Worn(const SceneObject* figure) {
        const auto on = [&](const char* anchor) { return WithModels<World>::On(figure, anchor); };
        return on("DM_R_Hand") + on("DM_L_Hand") + on("E_back");
    }
    template <class View>
    static engine::Node* Parent() {
        return View::CurModeShow->node()->Child("ModelParent");
    }
    template <class View>
    static SceneObject* Figure() {
        // The figure is null while the place is empty, but the view itself must exist.
        engine::Node* figure = Parent<View>()->ChildAt(0);
        return figure ? figure->Owner() : nullptr;
    }
};

// ---- the local player

struct OwnView : WithLooks<Client> {
    using View = PlayerModelShowInfo;
    // Refers to the player's real data. Writing to it changes the look without any event, so a
    // test decides when the view hears of it.
    BaseAttr& look = PlayerData::Instance()->BaseAttr;
    std::string Worn() {
        Step();  // destroys the parts that were taken off
        return WithLooks::Worn(Figure<View>());
    }
    static void BagChanged(int bag) { Fire(GE_BAG_ITEM_UPDATE, bag); }
};

TEST_F(OwnView, WearsTheEquipmentOfTheBags) {
    View::Refresh();  // does nothing: there is no view yet
    View::ShowPlayerModel();
    ASSERT_TRUE(Figure<View>());
    EXPECT_EQ(Worn(), "10 20 ");
    EXPECT_EQ(View::CurModeShow->node()->position(), Vec3(0, -1000, 0));
    EXPECT_TRUE(Figure<View>()->Get<engine::ClipPlayer>()->IsPlaying("idle"));

    look.Weapon = 11, look.Wing = 21;
    // Weapon and wing have both changed, but each bag renews its own part: the common bag nothing,
    // the equipment bag the weapon, and the role item bag the wing.
    BagChanged(BagType::ITEM_BAG_TYPE_COMMON);
    EXPECT_EQ(Worn(), "10 20 ");
    BagChanged(BagType::ITEM_BAG_TYPE_EQUIP);
    EXPECT_EQ(Worn(), "11 20 ");
    BagChanged(BagType::ITEM_BAG_TYPE_ROLEITEM);
    EXPECT_EQ(Worn(), "11 21 ");

    View::HideModel();
    look.Weapon = 10;
    // A hidden view ignores the event. The weapon changes at the next show.
    BagChanged(BagType::ITEM_BAG_TYPE_EQUIP);
    EXPECT_EQ(Worn(), "11 21 ");
    View::ShowPlayerModel();
    EXPECT_EQ(Worn(), "10 21 ");

    look.SetProf(4);
    for (const int dual : {12, 13}) {
        look.Weapon = dual;
        View::Refresh();
        // Both dual weapons have nodes with the same names, so leftovers of weapon 12 would appear
        // here as a second pair.
        EXPECT_EQ(Worn(), "DM_R_wuqi01 DM_L_wuqi01 21 ");
    }
    View::PlayAnimation("born");
    EXPECT_TRUE(Figure<View>()->Get<engine::ClipPlayer>()->IsPlaying("born"));
}

TEST_F(OwnView, AttachesNothingWithoutAFigure) {
    // Clothes 99 lead to a model that doesn't exist, so there is no figure. The weapon must not be
    // left loose in the scene when there is no body to hold it.
    look.Dress = 99;
    kit::Row("GetEquipCfg", 99, "vmesh1 = 99");
    View::ShowPlayerModel();
    BagChanged(BagType::ITEM_BAG_TYPE_EQUIP);
    BagChanged(BagType::ITEM_BAG_TYPE_ROLEITEM);
    EXPECT_FALSE(engine::Find("10(Clone)"));
    EXPECT_FALSE(Figure<View>());
    look.Dress = 1;
    View::ShowPlayerModel();
    EXPECT_EQ(Worn(), "10 20 ");
}

TEST_F(OwnView, TakesTheMeshOfClothesUnlessThePlayerIsMorphed) {
    auto* player = engine::NewObject("player")->Add<CPlayerObject>();
    player->serverID = 7;
    CoreEntry::gActorMgr()->MainPlayer = player;
    View::ShowPlayerModel();
    SceneObject* figure = Figure<View>();
    auto* body = figure->node()->Child("body")->Get<engine::SkinnedRenderer>();
    auto mesh = std::make_shared<engine::Mesh>();
    // LoadModelObject returns the object from which the view later takes the mesh, so the changes
    // made to it here reach the figure.
    auto* clothes =
        ActorLoader::LoadModelObject(2, true, true, false)->node()->Child("body")->Get<engine::SkinnedRenderer>();
    clothes->mesh = mesh;
    clothes->bones = {clothes->node()};
    clothes->materials = {std::make_shared<engine::Material>(engine::Shader::Find("Silk"))};

    look.Dress = 2;
    // The 7 is the server id given to the player above. While that player is morphed, a change of
    // the bag must leave the mesh alone.
    CoreEntry::gMorphMgr()->SetInMorph(7, 1);
    BagChanged(BagType::ITEM_BAG_TYPE_EQUIP);
    EXPECT_NE(body->mesh, mesh);
    CoreEntry::gMorphMgr()->SetInMorph(7, 0);
    // The figure takes over mesh and materials but not the foreign bone: the clothes' node body is
    // replaced by the figure's own node body. The figure itself isn't exchanged.
    BagChanged(BagType::ITEM_BAG_TYPE_EQUIP);
    EXPECT_EQ(body->mesh, mesh);
    EXPECT_EQ(body->materials, clothes->materials);
    ASSERT_EQ(body->bones.size(), 1u);
    EXPECT_EQ(body->bones[0], body->node()) << "moves with the figure's own skeleton";
    EXPECT_EQ(Figure<View>(), figure);
}

TEST_F(OwnView, PlaysSkillsWithTheirEffects) {
    Part(30);
    kit::Row("GetSkillTable", 5, "skill_action = '50'");
    kit::Row("GetSkillActionTable", 50,
             "animation = 'born', skillEfxLength = 2, skilleffect = 'm/30', isBind = true, hangPoint = 'E_back'");
    View::ShowPlayerModel();
    View::ShowSkillEx(5, 0);
    EXPECT_TRUE(Figure<View>()->Get<engine::ClipPlayer>()->IsPlaying("born"));
    // Wing and effect both hang on E_back, so 30 follows 20. After 2.1 seconds the effect's length
    // of 2 is over.
    EXPECT_EQ(Worn(), "10 20 30 ");
    Step(2.1);
    EXPECT_TRUE(Figure<View>()->Get<engine::ClipPlayer>()->IsPlaying("stand"));
    EXPECT_EQ(Worn(), "10 20 ");
}

TEST_F(OwnView, ShowsTriedOnEquipmentUntilItIsCancelled) {
    kit::Row("GetFashionsCfg", 511, "vmesh1 = 11");
    kit::Row("GetFashionsCfg", 514, "vmesh1 = 21");
    kit::Row("GetFashionsCfg", 512, "vmesh1 = 2");
    View::ShowPlayerModel();
    // The last digit of a fashion's id selects the part: 1 the weapon, 2 the clothes, 3 the wing.
    // So 511 puts model 11 into the hand, while model 21 of 514 must not appear.
    View::TryFashion(511);
    View::TryFashion(514);  // the last digit 4 stands for no part of the equipment
    EXPECT_EQ(Worn(), "11 20 ");
    auto* clothes = ActorLoader::LoadModelObject(2, true, true, false)->node()->Child("body");
    auto* body = Figure<View>()->node()->Child("body")->Get<engine::SkinnedRenderer>();
    clothes->Get<engine::SkinnedRenderer>()->mesh = std::make_shared<engine::Mesh>();
    const auto own = body->mesh;
    View::TryFashion(512);
    EXPECT_EQ(body->mesh, clothes->Get<engine::SkinnedRenderer>()->mesh);
    View::CancelTryFashion(2);
    EXPECT_EQ(body->mesh, own);
    View::TryGod(3, 21);
    // A model of 0 changes nothing, so weapon 11 from the fashion stays.
    View::TryGod(1, 0);
    EXPECT_EQ(Worn(), "11 21 ");
    View::CancelTryFashion(1);
    View::CancelTryFashion(3);
    EXPECT_EQ(Worn(), "10 20 ");

    View::SetWingVisible(false);
    // Hiding the wing twice must not require two calls to show it again, and the event of the bag
    // must not bring it back.
    View::SetWingVisible(false);
    BagChanged(BagType::ITEM_BAG_TYPE_ROLEITEM);
    EXPECT_EQ(Worn(), "10 ");
    View::SetWingVisible(true);
    EXPECT_EQ(Worn(), "10 20 ");
    View::SetWingVisible(false);
    View::HideModel();
    View::ShowPlayerModel();
    EXPECT_EQ(Worn(), "10 20 ") << "hidden only until the panel closed";

    // Row 3 of t_zhenfa leads to model 10 by ui_show_sen, and the sklui of that model to the file
    // m/10. Number 4 has no row, so hanging it removes the last one.
    LuaMgr::DoString(
        "Rows.GetCommonCfg.t_zhenfa = {[3] = {ui_show_sen = 10}} Rows.GetCommonCfg.t_model = {[10] = {sklui = "
        "'m/10'}}");
    View::HangZhenFa(3);
    ASSERT_TRUE(Figure<View>()->node()->Child("10(Clone)"));
    EXPECT_TRUE(Figure<View>()->node()->Child("10(Clone)")->Owner()->Active());
    View::HangZhenFa(4);
    Step();
    EXPECT_FALSE(Figure<View>()->node()->Child("10(Clone)"));
}

// The server reports a new look after the change of the bag.
TEST_F(OwnView, FollowsThePlayersLook) {
    kit::Row("GetFashionsCfg", 511, "vmesh1 = 11");
    kit::Row("GetFashionsCfg", 513, "vmesh1 = 21");
    View::ShowPlayerModel();
    View::TryFashion(513);
    const auto tell = [](std::int64_t role) {
        auto change = std::make_shared<MsgData_sPlayerShowChanged>();
        change->RoleID = role;
        Fire(GE_SC_PLAYER_SHOW_CHANGED, change);
    };
    look.FashionWeapon = 511;
    // A message about another role must not touch this figure, even though the player's own data
    // has changed.
    tell(PlayerData::Instance()->RoleID + 1);
    EXPECT_EQ(Worn(), "10 21 ");
    tell(PlayerData::Instance()->RoleID);
    EXPECT_EQ(Worn(), "11 21 ") << "the wing that the player tries on must stay";
    look.FashionState = 1;  // hides the fashion
    // The weapon falls back from the fashion's 11 to the equipped 10, while wing 21 is still tried
    // on.
    tell(PlayerData::Instance()->RoleID);
    EXPECT_EQ(Worn(), "10 21 ");
}

TEST_F(OwnView, KeepsItsRotationUntilItIsHidden) {
    SceneObject* image = Picture("image");
    auto* drag = image->Add<PlayerModelDragInfo>();
    Step(1);  // a script may show the figure later than the panel
    View::ShowPlayerModel();
    Step(0.1);
    EXPECT_TRUE(image->Get<engine::RawImage>()->texture);
    EXPECT_NEAR(Yaw(*Parent<View>()), 180, 0.01);
    // The place starts at 180 degrees and this drag event turns it by 8. Showing the figure again
    // without hiding it first must keep the 188.
    drag->OnDrag({-3, 0});
    EXPECT_NEAR(Yaw(*Parent<View>()), 188, 0.01);
    View::ShowPlayerModel();
    EXPECT_NEAR(Yaw(*Parent<View>()), 188, 0.01);
    View::SetCameraPosition(1, 2, 3);  // a close look at the weapon, for example
    View::SetCameraRotation(0, 90, 0);
    const engine::Node& camera = *View::CurModeShow->node()->Child("Camera");
    EXPECT_EQ(camera.localPosition(), Vec3(1, 2, 3));
    EXPECT_NEAR(Yaw(camera), 90, 0.01);
    // After a hide, the next show starts over: the place is back at 180 degrees, and the camera
    // has its original position and rotation.
    View::HideModel();
    View::AddSkillEffect(5, {}, 0);  // does nothing, like the drag: the view is hidden
    View::TryGod(1, 10);
    drag->OnDrag({-3, 0});
    View::ShowPlayerModel();
    EXPECT_NEAR(Yaw(*Parent<View>()), 180, 0.01);
    EXPECT_EQ(camera.localPosition(), Vec3(0));
    EXPECT_EQ(camera.localRotation(), engine::Quat(1, 0, 0, 0));

    engine::RegisterScene("next", [] {});
    // Loading a scene destroys the view and empties CurModeShow. Rotate and HideModel must cope
    // with that, and the next show creates another view.
    engine::LoadScene("next");  // the figure of the next role may have another skeleton
    Step();
    EXPECT_FALSE(View::CurModeShow);
    View::Rotate({0, 1, 0});
    View::HideModel();
    View::ShowPlayerModel();
    EXPECT_EQ(Worn(), "10 20 ");
}

// A dialog that shows the figure closes over a panel that shows it, too.
TEST_F(OwnView, StaysWhileAPanelShowsIt) {
    for (const char* name : {"Role", "Fashion"}) {
        auto config = std::make_shared<UIPanelConfig>();
        config->templatePath = "ui/plain";
        config->type = UIPanelConfig::kDialog;
        Panels().RegPanel(config, name);
    }
    const auto open = [&](const char* name) {
        PanelBase* panel = Panels().Open(name);
        // A panel that opens again still has its picture, so one is made at the first opening
        // only.
        auto* image = panel->object()->GetBelow<PlayerModelDragInfo>();
        if (!image) Picture("figure")->node()->SetParent(panel->node());
        if (!image) panel->node()->Child("figure")->Add<PlayerModelDragInfo>();
        View::ShowPlayerModel();
        Step();
    };
    const auto isShown = [] { return View::CurModeShow->object()->Active(); };
    open("Role");
    open("Fashion");
    View::TryGod(1, 11);
    View::SetWingVisible(false);
    View::SetCameraPosition(1, 2, 3);
    // Fashion is closed, but Role still shows the figure. HideModel therefore leaves it visible
    // and undoes what was changed for Fashion: weapon, wing and camera. The rotation is kept, 180
    // + 30 = 210.
    Panels().Close("Fashion");
    View::Rotate({0, 30, 0});
    View::HideModel();
    Step();
    EXPECT_TRUE(isShown());
    EXPECT_EQ(Worn(), "10 20 ") << "the player's own equipment";
    EXPECT_EQ(View::CurModeShow->mCarmera->node()->localPosition(), Vec3(0));
    EXPECT_NEAR(Yaw(*Parent<View>()), 210, 0.01);
    open("Fashion");
    EXPECT_NEAR(Yaw(*Parent<View>()), 180, 0.01) << "shown anew after `HideModel`";
    View::HideModel();  // some scripts do this before they close the panel
    Panels().Close("Fashion");
    Step();
    EXPECT_TRUE(isShown());
    engine::SceneObject* tab = Panels().GetPanel("Role")->node()->Child("figure")->Owner();
    // Role is open, but its picture isn't visible, so nothing holds the view when Fashion closes.
    // The view comes back with the tab.
    tab->SetActive(false);
    open("Fashion");
    View::HideModel();
    Panels().Close("Fashion");
    Step();
    EXPECT_FALSE(isShown()) << "the figure is on a closed tab";
    tab->SetActive(true);
    Step(0.1);
    EXPECT_TRUE(isShown());
    EXPECT_TRUE(Figure<View>()->Get<engine::ClipPlayer>()->IsPlaying("idle"));
    tab->SetActive(false);
    open("Fashion");
    View::HideModel();     // waits until this panel closes
    tab->SetActive(true);  // the other panel shows the figure again before that
    Step(0.1);
    // The waiting hide has to judge by the pictures that are visible when the panel closes, not by
    // those at the time of the call. By now the one in Role is visible again.
    Panels().Close("Fashion");
    Step();
    EXPECT_TRUE(isShown());
    View::HideModel();
    Panels().Close("Role");
    Step();
    EXPECT_FALSE(isShown());
}

// ---- another player

struct OtherView : WithLooks<FrontWorld> {
    using View = OtherPlayerModelShow;
    void SetUp() override {
        WithLooks::SetUp();
        // Lets the message that Tell sends reach OtherPlayerData, from which the view dresses its
        // figure.
        OtherPlayerData::Instance()->RegisterNetMsg();
    }
    void Tell(int prof, int weapon, int wing) {
        MsgData_sOtherHumanBSInfoRet look;
        look.Prof = prof, look.Dress = 1, look.Weapon = weapon, look.Wing = wing;
        // The call copies one shared pointer, so all entries refer to the same default record and
        // none is null.
        look.ShenwuSkills.fill(std::make_shared<MsgData_sShenwuSkill>());
        Receive(look);
    }
};

TEST_F(OtherView, DressesTheFigureAtEachShow) {
    View::ShowOtherPlayerModel();
    ASSERT_TRUE(View::CurModeShow);
    EXPECT_FALSE(Figure<View>()) << "no player's details were requested";
    Tell(1, 10, 20);
    View::ShowOtherPlayerModel();
    EXPECT_EQ(Worn(Figure<View>()), "10 20 ");
    EXPECT_TRUE(Figure<View>()->Get<engine::ClipPlayer>()->IsPlaying("stand"));
    Tell(4, 12, 21);
    View::ShowOtherPlayerModel();
    // Lets the old figure vanish. Figure returns the first child and could otherwise still find
    // the old one.
    Step();
    EXPECT_EQ(Worn(Figure<View>()), "DM_R_wuqi01 DM_L_wuqi01 21 ") << "the new figure wears the new equipment";

    auto* drag = Picture("image")->Add<PlayerModelDrag>();
    drag->IsOther = true;
    // Both views exist now, and IsOther sends the drag to the other player's. Its place goes from
    // 180 to 172 degrees, while the local player's stays at 180.
    PlayerModelShowInfo::ShowPlayerModel();
    drag->OnDrag({3, 0});
    EXPECT_NEAR(Yaw(*Parent<View>()), 172, 0.01);
    EXPECT_NEAR(Yaw(*Parent<PlayerModelShowInfo>()), 180, 0.01);
    View::HideModel();
    View::ShowOtherPlayerModel();
    EXPECT_NEAR(Yaw(*Parent<View>()), 180, 0.01);
}

}  // namespace
