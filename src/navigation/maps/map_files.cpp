#include "navigation/maps/map_files.h"

#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "script/gamedb/game_db_mgr.h"

namespace {

template <class Read>
auto OrReport(int mapID, Read read) -> decltype(read()) {
    try {
        return read();
    } catch (const std::exception& error) {
        LogMgr::ConsoleError(engine::Format("The data of map {0} are damaged: {1}", mapID, error.what()));
        return nullptr;
    }
}

}  // namespace

const SceneEntitySetList* MapEntities(int mapID) {
    return OrReport(mapID, [&] { return CoreEntry::gGameDBMgr()->GetEnityConfigInfo(mapID); });
}

std::shared_ptr<SceneEntitySet> MapPortals(int mapID) {
    return OrReport(mapID, [&] { return CoreEntry::gGameDBMgr()->GetPortalConfigInfo(mapID); });
}
