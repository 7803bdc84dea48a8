#pragma once
#include <map>

// What the local player has learnt.
class SkillData {
public:
    std::map<int, int> Skills;  // skill group to skill id; empty until the server's list has come
};
