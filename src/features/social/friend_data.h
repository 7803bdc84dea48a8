#pragma once
#include <string>
#include <vector>

#include "core/event_mgr.h"
#include "engine/objects/ordered_map.h"
#include "features/fields.h"
#include "messages/friends.h"

// What the lists of friends show of a role that is no relation yet.
struct RoleSimpleInfo : engine::Shared {
    FIELDS((ID, i64), (Server, i32), (Prof, i32), (Name, std::string), (Level, i32), (Power, i64))
};

// Who the other roles are to the local player: friends, enemies and others, several at once (RelationType).
class FriendData : public engine::Object {
public:
    using Relation = std::shared_ptr<MsgData_sRelationVO>;
    using Relations = std::vector<Relation>;

    std::vector<std::shared_ptr<MsgData_sFriendReward>> FriendRewards;  // only the scripts use it
    std::vector<std::shared_ptr<MsgData_sFriendRecommendVO>> RecommendList;
    std::shared_ptr<RoleSimpleInfo> FindRole = std::make_shared<RoleSimpleInfo>();  // the last one searched for
    std::vector<std::shared_ptr<RoleSimpleInfo>> HaveReward;                        // friends who left a reward
    std::vector<std::shared_ptr<RoleSimpleInfo>> AddApplyList;                      // the oldest first

    void RegisterNetMsg();

    static bool CheckRelation(int flag, int type);
    static i8 RemoveRelation(int flag, int type);
    Relation GetRelation(i64 id) const;
    Relations GetRelationList(int type) const;
    bool IsOnline(i64 id) const;
    bool IsFriend(i64 id) const;
    bool IsEnemy(i64 id) const;
    bool IsInBlackList(i64 id) const;
    static int GetOnlineNumber(const Relations& list);

    Relations FriendList() const;  // ordered by CompareFirend
    Relations EnemyList() const;   // the last killer first
    Relations BlackList() const;
    Relations RecentList() const;
    // Below 0 when `a` stands first: who is online, then the higher level.
    static int CompareFirend(const MsgData_sRelationVO& a, const MsgData_sRelationVO& b);

    void CheckRecommendList();  // drops those who have become friends
    std::shared_ptr<RoleSimpleInfo> GetAddApplyInfo(i64 id) const;
    std::shared_ptr<RoleSimpleInfo> GetFirstAddApplyInfo() const;
    void RemoveFirstAddApplyInfo();
    void RemoveAddApplyInfo(i64 id);
    void RefreshApplyList();  // drops those of the black list

    // Requests that do more than ask.
    void SendAskRecommendListRequest();
    void SendAddRecommendRequest(const std::vector<i64>& roles);
    void SendApproveRequest(const std::vector<std::shared_ptr<MsgData_cFriendApproveVO>>& answers);

    static void Describe(engine::Class<FriendData>& c);

private:
    void OnRelationList(const MsgData_sRelationList& list);
    void OnRecommendList(const MsgData_sFriendRecommendList& list);
    void OnFind(const MsgData_sFindFriendTarget& found);
    void OnOnlineStatus(const MsgData_sRelationOnLineStatus& status);
    void OnHaveReward(const MsgData_sFriendReward& reward);
    void OnGetReward(const MsgData_sFriendRewardGet& answer);
    void OnRemoveRelation(const MsgData_sRemoveRelation& removed);
    void OnAddApply(const MsgData_sAddFriendApply& apply);
    void Forget();
    bool Is(i64 id, int type) const;

    engine::OrderedMap<i64, Relation> relations_;  // also of roles that aren't anything any more
    Listeners events_;
};
