// Messages from the server about actors that are in the scene, or wait to enter it.
#include <set>

#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/other_player.h"
#include "actor/numbers.h"
#include "actor/player_data.h"
#include "actor/role_data.h"
#include "combat/buff_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/scene.h"
#include "features/social/guild_data.h"
#include "kit/actors.h"
#include "kit/enter_scene.h"
#include "lua/script_fn.h"
#include "messages/dungeons.h"
#include "messages/guilds.h"
#include "messages/scene.h"
#include "navigation/maps/map_mgr.h"
#include "script/gamedb/game_db_mgr.h"
#include "script/lua_mgr.h"
#include "world/actor_loader.h"
#include "world/actor_msg_mgr.h"
#include "world/entity_mgr.h"
#include "world/look_parts.h"
#include "world/move_msg_hub.h"
#include "world/player_display_mgr.h"
#include "world/things/trap_camp.h"

namespace {

using engine::Vec3;

// The common ground of the tests: one remote player stands at (3, 0, 4), and messages reach the
// game as events, with the record as their parameter. Derived fixtures add models or a limit on
// the number of players.
struct Updates : Actors {
    void SetUp() override {
        Actors::SetUp();
        LuaMgr::DoString("local items = ConfigData.ItemConfig items.BagInitSize, items.StorageInitSize = 1, 1");
        // The results of these two calls are dropped. They are made so that the managers exist
        // before the first message is fired.
        CoreEntry::gSceneObjMgr();
        VRN_MoveMsgHub::Instance();
        Step();
        player = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {3, 0, 4});
    }
    template <class Record>
    void Tell(GameEvent ge, const Record& record) {
        // Each event gets its own copy of the record, so a test can change its record and tell it
        // again, as several do with moves and attributes.
        Fire(ge, std::make_shared<Record>(record));
    }
    // Changes one part of the look of `player`. The type selects the part, and the tests below
    // show what the numbers select: 29 footprints, 51 the fashion switch, 15 the faction, 35 the
    // rank.
    void Shows(int type, int value) {
        MsgData_sPlayerShowChanged change;
        change.RoleID = player->serverID, change.Type = type, change.Value = value;
        Tell(GE_SC_PLAYER_SHOW_CHANGED, change);
    }
    VRN_COtherPlayer* player = nullptr;
};

TEST_F(Updates, LookChangesSurviveHidingAPlayer) {
    ShipFile("Effect/feet.sceneobject", "{}");
    LuaMgr::DoString("Rows.GetCommonCfg.t_footprint = {[5] = {trail_Effect_new = 'Effect/feet'}}");
    int title = 0;
    CoreEntry::gEventMgr()->AddListener(GE_CC_ChangeHeroTitle,
                                        [&](GameEvent, EventArg p) { title = p->intParameter; });
    // Hiding and showing must bring back the present look, so whatever was changed before has to
    // be kept with the player and not only in the visible objects.
    const auto reappear = [&] {
        player->HideModel();
        player->ShowModel();
    };
    Shows(8, 7);
    Shows(29, 5);
    reappear();
    EXPECT_EQ(title, 7);
    EXPECT_TRUE(player->footEffect);
    // Type 9 takes off the title that type 8 has given, although it carries the same value 7.
    // Footprints have no such second type and end with the value 0.
    Shows(9, 7);
    Shows(29, 0);
    reappear();
    EXPECT_EQ(title, 0);
    EXPECT_FALSE(player->footEffect);
}

TEST_F(Updates, WingsFollowTheFashionSwitch) {
    for (const int model : {601, 602, 603}) Row("GetModel", model, "skl = 'Model/wing'");
    ShipFile("Model/wing.sceneobject", "{}");
    // The row's id joins the profession and the wing: profession 1 and wing 40 give 1040, wing 41
    // gives 1041. Fashion wings are looked up by their plain id.
    Row("GetNewWingCfg", 1040, "modelID = 601");
    Row("GetNewWingCfg", 1041, "modelID = 603");
    Row("GetFashionsCfg", 20, "vmesh1 = 602");
    MsgData_sSceneObjectEnterHuman human;
    human.Prof = 1, human.Wing = 40, human.FashionWing = 20;
    player->InitAttr(human);
    // A value of 1 switches fashion off, so the ordinary wing 601 shows, and 0 brings the fashion
    // wing 602 back. The last round leaves fashion off; otherwise the new wing 41 below would stay
    // hidden behind it.
    for (const int off : {1, 0, 1}) {
        Shows(51, off);
        EXPECT_EQ(player->mCurWing, off ? 601 : 602);
    }
    Shows(19, 41);
    EXPECT_EQ(player->mCurWing, 603);
    // The new attributes start as a copy of the present look and differ in the wing alone. The
    // switch stays off in the copy, so wing 40 shows as 601 and not as the fashion wing.
    BaseAttr now;
    CopyLook(now, *player->m_BaseAttr);
    now.Wing = 40;
    ChangeLook(*player, now);  // as after a lost connection
    EXPECT_EQ(player->mCurWing, 601);
}

// The server changes the looks of players at random. Whoever meets such a player later must see the same, and so
// must the player on the next map.
struct Returns : Updates {
    using Human = MsgData_sSceneObjectEnterHuman;
    void SetUp() override {
        Updates::SetUp();
        // Models from 100 are whole bodies and those from 200 are parts. Each row has a model of
        // its own, so a wrong part can't pass for the right one in the result of `Look`. Number
        // 205 belongs to no row and serves below as a weapon that only a script can have chosen.
        LuaMgr::DoString(R"(
            for id = 100, 120 do Rows.GetModel[id] = {type = 1, skl = 'Model/hero/hero'} end
            for id = 200, 220 do Rows.GetModel[id] = {skl = 'Model/part' .. id} end
            Rows.GetPlayerInfoCfg[1] = {dress = 1, arm = 3}
            Rows.GetEquipCfg = {{vmesh1 = 101}, {vmesh1 = 102}, {vmesh1 = 201}, {vmesh1 = 202}}
            Rows.GetFashionsCfg = {{vmesh1 = 103}, {vmesh1 = 203}, {vmesh1 = 204}}
            Rows.GetNewWingCfg[1001], Rows.GetNewWingCfg[1002] = {modelID = 206}, {modelID = 207}
            Rows.GetHorseCfg = {{model3 = 208}, {model3 = 209}}
            Rows.GetCommonCfg = {
                t_spirit = {{model = 210}, {model = 211}}, t_equiplord = {{show_asset_path = 'Model/part212'}},
                t_zhenfa = {{ui_show_sen = 1}}, t_model = {{skl = 'Model/part213'}},
                t_footprint = {{trail_Effect_new = 'Model/part214'}}}
            ConfigData.MingLunConfig.GetMinglunModelID = function(id) return id + 214 end)");
        for (int id = 201; id <= 220; ++id) ShipFile(engine::Format("Model/part{0}.sceneobject", id), "{}");
        // Ends the loading of the scene. Players who enter during a load are created only after
        // it.
        Fire(GE_AFTER_LOADSCENE);
    }
    // Takes an id instead of an actor, because the tests replace the actor again and again while
    // the id stays the same.
    void Change(std::int64_t id, int type, int value) {
        MsgData_sPlayerShowChanged change;
        change.RoleID = id, change.Type = type, change.Value = value;
        Tell(GE_SC_PLAYER_SHOW_CHANGED, change);
    }
    // Lists what the player wears: the clothes, the magic key, and the names of all other parts.
    static std::string Look(std::int64_t id) {
        // The actor must be in the scene, as the result of the lookup isn't checked for null.
        const CActorObject& actor = *CoreEntry::gActorMgr()->GetActorByServerID(id);
        // A multiset sorts the names, so the order of the nodes doesn't matter, and it keeps equal
        // names: a default weapon and a default wing of the same model count as two parts.
        std::multiset<std::string> parts;
        actor.node()->EachBelow([&](engine::Node& node) {
            // Hidden parts are left out. A part that stays attached but inactive is therefore no
            // difference in the look.
            if (node.Owner()->Active() && node.Name().starts_with("part")) parts.insert(node.Name());
        });
        // Without changed clothes the actor's own model counts as the clothes. Without a magic key
        // its name is empty, which leaves two spaces before the first part, as in "301
        // part302(Clone)".
        std::string look = engine::Format("{0} {1}", actor.mClothes ? actor.mClothes : actor.m_resID,
                                          actor.mFaBao ? actor.mFaBao->name : "");
        for (const std::string& part : parts) look += " " + part;
        return look;
    }
    // Changes the look many times. `renew` replaces the player's actor.
    void ChangeAtRandom(Human& record, const std::function<void()>& renew) {
        // Without `ShenBin`: a new divine weapon also brings back a hidden fashion weapon.
        const struct {
            // The type goes into the message of a change, while `field` is the place of the same
            // value in the message of entry. Both are written together, so the record always
            // describes the look a newcomer should see.
            int type;
            int Human::*field;
            int first, last;  // the values besides 0
        } parts[] = {
            {3, &Human::Dress, 1, 2},          {4, &Human::Weapon, 3, 4},         {11, &Human::FashionWing, 2, 3},
            {12, &Human::FashionDress, 1, 1},  {13, &Human::FashionWeapon, 2, 3}, {19, &Human::Wing, 1, 2},
            {29, &Human::Footprints, 1, 1},    {30, &Human::MagicKey, 1, 2},      {42, &Human::MingLun, 1, 2},
            {47, &Human::ZhenfaId, 1, 1},      {51, &Human::FashionState, 1, 1},  {54, &Human::LordSuitId, 1, 1},
            {55, &Human::WeddingId, 104, 105},
        };
        // Collects the different looks, to prove at the end that the changes had an effect.
        std::set<std::string> looks;
        // The first call creates the actor, which the changes and `Look` need.
        renew();
        for (int round = 0; round < 60; ++round) {
            std::string story;
            // The upper bound is exclusive, as the index into `parts` below requires, so a round
            // makes one to five changes. Several of them may hit the same part, and then the last
            // one counts.
            for (int changes = engine::Random::Int(1, 6); changes > 0; --changes) {
                const auto& part = parts[engine::Random::Int(0, int(std::size(parts)))];
                // Draws from one below the first value up to the last, and the extra one becomes
                // 0, which means nothing worn. For weddings the draw is 103, 104 or 105, and 103
                // turns into 0.
                int value = engine::Random::Int(part.first - 1, part.last + 1);
                if (value < part.first) value = 0;
                // The assignment is the argument: the record takes the new value in the same step
                // that sends it.
                Change(record.Guid, part.type, record.*part.field = value);
                story += engine::Format("{0}: {1}, ", part.type, value);
            }
            Step();
            for (const auto& part : parts)  // for the scripts
                EXPECT_EQ(
                    CoreEntry::gActorMgr()->GetActorByServerID(record.Guid)->Attr().*FindLookPart(part.type)->attr,
                    record.*part.field);
            // Taken before the actor is replaced. Afterwards only the new actor can be asked, and
            // it must give the same text.
            const std::string look = Look(record.Guid);
            renew();
            // Stops at the first difference, because later rounds would build on a wrong look. The
            // story names the types and values of this round.
            ASSERT_EQ(Look(record.Guid), look) << story;
            looks.insert(look);
        }
        // If changes had no effect, the old and the new actor would agree in each round and the
        // test would pass for nothing. Sixty rounds must give more than thirty different looks.
        EXPECT_GT(looks.size(), 30);
    }
};

