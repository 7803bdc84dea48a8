#include "features/growth/treasure_mgr.h"

#include "actor/player_data.h"
#include "core/game_event.h"
#include "engine/services/text.h"
#include "features/items/numbers.h"
#include "handlers/front.h"
#include "messages/dungeons.h"
#include "script/bag_data_lua.h"

void TreasureMgr::Init() {
    engine::OnResetSingles([] { pages.clear(); });
    leftovers_.Watch(list);
    events_.On(GE_SC_ZhenBaoGe, this, &TreasureMgr::OnZhenBaoGe);
}

std::shared_ptr<MsgData_sZhenBaoGeList> TreasureMgr::GetCurMsg(int id) const {
    const auto treasure = list.find(id);
    return treasure == list.end() ? nullptr : treasure->second;
}

// ---- pages

const TreasureMgr::Page* TreasureMgr::FindPage(int id) {
    if (pages.empty())
        for (const auto& [key, row] : ScriptGlobals().GetOr<std::map<int, LuaTable>>("t_zhenbaoMap")) {
            Page& page = pages[row.GetOr<int>("id")];
            page.level = row.GetOr<int>("unlockLvl");
            for (const std::string& piece : engine::Split(row.GetOr<std::string>("zhenbaoID"), '#')) {
                const auto treasure = engine::ParseInt(piece);
                if (treasure && std::ranges::find(page.treasures, *treasure) == page.treasures.end())
                    page.treasures.push_back(*treasure);
            }
        }
    const auto page = pages.find(id);
    return page == pages.end() ? nullptr : &page->second;
}

const std::vector<int>* TreasureMgr::GetCurMapInfo(int zhenbaoMapId) {
    const Page* page = FindPage(zhenbaoMapId);
    return page ? &page->treasures : nullptr;
}

bool TreasureMgr::IsHaveSubmitItem(int mapId) {
    const Page* page = FindPage(mapId);
    return page && PlayerData::Instance()->BaseAttr.Level() >= page->level &&
           std::ranges::any_of(page->treasures, [&](int treasure) { return CanSubmit(treasure); });
}

bool TreasureMgr::CanSubmit(int treasure) {
    const LuaTable row = GetTitleTable(treasure);
    const auto filled = GetCurMsg(treasure);
    return row && filled && filled->submitNum < row.GetOr<int>("maxSubmit") &&
           PlayerData::Instance()->BagDataLua().GetItemNumber(BagType::ITEM_BAG_TYPE_COMMON,
                                                              row.GetOr<int>("imgUrl")) >= 1;
}

// ---- the server

void TreasureMgr::Send_CS_ZhenBaoGeSubmit(int mapId) {
    MsgData_cZhenBaoGeSubmit request;
    const Page* page = FindPage(mapId);
    FillItems<&MsgData_cZhenBaoGeSubmitList::id>(request, page ? page->treasures : std::vector<int>());
    Send(request);
}

void TreasureMgr::OnZhenBaoGe(const std::shared_ptr<MsgData_sZhenBaoGe>& update) {
    leftovers_.Drop(list);
    for (const auto& treasure : update->list)
        if (treasure) list[treasure->id] = treasure;
    Fire(GE_CC_ZhenBaoGeUpdate, update);
}
