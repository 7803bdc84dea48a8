#pragma once
#include "actor/player_data.h"
#include "kit/actors.h"
#include "kit/map_world.h"

// Actors on a map of 20 by 20 cells of one unit. A wall at x = 10 is open from z = 18 on. The local player stands
// at (1.5, 1.5).
class MapActors : public Actors {
protected:
    void SetUp() override {
        Actors::SetUp();
        std::string cells;
        for (int z = 0; z < 20; ++z)
            for (int x = 0; x < 20; ++x) cells += x == 10 && z < 18 ? '\1' : '\0';
        CommonTools::textEncode = false;
        ShipFile("Data/MapData/grid.bytes", GridFile(20, 20, 1, cells));
        ShipFile("Data/MapData/1.xml", "<root/>");
        Row("GetMapCfg", 1, "path = 'grid', type = 1");
        Row("GetMonsterCfg", 1, "chase_speed = 2");
        MapMgr::Instance()->EnterMapId = 1;
        MapMgr::Instance()->hasArrived = true;
        VRN_SceneDataMgr::Instance()->LoadSceneData();
        ASSERT_TRUE(VRN_SceneDataMgr::Instance()->SceneGrid());

        PlayerData::Instance()->BaseAttr.SetSpeed(4);
        player = NewMainPlayer({1.5f, 0, 1.5f});
        player->setMainPlayer(true);
        player->RequestChangeState(NewState(AS_STAND));
    }

    CPlayerObject* player = nullptr;
};