TEST_F(Returns, OtherPlayersLookAsTheyLeft) {
    Human human;
    human.Guid = 77, human.ObjType = int(EntityType::EnEntType_Player);
    human.Prof = 1, human.CurHp = human.MaxHp = 100;
    ChangeAtRandom(human, [&] {
        CActorObject* actor = CoreEntry::gActorMgr()->GetActorByServerID(human.Guid);
        // In a quarter of the cases the actor stays and is only dressed anew. The rest is divided
        // again, one to three, between a lost connection and a normal leave. On the first call
        // there is no actor yet, so the first way is left out.
        if (actor && engine::Random::Int(0, 3) == 0) {
            CoreEntry::gSceneObjMgr()->ChangeBody(*actor);  // from the client's own record
        } else if (engine::Random::Int(0, 3) == 0) {
            Fire(GE_OBJ_CLEAR);  // the connection was lost
            kit::EnterScene(human);
        } else {
            // The record entered next holds the changes made so far, as the server's would. The
            // new actor gets its look from this message alone.
            MsgData_sSceneObjectLeaveNotify leave;
            leave.ObjectID = std::uint64_t(human.Guid);
            Tell(GE_OBJ_LEAVE_SCENE, leave);
            kit::EnterScene(human);
        }
        // The player hides or shows fashion while still being dressed.
        Change(human.Guid, ShowChange::FashionState, !human.FashionState);
        Step();
        // Goes back to the value in the record, so the pair of changes must leave no trace in the
        // look. The second change comes one step later, when dressing may not have ended.
        Change(human.Guid, ShowChange::FashionState, human.FashionState);
        Step(0.5);
    });
}

TEST_F(Returns, TheLocalPlayerLooksTheSameOnTheNextMap) {
    Human own;
    // The three share one id, so that the changes sent for it count as changes of the local
    // player.
    PlayerData::Instance()->RoleID = RoleData::Instance()->serverID = own.Guid = 5;
    // The local player isn't created from a message of entry. `own` only keeps the expected
    // values, and the profession has to be set in the player's own data.
    PlayerData::Instance()->BaseAttr.SetProf(1);
    ChangeAtRandom(own, [&] {
        // On the first call there is no main player. Later the old one must go before `LoadPlayer`
        // creates the next, which can know the look only from the data kept outside the actor.
        if (CPlayerObject* old = CoreEntry::gActorMgr()->MainPlayer.Get()) old->SetToRecycle();
        CoreEntry::gSceneLoader()->LoadPlayer();
        Step(0.5);
    });
}

// Until a model is downloaded, players have a default weapon and wing, and keep their old clothes.
TEST_F(Returns, PlayersPutOnWhatHasBeenDownloaded) {
    Ship("", "IsTestMode = 1");  // without a list of the files on the server
    // The body falls back to model 100, other kinds to 220. The rows for 301 to 303 exist from the
    // start, but their files are shipped only further down, so until then these models are known
    // and can't be loaded.
    LuaMgr::DoString(R"(
        Common.GetDefaultModelId = function(kind) return kind == 1 and 100 or 220 end
        for id = 301, 303 do Rows.GetModel[id] = {type = 1, skl = 'Model/part' .. id} end
        Rows.GetFashionsCfg = {{vmesh1 = 301}, {vmesh1 = 302}, {vmesh1 = 303}})");
    PlayerData& own = *PlayerData::Instance();
    own.RoleID = RoleData::Instance()->serverID = 5;
    own.BaseAttr.SetProf(1);
    own.BaseAttr.FashionDress = 1;  // since the last login: even the body is a default model
    CoreEntry::gSceneLoader()->LoadPlayer();
    // Enters without fashion and so wears ordinary clothes at first, unlike the local player, who
    // starts with fashion that isn't there yet.
    Human other;
    other.Guid = 6, other.ObjType = u8(EntityType::EnEntType_Player), other.Prof = 1;
    kit::EnterScene(other);
    Step(0.5);
    for (const int id : {5, 6}) {
        // Type 12 is the fashion dress with model 301, 13 the fashion weapon with 302 and 11 the
        // fashion wing with 303.
        for (const auto& [type, value] : {std::pair(12, 1), {13, 2}, {11, 3}}) Change(id, type, value);
        Step();
        // Only the end of the text is compared: no magic key, then the default weapon and the
        // default wing. The clothes in front of it are left open.
        EXPECT_TRUE(Look(id).ends_with("  part220(Clone) part220(Clone)")) << Look(id);
    }
    player->m_BaseAttr->SetProf(1);
    // This third player gets its weapon directly, and its attributes say nothing about it. A
    // download that dressed players strictly by their attributes would take the weapon away.
    player->ChangeWeapon(205);
    // The files come first, then the event, since the event makes players try again what they
    // couldn't load.
    for (const int id : {301, 302, 303}) ShipFile(engine::Format("Model/part{0}.sceneobject", id), "{}");
    Fire(GE_ASSET_DOWNLOAD_COMPLETE);
    Step();
    for (const int id : {5, 6}) {
        const CActorObject& actor = *CoreEntry::gActorMgr()->GetActorByServerID(id);
        EXPECT_EQ(actor.mClothes, 301);
        EXPECT_EQ(Look(id), "301  part302(Clone) part303(Clone)");
        // The reference becomes empty when its object is destroyed. It therefore shows whether the
        // second event built the same weapon anew, which a comparison of the names couldn't.
        const engine::Ref<engine::SceneObject> weapon = actor.mRightWeapon;
        Fire(GE_ASSET_DOWNLOAD_COMPLETE);
        Step();
        EXPECT_TRUE(weapon) << "it wears its own already";
        // Both models differ from what the attributes ask for, weapon 302 and clothes 301. The
        // third event must keep them, as neither is a default that waits for a download.
        CoreEntry::gActorMgr()->GetActorByServerID(id)->ChangeWeapon(205);
        CoreEntry::gActorMgr()->GetActorByServerID(id)->ChangeClothes(302);
        Fire(GE_ASSET_DOWNLOAD_COMPLETE);
        EXPECT_EQ(actor.mCurWeapon, 205) << "a script has chosen it";
        EXPECT_EQ(actor.mClothes, 302);
    }
    EXPECT_EQ(player->mCurWeapon, 205) << "an arena opponent, whose attributes don't contain its look";
}

