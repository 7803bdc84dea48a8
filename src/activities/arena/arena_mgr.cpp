/*
 * Runs an arena fight on the client and keeps the ranks, the history and the purchases that the
 * server reports. OnEnterArena stores the fighters in fight_ and creates the opponent, ShowFight
 * opens the panel once the UI is loaded, and DoFight switches on both agents. Hits then pass from
 * OnSkillDamage to DoCalHP, and DoFightOver shows the result that was fixed at the start. The map
 * UIDs home_ and arena_ tell OnMap when the player enters or leaves the arena. Listeners learn of
 * changes through game events.
 */
#include "activities/arena/arena_mgr.h"

#include <algorithm>

#include "activities/arena/arena_loader.h"
#include "actor/base_tool.h"
#include "actor/kinds/other_player.h"
#include "actor/role_data.h"
#include "combat/combat_records.h"
#include "core/common_tools.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "handlers/ask.h"
#include "handlers/front.h"
#include "messages/dungeons.h"
#include "navigation/agents/player_agent.h"
#include "navigation/maps/map_mgr.h"
#include "script/config/config_data_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {

// Lets the actor fight automatically. Adds the agent when it is missing, as after a change of shape.
void Drive(CActorObject& actor) { actor.object()->GetOrAdd<PlayerAgent>()->SetEnabled(true); }

// Listeners get the result code first and the value second, also for a failed purchase, where
// nothing was stored.
void FireResult(GameEvent ge, int result, int value) {
    Fire(ge, [&](EventParameter& p) { p.intParameter = result, p.intParameter1 = value; });
}

}  // namespace

void ArenaMgr::ResigtNetMsg() {
    using A = ArenaMgr;
    CoreEntry::netMgr()->bind(this, &A::OnEnterArena, &A::OnArenaInfo, &A::OnArenaList, &A::OnChallengeArena,
                              &A::OnArenaReward, &A::OnArenaRecord, &A::OnBuyTimes, &A::OnBuyCD, &A::OnRankChange);
    events_.On(GE_FRIST_UI_LOADED, this, &A::OnFightUILoaded);
    events_.On(GE_CLEANUP_USER_DATA, this, &A::OnCleanupUserData);
    events_.On(GE_BEGIN_LOADSCENE, this, &A::OnMap);
    events_.On(GE_OBJ_CLEAR, this, &A::OnObjectsCleared);
}

void ArenaMgr::OnCleanupUserData() {
    isArenaFight = false;
    fight_ = {};
    home_ = arena_ = 0;
}

// ---- the map of the fight

// The server doesn't say which map is the arena. It is the next map after the challenge.
void ArenaMgr::OnMap() {
    const std::int64_t map = MapMgr::Instance()->GetCurMapUID();
    // This has to come before the comparison below, or entering the arena would end the fight.
    // Example: after a challenge on map 7 arena_ is 0. Loading map 9 sets it to 9 and the flag
    // stays; loading map 7 again differs from 9 and clears the flag.
    if (isArenaFight && !arena_) arena_ = map;
    if (map != arena_) isArenaFight = false;
}

// After a resumed login the server sends all actors of the map again, but it doesn't know the opponent.
void ArenaMgr::OnObjectsCleared() {
    if (isArenaFight && arena_) CoreEntry::gBaseTool()->Run(BringBackOpponent());
}

engine::Routine ArenaMgr::BringBackOpponent() {
    co_await engine::NextFrame();
    ArenaMgr& arena = *Instance();
    // During the wait the fight may have ended, the opponent may have been created or a map may
    // have begun to load, so the state is checked only now.
    if (!arena.isArenaFight || arena.Opponent() || MapMgr::Instance()->IsLoading) co_return;
    arena.LoadFigters();
    // A running fight goes on with the HP it had, since only the actor is new. Before the start or
    // after the end the opponent just stands there.
    if (!arena.fight_.isOver) arena.DoFight();
}

// ---- ranks

void ArenaMgr::OnArenaInfo(const std::shared_ptr<MsgData_sResMeArenaInfo>& info) {
    mMeArenaInfo = info;
    mMeInfoTime = engine::DateTime::Now();
    Fire(GE_SC_ARENA_INFO);
}

