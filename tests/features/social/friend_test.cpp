/*
 * Feeds server messages to FriendData and checks the lists it builds, the events it raises and the
 * requests it sends. The fixture registers the message handlers, and its helpers build relation
 * and application messages, so a test receives a few of them and compares role ids in order.
 * Recorded events add up until TakeEvents drains them or a test clears them, so the expected
 * sequences depend on the order of the calls. The last test goes through Lua and compares command
 * ids and raw bodies.
 */
#include "features/social/friend_data.h"

#include "core/game_event.h"
#include "kit/front_world.h"

namespace {

using kit::Body;
using Events = std::vector<GameEvent>;

struct Friends : FrontWorld {
    FriendData friends;
    void SetUp() override {
        FrontWorld::SetUp();
        friends.RegisterNetMsg();
    }
    // Filled by position. The flag is a set of bits: in these tests 0x01 puts a role among the
    // friends, 0x02 the enemies, 0x04 the blacklist and 0x08 the recent contacts. An offline value
    // of 0 means the role is online.
    struct Who {
        i64 id;
        int flag;
        i64 offline;
        int level;
        i64 killed = 0;
    };
    void ReceiveRelations(std::vector<Who> roles) {
        MsgData_sRelationList list;
        list.RelationCount = u32(roles.size());
        for (const Who& who : roles) {
            auto relation = std::make_shared<MsgData_sRelationVO>();
            relation->RoleID = who.id;
            relation->RelationFlag = i8(who.flag);
            relation->OnlineStatus = who.offline;
            relation->Level = who.level;
            relation->KillTime = who.killed;
            list.RelationList.push_back(relation);
        }
        Receive(list);
    }
    void ReceiveApply(i64 id) {
        MsgData_sAddFriendApply apply;
        apply.RoleID = id;
        apply.RoleName[0] = 'A';
        apply.Level = 9;
        Receive(apply);
    }
    static std::vector<i64> Ids(const FriendData::Relations& list) {
        std::vector<i64> ids;
        for (const auto& role : list) ids.push_back(role->RoleID);
        return ids;
    }
};

TEST_F(Friends, CanHaveOtherRelationsToo) {
    // Role 3 has 0x03 and so appears in two lists. Friends who are online come first, then higher
    // levels, so role 4 is last despite its level 90. Enemies go by kill time, 70 before 50.
    ReceiveRelations({{4, 0x09, 100, 90}, {3, 0x03, 0, 10, 50}, {2, 0x01, 0, 20}, {1, 0x02, 0, 5, 70}});
    EXPECT_EQ(Ids(friends.FriendList()), (std::vector<i64>{2, 3, 4}));
    EXPECT_EQ(Ids(friends.EnemyList()), (std::vector<i64>{1, 3}));
    EXPECT_EQ(Ids(friends.RecentList()), (std::vector<i64>{4}));
    EXPECT_EQ(FriendData::GetOnlineNumber(friends.FriendList()), 2);

    ReceiveRelations({{5, 0x01, 0, 1}});  // relations that aren't in the list stay
    MsgData_sRemoveRelation removed;
    // Type n clears bit n - 1, so type 1 ends the friendship with role 2, while 0, 9 and -100 lie
    // outside the eight bits and leave role 3 as it is. Role 99 has no relation at all.
    for (const auto& [id, type] : {std::pair(2, 1), {3, 0}, {3, 9}, {3, -100}, {99, 1}}) {
        removed.RemoveList.push_back(std::make_shared<MsgData_sRemoveRelationVO>());
        removed.RemoveList.back()->RoleID = id;
        removed.RemoveList.back()->RelationType = i8(type);
    }
    removed.RemoveCount = u32(removed.RemoveList.size());
    Receive(removed);
    EXPECT_EQ(Ids(friends.FriendList()), (std::vector<i64>{3, 5, 4}));
    // Role 2 has no flag left, but its record stays, so its online state can still be read and
    // updated.
    EXPECT_TRUE(friends.IsOnline(2));
    EXPECT_FALSE(friends.IsFriend(2));
    EXPECT_EQ(FriendData::RemoveRelation(0xff, 8), 0x7f);

    MsgData_sRelationOnLineStatus status;
    // The unknown role 99 raises no event, which is why two messages lead to a single
    // GE_FRIEND_ONLINE_STATUS below.
    status.RoleID = 99;
    Receive(status);
    status.RoleID = 2;
    status.LastLoginTime = 5;
    Receive(status);
    EXPECT_FALSE(friends.IsOnline(2));
    EXPECT_EQ(TakeEvents(),
              (Events{GE_FRIEND_INFO, GE_FRIEND_INFO, GE_FRIEND_REMOVE_RELATION, GE_FRIEND_ONLINE_STATUS}));
}

TEST_F(Friends, CantBeRequestedByBlacklistedRoles) {
    ReceiveRelations({{9, 0x04, 0, 1}});
    events.clear();
    ReceiveApply(9);
    EXPECT_TRUE(TakeEvents().empty());
    ReceiveApply(1);
    // A repeated application raises the event again but isn't stored twice: three events, two
    // entries.
    ReceiveApply(1);
    ReceiveApply(2);
    EXPECT_EQ(TakeEvents(), (Events{GE_FRIEND_ADD_APPLY, GE_FRIEND_ADD_APPLY, GE_FRIEND_ADD_APPLY}));
    ASSERT_EQ(friends.AddApplyList.size(), 2u);
    EXPECT_EQ(friends.GetFirstAddApplyInfo()->Name, "A");
    EXPECT_EQ(friends.GetFirstAddApplyInfo()->Level, 9);
    ReceiveApply(3);
    friends.RemoveAddApplyInfo(3);
    EXPECT_FALSE(friends.GetAddApplyInfo(3));
    // Role 1 is blacklisted after it has applied. The refresh drops its application, so role 2
    // moves to the front.
    ReceiveRelations({{1, 0x04, 0, 1}});
    friends.RefreshApplyList();
    EXPECT_EQ(friends.GetFirstAddApplyInfo()->ID, 2);
    friends.RemoveFirstAddApplyInfo();
    // The list is already empty here, and the call must cope with that.
    friends.RemoveFirstAddApplyInfo();
    EXPECT_FALSE(friends.GetFirstAddApplyInfo());
}

TEST_F(Friends, AreClearedAtLogoutButNotTheLastSearch) {
    MsgData_sFindFriendTarget found;
    found.RoleID = 5;
    friends.FindRole->Prof = friends.FindRole->Server = 3;
    Receive(found);
    MsgData_sFriendReward reward;
    reward.RoleID = 6;
    // Rewards aren't merged by role: the same one twice gives two entries.
    for (int i = 0; i < 2; ++i) Receive(reward);
    EXPECT_EQ(friends.HaveReward.at(1)->ID, 6);
    EXPECT_EQ(friends.HaveReward.size(), 2u);
    Receive(MsgData_sFriendRewardGet());
    EXPECT_TRUE(friends.HaveReward.empty());
    Receive(MsgData_sFriendReward());
    ReceiveRelations({{1, 0x01, 0, 1}});
    ReceiveApply(2);
    MsgData_sFriendRecommendList recommended;
    recommended.RoleCount = 2;
    for (const int id : {1, 2}) {
        recommended.RoleList.push_back(std::make_shared<MsgData_sFriendRecommendVO>());
        recommended.RoleList.back()->RoleID = id;
    }
    Receive(recommended);
    // Role 1 is already a friend, so the check drops it and leaves role 2.
    friends.CheckRecommendList();
    ASSERT_EQ(friends.RecommendList.size(), 1u);
    EXPECT_EQ(friends.RecommendList[0]->RoleID, 2);
    friends.SendAskRecommendListRequest();
    EXPECT_TRUE(friends.RecommendList.empty()) << "panels show no old list while they wait for the new one";
    // Fills the list again; otherwise the check after the cleanup would prove nothing about it.
    Receive(recommended);

    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_TRUE(friends.RecommendList.empty() && friends.HaveReward.empty() && friends.AddApplyList.empty());
    EXPECT_FALSE(friends.GetRelation(1));
    EXPECT_EQ(friends.FindRole->ID, 5);
    EXPECT_EQ(friends.FindRole->Prof, 3);
    EXPECT_EQ(friends.FindRole->Server, 0);
}

// Sends the requests from a script.
TEST_F(Friends, SendRequests) {
    LuaMgr::Instance();
    // The name travels as a fixed field of 32 bytes, padded with zeros.
    sample::Bytes name(32);
    name[0] = 'A';
    const struct {
        const char* call;
        i16 id;
        sample::Bytes body;
    } kCases[] = {
        {"SendFriendInfoRequest()", 2031, {}},
        {"SendAskRecommendListRequest()", 2030, {}},
        {"SendFindRequest('A')", 2025, name},
        {"SendAddFriendRequest(5)", 2029, Body(1, i64(5))},
        {"SendAddRecommendRequest({})", 1234, {}},
        {"SendAddRecommendRequestForLua({5, 6})", 2029, Body(2, i64(5), i64(6))},
        {"SendApproveOnRequest(5, 1)", 2026, Body(1, 1, i64(5))},
        {"SendApproveRequestForLua({MsgData_cFriendApproveVO()})", 2026, Body(1, 0, i64(0))},
        {"SendApproveRequestForLua({{RoleID = 5, Agree = 1}, {RoleID = 6}})", 2026, Body(2, 1, i64(5), 0, i64(6))},
        {"SendAddBlackRequest(5)", 2027, Body(i64(5))},
        {"SendRemoveRelationRequest(5, 2)", 2028, Body(i64(5), 2)},
        {"SendGetRewardRequest()", 2146, {}},
    };
    for (const auto& c : kCases) {
        // The script reaches the FriendData held by PlayerData, not the fixture's own object.
        LuaMgr::DoString(std::string("PlayerData.Instance.FriendData:") + c.call);
        if (c.id == 1234) Net().send(c.id);  // marker: the call itself sent nothing
        const sample::GameRequest request = Next();
        EXPECT_EQ(request.cmd, c.id) << c.call;
        EXPECT_EQ(request.body, c.body) << c.call;
    }
}

}  // namespace
