/*
 * Offers the arena to scripts. ArenaMgr::Describe names the members that they can reach, with the
 * data from the server mostly read-only, and RegisterArena adds the class together with the lines
 * of its history.
 */
#include "activities/arena/arena_mgr.h"
#include "actor/actor_object.h"
#include "combat/combat_records.h"
#include "features/described.h"
#include "messages/dungeons.h"

void ArenaMgr::Describe(engine::Class<ArenaMgr>& c) {
    using A = ArenaMgr;
    c.Name("ArenaMgr");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Property, ArenaFighters, FightResult, CurHP);
    c.Field("MeArenaInfo", &A::mMeArenaInfo, engine::kRead);
    c.Field("MeInfoTime", &A::mMeInfoTime, engine::kRead);
    c.Field("ChallengeList", &A::mChallengeList, engine::kRead);
    c.Field("ChallengeResult", &A::mChallengeResult, engine::kRead);
    c.Field("Records", &A::mRecords, engine::kRead);
    c.Field("IsRankChange", &A::isRankChange, engine::kRead);
    MEMBERS(c, Field, IsRankClick);
    // Scripts can also write this one, through SetIsArenaFight, and so end the special rules of
    // the arena.
    c.Property("IsArenaFight", &A::IsArenaFight, &A::SetIsArenaFight);
    MEMBERS(c, Method, ResigtNetMsg, GetAttackID, ChooseSkillID, OnSkillDamage, IsInCDTime, SetSkillCastTime,
            DoFight, DoSkipFight, SendReqArenaInfo, SendReqArenaList, SendReqChallenge, SendReqReward,
            SendReqRecord, SendReqBuyTimes, SendReqBuyCD, SendReqExitArena);
    LISTENERS(c, OnFightUILoaded);
}

void RegisterArena(engine::Registry& registry) {
    // ArenaHistory has no Describe of its own, so its members are listed here.
    auto history = registry.Begin<ArenaHistory>("ArenaHistory").Constructor<>();
    MEMBERS(history, Field, ID, Time, Name);
    registry.Add<ArenaMgr>();
}
