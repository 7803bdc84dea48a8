#include "core/heard.h"
#include "engine/objects/class.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/agents/pet_agent.h"
#include "navigation/agents/player_agent.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scen_load_mgr.h"
#include "navigation/maps/scene_mgr.h"
#include "navigation/movers/move_animation.h"
#include "navigation/paths/auto_path_find_mgr.h"

using engine::Class;

void AutoPathFindMgr::Describe(Class<AutoPathFindMgr>& c) {
    c.Name("AutoPathFindMgr").Base<engine::Component>();
    MEMBERS(c, Method, AutoMoveToPos, AutoFlyToPos, Finish);
    c.Method("OnPathFindStateChange", &Heard<&AutoPathFindMgr::OnPathFindStateChange>);
    MEMBERS(c, Helper, GetNearPoint);
}

void MapMgr::Describe(Class<MapMgr>& c) {
    c.Name("MapMgr").Constant("mainCityMapName", std::string(mainCityMapName));
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Property, CurMapType, LastMapType, CurMapConfigType);
    MEMBERS(c, Field, InMainCity, EnterMapId, EnterMapUId, Line, PlayerInitPos, EnterMapType, EnterType, IsLoading,
            enterType, crossType, FirstLoad);
    c.Field("BeautyLock", &MapMgr::BeautyLock, engine::kRead)
        .Field("PlayerInitDir", &MapMgr::PlayerInitDir, engine::kRead)
        .Field("IsSwtichMap", &MapMgr::IsSwtichMap, engine::kRead)
        .Field("IsSameMap", &MapMgr::IsSameMap, engine::kRead);
    MEMBERS(c, Method, Init, EnterUpdateScene, EnterInitScene, EnterLoginScene, EnterRoleSelectScene,
            GetCurSceneID, GetCurMapUID, GetCurMapType, GetCrossFlag, IsCrossMap, IsPKMode, IsPKShow, IsInSafeArea,
            CheckMap);
    c.Method("DoEnterScene", static_cast<void (MapMgr::*)()>(&MapMgr::DoEnterScene))
        .Method("DoEnterScene", static_cast<void (MapMgr::*)(int)>(&MapMgr::DoEnterScene));
}

void VRN_SceneMgr::Describe(Class<VRN_SceneMgr>& c) {
    c.Name("VRN_SceneMgr").Base<engine::Component>();
    MEMBERS(c, Property, IsLoading, IsSceneLoaded);
    MEMBERS(c, Method, brokedObjArray, IsPlayerOnElevator, LoadBirth, DisableMesh);
    c.Method("LoadScene", static_cast<void (VRN_SceneMgr::*)(const std::string&)>(&VRN_SceneMgr::LoadScene));
}

void VRN_ScenLoadMgr::Describe(Class<VRN_ScenLoadMgr>& c) {
    c.Name("VRN_ScenLoadMgr").Base<engine::Component>();
    MEMBERS(c, Static, LoadScene);
}

namespace {
template <class T>
void RegisterPart(engine::Registry& registry, const char* name) {
    registry.Begin<T>(name).TemplatesOnly().template Base<engine::Component>();
}
}  // namespace

void RegisterMarkers(engine::Registry& registry);
void RegisterMovers(engine::Registry& registry);

void RegisterNavigation(engine::Registry& registry) {
    RegisterMarkers(registry);
    RegisterMovers(registry);
    RegisterPart<PlayerAgent>(registry, "PlayerAgent");
    RegisterPart<VRN_PetAgent>(registry, "VRN_PetAgent");
    RegisterPart<MoveAnimation>(registry, "MoveAnimation");
    registry.Add<Settings>();
    registry.Add<AutoFightAIMgr>();
    registry.Add<AutoPathFindMgr>();
    registry.Add<MapMgr>();
    registry.Add<VRN_SceneMgr>();
    registry.Add<VRN_ScenLoadMgr>();
    using Type = MapMgr::MapType;
    registry.Enum<Type>("MapMgr.MapType",
                        {NAMED(MapMgr, Map_None, Map_Login, Map_SelectRole, Map_Common, Map_CrossServer)});
}
