#pragma once
#include <cstdint>

#include "actor/base_attr.h"
#include "combat/skill_data.h"
#include "engine/log.h"
#include "engine/single.h"
#include "features/team_data.h"

struct MsgData_sClientAttr;

// The local player's data, by feature.
class PlayerData : public engine::Single<PlayerData> {
public:
    std::int64_t RoleID = 0;  // 0 until the server has told
    ::BaseAttr BaseAttr;
    ::SkillData SkillData;

    bool IsInPortal = false;
    ::TeamData& TeamData() { return mTeamData; }

    void SetDataInited() { NOT_BUILT(); }  // the server has loaded the player's data
    void OnUpdateAttr(const std::vector<std::shared_ptr<MsgData_sClientAttr>>&) { NOT_BUILT(); }
    int GetDressModelID() {  // of the player's present look; 0 when there is none
        NOT_BUILT();
        return 0;
    }
    // As the server sent it: it may belong to another server's group.
    static std::string GetPlayerName(std::string name) { return name; }
    void RegisterNetMsg() { NOT_BUILT(); }

private:
    ::TeamData mTeamData;
};
