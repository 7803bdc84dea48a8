#include "actor/kinds/main_player.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/interface/input.h"
#include "engine/interface/pointer_hits.h"
#include "engine/services/device.h"
#include "engine/services/text.h"
#include "lua/lua_handle.h"
#include "net/manager.h"
#include "world/entity_mgr.h"
#include "world/things/collection_object.h"
#include "world/things/status_object.h"

std::vector<std::int64_t> CommonTools::GetCollectID() {
    std::vector<std::int64_t> ids;
    for (const auto& collection : CoreEntry::gEntityMgr()->GetAllCollections())
        if (collection) ids.push_back(collection->serverID);
    return ids;
}

bool CommonTools::RunToCollect(std::int64_t serverId) {
    auto* plant = dynamic_cast<VRN_CCollectionObject*>(CoreEntry::gEntityMgr()->GetCollectionByServerID(serverId));
    CPlayerObject* player = MainPlayer();
    if (!plant || !player) return false;
    player->TakeOrder([plant = engine::Ref(plant)] { return plant && plant->Approach(); });
    return true;
}

StatusObject* CommonTools::LoadStatus(int configId) {
    auto* status = engine::NewObject("Status" + engine::ToText(configId))->Add<StatusObject>();
    status->Init(configId);
    return status;
}

void CommonTools::SendLuaRequest(int cmd, const LuaTable& table) { CoreEntry::netMgr()->send(cmd, table.Held()); }

bool CommonTools::CheckGuiRaycastObjects() {
    engine::Platform platform = engine::Device().platform;
    if (platform != engine::Platform::Android && platform != engine::Platform::IOS) return engine::OverUi();
    const auto& touches = engine::Input::Touches();
    return !touches.empty() && engine::OverUi(touches.front().finger);
}