TEST_F(Updates, APlayerWhoChangesFactionBecomesAnEnemy) {
    // With this row, faction 1 takes faction 2 for an enemy. The wolf belongs to faction 1, so it
    // may aim at the player only while the player is in faction 2.
    Row("GetCampCfg", 1, "faction2 = 2");
    Fighter* wolf = NewActor();
    wolf->mFaction = 1;
    Shows(15, 2);
    EXPECT_TRUE(wolf->IsAimActorType(player));
    EXPECT_EQ(player->m_BaseAttr->Faction, 2) << "for the scripts";
    Shows(15, 1);
    EXPECT_FALSE(wolf->IsAimActorType(player));
}

// Some maps have no button to ask for it: the server revives players by itself.
TEST_F(Updates, ARevivalThatWasLostWithTheConnectionIsMadeUpFor) {
    CPlayerObject* self = NewMainPlayer({3, 0, 4});
    // Type 19 is the present health. The message says nothing about death or revival, so the game
    // has to conclude these from the number and from what came before.
    const auto reportHealth = [&](double health) {
        MsgData_sRoleAttrInfoNotify attrs;
        attrs.RoleID = self->serverID;
        attrs.AttrList = {std::make_shared<MsgData_sClientAttr>()};
        attrs.AttrList[0]->AttrType = 19, attrs.AttrList[0]->AttrValue = health;
        Tell(GE_SC_ATTRINFO, attrs);
        Step();
    };
    self->ChangeState(AS_DEATH);
    reportHealth(60);
    EXPECT_TRUE(self->IsDeath()) << "in general, a message of its own reports the revival";
    // After a resumed login the next report of health decides. Here it is 0, so the player is
    // really dead, and the 60 that follows counts as an ordinary report again.
    CoreEntry::gSceneObjMgr()->OnLoginResumed();
    reportHealth(0);
    reportHealth(60);
    EXPECT_TRUE(self->IsDeath()) << "it was still dead after the connection was lost";
    // The same once more, but now the first report is 60. A dead player with health right after
    // the login must have been revived while nobody listened.
    CoreEntry::gSceneObjMgr()->OnLoginResumed();
    MapMgr::Instance()->PlayerInitPos = {50, 60};  // the server has also sent the player to another map
    reportHealth(60);
    EXPECT_EQ(MapMgr::Instance()->PlayerInitPos, engine::Vec2(50, 60));
    EXPECT_FALSE(self->IsDeath());
    EXPECT_EQ(self->curHp(), 60);
    // The missed message would have brought a position. Without it the player stays where it died,
    // and the start position set for the next map isn't touched either.
    EXPECT_EQ(self->GetPosition(), Vec3(3, 0, 4));

    self->ChangeState(AS_DEATH);
    CoreEntry::gSceneObjMgr()->OnLoginResumed();
    int revivals = 0;
    // Counts the events of revival, including one that the game would send by itself. The message
    // told below must stay the only one, although a report of health after a resumed login follows
    // it.
    CoreEntry::gEventMgr()->AddListener(GE_SC_REVIVE, [&](GameEvent, EventArg) { ++revivals; });
    MsgData_sRevive revival;
    revival.RoleID = self->serverID;
    Tell(GE_SC_REVIVE, revival);
    reportHealth(60);
    EXPECT_EQ(revivals, 1) << "this time the message has arrived";

    // This time the player is alive when the login resumes. A death after that is a new one, which
    // the health of 60 must not undo.
    CoreEntry::gSceneObjMgr()->OnLoginResumed();
    self->ChangeState(AS_DEATH);
    reportHealth(60);
    EXPECT_TRUE(self->IsDeath()) << "it has died since";
}

TEST_F(Updates, PlayersLearnWhyTheyCantRevive) {
    LuaMgr::DoString(R"(Common.GetDoc = function(id) return 'text ' .. id end
                        Common.ShowTips = function(text) tip = text end)");
    // The number of the text is 1400 minus the result: -3 gives 1403. The result -2 is the
    // exception and shows no tip.
    for (const auto& [result, tip] :
         {std::pair(-1, "text 1401"), {-2, ""}, {-3, "text 1403"}, {-4, "text 1404"}, {-5, "text 1405"}}) {
        // Cleared in each round, so that a tip from the round before can't stand in for a missing
        // one, and the silent -2 can be told from the others.
        LuaMgr::DoString("tip = ''");
        MsgData_sRevive refusal;
        refusal.Result = result;
        Tell(GE_SC_REVIVE, refusal);
        EXPECT_EQ(ScriptGlobals().GetOr<std::string>("tip"), tip);
    }
}

TEST_F(Updates, PlayersCantAttackMonstersThatTheirGuildHasWon) {
    constexpr int kGuild = 3;
    GuildData::Instance()->GuildInfo = std::make_shared<MsgData_sQueryMyGuildInfo>();
    GuildData::Instance()->GuildInfo->GuidId = kGuild;
    CPlayerObject* self = NewMainPlayer();
    Row("GetMonsterCfg", 1, "modelId = 2, scale = 1");
    Fire(GE_AFTER_LOADSCENE);
    MsgData_sSceneObjectEnterMonster tower;
    tower.Guid = 9, tower.ObjType = int(EntityType::EnEntType_Monster), tower.ConfigID = 1;
    kit::EnterScene(tower);
    // Reads `tower` by reference at the time of the call. Changing its id later, as is done for
    // the gate, directs the same helper at another monster.
    const auto isWonBy = [&](int guild) {
        MsgData_sMonsterBelong owner;
        owner.RoleID = tower.Guid, owner.BelongType = Belong_Guild, owner.BelongID = guild;
        Tell(GE_MONSTER_BELONG, owner);
    };
    isWonBy(kGuild);  // before it is created
    Step();
    // The monster was created after the news about its owner, so the owner must have been
    // remembered until then.
    CActorObject* actor = CoreEntry::gActorMgr()->GetActorByServerID(tower.Guid);
    ASSERT_TRUE(actor);
    EXPECT_FALSE(self->IsCanAttack(actor));
    // Belonging to another guild is no obstacle. The rule forbids only the monsters of one's own
    // guild.
    isWonBy(kGuild + 1);
    EXPECT_TRUE(self->IsCanAttack(actor));

    // The second way: this actor is in the scene before the message comes, so the owner has to
    // reach a living actor and not a remembered entry.
    Fighter* gate = NewActor();
    tower.Guid = gate->serverID;
    EXPECT_TRUE(self->IsCanAttack(gate));
    isWonBy(kGuild);
    EXPECT_FALSE(self->IsCanAttack(gate));
}

// The protocol sends doubles, which can hold numbers that are no valid position or direction.
TEST_F(Updates, ImpossiblePositionsAndDirectionsAreIgnored) {
    const Vec3 place = player->GetPosition();
    // The first two are valid doubles but far beyond the range of a float. NaN fails each ordinary
    // comparison, so a check such as "smaller than the limit" has to be written so that NaN falls
    // on the refusing side.
    for (const double number : {1e300, -1e300, std::numeric_limits<double>::quiet_NaN()}) {
        MsgData_sChangePos moved;
        moved.RoleID = player->serverID, moved.PosX = moved.PosY = number;
        Tell(GE_CHANGE_POS, moved);
        MsgData_sRevive revived;
        revived.RoleID = player->serverID, revived.PosX = revived.PosY = number;
        Tell(GE_SC_REVIVE, revived);
        MsgData_sOtherChangeDir turned;
        turned.GUID = player->serverID, turned.Dir = number, turned.mySelf = 1;
        Tell(GE_OTHER_CHANGE_DIR, turned);
        EXPECT_EQ(player->GetPosition(), place);
        // Had such a number reached the rotation, it would have spoiled the quaternion, and `w`
        // would no longer be finite.
        EXPECT_TRUE(std::isfinite(player->node()->rotation().w));
    }
}

