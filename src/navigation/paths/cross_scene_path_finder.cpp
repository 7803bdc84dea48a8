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

using Portal = VRN_CrossScenePathFinder::Portal;

std::vector<Portal> PortalsOf(int map) {
    const BaseAttr& own = PlayerData::Instance()->BaseAttr;
    std::vector<Portal> portals;
    if (const auto found = MapPortals(map))
        for (const auto& portal : found->entityList)
            if (const LuaTable row = ConfigDataMgr::Instance()->Map().GetPortalConfig(portal->configID))
                portals.push_back({portal->position, row.GetOr<int>("targetMap"),
                                   own.Level() < row.GetOr<int>("limitLv") ||
                                       own.JingJieLevel() < row.GetOr<int>("dianfengLv")});
    return portals;
}

}  // namespace

void VRN_CrossScenePathFinder::Init() {
    using Me = VRN_CrossScenePathFinder;
    events_.On(GE_BEGIN_LOADSCENE, this, &Me::OnLoadBegins);
    for (const GameEvent ge : {GE_LOADSCENE_FINISH, GE_SWITCH_STATE_END}) events_.On(ge, this, &Me::OnArrival);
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
        if (!PortalsOf(map_).empty())  // dungeons have no portals
            TellMissing(engine::Format("no portal leads from the map {0} to the map {1}", map_, destMapID));
        return;
    }
    mPortals = std::move(*portals);
    targets_.clear();
    if (toDest) targets_.push_back(destPosition);
    if (toDest && otherwise) targets_.push_back(*otherwise);
    if (MapMgr::Instance()->hasArrived) return WalkOn();
    // The player is still on the map before, and begins on arrival. The load of this map may not have begun yet.
    stage_ = Stage::Arrives;
    isConfirmed_ = false;
}

auto VRN_CrossScenePathFinder::AnalysePath(int startMapID, int destMapID) -> std::optional<std::vector<Portal>> {
    if (startMapID == destMapID) return std::vector<Portal>();
    struct MapNode {
        int map, first;  // `first`: the map after the start on the route that leads here
    };
    std::vector<MapNode> reached{{startMapID, 0}};
    std::set<int> visited{startMapID};
    for (std::size_t i = 0; i < reached.size(); ++i) {
        const auto [map, first] = reached[i];
        if (map == destMapID) {
            std::vector<Portal> portals = PortalsOf(startMapID);
            std::erase_if(portals, [next = first](const Portal& portal) { return portal.map != next; });
            return portals;
        }
        for (const Portal& portal : PortalsOf(map))
            if (visited.insert(portal.map).second) reached.push_back({portal.map, i ? first : portal.map});
    }
    return std::nullopt;
}

std::vector<Vec3> VRN_CrossScenePathFinder::Leg() const {
    // Some portals and characters stand in a wall.
    const auto beside = [from = CoreEntry::gActorMgr()->MainPlayer->GetPosition()](Vec3 place) {
        return VRN_SceneDataMgr::Instance()->FreePlaceAt(place, from);
    };
    std::vector<Vec3> places;
    for (const Portal& portal : mPortals) places.push_back(beside(portal.place));
    if (!places.empty() || targets_.empty()) return places;
    places = targets_;
    places.push_back(beside(places.front()));
    return places;
}

void VRN_CrossScenePathFinder::WalkOn() {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player) return CancelMove();
    std::ranges::sort(mPortals, {}, [at = player->GetPosition()](const Portal& portal) {
        return std::pair(portal.isClosed, VRN_IMoveBase::XZDistance(at, portal.place));
    });
    if (!mPortals.empty())
        for (const auto& entity : CoreEntry::gEntityMgr()->GetAllPortals())
            if (auto* portal = dynamic_cast<VRN_CPortalObject*>(entity.Get()))
                portal->Expect(mPortals.front().place);
    const bool walks = !Leg().empty() && player->TakeOrder([this] { return Begin(); });
    stage_ = walks ? Stage::Walks : Stage::Over;
}

bool VRN_CrossScenePathFinder::Begin() {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player) return false;
    const auto leg = Leg();
    const auto goal = std::ranges::find_if(leg, [&](Vec3 place) { return player->MoveToPos(place, true); });
    if (goal == leg.end()) return false;
    if (!mPortals.empty()) mPortals = {mPortals[std::size_t(goal - leg.begin())]};
    goals_ = Leg();
    if (const auto way = player->GetRestPathPos(); !way.empty()) endOfPath_ = way.back();
    player->ReqRideHorse();
    return true;
}

void VRN_CrossScenePathFinder::OnRefusal(bool isInside) {
    // The client has asked twice, and the server has answered the first request.
    if (!MapMgr::Instance()->hasArrived) return;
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
    return !way.empty() && way.back() == endOfPath_ ? goals_ : std::vector<Vec3>();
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
    const bool isNext = IsAtPortal() && map == mPortals.front().map;
    const bool isRepeated = map == map_ && !isConfirmed_;
    const bool goesOn = std::exchange(isInPortal_, false) || isNext || isRepeated;
    const auto portals = goesOn ? AnalysePath(map, targetMapID) : std::nullopt;
    if (portals) mPortals = *portals;
    if (stage_ != Stage::Over) stage_ = portals ? Stage::Arrives : Stage::Over;
    map_ = map;
    isConfirmed_ = false;
    goals_.clear();  // a later walk to the same place, for example to a portal, isn't part of this journey
}

void VRN_CrossScenePathFinder::OnArrival() {
    const MapMgr& map = *MapMgr::Instance();
    if (stage_ != Stage::Arrives || !map.hasArrived || map.IsSwtichMap || !PlotAniMgr::Instance()->IsIdle())
        return;
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (player && player->HasOrder()) return CancelMove();  // given during the landing: it ends the journey
    WalkOn();
}
