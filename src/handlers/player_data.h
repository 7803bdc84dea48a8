#pragma once
#include <cstdint>

#include "actor/base_attr.h"
#include "combat/skill_data.h"
#include "engine/log.h"
#include "engine/single.h"

// The local player's data, by feature.
class PlayerData : public engine::Single<PlayerData> {
public:
    std::int64_t RoleID = 0;  // 0 until the server has told
    ::BaseAttr BaseAttr;
    ::SkillData SkillData;

    int GetDressModelID() {  // of the player's present look; 0 when there is none
        NOT_BUILT();
        return 0;
    }
    // As the server sent it: it may belong to another server's group.
    static std::string GetPlayerName(std::string name) { return name; }
    void RegisterNetMsg() { NOT_BUILT(); }
};
