/*
 * Keeps the local player's relations to other roles, suggested friends, friend requests and
 * friends' rewards, and tells the views about changes through game events. Server messages arrive
 * in handlers that change the stored data first and fire an event afterwards, so listeners read
 * the new state. One number per role holds its relations as bits, and the lists of friends,
 * enemies and others are filtered from these records on each call. RegisterNetMsg has to run
 * first, as it binds the handlers.
 */
#include "features/social/friend_data.h"

#include "core/game_event.h"
#include "core/ui_util.h"
#include "features/model.h"
#include "features/social/numbers.h"
#include "handlers/ask.h"

namespace {

// The relation's bit in the flags; 0 for an unknown type.
int Bit(int type) { return type >= 1 && type <= 8 ? 1 << (type - 1) : 0; }

template <class Record>
void Read(const Record& record, RoleSimpleInfo& role) {
    CopySame(record, role);
    // The server's records call these fields RoleID and RoleName, so the copy of equally named
    // fields misses them. The name also has to be converted from its network form to text.
    role.ID = record.RoleID;
    role.Name = UiUtil::GetNetString(record.RoleName);
}

}  // namespace

void FriendData::RegisterNetMsg() {
    events_.On(GE_CLEANUP_USER_DATA, this, &FriendData::Forget);
    using F = FriendData;
    CoreEntry::netMgr()->bind(this, &F::OnRelationList, &F::OnRecommendList, &F::OnFind, &F::OnOnlineStatus,
                              &F::OnHaveReward, &F::OnGetReward, &F::OnRemoveRelation, &F::OnAddApply);
}

void FriendData::Forget() {
    relations_.clear();
    RecommendList.clear();
    HaveReward.clear();
    AddApplyList.clear();
}

// ---- relations

bool FriendData::CheckRelation(int flag, int type) { return (flag & Bit(type)) != 0; }
// Clears one bit and leaves the others: flags 5 (types 1 and 3) without type 3 become 5 & ~4 = 1.
// An unknown type has no bit, so the flags stay as they are.
i8 FriendData::RemoveRelation(int flag, int type) { return static_cast<i8>(flag & ~Bit(type)); }

FriendData::Relation FriendData::GetRelation(i64 id) const {
    const auto found = relations_.find(id);
    return found == relations_.end() ? nullptr : found->second;
}

FriendData::Relations FriendData::GetRelationList(int type) const {
    Relations list;
    for (const auto& [id, relation] : relations_)
        if (CheckRelation(relation->RelationFlag, type)) list.push_back(relation);
    return list;
}

bool FriendData::Is(i64 id, int type) const {
    const Relation relation = GetRelation(id);
    return relation && CheckRelation(relation->RelationFlag, type);
}
bool FriendData::IsFriend(i64 id) const { return Is(id, RelationType::RELATION_TYPE_FRIEND); }
bool FriendData::IsEnemy(i64 id) const { return Is(id, RelationType::RELATION_TYPE_ENEMY); }
bool FriendData::IsInBlackList(i64 id) const { return Is(id, RelationType::RELATION_TYPE_BLACK); }

// The status is 0 while the role is online; otherwise it holds the last login time, as
// OnOnlineStatus stores it. A role without a record counts as offline.
bool FriendData::IsOnline(i64 id) const {
    const Relation relation = GetRelation(id);
    return relation && relation->OnlineStatus == 0;
}

int FriendData::GetOnlineNumber(const Relations& list) {
    return int(std::ranges::count_if(list, [](const Relation& role) { return role && role->OnlineStatus == 0; }));
}

// An online role of level 10 comes before an offline one of level 50. With equal status, level 30
// against 20 gives -1, 20 against 30 gives 1 and equal levels give 0.
int FriendData::CompareFirend(const MsgData_sRelationVO& a, const MsgData_sRelationVO& b) {
    const bool aIsOnline = a.OnlineStatus == 0, bIsOnline = b.OnlineStatus == 0;
    if (aIsOnline != bIsOnline) return aIsOnline ? -1 : 1;
    return a.Level > b.Level ? -1 : a.Level < b.Level;
}

FriendData::Relations FriendData::FriendList() const {
    Relations list = GetRelationList(RelationType::RELATION_TYPE_FRIEND);
    // Stable, so friends with equal status and level keep the order they have in the map.
    std::ranges::stable_sort(list, [](const auto& a, const auto& b) { return CompareFirend(*a, *b) < 0; });
    return list;
}

FriendData::Relations FriendData::EnemyList() const {
    Relations list = GetRelationList(RelationType::RELATION_TYPE_ENEMY);
    std::ranges::stable_sort(list, std::greater(), [](const auto& enemy) { return enemy->KillTime; });
    return list;
}

