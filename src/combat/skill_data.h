#pragma once
#include <cstdint>
#include <map>

#include "engine/log.h"
#include "engine/ref.h"

// What the local player has learnt.
class SkillData : public engine::Object {
public:
    std::map<int, int> Skills;  // skill group to skill id; empty until the server's list has come
    std::int64_t Power = 0;
    void RegisterNetMsg() { NOT_BUILT(); }
};
