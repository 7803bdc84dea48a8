/*
 * Sets up a flat field with skill tables, clips, effects and a walkability grid for combat tests.
 * SetUp ships the data, then loads a grid without walls. A test may later call WallAt, which
 * builds a new grid and loads it the same way, through LoadGrid.
 */
#pragma once
#include <cstring>

#include "combat/skill_mgr.h"
#include "core/core_entry.h"
#include "engine/show/renderer.h"
#include "kit/actors.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "script/gamedb/game_db_mgr.h"
#include "world/preload_pool.h"

// Actors on an open field of 60 by 60 units. Tests can add walls.
class Field : public Actors {
protected:
    void SetUp() override {
        CommonTools::textEncode = false;
        Actors::SetUp();
        ShipFile("Data/skill/SkillBehitDisplayDesc.xml", R"(<root>
            <r weight="1" body="0" isNonControl="true"><behit type="1"><action name="hit001"/></behit></r>
            <r weight="3" body="0" isNonControl="true"><behit type="3"><action name="hit001"/></behit></r>
            <r weight="4" body="0" isNonControl="true"><behit type="4"/></r></root>)");
        CoreEntry::gGameDBMgr()->loadDatas(0);
        // The ground is raised to the height of kHere, 7, so that an actor placed there stands on
        // it.
        engine::Find("Ground")->node()->SetPosition({0, kHere.y, 0});
        MapMgr::Instance()->EnterMapId = 1;
        Row("GetMapCfg", 1, "path = 'grid1'");
        LoadGrid(std::string(kSize * kSize, '\0'));
        for (const char* clip : {"hit006", "hit010", "hit011", "hit012", "hit013", "hit014", "dash"})
            ShipClip(clip, 0.5f);
        ShipFile("Effect/skill/buff/glow.sceneobject", kGlow);
        ShipFile("Effect/skill/buff/puff.sceneobject", "{}");
        CoreEntry::gObjPoolMgr()->PushToPool(AT_MONSTER, 20, false);
        CoreEntry::gSkillMgr();  // created here, so that it listens to the server
        Step(0.2);               // one file is read in each frame
    }

    // Builds a wall across the field: nobody gets beyond this z.
    void WallAt(int z) {
        std::string cells(kSize * kSize, '\0');
        // Cells are stored row by row along x, so z = 23 fills indices 1380 to 1439. z must be
        // from 0 to 59. The grid starts out empty on each call, so a second wall replaces the
        // first.
        for (int x = 0; x < kSize; ++x) cells[std::size_t(z * kSize + x)] = '\1';
        LoadGrid(cells);
    }

    // Counts the visible effects. Those in the pool are inactive.
    static int Shown() {
        int count = 0;
        // An object with two particle systems counts twice, and one made from puff, which has no
        // components, adds nothing.
        engine::EachComponent(
            [&](engine::Component& c) { count += dynamic_cast<engine::ParticleSystem*>(&c) != nullptr; });
        return count;
    }

    static constexpr const char* kGlow = R"({"components": [{"class": "ParticleSystem"}]})";
    static constexpr engine::Vec3 kHere{20, 7, 20};

private:
    static constexpr int kSize = 60;

    void LoadGrid(const std::string& cells) {
        std::string file(12, '\0');
        // Appends the raw bytes of a value, so its type sets the width: the casts below give 2 + 2
        // + 4 bytes, and the cells start at byte 20.
        const auto add = [&](auto value) { file.append(reinterpret_cast<const char*>(&value), sizeof value); };
        add(std::int16_t(kSize));
        add(std::int16_t(kSize));
        add(1.0f);
        // The name has to match the path in the GetMapCfg row of SetUp.
        ShipFile("Data/MapData/grid1.bytes", file + cells);
        ShipFile("Data/MapData/1.xml", "<root/>");
        VRN_SceneDataMgr::Instance()->LoadSceneData();
    }
};