TEST_F(Updates, TrapsAppearWhenTheServerTriggersThem) {
    ShipFile("Model/spikes.sceneobject", "{}");
    ShipFile("Effect/skill/remain/fx_yujing_yuan.sceneobject", R"({"tag": "warning"})");
    Row("GetTrapCfg", 1, "model = 'Model/spikes', range = 1, rangepei = '3', faction_limit = '4'");
    MsgData_sSceneObjectEnterTrap es;
    es.ConfigID = 1;
    std::vector<const engine::SceneObject*> traps;
    // The id in the message is the loop counter, so traps 31 and 32 are loaded from one and the
    // same record.
    for (es.Guid = 31; es.Guid < 33; ++es.Guid) traps.push_back(CoreEntry::gSceneLoader()->LoadTrap(es));
    MsgData_sTriggerTrap message;
    message.TrapRoleID = 32;
    Tell(GS_SC_TRIGGERTRAP, message);
    // Only the trap named in the message appears, and with it a single warning. The other one is
    // loaded but stays inactive.
    EXPECT_FALSE(traps[0]->Active());
    EXPECT_TRUE(traps[1]->Active());
    EXPECT_EQ(engine::FindAllTagged("warning").size(), 1u);
}

TEST_F(Updates, CampsFollowTheirEvents) {
    for (const char* area : {"lv", "hong"})
        ShipFile(engine::Format("Effect/scence/sf_effect/xianzhi_{0}.sceneobject", area), "{}");
    // The position comes in thousandths and the size in whole units: 5000 and 3 give x = 5 and a
    // scale of 3.
    const auto enter = [](int x, float size) {
        Fire(GE_CAMP_ENER, [&](EventParameter& p) {
            p.longParameter = 9, p.intParameter = int(CampType::ME);
            p.intParameter1 = x, p.floatParameter = size;
        });
    };
    enter(1000, 2);
    // The same camp enters a second time. It must be moved and resized, not added again, so one
    // camp with one area remains.
    enter(5000, 3);
    // A copy of the list. Its first entry is still camp 9 after camp 10 has joined, while the loop
    // further down asks for the list anew.
    const auto camps = CoreEntry::gEntityMgr()->GetAllCamps();
    ASSERT_EQ(camps.size(), 1u);
    EXPECT_EQ(camps.front()->GetPosition().x, 5);
    ASSERT_EQ(camps.front()->node()->ChildCount(), 1u);
    // Refers to the first area, which the change of owner below replaces. After that the child has
    // to be fetched again.
    const engine::Node& area = *camps.front()->node()->ChildAt(0);
    EXPECT_EQ(area.localScale(), Vec3(3, 3, 1));
    EXPECT_LT(engine::Distance(area.rotation() * engine::kForward, engine::kUp), 0.01f) << "it lies on the ground";
    Fire(GE_CAMP_UPDATE, [&](EventParameter& p) { p.longParameter = 9, p.intParameter = int(CampType::ENEMY); });
    ASSERT_EQ(camps.front()->node()->ChildCount(), 1u);
    EXPECT_EQ(camps.front()->node()->ChildAt(0)->Name(), "xianzhi_hong(Clone)");

    // A camp without an owner leaves its area to the next camp.
    const auto change = [](std::int64_t camp, CampType type) {
        Fire(GE_CAMP_UPDATE, [&](EventParameter& p) { p.longParameter = camp, p.intParameter = int(type); });
    };
    change(9, CampType::NONE);
    EXPECT_EQ(camps.front()->node()->ChildCount(), 0u);
    Fire(GE_CAMP_ENER, [](EventParameter& p) { p.longParameter = 10, p.intParameter = int(CampType::ENEMY); });
    // Camp 10 may have taken over the area that camp 9 gave up. Camp 9 must now get another one,
    // or one of the two would be left without.
    change(9, CampType::ME);
    for (const auto& camp : CoreEntry::gEntityMgr()->GetAllCamps()) EXPECT_EQ(camp->node()->ChildCount(), 1u);
    for (const int camp : {9, 10}) Fire(GE_CAMP_LEAVE, std::int64_t(camp));
    // Gives the removal a step to finish. With the last camp the object named "Camp" must be gone
    // as well.
    Step();
    EXPECT_FALSE(engine::Find("Camp"));
}

// ---- players beyond the display limit

struct Crowd : Updates {
    // Enters a map with room for one other player. Whoever comes after that waits in a queue and
    // has no actor until somebody leaves.
    void SetUp() override {
        Updates::SetUp();
        // The map has `show_pvp` set, so actors use models whose names end in "_pvp". Without this
        // file the players could not be shown.
        ShipFile(std::string(kModel) + "_pvp.sceneobject", "{}");
        Row("GetMapCfg", 1, "maxPersons = 1, show_pvp = true");
        // The player of the base fixture would take the only place.
        CoreEntry::gActorMgr()->RemoveActor(player);
        // Entering the map loads a scene, so an empty one has to be registered for it.
        engine::RegisterScene("VRN_SceneLoad", [] {});
        MapMgr::Instance()->DoEnterScene(1);
        Step(0.1);
        me = NewMainPlayer();
        // Runs a whole load with the main player present, so that the players entered by the tests
        // don't arrive in the middle of one.
        Fire(GE_BEGIN_LOADSCENE);
        Fire(GE_AFTER_LOADSCENE);
    }
    // The x is in thousandths, so 5000 stands for 5 metres, and the speed of 4000 means 4 metres
    // per second. The guild 50 and the health of 100 are used again in later expectations.
    static void Enter(std::int64_t id, std::string_view name = {}, int x = 0) {
        MsgData_sSceneObjectEnterHuman human;
        human.PosX = x;
        human.GuildID = 50;
        human.Guid = id, human.ObjType = int(EntityType::EnEntType_Player);
        human.WeddingId = AT_REMOTE_PLAYER;  // this message has the model's id in this field
        human.Level = 5, human.CurHp = human.MaxHp = 100, human.Speed = 4000;
        // The name must fit into the fixed array of the message, as the copy runs to the end of
        // the name.
        std::ranges::copy(name, human.RoleName.begin());
        kit::EnterScene(human);
    }
    static void Leave(std::int64_t id) {
        auto gone = std::make_shared<MsgData_sSceneObjectLeaveNotify>();
        gone->ObjectID = std::uint64_t(id);
        Fire(GE_OBJ_LEAVE_SCENE, gone);
    }
    // Null as long as the player waits in the queue. An actor that exists can still be hidden by
    // the display limit, which is what `mVisiable` tells.
    static CActorObject* Shown(std::int64_t id) { return CoreEntry::gActorMgr()->GetPlayerActorByServerID(id); }
    CPlayerObject* me = nullptr;
};

TEST_F(Crowd, AWaitingPlayerWhoEntersAgainFreesItsPlaceInTheQueue) {
    // Player 11 takes the single place, and 12 and 13 wait in this order.
    for (const std::int64_t id : {11, 12, 13}) Enter(id);
    Step(0.1);
    EXPECT_TRUE(Shown(11) && !Shown(12) && !Shown(13));
    VRN_ActorMsgMgr::mMaxPlayerNum = 2;
    // There is room for two now, so 12 is created at once on entering again. Its old entry in the
    // queue must go, or it would later use up a place meant for somebody else.
    Enter(12);
    Enter(14);  // takes the place that became free, and so comes before 13
    Step(0.1);
    Leave(NewActor(AT_MONSTER)->serverID);  // makes no room for a player
    Step(0.1);
    EXPECT_TRUE(Shown(12) && !Shown(13) && !Shown(14));
    Leave(11);
    Step(0.1);
    EXPECT_TRUE(Shown(14) && !Shown(13));
    // Player 13 waits while 14 is shown. The place of 14 becomes free, but 13 has left too and
    // must not be created.
    for (const std::int64_t id : {13, 14}) Leave(id);
    Step(0.1);
    EXPECT_FALSE(Shown(13));
}

