#pragma once
#include <map>
#include <vector>

#include "core/event_mgr.h"
#include "engine/objects/single.h"
#include "features/leftovers.h"
#include "script/config/row_getter.h"

struct MsgData_sZhenBaoGe;
struct MsgData_sZhenBaoGeList;

// The local player's treasures. Each is filled with items; several make a page.
class TreasureMgr : public engine::Single<TreasureMgr> {
public:
    std::int64_t Power = 0;

    void Init();
    RowGetter GetTitleTable{"ConfigData.TreasureConfig.GetZhenBaoCfg"};
    std::shared_ptr<MsgData_sZhenBaoGeList> GetCurMsg(int id) const;
    const std::vector<int>* GetCurMapInfo(int zhenbaoMapId);  // a page's treasures; null for an unknown page
    bool IsHaveSubmitItem(int mapId);                         // could the player fill one of the page now?
    void Send_CS_ZhenBaoGeSubmit(int mapId);

    static void Describe(engine::Class<TreasureMgr>& c);

private:
    struct Page {
        std::vector<int> treasures;
        int level = 0;  // of the player who may open it
    };
    const Page* FindPage(int id);
    bool CanSubmit(int treasure);
    void OnZhenBaoGe(const std::shared_ptr<MsgData_sZhenBaoGe>& update);

    std::map<int, std::shared_ptr<MsgData_sZhenBaoGeList>> list;  // how far each treasure is filled
    std::map<int, Page> pages;                                    // read once the scripts have them
    Leftovers leftovers_;
    Listeners events_;
};
