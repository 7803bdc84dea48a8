#include "ui/widgets/mesh_effects.h"

#include <cmath>

#include "engine/interface/stage.h"
#include "kit/panel_world.h"

using engine::Color32;
using engine::UiVertex;
using engine::Vec2;
using engine::Vec3;

namespace {

struct MeshEffects : OnStage<PanelWorld> {
    static std::vector<UiVertex> Column(std::initializer_list<float> heights) {
        std::vector<UiVertex> vertices;
        for (const float y : heights) vertices.push_back({Vec3(0, y, 0), Color32(1, 2, 3), Vec2(0)});
        return vertices;
    }
};

TEST_F(MeshEffects, GradientsColourByHeight) {
    auto* gradient = Element("text", root, {20, 20})->Add<UIGradient>();
    auto vertices = Column({15, 10, 20, 12.5f});
    gradient->ModifyMesh(vertices);
    EXPECT_EQ(vertices[0].color, Color32(127, 127, 127));
    EXPECT_EQ(vertices[1].color, Color32(0, 0, 0));
    EXPECT_EQ(vertices[2].color, Color32(255, 255, 255));
    gradient->SetTopColor({1, 0, 0, 0});
    gradient->SetBottomColor({0, 1, 0, 1});
    vertices = Column({10, 20, 15});
    gradient->ApplyGradient(vertices, 1, 99);
    EXPECT_EQ(vertices[0].color, Color32(1, 2, 3));
    EXPECT_EQ(vertices[1].color, Color32(255, 0, 0, 0));
    EXPECT_EQ(vertices[2].color, Color32(127, 127, 0, 127));
    vertices = Column({10, 10});  // all vertices at the same height
    gradient->ModifyMesh(vertices);
    EXPECT_EQ(vertices[1].color, Color32(0, 255, 0));
    vertices.clear();
    gradient->ModifyMesh(vertices);
}

TEST_F(MeshEffects, SlantsLeanElementsToTheSide) {
    engine::SceneObject* bar = Element("bar", root, {20, 40});
    bar->Add<VRN_UISlant>()->Ratio = 0.5f;
    const auto& corners = bar->Get<engine::Image>()->Rebuild();
    EXPECT_EQ(corners[0].position, Vec3(-20, -20, 0));
    EXPECT_EQ(corners[1].position, Vec3(0, 20, 0));
}

TEST_F(MeshEffects, RoutesAreDrawnAsDots) {
    engine::SceneObject* map = Element("map", root, {20, 20});
    auto* path = map->Add<MapPath>();
    const auto& triangles = map->Get<engine::Image>()->triangles();
    const auto dots = [&] {  // each dot as "x:size"
        std::string all;
        for (std::size_t i = 0; i < triangles.size(); i += 6) {
            const Vec3 low = triangles[i].position, high = triangles[i + 2].position;
            all += engine::ToText(std::round((low.x + high.x) * 5) / 10) + ":" +
                   engine::ToText(std::round(high.y - low.y)) + " ";
        }
        return all;
    };
    path->SetPath({{0, 0}, {100, 0}});
    EXPECT_EQ(dots(), "0:20 7.7:16 30.8:16 53.8:16 76.9:16 100:20 ");
    path->SetPath({{100, 0}, {200, 0}});
    EXPECT_EQ(dots(), "100:20 107.7:16 130.8:16 153.8:16 176.9:16 200:20 ");
    path->SetPath({{0, 0}, {90, 0}});
    EXPECT_EQ(dots(), "0:20 0:16 22.5:16 45:16 90:20 ");
    path->SetPath({{5, 0}});
    EXPECT_EQ(dots(), "5:20 ");
    path->MiddleRatio = 0;
    path->SetPath({{0, 0}, {90, 0}});
    EXPECT_EQ(dots(), "0:20 90:20 ");
    path->ClearPath();
    EXPECT_EQ(dots(), "");

    std::vector<UiVertex> few = Column({1, 2});
    path->PointList = {{0, 0}, {90, 0}};
    path->ModifyMesh(few);
    EXPECT_TRUE(few.empty());
    ShipScript("function Route(path) path:SetPathForLua({Vector2(1, 0), Vector2(2, 0)}) end");
    ScriptFn<void(MapPath*)>("Route")(path);
    EXPECT_EQ(dots(), "1:20 2:20 ");
}

TEST_F(MeshEffects, PolygonsTakeTouchesInside) {
    engine::SceneObject* region = engine::NewObject("region", std::make_unique<engine::RectNode>(), root->node());
    region->layer = engine::LayerOf("UI");
    region->node()->AsRect()->SetSize({200, 100});
    auto* shape = region->Add<VRN_UIPolygonElement>();
    shape->polygon = {{-100, -50}, {-100, 50}, {0, 0}, {100, 50}, {100, -50}};  // notched at the top
    EXPECT_TRUE(shape->Rebuild().empty());
    const auto hits = [&](Vec2 at) { return shape->TakesHit(Vec2(500, 250) + at * 2.0f, camera); };
    EXPECT_TRUE(hits({0, -10}));
    EXPECT_FALSE(hits({0, 10}));
    EXPECT_TRUE(hits({-90, 30}));
    EXPECT_FALSE(hits({-101, 0}));
    EXPECT_FALSE(shape->TakesHit({500, 240}, nullptr));
    ASSERT_EQ(log.size(), 1u);
    EXPECT_EQ(log[0].text, "VRN_UIPolygonElement need the canvas render mode is camera!");
    shape->polygon.clear();
    EXPECT_FALSE(hits({0, -10}));
}

}  // namespace
