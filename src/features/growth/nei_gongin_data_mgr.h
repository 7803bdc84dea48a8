#pragma once
#include <map>

#include "core/role_model.h"
#include "features/fields.h"

struct MsgData_sNeiGongInfo;
struct MsgData_sNeiGonginset;
struct MsgData_sOpenNode;

// One line of the inner power: its open node and level.
struct NeiGonginset : engine::Shared {
    FIELDS((id, i32), (NodeId, i32), (Level, i32))
};

// The local player's inner power.
class NeiGonginDataMgr : public RoleModel {
public:
    NeiGonginDataMgr();
    static NeiGonginDataMgr* Instance();  // the instance of PlayerData

    std::map<int, std::shared_ptr<NeiGonginset>> Info;  // by line id
    int Power = 0;

    void ResisterMsg();

    std::shared_ptr<NeiGonginset> GetInfo(int id) const;
    int GetID() const { return Info.empty() ? 0 : Info.rbegin()->first; }  // id of the last line, or 0
    void UpdateInfo(const MsgData_sNeiGonginset& line);

    static void Describe(engine::Class<NeiGonginDataMgr>& c);

private:
    void OnNeiGongInfo(const MsgData_sNeiGongInfo& info);
    void OnOpenNode(const MsgData_sOpenNode& answer);
    void Forget() { *this = NeiGonginDataMgr(); }
};
