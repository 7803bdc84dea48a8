#pragma once
#include "core/event_mgr.h"
#include "core/module_mgr.h"
#include "lua/lua_handle.h"

// Creates robot players, so that a map looks lively: a few of them wander around its NPCs.
class RobotManager : public VRN_IModuleBase {
public:
    bool LoadSrv(VRN_ModuleMgr& IModuleSrv) override {
        IModuleSrv.GRobotMgr = this;
        return true;
    }
    void InitializeSrv() override;

    void OnSceneLoaded();
    void LoadRoutePostion();
    void SwapRobots();
    engine::Vec3 GetRandomPosition() const;  // a random point of the route, or the world's origin without a route
    static engine::Vec3 GetRandomPosition(engine::Vec3 position, float r);
    const std::vector<engine::Vec3>& RoutePosition() const { return mRoutePosition; }

private:
    void LoadRobot(const LuaTable& row, engine::Vec3 position);

    static constexpr int mMin = 2, mMax = 5;  // robots on a map
    int mMaxLevel = 0, mMinLevel = 0;
    std::vector<engine::Vec3> mRoutePosition;
    Listeners events_;
};