TEST_F(Crowd, AllWaitingPlayersAppearInTheEnd) {
    for (const bool isLoading : {true, false}) {
        if (isLoading) Fire(GE_BEGIN_LOADSCENE);
        for (const std::int64_t id : {11, 12}) Enter(id);
        // Player 11 leaves while both are only announced. Its entry must neither appear later nor
        // keep the place from 12, whether or not a scene is being loaded.
        Leave(11);  // before it was created
        if (isLoading) Fire(GE_AFTER_LOADSCENE);
        Step(0.1);
        EXPECT_TRUE(Shown(12)) << isLoading;
        Leave(12);
    }
    for (const bool isNewConnection : {false, true}) {
        for (const std::int64_t id : {11, 12, 13}) Enter(id);
        Step(0.1);
        Leave(12);  // the next player gets this place in the queue
        // A new connection empties the scene and the queue, so the server announces 11 and 13 once
        // more. Both ways lead to 11 being shown and 13 waiting.
        if (isNewConnection) Fire(GE_OBJ_CLEAR), Enter(11), Step(0.1), Enter(13);
        for (const std::int64_t id : {14, 15}) Enter(id);
        std::set<std::int64_t> seen;
        // One place, four players, four steps: whoever is shown is noted and leaves, which lets
        // the next one in. A gap in the queue must not stop this, or fewer than four would be
        // seen.
        for (int i = 0; i < 4; ++i) {
            Step(0.1);
            for (const std::int64_t id : {11, 13, 14, 15})
                if (Shown(id)) seen.insert(id), Leave(id);
        }
        EXPECT_EQ(seen.size(), 4u) << isNewConnection;
    }
}

TEST_F(Crowd, WaitingPlayersAppearWhereTheyAre) {
    // Four ways to arrive near (5, 0, 6) while waiting. Moves and stops are sent in thousandths, a
    // change of position and a revival in metres.
    const auto stops = [this] {
        MsgData_sOtherMoveStop stop;
        stop.RoleID = 12, stop.StopX = 5000, stop.StopY = 6000;
        Tell(GE_OTHER_MOVE_STOP, stop);
    };
    const auto walk = [this](int from) {
        MsgData_sOtherMoveTo move;
        move.RoleID = 12, move.SrcX = from, move.SrcY = 6000, move.DestX = 9000, move.DestY = 6000;
        Tell(GE_OTHER_MOVE_TO, move);
    };
    // From x = 1 towards x = 9 at 4 metres per second: after one second the player has to be at x
    // = 5, though it has no actor that could walk.
    const auto walks = [&] { walk(1000), Step(1); };
    // Begins at x = 5 already. Only a tenth of a second passes before the player appears, which is
    // about 0.4 metres and within the tolerance.
    const auto begins = [&] { walk(5000); };
    const auto revives = [this] {
        MsgData_sObjDeadInfo death;
        death.ID = 12;
        Tell(GE_SC_OBJ_DEAD, death);
        MsgData_sRevive revival;
        revival.RoleID = 12, revival.PosX = 5, revival.PosY = 6;
        Tell(GE_SC_REVIVE, revival);
    };
    for (const std::function<void()>& arrives : {std::function<void()>(stops), {walks}, {begins}, {revives}}) {
        for (const std::int64_t id : {11, 12}) Enter(id);
        Step(0.1);
        // An older position, far from the goal. The player would appear at x = 40 if the later
        // messages didn't replace it.
        MsgData_sChangePos before;
        before.RoleID = 12, before.PosX = 40;
        Tell(GE_CHANGE_POS, before);
        arrives();
        Leave(11);
        Step(0.1);
        ASSERT_TRUE(Shown(12));
        EXPECT_LT(engine::Distance(Shown(12)->GetPosition(), {5, 0, 6}), 1);
        EXPECT_FALSE(Shown(12)->IsDeath());
        Leave(12);
        Step(0.1);
    }
    // Now 12 has left the queue and is shown when its stop arrives, while 13 still waits. The
    // message must go to the actor of 12 and not to whoever is next in the queue.
    for (const std::int64_t id : {11, 12, 13}) Enter(id);
    Step(0.1);
    Leave(11);
    Step(0.1);
    stops();
    Leave(12);
    Step(0.1);
    ASSERT_TRUE(Shown(13));
    EXPECT_EQ(Shown(13)->GetPosition(), Vec3(0)) << "only the other player has moved";
}

// They came into view halfway, and the server tells where the whole walk began.
TEST_F(Crowd, PlayersWhoWalkIntoItAppearInTheirPlace) {
    for (const bool turnsBack : {false, true}) {
        for (const std::int64_t id : {11, 12}) Enter(id);
        MsgData_sOtherMoveTo walk;
        // The walk begins 20 metres before the place where the player entered, which is x = 0.
        walk.RoleID = 12, walk.SrcX = -20000, walk.DestX = 20000;
        Tell(GE_OTHER_MOVE_TO, walk);
        // The second message starts the opposite walk at x = 20. The player is in view by then, so
        // this start is taken as it is.
        if (turnsBack) std::swap(walk.SrcX, walk.DestX), Tell(GE_OTHER_MOVE_TO, walk);
        Step(1);
        Leave(11);
        Step(0.1);
        ASSERT_TRUE(Shown(12));
        // At 4 metres per second, 1.1 seconds make 4.4 metres. The first walk counts from the
        // place of entry, 0 + 4.4, and the walk back from its own start, 20 - 4.4 = 15.6.
        EXPECT_NEAR(Shown(12)->GetPosition().x, turnsBack ? 15.6f : 4.4f, 0.5f);
        Leave(12);
        Step(0.1);
    }
}

// For example when a script shows the other players again.
TEST_F(Crowd, AHiddenPlayerStaysWhereTheServerHasPutItLast) {
    // Sent before the player has entered. The position in the message of entry is newer, so x = 40
    // must not be used.
    MsgData_sChangePos place;
    place.RoleID = 11, place.PosX = 40;
    Tell(GE_CHANGE_POS, place);
    Enter(11);
    Step(0.1);
    ASSERT_TRUE(Shown(11));
    EXPECT_LT(Shown(11)->GetPosition().x, 1) << "it has come into view since";
    // An inactive actor can't walk, so the messages that arrive now have to be kept until it is
    // active again.
    Shown(11)->object()->SetActive(false);
    MsgData_sOtherMoveTo walk;
    walk.RoleID = 11, walk.DestX = 9000;
    Tell(GE_OTHER_MOVE_TO, walk);
    // Comes after the walk and so cancels it. With only the walk kept, the player would set off
    // for x = 9 once it is shown, and half a second later it would not stand exactly here.
    place.PosX = 5, place.PosY = 6;
    Tell(GE_CHANGE_POS, place);
    Shown(11)->object()->SetActive(true);
    Step(0.5);
    EXPECT_EQ(Shown(11)->GetPosition(), Vec3(5, 0, 6));
}

// The server tells where the whole walk began.
TEST_F(Crowd, APlayerWhoWalksIntoViewAppearsWhereItEnters) {
    // Enters at 5 metres, in the middle of a walk from 1 to 9. It must go on from there and not
    // jump back to the start.
    Enter(11, "", 5000);
    MsgData_sOtherMoveTo walk;
    walk.RoleID = 11, walk.SrcX = 1000, walk.DestX = 9000;
    Tell(GE_OTHER_MOVE_TO, walk);
    Step(0.1);
    ASSERT_TRUE(Shown(11));
    EXPECT_LT(engine::Distance(Shown(11)->GetPosition(), {5, 0, 0}), 1);
}

