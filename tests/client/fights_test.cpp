// Fights between players, and magic keys, which fight by themselves.
#include "client/company.h"
#include "combat/skill_cast_mgr.h"
#include "combat/skill_effect_show.h"
#include "core/module_mgr.h"
#include "features/growth/magic_key_data_mgr.h"
#include "features/growth/ride_data.h"
#include "features/items/numbers.h"
#include "messages/appearance.h"
#include "script/lua_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {

// Runs a client against a sample server whose content is edited first, and compares what both
// sides know. Change alters the server's world, Wait and Until let time pass, and then the checks
// read the client's objects or the server's record of the player. The first test times a mount and
// a walk around the moment a shot hits, then watches another player cast while running. The second
// repeats one blow on two maps that differ in their rules for fights.
constexpr int kWolf = 2001;

// Two magic keys, of which one has a short range, and a map where players may fight each other.
struct KeysAndRivals : GameCopy {
    KeysAndRivals() {
        // The replacement ends with the text it matched, so the row of 20041 keeps its key after
        // the two new rows.
        Edit("Lua/Config/t_skill.lua", {{"    [20041] =", R"(
            [10801] = Skill {id = 10801, showtype = 63, name = "Lantern", cd = 20000, min_dis = 20, effect_1 = 4},
            [10802] = Skill {id = 10802, showtype = 63, name = "Candle", cd = 20000, min_dis = 2, effect_1 = 4, priority = 9},
            [20041] =)"}});
        Edit("Lua/Config/t_skillaction.lua", {{"    [20011] =", R"([10801] = Action(10801, "", "fx_whirl", 1),
            [10802] = Action(10802, "", "fx_whirl", 1), [20011] =)"}});
        Edit("Lua/Config/t_monster.lua", {{"hit_turn = 1,", "hit_turn = 0,"}});  // else no magic key casts
        Edit("Lua/Config/t_map.lua", {{"qingyun.sound_id, ", "ridge.can_changePK = '0,5'\nqingyun.sound_id, "}});
    }
};
// Bases are constructed in the order listed, so the content is edited before Company receives its
// path.
struct Fights : KeysAndRivals, Company {
    Fights() : Company(game.Path()) {}
    bool HasCast(int skill) { return Me().ready[skill] > 0; }
    static constexpr int kBlow = 10101, kLight = 10401, kLantern = 10801, kCandle = 10802, kStun = 501,
                         kHaste = 502;
};

// Magic keys cast by themselves when their owner hits somebody.
TEST_F(Fights, MagicKeysLetTheirOwnersWalkOn) {
    for (const int skill : {kLantern, kCandle}) {
        // The skill's number is also the key's index here, and its UID and position in the script
        // below, so all lookups meet.
        auto& key = PlayerData::Instance()->MagicKeyDataMgr().MagicKeyInfo[skill];
        key = std::make_shared<cMagickeyinfo>();
        key->activeSkillID = skill;
    }
    // Only the bag of worn keys is replaced by a stub; requests for other bags still reach the old
    // function.
    LuaMgr::DoString(R"(
        local bags, worn = ModelManager.BagDataModel, BagType.TIEM_BAG_TYPE_MAGICKEY
        local In, keys = bags.In, {Clear = function() end}
        function keys:GetItemInfo(key) return {UID = key, Bag = worn, Pos = key} end
        function bags:In(bag) return bag == worn and keys or In(self, bag) end
        for _, key in pairs {10801, 10802} do bags.found[key] = {Bag = worn, Pos = key} end)");
    i64 wolf = 0;
    Join(kQingyun, {60, 40});
    Change([&, me = Me().id](sample::GameWorld& w, auto&, GameObject&) {
        w.PutAt(w.objects.at(me), {50, 40});
        // This comes before the new wolf is added, which would otherwise be erased too.
        std::erase_if(w.objects, [](const auto& entry) { return entry.second.type == GameObject::Monster; });
        // The wolf stands 47 - 40 = 7 from the player: within the lantern's 20, beyond the
        // candle's 2.
        wolf = w.Add(GameObject::Monster, kWolf, kQingyun, {50, 47}).id;
        w.objects.at(me).hp = w.objects.at(wolf).hp = 1e6;
        w.objects.at(wolf).speed = 0;  // it stays out of the candle's reach, and can't bite
        w.players.at(me).level = 60;   // for the mount
    });
    ASSERT_TRUE(Until([&] { return Seen(wolf) && Seen(kOther) && Player()->GetPosition().x > 49; }, 5));

    Player()->SelectTarget(Seen(wolf));
    VRN_SkillCastMgr& casts = *VRN_ModuleMgr::MM()->GSkillCastMgr;
    casts.CastSkill(kLight);
    // The pause puts the mount request after the cast but before the hit, so the player is riding
    // when a key could respond.
    Wait(0.45);
    PlayerData::Instance()->RideData().SendChangeRideStateRequest(1);
    Wait(1.5);  // the shot hits meanwhile
    EXPECT_TRUE(Player()->IsRiding());
    EXPECT_FALSE(HasCast(kLantern));

    Until([&] { return !casts.InCDCoolState(kLight); }, 20);
    casts.CastSkill(kLight);
    Wait(0.45);
    Player()->MoveToPos({50, 0, 20}, true);
    // No cast yet at this point shows that the one awaited next happens during the walk.
    EXPECT_FALSE(HasCast(kLantern));
    EXPECT_TRUE(Until([&] { return HasCast(kLantern); }, 2));  // the shot hits meanwhile
    EXPECT_TRUE(Until([] { return engine::Distance(Player()->GetPosition(), {50, 0, 20}) < 1; }, 6));
    // The client's place was checked above; this is the server's, which may lag a little.
    EXPECT_LT(glm::distance(Body().at, engine::Vec2(50, 20)), 2);
    EXPECT_FALSE(HasCast(kCandle));  // it would hit nobody

    Change([&](sample::GameWorld& w, auto&, GameObject& body) { w.GoTo(body, {60, 10}); });
    Wait(1);
    Change([&](sample::GameWorld& w, auto&, GameObject& body) { w.Cast(body, kLantern, wolf, body.at); });
    Wait(0.3);
    EXPECT_TRUE(Seen(kOther)->object()->GetBelow<VRN_SkillEffectShow>());
    // Ten looks 0.2 s apart cover two seconds of the run, so a short halt or jump caused by the
    // cast would show.
    for (int i = 0; i < 10; ++i) {
        Wait(0.2);
        EXPECT_TRUE(IsRunning(kOther));
        EXPECT_LT(Astray(kOther), 1);
    }
}

// Only the second map allows fights between players.
TEST_F(Fights, BetweenPlayersHaveTheirOwnRules) {
    for (const int map : {kQingyun, kRidge}) {
        SCOPED_TRACE(map);
        Send(map);
        ASSERT_TRUE(Until([&] { return IsInMap(map); }, 30)) << Lines();
        // The newcomer starts 2 m from the player, wherever the map has put him.
        Join(map, Body().at + engine::Vec2(2, 0));
        ASSERT_TRUE(Until([] { return Seen(kOther); }, 5));
        for (const int buff : {kStun, kHaste}) {
            MsgData_sAddBuffer added;
            added.TargetID = kOther, added.BufferInstanceID = added.BufferTemplateID = buff, added.Life = 5000;
            Tell(added);
        }
        // Without this reset, a hint in one round could suppress the one expected in the next.
        PlayerData::LastNoteSwitchPKTime = 0;  // at most one hint in a minute
        Change([&, me = Me().id](sample::GameWorld& w, auto&, GameObject& body) {
            w.Hit(body, w.objects.at(me), kBlow);
        });
        Wait(0.5);
        const engine::Node& body = *Seen(kOther)->node();
        EXPECT_TRUE(body.DeepFindChild("fx_stun(Clone)"));
        EXPECT_EQ(body.DeepFindChild("fx_haste(Clone)") != nullptr, map == kQingyun);  // it helps
        const PanelBase* hint = MainPanelMgr::Instance()->GetPanel("TipSwitchPKNote");
        // A panel that was never created counts as hidden, which passes on the first map and fails
        // on the second.
        EXPECT_EQ(hint && hint->IsShown(), map == kRidge);
    }
}

}  // namespace
