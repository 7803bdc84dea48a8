#pragma once
#include "engine/log.h"
#include "engine/math.h"
#include "engine/single.h"

// Which map the player is on, and the way from scene to scene.
class MapMgr : public engine::Single<MapMgr> {
public:
    enum MapType { Map_None = -2, Map_Login = -1, Map_SelectRole = 0, Map_Common = 1, Map_CrossServer = 2 };

    void Init();
    MapType CurMapType() const { return mCurMapType; }
    MapType LastMapType() const { return mLastMapType; }
    int EnterMapId = 0;  // of the map that is being entered
    bool IsLoading = false;
    bool IsSwtichMap = false;  // the player plays his arrival once the map has loaded

    bool IsPKShow() const {  // do other players wear simple models here?
        NOT_BUILT();
        return false;
    }
    engine::Vec2 PlayerInitPos{0};
    engine::Vec3 PlayerInitDir{0};
    int EnterType = 0;  // what the player tells the server on arriving

    void EnterUpdateScene();
    void EnterInitScene();
    void EnterLoginScene();
    void EnterRoleSelectScene();

private:
    void ChangeMapType(MapType type);

    MapType mCurMapType = Map_None;
    MapType mLastMapType = Map_None;
};