TEST_F(Crowd, WaitingPlayersAppearWithTheirPresentAttributesAndStates) {
    // Turns the number sent for a transfer into a level, here ten times as high. The results 50
    // and 60 below therefore prove that the script was asked.
    LuaMgr::DoString("ModelManager = {TransformModel = {GetLevel = function(id) return id * 10 end}}");
    for (const std::int64_t id : {11, 12}) Enter(id);
    Step(0.1);
    MsgData_sRoleAttrInfoNotify attrs;
    attrs.RoleID = 12;
    // In this order: level, highest health, present health and speed. The speed is in metres per
    // second here, while the message of entry has it in thousandths.
    for (const auto& [stat, value] : {std::pair(6, 7), {20, 140}, {19, 60}, {35, 6}}) {
        attrs.AttrList.push_back(std::make_shared<MsgData_sClientAttr>());
        attrs.AttrList.back()->AttrType = i8(stat), attrs.AttrList.back()->AttrValue = value;
    }
    Tell(GE_SC_ATTRINFO, attrs);
    MsgData_sStateChanged state;
    // State 3 is expected as bit 3 of the attributes once the player is shown.
    state.RoleID = 12, state.State = 3, state.IsSet = 1;
    Tell(GE_STATE_CHANGED, state);
    MapMgr::Instance()->IsLoading = false;  // a mount waits for the end of the load
    ShipFile("Model/horse_pvp.sceneobject", "{}");
    Row("GetModel", 101, "skl = 'Model/horse'");
    Row("GetHorseCfg", 2, "model3 = 101");
    const auto shows = [this](int type, int value) {
        MsgData_sPlayerShowChanged change;
        change.RoleID = 12, change.Type = type, change.Value = value;
        Tell(GE_SC_PLAYER_SHOW_CHANGED, change);
    };
    // Player 12 has no actor yet, so each change has to be kept for it. They reach different
    // places: some the attributes, others members of the actor.
    for (const auto& [type, value] : {std::pair(int(ShowChange::Ride), 2),
                                      {ShowChange::Title, 7},
                                      {ShowChange::Faction, 4},
                                      {ShowChange::Transfer, 5},
                                      {ShowChange::PKState, PKStateType::PK_STATE_RED}})
        shows(type, value);
    MsgData_sResPlayerNameChange rename;
    // The new name is for guild 50, to which the players entered here belong. Waiting players must
    // learn it as well.
    rename.Type = 2, rename.GuildID = 50, rename.Name = {'G'};
    GuildData::Instance()->OnNameChange(rename);
    Step(0.1);
    Leave(11);
    Step(0.2);
    ASSERT_TRUE(Shown(12));
    // A reference to the living attributes, so the checks at the end see what the later messages
    // changed.
    const BaseAttr& attr = *Shown(12)->m_BaseAttr;
    EXPECT_EQ(attr.Level(), 7);
    EXPECT_EQ(attr.MaxHP(), 140);
    EXPECT_EQ(attr.CurHP(), 60);
    EXPECT_FLOAT_EQ(attr.Speed(), 6);
    EXPECT_TRUE(attr.GetUnitBit(3));
    EXPECT_EQ(attr.HeroTitle, 7);
    EXPECT_EQ(attr.GuildName, "G");
    EXPECT_EQ(attr.TransferLevel, 50);
    EXPECT_EQ(Shown(12)->mFaction, 4);
    EXPECT_EQ(Shown(12)->mCurRideSkin, 2);
    EXPECT_EQ(dynamic_cast<VRN_COtherPlayer&>(*Shown(12)).PKStatus(), PKStateType::PK_STATE_RED);
    shows(ShowChange::Transfer, 6);
    // The third entry is the present health. All four values are sent again, but only this one has
    // changed, and it now has to reach the actor directly.
    attrs.AttrList[2]->AttrValue = 50;
    Tell(GE_SC_ATTRINFO, attrs);
    EXPECT_EQ(attr.TransferLevel, 60) << "it is shown by now";
    EXPECT_EQ(attr.CurHP(), 50);
}

TEST_F(Crowd, PlayersWhoRevivedOutOfSightAppearWithTheirNewHealth) {
    const auto hasHealth = [this](double health) {
        MsgData_sRoleAttrInfoNotify attrs;
        attrs.RoleID = 12;
        attrs.AttrList = {std::make_shared<MsgData_sClientAttr>()};
        attrs.AttrList[0]->AttrType = 19, attrs.AttrList[0]->AttrValue = health;
        Tell(GE_SC_ATTRINFO, attrs);
    };
    MsgData_sObjDeadInfo death;
    death.ID = 12;
    MsgData_sRevive revival;
    revival.RoleID = 12;
    // Without a report after the revival the player has its full health of 100. The 20 from before
    // its death must not come back. With a report, the 70 counts.
    for (const int since : {0, 70}) {  // 0: it hasn't been hurt since
        for (const std::int64_t id : {11, 12}) Enter(id);
        Step(0.1);
        hasHealth(20);
        Tell(GE_SC_OBJ_DEAD, death);
        // Both messages arrive while 12 waits, so the revival has to cancel a death that no actor
        // has shown.
        Tell(GE_SC_REVIVE, revival);
        if (since) hasHealth(since);
        Leave(11);
        Step(0.1);
        ASSERT_TRUE(Shown(12));
        EXPECT_FALSE(Shown(12)->IsDeath());
        EXPECT_EQ(Shown(12)->curHp(), since ? since : 100);
        Leave(12);
    }
}

TEST_F(Crowd, TheDeadPlayerLearnsWhoseAttackItWas) {
    // Stands in for the two dialogs. Which of them is called, and with what name, ends up in
    // `slayer`.
    LuaMgr::DoString(R"(function CommonReviveSimple() slayer = 'nobody' end
                        function CommonPKReviveSimple(name) slayer = name end)");
    Enter(11, "Lin");
    Enter(12, "Wen");  // isn't shown
    MsgData_sSceneObjectEnterPet pet;
    // The pet's master is the waiting player 12, so a kill by the pet must be told under the name
    // "Wen".
    pet.Guid = 21, pet.ObjType = int(EntityType::EnEntType_Pet), pet.Owner = 12;
    kit::EnterScene(pet);
    Step(0.1);
    RoleData::Instance()->serverID = me->serverID;
    // A shown player, a waiting one, the pet of the waiting one, and an id that nobody has. The
    // last gets the dialog without a name.
    for (const auto& [killer, name] : {std::pair(11, "Lin"), {12, "Wen"}, {21, "Wen"}, {99, "nobody"}}) {
        MsgData_sObjDeadInfo death;
        death.ID = me->serverID, death.KillerID = killer;
        Tell(GE_SC_OBJ_DEAD, death);
        Step(2);
        EXPECT_EQ(ScriptGlobals().GetOr<std::string>("slayer"), name) << killer;
        // The player has to be alive again before the next round, as each round needs a new death.
        MsgData_sRevive revive;
        revive.RoleID = me->serverID;
        Tell(GE_SC_REVIVE, revive);
        Step(0.1);
        ASSERT_FALSE(me->IsDeath());
    }
}

TEST_F(Updates, ANewRankShowsOnTheHeadBar) {
    int bars = 0;
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_CREATE, [&](GameEvent, EventArg) {
        // Checked inside the listener: whoever draws the bar reads the rank at this moment, so it
        // must be stored before the event is sent.
        EXPECT_EQ(player->m_BaseAttr->Lord, 3);
        ++bars;
    });
    Shows(35, 3);
    EXPECT_EQ(bars, 1);
}

TEST_F(Updates, OtherPlayersMoveOnAfterAScriptHasHiddenThem) {
    // Hides the actor and shows it again. Whatever drives its movement has to work after that as
    // before.
    for (const bool shown : {false, true}) player->object()->SetActive(shown);
    MsgData_sOtherMoveTo move;
    move.RoleID = player->serverID, move.SrcX = 3000, move.SrcY = 4000, move.DestX = 5000, move.DestY = 4000;
    Tell(GE_OTHER_MOVE_TO, move);
    Step(2);
    EXPECT_LT(engine::Distance(player->GetPosition(), {5, 0, 4}), 0.01f);
}

TEST_F(Updates, ScriptsLearnWhoHasKilledWhom) {
    const CActorObject* killer = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    engine::Ref<engine::SceneObject> told, dead;
    // The first object is the killer, the second the victim. Scripts depend on this order.
    CoreEntry::gEventMgr()->AddListener(
        GE_EVENT_KILL, [&](GameEvent, EventArg event) { told = event->goParameter, dead = event->goParameter1; });
    MsgData_sObjDeadInfo death;
    death.ID = player->serverID, death.KillerID = killer->serverID;
    Tell(GE_SC_OBJ_DEAD, death);
    EXPECT_EQ(told, killer->object());
    EXPECT_EQ(dead, player->object());
}

TEST_F(Updates, OtherPlayersFaceWhereTheyStopped) {
    // The direction of a stop is in thousandths of a radian: 1571 is a quarter turn, which points
    // along x.
    for (const int dir : {1571, 0, -1571}) {
        MsgData_sOtherMoveStop stop;
        stop.RoleID = player->serverID, stop.StopX = 3000, stop.StopY = 4000, stop.Dir = dir;
        Tell(GE_OTHER_MOVE_STOP, stop);
        Step(0.5);
        // This is a division of integers: 1571, 0 and -1571 give exactly 1, 0 and -1.
        EXPECT_NEAR(player->node()->forward().x, dir / 1571, 0.01f);
    }
    // The local player turns only when the server marks the message as an order.
    const CPlayerObject* me = NewMainPlayer();
    for (const auto& [isOrdered, x] : {std::pair(false, 0.0f), {true, 1}}) {
        MsgData_sOtherChangeDir turn;
        // This message has its direction in radians, unlike the stop above, so the same quarter
        // turn is 1.5708.
        turn.GUID = me->serverID, turn.Dir = 1.5708, turn.mySelf = isOrdered;
        Tell(GE_OTHER_CHANGE_DIR, turn);
        Step(0.5);
        EXPECT_NEAR(me->node()->forward().x, x, 0.01f);
    }
}