void ArenaMgr::OnArenaList(const MsgData_sResArenaList& list) {
    mChallengeList = list.List;
    // Roles with the same rank keep the server's order.
    std::ranges::stable_sort(mChallengeList, {}, [](const auto& role) { return role->Rank; });
    Fire(GE_SC_ARENA_LIST, list.Type);
}

void ArenaMgr::OnChallengeArena(const std::shared_ptr<MsgData_sResArenaChallenge>& result) {
    // The answer is only stored and passed on here. The fight itself is set up by OnEnterArena.
    mChallengeResult = result;
    Fire(GE_SC_ARENA_CHALLENGE_RESULT, result);
    Report("AreaChange", "AreaChange : accountId:", ";  Result:", result->Result, ";  Rank:", result->Rank,
           ";  ChallengeTimes:", mMeArenaInfo ? mMeArenaInfo->ChallengeTimes : 0);
}

void ArenaMgr::OnArenaReward(const MsgData_sResArenaReward& answer) {
    Fire(GE_SC_ARENA_REWARD_RESULT, answer.Result);
}

void ArenaMgr::OnArenaRecord(const MsgData_sResArenaRecord& history) {
    mRecords.clear();
    for (const auto& item : history.List) {
        if (!item) continue;
        auto line = std::make_shared<ArenaHistory>();
        line->ID = item->ID;
        line->Time = item->Time;
        line->Name = CommonTools::Utf8ToString(item->Param);
        // A std::string keeps zero characters as part of its text, so they are taken out wherever
        // they stand in the name.
        std::erase(line->Name, '\0');
        mRecords.push_back(std::move(line));
    }
    std::ranges::stable_sort(mRecords, std::greater<>(), &ArenaHistory::Time);
    Fire(GE_SC_ARENA_RECORD);
}

void ArenaMgr::OnBuyTimes(const MsgData_sResBuyArenaTimes& answer) {
    // The answer carries the new maximum, not the number of attempts bought, so it replaces the
    // old value. Without info from the server there is nothing to update, but the event is still
    // sent.
    if (answer.Result == 0 && mMeArenaInfo) mMeArenaInfo->MaxChallengeTimes = answer.Times;
    FireResult(GE_SC_ARENA_BUY_TIMES, answer.Result, answer.Times);
}

void ArenaMgr::OnBuyCD(const MsgData_sResBuyArenaCD& answer) {
    if (answer.Result == 0 && mMeArenaInfo) mMeArenaInfo->CD = answer.CD;
    FireResult(GE_SC_ARENA_BUY_CD, answer.Result, answer.CD);
}

void ArenaMgr::OnRankChange(const MsgData_sResArenaRankChange& change) {
    // Flag 0 announces a change. Any other flag only clears isRankChange, without an event.
    isRankChange = change.Flag == 0;
    if (!isRankChange) return;
    // The new rank counts as unseen until this is set again.
    IsRankClick = false;
    Fire(GE_SC_ARENA_RANK_CHANGE);
}

void ArenaMgr::SendReqArenaInfo() { Ask<MsgData_cReqMeArenaInfo>(); }
void ArenaMgr::SendReqArenaList(int type) { Ask<MsgData_cReqArenaList>(type); }
void ArenaMgr::SendReqChallenge(int rank) {
    // OnEnterArena compares this map with the one on which its message arrives.
    home_ = MapMgr::Instance()->GetCurMapUID();
    Ask<MsgData_cReqArenaChallenge>(rank);
}
void ArenaMgr::SendReqReward() { Ask<MsgData_cReqArenaReward>(); }
void ArenaMgr::SendReqRecord() { Ask<MsgData_cReqArenaRecord>(); }
void ArenaMgr::SendReqBuyTimes() { Ask<MsgData_cReqBuyArenaTimes>(); }
void ArenaMgr::SendReqBuyCD() { Ask<MsgData_cReqBuyArenaCD>(); }
void ArenaMgr::SendReqExitArena() {
    // The connection is told to expect a map before the request goes out, and only when the player
    // is on the arena's map.
    if (arena_ == MapMgr::Instance()->GetCurMapUID()) CoreEntry::netMgr()->Reconnect()->awaited.ExpectMap();
    Ask<MsgData_cReqExitArena>();
}

