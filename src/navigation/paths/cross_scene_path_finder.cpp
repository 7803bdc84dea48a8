#include "navigation/paths/cross_scene_path_finder.h"

#include <algorithm>
#include <set>

#include "actor/actor_object_mgr.h"
#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/missing_content.h"
#include "cutscene/plot_ani_mgr.h"
#include "engine/services/text.h"
#include "navigation/maps/map_files.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "navigation/movers/move_base.h"
#include "script/config/config_data_mgr.h"
#include "world/entity_mgr.h"
#include "world/things/portal_object.h"

using engine::Vec3;

namespace {

// True from the server's message about the next map until the player has been placed there.
bool IsEnteringMap() {
    const MapMgr& map = *MapMgr::Instance();
    return (map.IsLoading || map.IsSameMap) && !map.hasArrived;
}

}  // namespace

void VRN_CrossScenePathFinder::Init() {
    using Me = VRN_CrossScenePathFinder;
    events_.On(GE_BEGIN_LOADSCENE, this, &Me::OnLoadBegins);
    for (const GameEvent ge : {GE_LOADSCENE_FINISH, GE_SWITCH_STATE_END, GE_CC_StoryEnd})
        events_.On(ge, this, &Me::OnArrival);
    events_.On(GE_SC_MAINPLAYER_ENTER_SCENE, this, &Me::OnConfirmed);
    for (const GameEvent ge : {GE_JOYSTICK_DOWN, GE_CLEANUP_USER_DATA}) events_.On(ge, this, &Me::CancelMove);
}

void VRN_CrossScenePathFinder::StartPathFinder(int destMapID, Vec3 destPosition, bool toDest,
                                               std::optional<Vec3> otherwise) {
    CancelMove();
    targetMapID = destMapID;
    targetPostion = destPosition;
    map_ = MapMgr::Instance()->EnterMapId;
    isInPortal_ = PlayerData::Instance()->AwaitsPortal();
    auto portals = AnalysePath(map_, destMapID);
    if (!portals) {
        if (const auto out = MapPortals(map_); out && !out->entityList.empty())  // dungeons have no portals
            TellMissing(engine::Format("no portal leads from the map {0} to the map {1}", map_, destMapID));
        return;
    }
    mPortals = std::move(*portals);
    targets_.clear();
    if (toDest) targets_.push_back(destPosition);
    if (toDest && otherwise) targets_.push_back(*otherwise);
    if (!IsEnteringMap()) return WalkOn();
    // The player is still on the map before, and begins on arrival. The load of this map may not have begun yet.
    stage_ = Stage::Arrives;
    isConfirmed_ = false;
}

auto VRN_CrossScenePathFinder::AnalysePath(int startMapID, int destMapID) -> std::optional<std::vector<Portal>> {
    struct MapNode {
        Portal from;  // on the previous map; leads here
        std::size_t parent;
    };
    std::vector<MapNode> reached{{{{}, startMapID}, 0}};
    std::set<int> visited{startMapID};
    for (std::size_t i = 0; i < reached.size(); ++i) {
        const int map = reached[i].from.map;
        if (map == destMapID) {
            std::vector<Portal> portals;
            for (; i; i = reached[i].parent) portals.push_back(reached[i].from);
            std::reverse(portals.begin(), portals.end());
            return portals;
        }
        const auto portals = MapPortals(map);
        if (!portals) continue;
        for (const auto& portal : portals->entityList) {
            const LuaTable row = ConfigDataMgr::Instance()->Map().GetPortalConfig(portal->configID);
            if (!row) continue;
            const int target = row.GetOr<int>("targetMap");
            if (visited.insert(target).second) reached.push_back({{portal->position, target}, i});
        }
    }
    return std::nullopt;
}

std::vector<Vec3> VRN_CrossScenePathFinder::Leg() const {
    // Some portals and characters stand in a wall.
    const auto beside = [from = CoreEntry::gActorMgr()->MainPlayer->GetPosition()](Vec3 place) {
        return VRN_SceneDataMgr::Instance()->FreePlaceAt(place, from);
    };
    if (!mPortals.empty()) return {beside(mPortals.front().place)};
    std::vector<Vec3> places = targets_;
    if (!places.empty()) places.push_back(beside(places.front()));
    return places;
}

void VRN_CrossScenePathFinder::WalkOn() {
    if (!mPortals.empty())
        for (const auto& entity : CoreEntry::gEntityMgr()->GetAllPortals())
            if (auto* portal = dynamic_cast<VRN_CPortalObject*>(entity.Get()))
                portal->Expect(mPortals.front().place);
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    const bool walks = player && !Leg().empty() && player->TakeOrder([this] { return Begin(); });
    stage_ = walks ? Stage::Walks : Stage::Over;
}

bool VRN_CrossScenePathFinder::Begin() {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    const auto walks = [&](Vec3 goal) { return player->MoveToPos(goal, true); };
    if (!player || std::ranges::none_of(Leg(), walks)) return false;
    if (const auto way = player->GetRestPathPos(); !way.empty()) endOfPath_ = way.back();
    player->ReqRideHorse();
    return true;
}

void VRN_CrossScenePathFinder::OnRefusal(bool isInside) {
    if (IsEnteringMap()) return;  // the client has asked twice, and the server has answered the first request
    isInPortal_ = false;
    if (isInside) return CancelMove();
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (stage_ == Stage::Walks && player && !player->AutoPathFind()) WalkOn();
}

std::optional<Vec3> VRN_CrossScenePathFinder::NextPortal() const {
    return stage_ != Stage::Over && !mPortals.empty() ? std::optional(mPortals.front().place) : std::nullopt;
}

std::vector<Vec3> VRN_CrossScenePathFinder::Goals() const {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    const auto way = player ? player->GetRestPathPos() : std::vector<Vec3>();
    return !way.empty() && way.back() == endOfPath_ ? Leg() : std::vector<Vec3>();
}

// ---- continuing after a load

bool VRN_CrossScenePathFinder::IsAtPortal() const {
    // The server may have put the player back a few metres just before it lets the player through.
    constexpr float kBeside = 20;
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    return !mPortals.empty() && player &&
           VRN_IMoveBase::XZDistance(player->GetPosition(), mPortals.front().place) <= kBeside;
}

// Without the portal that comes next, the player is called away, perhaps long after a fight has interrupted the
// journey. But when a connection breaks during a load, the server later sends the player to the same map again.
void VRN_CrossScenePathFinder::OnLoadBegins() {
    const int map = MapMgr::Instance()->EnterMapId;
    bool isNext = IsAtPortal() && map == mPortals.front().map;
    const bool isRepeated = map == map_ && !isConfirmed_;
    if (isNext) mPortals.erase(mPortals.begin());
    if (std::exchange(isInPortal_, false) && !isNext && !isRepeated)
        if (auto portals = AnalysePath(map, targetMapID)) mPortals = std::move(*portals), isNext = true;
    if (stage_ != Stage::Over) stage_ = isNext || isRepeated ? Stage::Arrives : Stage::Over;
    map_ = map;
    isConfirmed_ = false;
}

// Called when the map is loaded, and when the player has landed there. A cutscene that plays on arrival may need
// the player: the journey goes on after it.
void VRN_CrossScenePathFinder::OnArrival() {
    const MapMgr& map = *MapMgr::Instance();
    if (stage_ != Stage::Arrives || map.IsLoading || map.IsSwtichMap || PlotAniMgr::Instance()->CurID()) return;
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (player && player->HasOrder()) return CancelMove();  // given during the landing: it ends the journey
    WalkOn();
}
