#include "features/growth/treasure_mgr.h"

#include "actor/player_data.h"
#include "core/game_event.h"
#include "engine/services/text.h"
#include "features/items/numbers.h"
#include "handlers/front.h"
#include "messages/dungeons.h"
#include "script/bag_data_lua.h"

void TreasureMgr::Init() {
    leftovers_.Watch(list);
    events_.On(GE_SC_ZhenBaoGe, this, &TreasureMgr::OnZhenBaoGe);
}

std::shared_ptr<MsgData_sZhenBaoGeList> TreasureMgr::GetCurMsg(int id) const {
    const auto treasure = list.find(id);
    return treasure == list.end() ? nullptr : treasure->second;
}

// ---- pages

static LuaTable FindPage(int id) {
    for (const auto& [key, row] : ScriptGlobals().GetOr<std::map<int, LuaTable>>("t_zhenbaoMap"))
        if (row.GetOr<int>("id") == id) return row;
    return {};
}

static std::vector<int> TreasuresOf(const LuaTable& page) {
    std::vector<int> treasures;
    for (const std::string& piece : engine::Split(page.GetOr<std::string>("zhenbaoID"), '#')) {
        const auto treasure = engine::ParseInt(piece);
        if (treasure && std::ranges::find(treasures, *treasure) == treasures.end()) treasures.push_back(*treasure);
    }
    return treasures;
}

std::optional<std::vector<int>> TreasureMgr::GetCurMapInfo(int zhenbaoMapId) const {
    const LuaTable page = FindPage(zhenbaoMapId);
    return page ? std::optional(TreasuresOf(page)) : std::nullopt;
}

bool TreasureMgr::IsHaveSubmitItem(int mapId) {
    const LuaTable page = FindPage(mapId);
    return PlayerData::Instance()->BaseAttr.Level() >= page.GetOr<int>("unlockLvl") &&
           std::ranges::any_of(TreasuresOf(page), [&](int treasure) { return CanSubmit(treasure); });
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
    FillItems<&MsgData_cZhenBaoGeSubmitList::id>(request, TreasuresOf(FindPage(mapId)));
    Send(request);
}

void TreasureMgr::OnZhenBaoGe(const std::shared_ptr<MsgData_sZhenBaoGe>& update) {
    leftovers_.Drop(list);
    for (const auto& treasure : update->list)
        if (treasure) list[treasure->id] = treasure;
    Fire(GE_CC_ZhenBaoGeUpdate, update);
}
