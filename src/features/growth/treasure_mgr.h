#pragma once
#include <map>
#include <optional>
#include <vector>

#include "engine/objects/single.h"
#include "features/leftovers.h"
#include "script/config/row_getter.h"

struct MsgData_sZhenBaoGe;
struct MsgData_sZhenBaoGeList;

// The local player's treasures. The player fills each treasure with items. Several treasures form a page.
class TreasureMgr : public engine::Single<TreasureMgr, RoleModel> {
public:
    std::int64_t Power = 0;

    void Init();
    RowGetter GetTitleTable{"ConfigData.TreasureConfig.GetZhenBaoCfg"};
    std::shared_ptr<MsgData_sZhenBaoGeList> GetCurMsg(int id) const;
    // The treasures of a page. Nothing for an unknown page.
    std::optional<std::vector<int>> GetCurMapInfo(int zhenbaoMapId) const;
    bool IsHaveSubmitItem(int mapId);  // true when the page is open and the bag has an item for it
    void Send_CS_ZhenBaoGeSubmit(int mapId);

    static void Describe(engine::Class<TreasureMgr>& c);

private:
    bool CanSubmit(int treasure);
    void OnZhenBaoGe(const std::shared_ptr<MsgData_sZhenBaoGe>& update);

    std::map<int, std::shared_ptr<MsgData_sZhenBaoGeList>> list;  // progress of each treasure, by id
    Leftovers leftovers_;
};
