#include "engine/class.h"
#include "navigation/auto_fight_mgr.h"
#include "navigation/auto_path_find_mgr.h"
#include "navigation/map_mgr.h"
#include "navigation/scen_load_mgr.h"

void AutoPathFindMgr::Describe(engine::Class<AutoPathFindMgr>& c) {
    c.Name("AutoPathFindMgr").Base<engine::Component>();
    MEMBERS(c, Method, AutoMoveToPos, AutoFlyToPos, Finish);
    c.Static("GetNearPoint", &GetNearPoint);
}

void MapMgr::Describe(engine::Class<MapMgr>& c) {
    using M = MapMgr;
    c.Name("MapMgr");
    MEMBERS(c, StaticProperty, Instance);
    c.StaticProperty(
        "mainCityMapName", +[] { return std::string(M::mainCityMapName); });
    MEMBERS(c, Property, CurMapType, LastMapType, CurMapConfigType);
    MEMBERS(c, Field, InMainCity, EnterMapId, EnterMapUId, Line, PlayerInitPos, EnterMapType, EnterType, IsLoading,
            enterType, crossType, FirstLoad);
    c.Field("BeautyLock", &M::BeautyLock, engine::kRead).Field("PlayerInitDir", &M::PlayerInitDir, engine::kRead);
    c.Field("IsSwtichMap", &M::IsSwtichMap, engine::kRead).Field("IsSameMap", &M::IsSameMap, engine::kRead);
    MEMBERS(c, Method, Init, EnterInitScene, EnterUpdateScene, EnterLoginScene, EnterRoleSelectScene,
            GetCurSceneID, GetCurMapUID, GetCurMapType, GetCrossFlag, IsCrossMap, IsPKMode, IsPKShow, IsInSafeArea,
            CheckMap);
    c.Method("DoEnterScene", static_cast<void (M::*)()>(&M::DoEnterScene));
    c.Method("DoEnterScene", static_cast<void (M::*)(int)>(&M::DoEnterScene));
}

void VRN_ScenLoadMgr::Describe(engine::Class<VRN_ScenLoadMgr>& c) {
    c.Name("VRN_ScenLoadMgr").Base<engine::Component>();
    MEMBERS(c, Static, LoadScene);
}

void RegisterMarkers(engine::Registry& registry);
void RegisterFollowers(engine::Registry& registry);

void RegisterNavigation(engine::Registry& registry) {
    RegisterMarkers(registry);
    RegisterFollowers(registry);
    registry.Begin<AutoFightAIMgr>("AutoFightAIMgr")
        .Base<engine::Component>()
        .Property("AutoFight", &AutoFightAIMgr::AutoFight, &AutoFightAIMgr::SetAutoFight);
    registry.Add<AutoPathFindMgr>();
    registry.Add<MapMgr>();
    registry.Add<VRN_ScenLoadMgr>();
    registry.Enum<MapMgr::MapType>("MapMgr.MapType", {{"Map_None", MapMgr::Map_None},
                                                      {"Map_Login", MapMgr::Map_Login},
                                                      {"Map_SelectRole", MapMgr::Map_SelectRole},
                                                      {"Map_Common", MapMgr::Map_Common},
                                                      {"Map_CrossServer", MapMgr::Map_CrossServer}});
}