TEST_F(Updates, AFightAgainstAPersonalBossIsLostWithThePlayersDeath) {
    CPlayerObject* me = NewMainPlayer();
    RoleData::Instance()->serverID = me->serverID;
    // The row is for the map the player is on already. Its type is what makes the death count as a
    // lost fight.
    Row("GetMapCfg", MapMgr::Instance()->EnterMapId, "type = 20");
    int result = 0;
    CoreEntry::gEventMgr()->AddListener(GE_PersonalBossResult, [&](GameEvent, EventArg event) {
        result = dynamic_cast<MsgData_sPersonalBossResult&>(*event->msgParameter).result;
    });
    me->ChangeState(AS_DEATH);
    // The result follows some time after the death, so one step wouldn't be enough.
    Step(1.5);
    EXPECT_EQ(result, 1);
}

TEST_F(Updates, RevivedActorsStandWhereTheServerPutsThem) {
    Fighter* wolf = NewActor(AT_MONSTER, {3, 0, 4});
    for (CActorObject* actor : {static_cast<CActorObject*>(NewMainPlayer({3, 0, 4})), {player}, {wolf}}) {
        actor->ChangeState(AS_DEATH);
        // Set again for each actor, so each of the three revivals has to bring it back to 0.
        PlayerData::Instance()->ReviceHideLessTime = 7;  // the scripts show how long it still takes
        MsgData_sRevive revival;
        revival.RoleID = actor->serverID, revival.PosX = 20, revival.PosY = 30;
        Tell(GE_SC_REVIVE, revival);
        Step();
        EXPECT_EQ(PlayerData::Instance()->ReviceHideLessTime, 0);
        EXPECT_FALSE(actor->IsDeath());
        // The position is in metres, and the message's y is the z of the scene, so 20 and 30
        // become (20, 0, 30).
        EXPECT_EQ(actor->GetPosition(), Vec3(20, 0, 30));
    }
}

TEST_F(Crowd, AWaitingPlayerWhoLeavesTakesDeathStatesAndBuffsAlong) {
    Row("GetBuffTable", 5, "id = 5, buff_type = 1");
    for (const bool isNewConnection : {false, true}) {
        for (const std::int64_t id : {11, 12}) Enter(id);
        Step(0.1);
        MsgData_sObjDeadInfo death;
        death.ID = 12;
        // Death, buff and state all arrive while 12 waits. They are kept for the actor to come and
        // must be dropped together with its place in the queue.
        Tell(GE_SC_OBJ_DEAD, death);
        auto buff = std::make_shared<BuffData>();
        buff->BufferInstanceID = 1, buff->buffType = 5, buff->TargetID = 12, buff->Life = 100000;
        CoreEntry::gBuffMgr()->AddBuff(buff, nullptr);
        MsgData_sStateChanged state;
        state.RoleID = 12, state.State = 3, state.IsSet = 1;
        Tell(GE_STATE_CHANGED, state);
        if (isNewConnection)
            Fire(GE_OBJ_CLEAR);
        else
            for (const std::int64_t id : {12, 11}) Leave(id);
        Enter(12);
        Step(0.5);
        ASSERT_TRUE(Shown(12));
        EXPECT_FALSE(Shown(12)->IsDeath());
        EXPECT_FALSE(Shown(12)->m_BaseAttr->GetUnitBit(3));
        EXPECT_TRUE(Shown(12)->GetBufflist().empty()) << isNewConnection;
        Leave(12);
    }
}

TEST_F(Crowd, OnlyTheNearestPlayersAreShownWhereverThePlayerGoes) {
    // There is room for 50, so all fifteen get an actor. What is tested is the second limit, which
    // hides the models of those beyond ten.
    VRN_ActorMsgMgr::mMaxPlayerNum = 50;
    VRN_PlayerDisplayMgr::MAX_SHOW_NUM = 10;
    Fire(GE_LOADSCENE_FINISH);
    constexpr int kPlayers = 15;
    // They stand half a metre apart. Their order in the list is another one.
    for (int i = 0; i < kPlayers; ++i) Enter(100 + i * 7 % kPlayers, "", i * 7 % kPlayers * 500);
    // Puts the local player at x and returns a character for each player in the order of their
    // places: the one at index i stands at i / 2 metres.
    const auto shown = [&](float x) {
        me->SetPosition({x, 0, 0});
        // The choice of the nearest is renewed only from time to time, so it needs a moment after
        // the move.
        Step(0.6);
        std::string players;
        for (int i = 0; i < kPlayers; ++i) {
            const auto& player = dynamic_cast<VRN_COtherPlayer&>(*Shown(100 + i));
            players += player.mVisiable ? '#' : '.';
            EXPECT_EQ(player.IsShowSkill(), player.mVisiable);
        }
        return players;
    };
    EXPECT_EQ(shown(-1), "##########.....");
    // From x = 9 the ten nearest are those with the highest numbers. Player 5 is 6.5 metres away
    // and still shown, player 4 is 7 metres away and isn't.
    EXPECT_EQ(shown(9), ".....##########");
    // Distance counts even below the limit of ten: player 3 at 7.5 metres is shown, player 4 at 8
    // metres isn't.
    EXPECT_EQ(shown(-6), "####...........") << "the others are too far away";
    EXPECT_EQ(shown(-1), "##########.....");
    Leave(101);
    EXPECT_TRUE(Shown(110)->mVisiable) << "the next one takes its place at once";
    Enter(101, "", 500);
    Step(0.1);
    // Hides the models whatever the distance. Player 99, who enters next to the others after this,
    // must start hidden too.
    CoreEntry::SetModelShow(false);
    EXPECT_EQ(shown(-1), "...............");
    Enter(99);
    Step(0.1);
    EXPECT_FALSE(Shown(99)->mVisiable);
    CoreEntry::SetModelShow(true);
    EXPECT_EQ(shown(9), ".....##########");
}

TEST_F(Crowd, APetIsHiddenUntilItsMasterIsShown) {
    VRN_PlayerDisplayMgr::MAX_SHOW_NUM = 10;
    Row("GetHeroCfg", 1, "model = '13#13', scale = 1, quality_level = 3");
    Row("GetHeroCfg", 2, "model = '13#13', scale = 1, quality_level = 4");
    for (const std::int64_t id : {11, 12}) Enter(id);
    constexpr int kOutOfSight = 99;
    // Each entry has the pet's id, its row and its master. Pet 21 is of low quality and its master
    // waits, 22 has the same master but high quality, and the master of 23 was never announced.
    for (const auto& [id, hero, owner] : {std::array{21, 1, 12}, {22, 2, 12}, {23, 1, kOutOfSight}}) {
        MsgData_sSceneObjectEnterPet pet;
        pet.ObjType = int(EntityType::EnEntType_Pet);
        pet.Guid = id, pet.Owner = owner, pet.ConfigID = hero, pet.Job = 1;
        kit::EnterScene(pet);
    }
    const auto isSeen = [](std::int64_t id) {
        CActorObject* pet = CoreEntry::gActorMgr()->GetActorByServerID(id);
        return pet && pet->mVisiable;
    };
    Step(1);
    EXPECT_FALSE(isSeen(21));
    EXPECT_TRUE(isSeen(22)) << "pets of high quality are always shown";
    // A master who waits hides the pet, but a master nobody knows doesn't. Otherwise such a pet
    // could never appear.
    EXPECT_TRUE(isSeen(23));
    // Gives the place to 12. With the master shown, pet 21 must follow without a message of its
    // own.
    Leave(11);
    Step(1);
    ASSERT_TRUE(Shown(12) && Shown(12)->mVisiable);
    EXPECT_TRUE(dynamic_cast<VRN_COtherPlayer*>(Shown(12))->IsShowSkill());
    EXPECT_TRUE(isSeen(21));

    // Scripts can hide only what surrounds the master.
    auto* master = dynamic_cast<VRN_COtherPlayer*>(Shown(12));
    // The master's own model stays, and only the pet disappears. `ShowModel` undoes both ways of
    // hiding.
    master->HideModelEffect();
    EXPECT_TRUE(master->mVisiable && !isSeen(21));
    master->ShowModel();
    EXPECT_TRUE(isSeen(21));
}

