/*
 * Declares the model of owned fashions, which two server messages feed and scripts can query.
 * Lookups return the stored records themselves, so a change to one shows up in the map.
 */
#pragma once
#include <map>
#include <vector>

#include "core/role_model.h"

struct MsgData_sDressFashion;
struct MsgData_sFashionVO;
struct MsgData_sFashionsInfo;

// The local player's fashions.
class FashionData : public RoleModel {
public:
    std::int64_t Power = 0;
    std::map<int, std::shared_ptr<MsgData_sFashionVO>> mFashions;  // fashions that the player owns

    void RegisterNetMsg();

    std::vector<int> GetAllFashion() const;
    std::shared_ptr<MsgData_sFashionVO> GetFashionInfo(int id) const;
    std::vector<std::shared_ptr<MsgData_sFashionVO>> GetTimeLimitFashion() const;  // fashions with a time limit

    static void Describe(engine::Class<FashionData>& c);

private:
    void OnFashionInfo(const MsgData_sFashionsInfo& info);
    void OnFashionDress(const MsgData_sDressFashion& answer);
    // Assigning a fresh object resets `Power` and the map together, including fields added later.
    void Forget() { *this = FashionData(); }
};
