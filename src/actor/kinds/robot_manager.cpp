/*
 * Once a scene has loaded, takes the map's level limits, collects the positions of its NPCs and
 * puts robots beside some of them. The positions must be loaded before the robots are placed,
 * since nothing is placed without them. They are kept afterwards, because the robots' behavior
 * picks its running targets from them.
 */
#include "actor/kinds/robot_manager.h"

#include <algorithm>
#include <optional>

#include "actor/actor_object_mgr.h"
#include "actor/actor_on.h"
#include "actor/base_tool.h"
#include "actor/kinds/robot_player.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/services/text.h"
#include "navigation/maps/map_files.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "script/config/config_data_mgr.h"
#include "world/actor_loader.h"

namespace {

// Returns a random number of a text like "1001#1002". Empty when there is no text.
std::optional<int> OneOf(const LuaTable& row, const char* key) {
    const std::string text = row.GetOr<std::string>(key);
    if (text.empty()) return {};
    const auto numbers = engine::Split(text, '#');
    // The index is 0 or 1 for "1001#1002", as the upper bound is exclusive. A piece that isn't a
    // number counts as 0, which still is a value, unlike the empty result for a missing text.
    return engine::ParseInt(numbers[engine::Random::Int(0, int(numbers.size()))]).value_or(0);
}

// Removes a random element and returns it, so that none is used twice.
int Draw(std::vector<int>& left) {
    // `left` must not be empty, or there is no element to take. SwapRobots ensures this by
    // limiting its number of turns.
    const auto at = left.begin() + engine::Random::Int(0, int(left.size()));
    const int drawn = *at;
    left.erase(at);
    return drawn;
}

std::vector<int> CountUp(int count) {
    // A negative count would become a huge size, so it is raised to 0. A count of 3 gives 0, 1, 2.
    std::vector<int> numbers(std::max(count, 0));
    for (std::size_t i = 0; i < numbers.size(); ++i) numbers[i] = int(i);
    return numbers;
}

}  // namespace

void RobotManager::InitializeSrv() { events_.On(GE_AFTER_LOADSCENE, this, &RobotManager::OnSceneLoaded); }

void RobotManager::OnSceneLoaded() {
    const LuaTable map = ConfigDataMgr::Instance()->Map().GetMapConfig(MapMgr::Instance()->EnterMapId);
    mMaxLevel = map.GetOr<int>("upperLv");
    mMinLevel = map.GetOr<int>("limitLv");
    LoadRoutePostion();
    SwapRobots();
}

void RobotManager::LoadRoutePostion() {
    // Cleared before the early return, so that no points of the previous map remain on one without
    // entities.
    mRoutePosition.clear();
    const auto* sets = MapEntities(MapMgr::Instance()->EnterMapId);
    if (!sets) return;
    for (const auto& set : *sets) {
        if (set->type != ECT_NPC) continue;
        for (const auto& entity : set->entityList) mRoutePosition.push_back(entity->position);
        // Only the first set of NPCs is used; later sets are ignored.
        return;
    }
}

void RobotManager::SwapRobots() {
    if (mRoutePosition.empty()) return;
    auto& rows = ConfigDataMgr::Instance()->Actor();
    std::vector<int> places = CountUp(int(mRoutePosition.size())), robots = CountUp(rows.GetRobotCount());
    const int wanted = engine::Random::Int(mMin, mMax + 1);
    // The smallest limit wins: with 4 wanted, 3 places and 10 rows there are three turns. This
    // also keeps both lists long enough for one draw from each per turn.
    for (int left = std::min({wanted, int(places.size()), int(robots.size())}); left > 0; --left) {
        const LuaTable row = rows.GetRobotConfig(Draw(robots));
        const engine::Vec3 npc = mRoutePosition[Draw(places)], near = GetRandomPosition(npc, 2);
        // NPCs often stand beside a wall or behind a counter: the robot mustn't appear in it.
        const engine::Vec3 free = VRN_SceneDataMgr::Instance()->FreePlaceAt(npc, near);
        // An empty row still uses up its turn and its place, so fewer robots than planned may
        // appear.
        if (row) LoadRobot(row, VRN_BaseTool::GetLineReachablePos(free, near));
    }
}

// The level lies between both limits inclusive. If the upper one is below the lower one, the lower
// one is used: 50 and 40 give 50.
void RobotManager::LoadRobot(const LuaTable& row, engine::Vec3 position) {
    const auto model = OneOf(row, "modelID"), weapon = OneOf(row, "weaponID"), wing = OneOf(row, "wingID"),
               magic = OneOf(row, "magicID");
    // A row that lacks one of the four texts makes no robot. Checking before the model is loaded
    // leaves nothing to undo.
    if (!model || !weapon || !wing || !magic) return;
    engine::SceneObject* made = CoreEntry::gSceneLoader()->LoadRobotPlayer(*model);
    if (!made) return;
    made->name = engine::ToText(*model) + "_rotbot";
    // The point was shifted sideways from the NPC, so the NPC's own height may not fit the ground
    // there.
    position.y = CommonTools::GetTerrainHeight(position);
    made->node()->SetPosition(position);
    made->node()->SetRotation({1, 0, 0, 0});
    made->node()->SetLocalScale({1, 1, 1});
    auto* robot = ActorOn<VRN_CRobotPlayer>(*made);
    robot->Init(*model, 0, 0, "", false, true);
    CoreEntry::gActorMgr()->AddActorObj(robot);
    // First: the profession decides whether the robot holds a weapon in each hand.
    robot->InitAttr({.name = row.GetOr<std::string>("name"),
                     .job = row.GetOr<int>("job"),
                     .level = engine::Random::Int(mMinLevel, std::max(mMinLevel, mMaxLevel) + 1),
                     .curHp = 1,
                     .maxHp = 1,
                     .speed = 4});
    robot->ChangeWeapon(*weapon);
    // The wing's number is first turned into a model id, while those of the weapon and `magic` are
    // passed on as they are.
    robot->ChangeWing(ConfigDataMgr::Instance()->BagItem().GetWingModelID(*wing));
    robot->ChangeFaBao(*magic);
}

engine::Vec3 RobotManager::GetRandomPosition() const {
    if (mRoutePosition.empty()) return {0, 0, 0};
    return mRoutePosition[engine::Random::Int(0, int(mRoutePosition.size()))];
}

// Shifts x and z independently, so the result lies in a square, not a circle: with r = 2 it can be
// about 2.83 away. The height stays the same.
engine::Vec3 RobotManager::GetRandomPosition(engine::Vec3 position, float r) {
    position.x += engine::Random::Float(-r, r);
    position.z += engine::Random::Float(-r, r);
    return position;
}
