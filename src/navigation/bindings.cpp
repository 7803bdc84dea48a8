#include "engine/class.h"
#include "navigation/auto_fight_mgr.h"
#include "navigation/auto_path_find_mgr.h"
#include "navigation/map_mgr.h"

void AutoPathFindMgr::Describe(engine::Class<AutoPathFindMgr>& c) {
    c.Name("AutoPathFindMgr").Base<engine::Component>();
    MEMBERS(c, Method, AutoMoveToPos, AutoFlyToPos, Finish);
    c.Static("GetNearPoint", &GetNearPoint);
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
    auto mapMgr = registry.Begin<MapMgr>("MapMgr");
    MEMBERS(mapMgr, StaticProperty, Instance);
    MEMBERS(mapMgr, Property, CurMapType, LastMapType);
    MEMBERS(mapMgr, Field, EnterMapId, IsLoading, IsSwtichMap);
    MEMBERS(mapMgr, Method, Init, EnterUpdateScene, EnterInitScene, EnterLoginScene, EnterRoleSelectScene);
    registry.Enum<MapMgr::MapType>("MapMgr.MapType", {{"Map_None", MapMgr::Map_None},
                                                      {"Map_Login", MapMgr::Map_Login},
                                                      {"Map_SelectRole", MapMgr::Map_SelectRole},
                                                      {"Map_Common", MapMgr::Map_Common},
                                                      {"Map_CrossServer", MapMgr::Map_CrossServer}});
}
