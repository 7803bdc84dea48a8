/*
 * Checks what portals do when the player walks into them and when they must stay silent. Rows and
 * a server message create a portal, the player walks in or is put there by the server, and
 * whatever the portal asks for is added to the Lua string story. TakeStory returns that text and
 * empties it, so each check covers just what has happened since the last one.
 */
#include "actor/base_attr.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "kit/map_actors.h"
#include "messages/scene.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "world/actor_loader.h"
#include "world/entity_mgr.h"
#include "world/move_msg_hub.h"
#include "world/preload_pool.h"
#include "world/things/portal_object.h"

using engine::Vec3;

namespace {

struct Portals : MapActors {
    void SetUp() override {
        MapActors::SetUp();
        Row("GetActivityCfg", 40, "name = 'The tower'");
        ShipFile("Effect/gate.sceneobject", "{}");
        CoreEntry::gObjPoolMgr()->PushPortalToPool(5);
        LuaMgr::DoString(R"(
            story = ''
            function Common.GetDoc(id, text) return id .. ':' .. (text or '') end
            function Common.ShowTips(text) story = story .. text .. ' ' end
            function Common.ShowTipDlg(title, text, ok) story = story .. text .. '? ' onOk = ok end
            ModelManager = {ActivityModel = {
                SendActivityEnter = function(id, number) story = story .. 'activity ' .. id .. '/' .. number .. ' ' end}})");
        CoreEntry::gEventMgr()->AddListener(
            GE_CS_SEND_COLLECT, EventMgr::EventFunction([](GameEvent, EventArg event) {
                LuaMgr::DoString(engine::Format("story = story .. 'portal {0} '", event->longParameter));
            }));
    }
    void AddPortal(int id, Vec3 at, const std::string& fields) {
        Row("GetPortalCfg", id, "trigger_dist = 1, pfx = 'Effect/gate', effect_high = 2, " + fields);
        MsgData_sSceneObjectEnterStaticObj es;
        es.Guid = es.ConfigID = id;
        // This message counts in thousandths of a metre, and its PosY is the map's z. The messages
        // for moves and revivals further down hold plain metres.
        es.PosX = at.x * 1000, es.PosY = at.z * 1000;
        const engine::SceneObject* portal = CoreEntry::gSceneLoader()->LoadStaticObj(es);
        ASSERT_TRUE(portal);
        EXPECT_EQ(portal->node()->ChildCount(), 1u) << "the effect of the last portal is gone";
        const engine::SceneObject* gate = portal->Get<VRN_CPortalObject>()->EffectObj();
        EXPECT_LT(engine::Distance(gate->node()->position(), at + Vec3(0, 2, 0)), 0.01f);
    }
    void WalkTo(Vec3 place) {
        ASSERT_TRUE(player->MoveToPos(place, true));
        Step(4);
    }
    static std::string TakeStory() {
        return LuaMgr::DoString("local last = story story = '' return last").at(0).As<std::string>();
    }
};

TEST_F(Portals, ActOnEachVisitOfAPlayerWhoHasTheirLevel) {
    // answer is what a visit brings at once, confirmed is what follows when the player accepts the
    // dialog.
    const struct {
        Portal_Type type;
        const char *answer, *confirmed;
    } kinds[] = {{PT_NORMAL, "portal 1 ", ""},
                 {PT_ACTIVITY, "activity 40/0 ", ""},
                 {PT_INNERMAP, "portal 4 ", ""},
                 {PT_DIALOG, "1109:The tower? ", "activity 40/0 "}};
    BaseAttr& own = PlayerData::Instance()->BaseAttr;
    float z = 1.5f;
    for (const auto& kind : kinds) {
        AddPortal(kind.type, {6.5f, 0, z},
                  engine::Format("type = {0}, targetActivity = 40, limitLv = 20, dianfengLv = 3", int(kind.type)));
        z += 5;
    }
    z = 1.5f;
    for (const auto& kind : kinds) {
        SCOPED_TRACE(int(kind.type));
        const auto visit = [&] {
            WalkTo({6.5f, 0, z});
            const std::string answer = TakeStory();
            WalkTo({1.5f, 0, z});
            // The text of the way back is added, so a portal that acts again as the player leaves
            // spoils the result.
            return answer + TakeStory();
        };
        WalkTo({1.5f, 0, z});
        // Both values are too low, yet just the tip for limitLv appears, so the level is checked
        // first. At level 20 the tip for dianfengLv follows, and when that value is 3 as well, the
        // portal acts.
        own.SetLevel(19), own.SetJingJieLevel(2);
        EXPECT_EQ(visit(), "1304:20 ");
        own.SetLevel(20);
        EXPECT_EQ(visit(), "1305:3 ");
        own.SetJingJieLevel(3);
        for (int again = 0; again < 2; ++again) {
            EXPECT_EQ(visit(), kind.answer);
            LuaMgr::DoString("if onOk then onOk() end onOk = nil");
            EXPECT_EQ(TakeStory(), kind.confirmed);
        }
        z += 5;
    }
}

// Only while a journey leads past a portal, the portal lets the player pass.
TEST_F(Portals, ForgetTheGoalsOfOldJourneys) {
    const Vec3 portal(6.5f, 0, 1.5f), start(1.5f, 0, 1.5f), behindTheWall(15.5f, 0, 1.5f);
    LuaMgr::DoString("ConfigData.ConstsConfig = {NameToValue = {mountDistance = {val1 = 30}}}");
    AddPortal(1, portal, "type = 1");
    auto& journeys = *VRN_CrossScenePathFinder::Instance();
    // Neither a journey broken off by the joystick nor one that finds no path may keep the portal
    // silent afterwards.
    journeys.StartPathFinder(1, portal, true);
    Step(0.1);
    Fire(GE_JOYSTICK_DOWN);
    journeys.StartPathFinder(1, behindTheWall, true);  // no path leads there
    WalkTo(portal);
    EXPECT_EQ(TakeStory(), "portal 1 ");

    for (const bool loads : {true, false}) {
        WalkTo(start);
        journeys.StartPathFinder(1, portal, true, start);
        Step(4);
        EXPECT_EQ(TakeStory(), "");
        WalkTo(start);
        // The journey has walked to the portal without a message. Each of these two events has to
        // end it, so that the next plain walk there counts as a visit again.
        loads ? Fire(GE_BEGIN_LOADSCENE) : journeys.WalkInstead(portal);
        WalkTo(portal);
        EXPECT_EQ(TakeStory(), "portal 1 ");
    }
}

// Two portals lead to each other. The server puts the player into the other one, or revives the player there.
TEST_F(Portals, LeaveAPlayerAloneWhoHasJustArrived) {
    CoreEntry::gSceneObjMgr();
    const auto put = [&](float x, float z, const CActorObject* actor = nullptr) {
        MsgData_sChangePos place;
        place.RoleID = (actor ? actor : player)->serverID, place.PosX = x, place.PosY = z;
        Fire(GE_CHANGE_POS, std::make_shared<MsgData_sChangePos>(place));
    };
    AddPortal(1, {6.5f, 0, 1.5f}, "type = 4");
    AddPortal(2, {6.5f, 0, 16.5f}, "type = 4");
    // Walks in small steps to stop right after x 5.2; the limit of 200 ends the loop if the player
    // gets stuck.
    for (int i = 0; i < 200 && player->GetPosition().x < 5.2f; ++i) player->MoveToDir(engine::kRight), Step();
    // Neither this move nor the monster's may pass for an arrival of the player, which would
    // silence portal 1.
    put(5.1f, 1.5f);                             // a small correction, just after the player has entered
    put(3, 3, NewActor(AT_MONSTER, {1, 0, 9}));  // the server also moves a monster
    Step(0.4);
    EXPECT_EQ(TakeStory(), "portal 1 ");
    put(6.5f, 16.5f);
    Step(2);
    EXPECT_EQ(TakeStory(), "");
    for (const int id : {3, 4}) {
        AddPortal(id, {6.5f, 0, 16.5f}, "type = 1");  // appears around the player
        Step(1);
        EXPECT_EQ(TakeStory(), "");
        CoreEntry::gEntityMgr()->GetPortalByServerID(id)->RecycleObj();
    }
    // Once the player has walked out, portal 2 works again. The goal at x 9.5 lies behind it, so
    // an end before x 7 means that the portal has held him.
    WalkTo({1.5f, 0, 16.5f});
    WalkTo({9.5f, 0, 16.5f});
    EXPECT_EQ(TakeStory(), "portal 2 ");
    EXPECT_LT(player->GetPosition().x, 7) << "it must wait in the portal for the server's answer";

    auto revival = std::make_shared<MsgData_sRevive>();
    revival->RoleID = player->serverID, revival->PosX = 6.5f, revival->PosY = 1.5f;
    // The server may move the dead player to the portal before it revives him, or revive him there
    // directly. Both count as an arrival, and he walks out at the end so that the second round
    // starts outside.
    for (const bool isPutThereFirst : {false, true}) {
        player->OnDead(0, nullptr);
        if (isPutThereFirst) put(revival->PosX, revival->PosY);
        Step(1);
        Fire(GE_SC_REVIVE, revival);
        Step(2);
        EXPECT_EQ(player->GetPosition(), Vec3(6.5f, 0, 1.5f));
        EXPECT_EQ(TakeStory(), "") << isPutThereFirst;
        WalkTo({1.5f, 0, 1.5f});
    }

    VRN_MoveMsgHub::bFly = true;  // the player has asked to be taken there
    put(6.5f, 16.5f);
    Step(2);
    EXPECT_EQ(TakeStory(), "");
}

}  // namespace
