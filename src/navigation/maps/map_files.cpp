#include "navigation/maps/map_files.h"

#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/missing_content.h"
#include "engine/services/text.h"
#include "script/config/config_data_mgr.h"
#include "script/gamedb/game_db_mgr.h"

namespace {

template <class Read>
auto OrReport(int mapID, const char* file, Read read) -> decltype(read()) {
    try {
        return read();
    } catch (const std::exception& error) {
        TellBroken(engine::Format("Data/MapData/{0}{1}.xml can't be used: {2}", mapID, file, error.what()));
        return nullptr;
    }
}

// A map without a walk grid has no entities either.
bool HasGrid(int mapID) {
    const LuaTable map = ConfigDataMgr::Instance()->Map().GetMapConfig(mapID);
    return !map.GetOr<std::string>("path").empty();
}

constexpr const char* kMissing = "the file is missing or isn't XML";

}  // namespace

const SceneEntitySetList* MapEntities(int mapID) {
    return OrReport(mapID, "", [&] {
        const auto* found = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(mapID);
        if (!found && HasGrid(mapID)) throw std::runtime_error(kMissing);
        return found;
    });
}

std::shared_ptr<SceneEntitySet> MapPortals(int mapID) {
    const char* file = CommonTools::textEncode ? "_portal" : "";
    return OrReport(mapID, file, [&] {
        auto found = CoreEntry::gGameDBMgr()->GetPortalConfigInfo(mapID);
        // When portals are stored among the other entities they may be missing: not every map has one.
        if (!found && CommonTools::textEncode && HasGrid(mapID)) throw std::runtime_error(kMissing);
        return found;
    });
}
