#pragma once
#include <map>
#include <vector>

#include "core/event_mgr.h"

struct MsgData_sDressFashion;
struct MsgData_sFashionVO;
struct MsgData_sFashionsInfo;

struct FashionState {
    std::int64_t Power = 0;
    std::map<int, std::shared_ptr<MsgData_sFashionVO>> mFashions;  // fashions that the player owns
};

// The local player's fashions.
class FashionData : public engine::Object, public FashionState {
public:
    void RegisterNetMsg();

    std::vector<int> GetAllFashion() const;
    std::shared_ptr<MsgData_sFashionVO> GetFashionInfo(int id) const;
    std::vector<std::shared_ptr<MsgData_sFashionVO>> GetTimeLimitFashion() const;  // fashions with a time limit

    static void Describe(engine::Class<FashionData>& c);

private:
    void OnFashionInfo(const MsgData_sFashionsInfo& info);
    void OnFashionDress(const MsgData_sDressFashion& answer);
    void Forget() { static_cast<FashionState&>(*this) = {}; }

    Listeners events_;
};