// ---- start of a fight

void ArenaMgr::OnEnterArena(const MsgData_sResEnterArena& enter) {
    // A message without both fighters changes nothing: the previous fight and its opponent stay as
    // they are.
    if (!enter.List[0] || !enter.List[1]) return;
    // The previous opponent has to go first, because opponent_ holds one actor only and
    // LoadFigters overwrites it.
    RemoveOpponent();
    fight_.Begin(enter.List, enter.Result, RoleData::Instance()->serverID);
    Fire(GE_SC_ARENA_ENTER, enter.Result);
    if (!ReadStartPositions()) return;
    const engine::Vec2 own = initPos[fight_.local];
    LogMgr::Log("ArenaMgr  OnEnterArena InitPlayerPos:({0},{1})", own.x, own.y);
    MapMgr::Instance()->PlayerInitPos = own;
    isArenaFight = true;
    const std::int64_t map = MapMgr::Instance()->GetCurMapUID();
    // Tells whether the player is in the arena already. With a challenge sent on map 7 and this
    // message arriving there, arena_ becomes 0 and OnMap fills in the next map. If the message
    // arrives on map 9, arena_ is 9 at once. The exchange also clears home_, so it serves for one
    // fight.
    arena_ = std::exchange(home_, 0) == map ? 0 : map;
    LoadFigters();
    // Otherwise OnFightUILoaded shows the fight later.
    if (isLoadUIFinished) ShowFight();
}

// Reads both start positions from the constant: "x,z#x,z".
bool ArenaMgr::ReadStartPositions() {
    const auto text = ConfigDataMgr::Instance()->Consts().GetValue<std::string>(399, "param");
    const auto points = engine::Split(text, '#');
    // The points are collected here first, so initPos keeps its old values unless both are
    // complete. "10,20#30,40" gives (10, 20) and (30, 40), while "10,20#30" is rejected. A number
    // that can't be parsed counts as 0 and doesn't reject the text.
    std::array<engine::Vec2, 2> places{};
    bool sound = points.size() == 2;
    for (int i = 0; sound && i < 2; ++i) {
        const auto numbers = engine::Split(points[i], ',');
        sound = numbers.size() == 2;
        if (sound)
            places[i] = {engine::ParseFloat(numbers[0]).value_or(0), engine::ParseFloat(numbers[1]).value_or(0)};
    }
    if (sound)
        initPos = places;
    else
        LogMgr::ConsoleError("const error:jjcmap " + text);
    return sound;
}

void ArenaMgr::LoadFigters() {
    // Needs both fighters, as the record is dereferenced. Fighters and start positions share the
    // server's order, so one index serves for both.
    const int other = fight_.Opponent();
    opponent_ = LoadArenaOpponent(*fight_.fighters[other], initPos[other]);
}

void ArenaMgr::RemoveOpponent() {
    CActorObject* opponent = std::exchange(opponent_, {}).Get();
    if (!opponent) return;
    // The event needs the ID after the actor has been recycled, so it is read before.
    const std::int64_t id = opponent->serverID;
    opponent->RecycleObj();
    Fire(GE_ACTOR_REMOVE, id);
}

CActorObject* ArenaMgr::Opponent() const {
    // Searches by server ID instead of using opponent_, so the answer is null as soon as the actor
    // manager no longer has the actor.
    return fight_.HasFighters() ? CoreEntry::gActorMgr()->GetPlayerActorByServerID(fight_.IdOf(fight_.Opponent()))
                                : nullptr;
}

void ArenaMgr::OnFightUILoaded() {
    // Set even without a fight, so that an OnEnterArena that comes later can show its fight at
    // once.
    isLoadUIFinished = true;
    if (!isArenaFight || !fight_.HasFighters()) return;
    if (!Opponent()) LoadFigters();  // it was removed with the last map
    ShowFight();
}

void ArenaMgr::ShowFight() {
    const auto where = MapMgr::Instance()->CurMapType();
    if (where == MapMgr::Map_Login || where == MapMgr::Map_SelectRole) return;  // the panel would cover the login
    MainPanelMgr::Instance()->Open("UIArenaFight");
    Fire(GE_AREAN_SHOW_FIGHT);
}

