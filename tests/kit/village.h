#pragma once
#include "kit/map_actors.h"

// Actors in a village: lanes two cells wide lead around a house, and a bridge, 3 units high, leads to the other
// bank of a river. `n`, `e`, `s` and `w` are places right beside the walls of the house. The local player stands
// at `w`.
class Village : public MapActors {
protected:
    void SetUp() override {
        MapActors::SetUp();
        const DrawnMap& drawn = Drawn();
        ShipFile("Data/MapData/village.bytes", drawn.grid);
        ShipFile("Data/MapData/2.xml", "<root><First>" + drawn.entities + "</First></root>");
        Row("GetMapCfg", 2, "path = 'village', type = 1");
        MapMgr::Instance()->EnterMapId = 2;
        VRN_SceneDataMgr::Instance()->LoadSceneData();
        engine::SceneObject* bridge = engine::NewObject("Bridge");
        bridge->layer = engine::LayerOf("ground");
        bridge->node()->SetPosition({16, 1.5f, 5});
        bridge->Add<engine::BoxCollider>()->size = {4, 3, 2};
        player->SetPosition(At('w'));
    }
    static engine::Vec3 At(char mark) { return Drawn().marks.at(mark); }

private:
    static const DrawnMap& Drawn() {
        static const DrawnMap map({"1............2####5.",  //
                                   "......n.......####..",  //
                                   "..##########..####..",  //
                                   "..##########..####..",  //
                                   ".w##########..3...4.",  //
                                   "..##########e.......",  //
                                   "..##########..####..",  //
                                   "..##########..####..",  //
                                   ".......s......####..",  //
                                   "6............7####8."},
                                  {"12", "16", "67", "23", "73", "34", "45", "48"});
        return map;
    }
};
