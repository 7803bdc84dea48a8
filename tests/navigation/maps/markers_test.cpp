/*
 * Checks the helpers that make the contents of a map visible: zones, monsters, outlines, way
 * points and a bouncing mark. The tests set the public fields of a component and then let it
 * react. Zones and the jump mark do so in their frame updates, so a Step must come before the
 * check, while monster items and outlines answer to direct calls. The results are read from
 * meshes, nodes and texts.
 */
#include "engine/interface/widgets.h"
#include "kit/actors.h"
#include "navigation/maps/map_tool_markers.h"
#include "navigation/maps/spawn_markers.h"
#include "navigation/paths/jump_mark.h"

using engine::Vec3;

namespace {

class Markers : public World {};
class MonsterMarkers : public Actors {};

TEST_F(Markers, ZonesAreDrawnWhileSelected) {
    engine::SceneObject* object = engine::NewObject("wave");
    auto* wave = object->Add<SpawnWave>();
    auto* zone = object->Add<RectangleZone>();
    const auto isDrawn = [&] { return object->Get<engine::MeshRenderer>()->enabled(); };
    // These two arguments are the zone's extent in x and z, hence the corners from (0, 0, 0) to
    // (2, 0, 4) below.
    wave->arg4 = 2;
    wave->arg6 = 4;
    wave->selectInEditor = true;
    // Being selected isn't enough: a wave that starts when the last one is over has no zone to
    // show.
    wave->triggerType = SpawnWave::LASTWAVEOVER;
    Step();
    EXPECT_FALSE(isDrawn());
    wave->triggerType = SpawnWave::ZONE;
    Step();
    EXPECT_TRUE(isDrawn());
    EXPECT_EQ(object->Get<engine::MeshRenderer>()->mesh->vertices,
              (std::vector<Vec3>{{0, 0, 0}, {0, 0, 4}, {2, 0, 0}, {2, 0, 4}}));
    wave->selectInEditor = false;
    Step();
    EXPECT_FALSE(zone->IsShown());

    engine::SceneObject* area = engine::NewObject("area");
    auto* spawns = area->Add<SpawnZone>();
    area->Add<RectangleZone>();
    spawns->minimumPos = {1, 0, 1};
    spawns->maximumPos = {2, 0, 4};
    // A hidden zone still keeps its mesh up to date, so the corners are checked in both passes.
    for (const bool isSelected : {true, false}) {
        spawns->selectInEditor = isSelected;
        Step();
        EXPECT_EQ(area->Get<engine::MeshRenderer>()->enabled(), isSelected);
        EXPECT_EQ(area->Get<engine::MeshRenderer>()->mesh->vertices.front(), spawns->minimumPos);
        EXPECT_EQ(area->Get<engine::MeshRenderer>()->mesh->vertices.back(), spawns->maximumPos);
    }
}

TEST_F(Markers, PlaceAModelForEachMonsterOfAGroup) {
    auto* item = engine::NewObject("item")->Add<MonsterItem>();
    item->modelTemplate = engine::NewObject("model");
    item->parentTranObj = engine::NewObject("group");
    // An offset of the template that must not reach its copies: the fifth model, which gets no
    // spot, is expected at the origin.
    item->modelTemplate->node()->SetLocalPosition({9, 0, 9});
    auto info = std::make_shared<MonsterInfo>(5, "Wolf");
    info->r = 1;
    info->count = 5;
    item->area = engine::NewObject("radius");
    item->SetV(info);
    // The radius of 1 becomes a diameter of 2 in the scale.
    EXPECT_EQ(item->area->node()->localScale(), Vec3(2, 0, 2));
    EXPECT_FALSE(item->area->Active());
    info->bShowArea = true;
    item->SetV(info);
    EXPECT_TRUE(item->area->Active());
    item->EnemyLoad();
    item->SetEnemyPos();
    ASSERT_EQ(item->childModels.size(), 5u);
    EXPECT_EQ(item->allPos.size(), 4u);  // there are only four spots: the fifth monster stays where it is
    for (Vec3 spot : item->allPos) EXPECT_LE(std::abs(spot.x) + std::abs(spot.z), 2);
    for (std::size_t i = 0; i < item->allPos.size(); ++i)
        EXPECT_EQ(item->childModels[i]->node()->position(), item->allPos[i]);
    EXPECT_EQ(item->childModels[4]->node()->position(), Vec3(0));

    info->count = 3;
    item->EnemyLoad();
    EXPECT_EQ(item->childModels.size(), 3u);
    engine::Node* group = item->parentTranObj->node();
    // Fewer monsters don't destroy the surplus models. The group keeps all five children and the
    // last two are switched off.
    EXPECT_TRUE(group->ChildAt(2)->Owner()->Active());
    EXPECT_FALSE(group->ChildAt(3)->Owner()->Active());
    EXPECT_FALSE(group->ChildAt(4)->Owner()->Active());
}

TEST_F(MonsterMarkers, ShowTheModelOfTheirMonster) {
    ShipFile("Wolf.sceneobject", R"({"tag": "wolf"})");
    Row("GetModel", 7, "skl = 'Wolf'");
    auto* item = engine::NewObject("item")->Add<MonsterItem>();
    item->modelTemplate = engine::NewObject("model");
    engine::Attach(item->modelTemplate->node(), item->node());
    auto info = std::make_shared<MonsterInfo>(5, "Wolf");
    info->enumType = MonsterType::monster;
    info->modelId = 7;
    info->ve3 = {3, 0, 4};
    info->eulerAnglesY = 90;
    item->RefreshData(info, {});
    ASSERT_TRUE(engine::FindTagged("wolf"));
    EXPECT_EQ(engine::FindTagged("wolf")->node()->position(), info->ve3);
    // A turn of 90 degrees about the vertical axis takes forward, which is +z, to +x, and the
    // model must stay upright.
    EXPECT_LT(engine::Distance(engine::FindTagged("wolf")->node()->forward(), engine::kRight), 0.01f);
    EXPECT_LT(engine::Distance(engine::FindTagged("wolf")->node()->up(), engine::kUp), 0.01f);

    ShipFile("Bear.sceneobject", R"({"tag": "bear"})");
    Row("GetModel", 8, "skl = 'Bear'");
    // The same MonsterInfo is changed in place, so comparing pointers wouldn't reveal the new
    // model.
    info->modelId = 8;  // the designer chooses another monster
    item->RefreshData(info, {});
    EXPECT_TRUE(engine::FindTagged("bear"));
    EXPECT_FALSE(engine::FindTagged("wolf"));
}

TEST_F(Markers, OutlineAnAreaByItsCorners) {
    auto* area = engine::NewObject("area")->Add<MonsterMapArea>();
    const Vec3 a(0, 0, 0), b(4, 0, 0), c(4, 0, 4);
    // Corners that are already in the outline are dropped: the second b directly after the first,
    // and also the a that closes the loop.
    for (const Vec3& corner : {a, b, b, c, a}) area->SetArea(1, corner);
    EXPECT_EQ(area->points2[1], (std::vector{a, b, c}));
    area->CleadLastPoint(1);
    EXPECT_EQ(area->points2[1], (std::vector{a, b}));
}

TEST_F(Markers, ShowWayPointsByTheirNumber) {
    auto* item = engine::NewObject("item")->Add<MonsterItem>();
    item->pointObj = engine::NewObject("sign");
    item->pointText = engine::NewObject("number")->Add<engine::Text>();
    auto info = std::make_shared<MonsterInfo>(5, "Point");
    info->index = 4;
    info->enumType = MonsterType::point;
    item->RefreshData(info, {});
    EXPECT_TRUE(item->pointObj->Active());
    EXPECT_EQ(item->pointText->text, "4");
    info->index = 5;
    info->enumType = MonsterType::monster;
    item->RefreshData(info, {});
    EXPECT_FALSE(item->pointObj->Active());
    // For a monster the sign is hidden and its text left alone, so the old 4 remains although the
    // index is 5.
    EXPECT_EQ(item->pointText->text, "4");
}

TEST_F(Markers, JumpUpAndDown) {
    engine::SceneObject* object = engine::NewObject("mark");
    object->node()->SetLocalPosition({1, 2, 3});
    auto* mark = object->Add<JumpMark>();
    const auto height = [&] { return object->node()->localPosition().y; };
    Step(0.3);
    // The mark rises from 2 to 7 in 0.3 seconds. It is at the top again 0.6 seconds later, which
    // is one full trip down and up.
    EXPECT_NEAR(height(), 7, 0.01f);
    Step(0.6);
    EXPECT_NEAR(height(), 7, 0.01f);
    // Stops the mark where it is, while Stop(true) also puts it back to its starting height of 2.
    mark->Stop(false);
    Step(0.3);
    EXPECT_NEAR(height(), 7, 0.01f);
    mark->Stop(true);
    EXPECT_EQ(height(), 2);
}

}  // namespace
