#pragma once
#include <cstdint>
#include <map>
#include <vector>

#include "core/role_model.h"
#include "engine/objects/ordered_map.h"

namespace engine {
template <class T>
class Class;
}
struct MsgData_sSkillAdd;
struct MsgData_sSkillCDList;
struct MsgData_sSkillLearnResult;
struct MsgData_sSkillLevelUp;
struct MsgData_sSkillListResult;
struct MsgData_sSkillRemove;

// The skills that the local player has learnt. Skills that replace each other form a group: the next level may be
// another skill of the same group.
class SkillData : public RoleModel {
public:
    SkillData();

    engine::OrderedMap<int, int> Skills;  // skill group to skill id; empty until the server has sent the list
    std::int64_t Power = 0;               // combat power that the skills add

    bool IsTold() const { return mIsTold; }  // true once the server has sent the skill list

    void RegisterNetMsg();
    int GetSkill(int gid) const;               // 0: none
    int GetSkillLv(int id) const;              // 0: unknown
    std::vector<int> GetNormalAttack() const;  // the attack skills of the player's profession
    std::vector<int> GetSkillList() const;  // one skill for each group of the profession; 0 where none is learnt
    float GetSkillCD(int skillID) const;    // milliseconds left, without the cooldown of its group

    void SendLearnRequest(int id);
    void SendLevelUpRequest(int id);
    void SendFastLevelUpRequest(int id);

    static void Describe(engine::Class<SkillData>& c);

private:
    void OnSkillList(const MsgData_sSkillListResult& list);
    void OnSkillLearn(const MsgData_sSkillLearnResult& result);
    void OnSkillLevelUp(const MsgData_sSkillLevelUp& result);
    void OnSkillAdd(const MsgData_sSkillAdd& added);
    void OnSkillRemove(const MsgData_sSkillRemove& removed);
    void OnSkillCDList(const MsgData_sSkillCDList& list);
    void OnCleanupUserData();
    void Learn(int id, int level);

    std::map<int, int> mSkillLv;  // skill id to level
    std::vector<int> mSpare;      // learnt skills whose group has another one; they take its place when it is lost
    bool mIsTold = false;
};