FriendData::Relations FriendData::BlackList() const { return GetRelationList(RelationType::RELATION_TYPE_BLACK); }
FriendData::Relations FriendData::RecentList() const {
    return GetRelationList(RelationType::RELATION_TYPE_RECENT);
}

void FriendData::OnRelationList(const MsgData_sRelationList& list) {
    // Merges the message into the map: a known role's record is replaced whole, and roles the
    // message leaves out stay.
    for (const auto& relation : list.RelationList) relations_[relation->RoleID] = relation;
    Fire(GE_FRIEND_INFO, EventParameter::Get());
}

void FriendData::OnOnlineStatus(const MsgData_sRelationOnLineStatus& status) {
    const Relation relation = GetRelation(status.RoleID);
    if (!relation) return;
    relation->OnlineStatus = status.LastLoginTime;
    Fire(GE_FRIEND_ONLINE_STATUS, EventParameter::Get());
}

// Clears one relation per entry and keeps the record even when no bit is left; such a role then
// appears in no relation list.
void FriendData::OnRemoveRelation(const MsgData_sRemoveRelation& removed) {
    for (const auto& entry : removed.RemoveList)
        if (const Relation relation = GetRelation(entry->RoleID))
            relation->RelationFlag = RemoveRelation(relation->RelationFlag, entry->RelationType);
    Fire(GE_FRIEND_REMOVE_RELATION, EventParameter::Get());
}

// ---- suggested friends

void FriendData::OnRecommendList(const MsgData_sFriendRecommendList& list) {
    RecommendList = list.RoleList;
    Fire(GE_FRIEND_RECOMMEND_LIST, EventParameter::Get());
}

void FriendData::CheckRecommendList() {
    std::erase_if(RecommendList, [&](const auto& role) { return role && IsFriend(role->RoleID); });
}

void FriendData::SendAskRecommendListRequest() {
    Ask<MsgData_cAskRecommendList>();
    RecommendList.clear();
}

void FriendData::OnFind(const MsgData_sFindFriendTarget& found) {
    // The same object serves the next search too, so the server number of an earlier result is
    // reset before the copy.
    FindRole->Server = 0;
    Read(found, *FindRole);
    Fire(GE_FRIEND_FIND, EventParameter::Get());
}

void FriendData::SendAddRecommendRequest(const std::vector<i64>& roles) {
    if (roles.empty()) return;
    MsgData_cAddFriendRecommend request;
    FillItems<&MsgData_cAddFriendVO::RoleID>(request, roles);
    CoreEntry::netMgr()->send(request);
}

// ---- friend requests from other players

std::shared_ptr<RoleSimpleInfo> FriendData::GetAddApplyInfo(i64 id) const {
    return FindBy(AddApplyList, &RoleSimpleInfo::ID, id);
}
std::shared_ptr<RoleSimpleInfo> FriendData::GetFirstAddApplyInfo() const {
    return AddApplyList.empty() ? nullptr : AddApplyList.front();
}
void FriendData::RemoveFirstAddApplyInfo() {
    if (!AddApplyList.empty()) AddApplyList.erase(AddApplyList.begin());
}
void FriendData::RemoveAddApplyInfo(i64 id) { RemoveBy(AddApplyList, &RoleSimpleInfo::ID, id); }
void FriendData::RefreshApplyList() {
    std::erase_if(AddApplyList, [&](const auto& role) { return role && IsInBlackList(role->ID); });
}

// A request from a role on the black list is dropped without an event. A second request from the
// same role keeps its first place in the list, but listeners are still told.
void FriendData::OnAddApply(const MsgData_sAddFriendApply& apply) {
    if (IsInBlackList(apply.RoleID)) return;
    if (!GetAddApplyInfo(apply.RoleID)) {
        auto role = std::make_shared<RoleSimpleInfo>();
        Read(apply, *role);
        AddApplyList.push_back(std::move(role));
    }
    Fire(GE_FRIEND_ADD_APPLY, EventParameter::Get());
}

void FriendData::SendApproveRequest(const std::vector<std::shared_ptr<MsgData_cFriendApproveVO>>& answers) {
    // The count comes from the same vector, so it can't differ from the number of answers passed
    // on.
    Ask<MsgData_cFriendApproveList>(answers.size(), answers);
}

// ---- rewards that friends left

void FriendData::OnHaveReward(const MsgData_sFriendReward& reward) {
    auto role = std::make_shared<RoleSimpleInfo>();
    Read(reward, *role);
    HaveReward.push_back(std::move(role));
    Fire(GE_FRIEND_HAVE_REWARD, EventParameter::Get());
}

void FriendData::OnGetReward(const MsgData_sFriendRewardGet& answer) {
    HaveReward.clear();
    Fire(GE_FRIEND_GET_REWARD, answer.Result);
}