TEST_F(Updates, APetAppearsWithoutItsMasterWhenPlayersAreShownAgain) {
    ShipFile("Effect/aura.sceneobject", "{}");
    Row("GetHeroCfg", 1, "model = '13', scale = 1, quality_level = 1");
    Row("GetHeroEffectCfg", 1, "effect = 'Effect/aura'");
    Fire(GE_AFTER_LOADSCENE);
    MsgData_sSceneObjectEnterPet pet;
    pet.ObjType = int(EntityType::EnEntType_Pet);
    pet.Guid = 21, pet.Owner = player->serverID, pet.ConfigID = pet.Job = 1;
    kit::EnterScene(pet);
    Step();
    const CActorObject& fox = *CoreEntry::gActorMgr()->GetActorByServerID(21);
    // The aura is a child of the pet with an object of its own, so its being active is checked
    // apart from `mVisiable`.
    const engine::Node* aura = fox.node()->Child("aura(Clone)");
    ASSERT_TRUE(aura);
    CoreEntry::SetModelShow(false);
    EXPECT_FALSE(fox.mVisiable || aura->Owner()->Active());
    // The master goes while the models are hidden. The pet must not wait for it when they are
    // shown again.
    player->SetToRecycle();
    MsgData_sSceneObjectEnterHuman late;
    late.Guid = 22, late.ObjType = int(EntityType::EnEntType_Player), late.WeddingId = AT_REMOTE_PLAYER;
    // A player who enters now never received the order to hide, and still has to start hidden.
    kit::EnterScene(late);
    Step();
    const CActorObject& other = *CoreEntry::gActorMgr()->GetActorByServerID(22);
    EXPECT_FALSE(other.mVisiable);
    CoreEntry::SetModelShow(true);
    EXPECT_TRUE(fox.mVisiable && aura->Owner()->Active() && other.mVisiable);
}

TEST_F(Updates, DistantPlayersAreShownUnlessTheMapMayBeCrowded) {
    NewMainPlayer();
    // At this distance the player would be hidden on the map of the crowd tests. Here no row
    // limits the number of persons, so distance plays no part.
    player->SetPosition({60, 0, 0});
    Fire(GE_LOADSCENE_FINISH);
    Step(1);
    EXPECT_TRUE(player->mVisiable);
}

TEST_F(Updates, NoMarkerBetraysAHiddenPlayerInStealth) {
    ShipFile("Effect/common/fx_select_lv.sceneobject", "{}");
    const auto isMarked = [&] {
        const engine::Node* marker = player->node()->DeepFindChild("fx_select_lv(Clone)");
        return marker && marker->Owner()->Active();
    };
    player->HideModel();
    // A player whose model is hidden gets the marker in its place. In stealth this would show
    // where it is, so the marker has to go as well.
    EXPECT_TRUE(isMarked());
    player->OnStealthState(true, true);
    EXPECT_FALSE(isMarked());
    player->HideModel();  // the display limit repeats this
    EXPECT_FALSE(isMarked());
    // The model is still hidden when stealth ends, so the marker comes back. It goes only when the
    // model itself is shown.
    player->OnStealthState(false, true);
    EXPECT_TRUE(isMarked());
    player->ShowModel();
    EXPECT_FALSE(isMarked());
}

// ---- the selected target

TEST_F(Updates, TheRingShowsWhetherTheSelectedPlayerIsAnEnemy) {
    // The two rings differ in their tags, by which the test tells them apart.
    ShipFile("Effect/common/fx_select.sceneobject", R"({"tag": "enemy"})");
    ShipFile("Effect/common/fx_select_lv.sceneobject", R"({"tag": "friend"})");
    CPlayerObject* me = NewMainPlayer();
    Row("GetCampCfg", 1, "faction1 = 1");
    // Both belong to faction 1, which the row above makes its own friend.
    me->mFaction = player->mFaction = 1;
    const auto mayHelp = [&] { return me->IsSkillFor(SkillFactionType::FACTION_FRIEND, player); };
    EXPECT_TRUE(mayHelp());
    // The scale of the ring comes from the target's model. The row is replaced before the monster
    // is selected, so its ring must have the size 3.
    Row("GetModel", AT_MONSTER, engine::Format("type = 2, skl = '{0}', scaleSelect = 3", kModel));
    me->SelectTarget(NewActor());
    EXPECT_EQ(engine::FindTagged("friend")->node()->localScale().x, 3);
    me->SelectTarget(player);
    const auto has = [&](const char* kind) {
        const auto rings = engine::FindAllTagged(kind);
        // Exactly one ring of the kind, and below the player. The ring of the monster selected
        // before must therefore be gone or moved.
        return rings.size() == 1 && rings[0]->node()->IsBelow(player->node());
    };
    EXPECT_TRUE(has("friend"));
    // In this mode the same player becomes an enemy, although no faction has changed. The ring
    // follows a little later and without a new selection.
    PlayerData::Instance()->CurPKMode = PKModeType::PK_MODE_ALL;
    Step(1.5);
    EXPECT_TRUE(has("enemy") && !has("friend"));
    EXPECT_FALSE(mayHelp());
    player->OnStealthState(true, false);
    // Stealth ends the selection, but not at once: the next check of the target finds it.
    Step(1.5);
    EXPECT_FALSE(me->m_SelectTargetObject);
}

TEST_F(Updates, ADivineWeaponStaysWhenOtherEquipmentChanges) {
    ShipFile("Model/blade.sceneobject", "{}");
    Row("GetModel", 501, "skl = 'Model/blade'");
    Row("GetShenBingSkinCfg", 30, "model = 501");
    // Set before the main player is created, who therefore puts the divine weapon on from the
    // start. The change of the ordinary weapon below must not replace model 501.
    PlayerData::Instance()->ShenBingId = 30;
    CPlayerObject* me = NewMainPlayer();
    MsgData_sPlayerShowChanged change;
    change.RoleID = me->serverID, change.Type = 4, change.Value = 7;
    Tell(GE_SC_PLAYER_SHOW_CHANGED, change);
    EXPECT_EQ(me->mCurWeapon, 501);
}

// ---- things that must end when an actor is recycled

TEST_F(Updates, RecyclingTheSelectedTargetEndsTheSelection) {
    for (const char* ring : {"fx_select", "fx_select_lv"})
        ShipFile(std::string("Effect/common/") + ring + ".sceneobject", R"({"tag": "ring"})");
    Row("GetCampCfg", 1, "faction2 = 2");
    CPlayerObject* me = NewMainPlayer();
    me->mFaction = 1;
    int ended = 0;
    CoreEntry::gEventMgr()->AddListener(GE_SELECT_TARGET, [&](GameEvent, EventArg event) {
        // Adds one for each event without a target, which is how the end of a selection is
        // announced. Events that name a target add nothing.
        ended += event->objParameter.As<CActorObject*>() == nullptr;
    });
    // The wolf is once of the player's own faction and once an enemy, so that both kinds of ring
    // are removed.
    for (const int faction : {1, 2}) {
        Fighter* wolf = NewActor();
        wolf->mFaction = faction;
        ended = 0;
        me->SelectTarget(wolf);
        // The target and the selected figure are kept apart and have a ring each, so two rings are
        // expected for one wolf.
        me->SelectNpc(wolf, true);
        EXPECT_EQ(engine::FindAllTagged("ring").size(), 2u);
        CoreEntry::gActorMgr()->RemoveActor(wolf);
        wolf->RecycleObj();
        // Recycled objects can be used again. When this one becomes active, it must not bring back
        // a ring or a selection from its former life.
        wolf->object()->SetActive(true);
        EXPECT_EQ(ended, 1);
        EXPECT_FALSE(me->m_SelectTargetObject);
        EXPECT_TRUE(engine::FindAllTagged("ring").empty());
    }
}

TEST_F(Updates, ARecycledPlayerReceivesNoEvents) {
    CPlayerObject* me = NewMainPlayer({7, 0, 7});
    CoreEntry::gActorMgr()->RemoveActor(me);
    me->RecycleObj();
    // A handler that was still registered could react to this event and put the player back into
    // the lists it was removed from.
    Fire(GE_PLAYER_RESET_HP);
    EXPECT_FALSE(CoreEntry::gActorMgr()->GetPlayerActorByServerID(me->serverID));
}

TEST_F(Updates, WithoutASpawnPointThePlayerRevivesInPlace) {
    CPlayerObject* me = NewMainPlayer({7, 0, 7});
    // No spawn point at all, and one that was never filled in. Neither gives a place, so the
    // player must stay at (7, 0, 7) instead of being moved to the origin.
    for (const auto& none : {std::shared_ptr<VRN_SpawnPlayer>(), std::make_shared<VRN_SpawnPlayer>()}) {
        CoreEntry::gGameDBMgr()->SetPlayerSpawnPoint(none);
        static_cast<CActorObject*>(me)->Recover(true);
        EXPECT_EQ(me->GetPosition(), Vec3(7, 0, 7));
    }
}

}  // namespace