// ---- the fight

void ArenaMgr::DoFight() {
    // BringBackOpponent calls this again in the middle of a fight, so it must not reset HP or
    // cooldowns.
    if (!fight_.HasFighters()) return;
    if (CPlayerObject* player = MainPlayer()) {
        Drive(*player);
        player->m_bAutoMove = true;
    }
    if (CActorObject* opponent = Opponent()) Drive(*opponent);
    fight_.isOver = false;
}

int ArenaMgr::ChooseSkillID(CActorObject* actor) {
    // The cooldowns are compared with this clock here and in IsInCDTime, so the times given to
    // SetSkillCastTime have to come from it too.
    return actor ? fight_.ChooseSkill(actor->serverID, float(engine::Clock::Now())) : -1;
}

bool ArenaMgr::IsInCDTime(std::int64_t casterID, int skillID) const {
    return fight_.IsInCooldown(casterID, skillID, float(engine::Clock::Now()));
}

void ArenaMgr::OnSkillDamage(const std::shared_ptr<VRN_DamageParam>& damageParam) {
    const CActorObject* attacker = damageParam ? damageParam->attackActor.Get() : nullptr;
    if (!attacker || !fight_.HasFighters()) return;
    const int index = fight_.IndexOf(attacker->serverID);
    // IndexOf gives 1 for any unknown ID, so the index is turned back into an ID and compared.
    // With fighters 11 and 22, attacker 33 gets index 1, whose ID is 22, and is ignored.
    if (fight_.IdOf(index) != attacker->serverID) return;  // a pet, for example: only the fighters' hits count
    // The damage is worked out from the fighters' values. damageParam only names the actors and is
    // passed on to the target.
    const ArenaFight::Blow blow = fight_.Strike(index);
    if (CActorObject* target = damageParam->behitActor.Get()) {
        auto hit = std::make_shared<VRN_BehitParam>();
        hit->hp = engine::TruncToInt(blow.damage);
        hit->damgageInfo = damageParam;
        target->OnSkillBeHit(hit);
    }
    // The other fighter loses the HP even when the target's actor is gone.
    DoCalHP(1 - index, blow.damage, blow.isCritical);
}

void ArenaMgr::DoCalHP(int index, double damage, bool isCritical) {
    const auto amount = fight_.Take(index, damage);
    if (!amount) return;
    const CActorObject* actor = CoreEntry::gActorMgr()->GetPlayerActorByServerID(fight_.IdOf(index));
    Fire(GE_FLYTEXT, [&](EventParameter& p) {
        if (actor) p.goParameter = actor->object();
        // The kind of text: 2 for a critical hit on either side, else 1 when the local player is
        // hit and 0 when the opponent is.
        p.intParameter = isCritical ? 2 : index == fight_.local ? 1 : 0;
        p.longParameter = *amount;
    });
    Fire(GE_ARENA_HP_REFRESH);
    if (fight_.hp[index] <= 0 && !fight_.isOver) DoFightOver();  // a listener may have ended the fight
}

void ArenaMgr::DoSkipFight() {
    if (!fight_.HasFighters()) return;
    // The HP are made to match the decided result before listeners refresh them.
    fight_.hp[fight_.Loser()] = 0;
    Fire(GE_ARENA_HP_REFRESH);
    DoFightOver();
}

void ArenaMgr::DoFightOver() {
    // Set first, so that hits that still arrive while the fight is being closed don't count.
    fight_.isOver = isLoadUIFinished = true;
    const bool wins = fight_.result == 0;
    CActorObject *winner = MainPlayer(), *loser = Opponent();
    // The pointers start out as for a victory and change places after a defeat. Each can be null
    // when its actor is missing.
    if (!wins) std::swap(winner, loser);
    for (CActorObject* fighter : {winner, loser})
        if (auto* agent = fighter ? fighter->Get<PlayerAgent>() : nullptr) agent->SetEnabled(false);
    if (loser) loser->OnDead(0, winner);
    MainPanelMgr::Instance()->ShowPanel(wins ? "UIArenaSuccess" : "UIArenaFail", true);
}
