#pragma once
#include <string>
#include <vector>

#include "core/role_model.h"
#include "engine/objects/ordered_map.h"
#include "features/fields.h"
#include "messages/friends.h"

// A role in a search result, in a friend request or in the list of friends who left a reward.
struct RoleSimpleInfo : engine::Shared {
    FIELDS((ID, i64), (Server, i32), (Prof, i32), (Name, std::string), (Level, i32), (Power, i64))
};

// The local player's relations to other roles: friend, enemy and others. A role can have several (RelationType).
class FriendData : public RoleModel {
public:
    using Relation = std::shared_ptr<MsgData_sRelationVO>;
    using Relations = std::vector<Relation>;

    std::vector<std::shared_ptr<MsgData_sFriendReward>> FriendRewards;  // only used by scripts
    std::vector<std::shared_ptr<MsgData_sFriendRecommendVO>> RecommendList;
    std::shared_ptr<RoleSimpleInfo> FindRole = std::make_shared<RoleSimpleInfo>();  // result of the last search
    std::vector<std::shared_ptr<RoleSimpleInfo>> HaveReward;                        // friends who left a reward
    std::vector<std::shared_ptr<RoleSimpleInfo>> AddApplyList;  // friend requests, the oldest first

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
    Relations EnemyList() const;   // the latest killer first
    Relations BlackList() const;
    Relations RecentList() const;
    // Negative when `a` comes first: online roles, then the higher level.
    static int CompareFirend(const MsgData_sRelationVO& a, const MsgData_sRelationVO& b);

    void CheckRecommendList();  // removes roles that have become friends
    std::shared_ptr<RoleSimpleInfo> GetAddApplyInfo(i64 id) const;
    std::shared_ptr<RoleSimpleInfo> GetFirstAddApplyInfo() const;
    void RemoveFirstAddApplyInfo();
    void RemoveAddApplyInfo(i64 id);
    void RefreshApplyList();  // removes roles on the black list

    // Requests that need code of their own. `Describe` lists the other requests.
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

    engine::OrderedMap<i64, Relation> relations_;  // keeps roles whose last relation was removed
};
