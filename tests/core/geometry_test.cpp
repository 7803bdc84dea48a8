#include "actor/base_tool.h"
#include "core/common_tools.h"
#include "core/cs_converter.h"
#include "engine/physics/physics.h"
#include "kit/world.h"

using engine::Vec3;

namespace {

TEST(ServerCoordinates, AreConvertedInBothDirections) {
    const engine::Vec2 position = CSConverter::ConvertToServerPosition({1.2345f, 7, -0.5999f});
    EXPECT_EQ(engine::TruncToInt(position.x), 1234);
    EXPECT_EQ(engine::TruncToInt(position.y), -599);
    EXPECT_EQ(CSConverter::ConvertToServerRotation(90.0f), 1570.7964f);
    EXPECT_EQ(CSConverter::ConvertToServerRotation(180.0f), 3141.5928f);
    EXPECT_NEAR(CSConverter::ConvertToServerRotation(engine::FromEuler({0, -90, 0})), 4712.389f, 0.001f);
    EXPECT_NEAR(CSConverter::ConvertToClientRotation(1570), 89.954f, 0.001f);
    const Vec3 tilted =
        engine::ToEuler(CSConverter::ConvertToClientRotation(1570, engine::FromEuler({10, 200, 0})));
    EXPECT_NEAR(tilted.x, 10, 0.001f);
    EXPECT_NEAR(tilted.y, 89.954f, 0.001f);
    EXPECT_NEAR(CommonTools::ServerDirToClient(-1570).y, -89.954f, 0.001f);
    for (const Vec3& place :
         {CommonTools::ServerPosToClient(1500, -2500), CSConverter::ConvertToClientPosition({1500, -2500})})
        EXPECT_EQ(place, Vec3(1500 * 0.001f, 0, -2500 * 0.001f));
}

TEST(Areas, AFanHitsTargetsWhoseBodyReachesInside) {
    const struct {
        float yaw, angle, radius, body;
        Vec3 target;
        bool inside;
    } cases[] = {
        {0, 90, 5, 0.5f, {0, 9, 5.4f}, true},   // heights are ignored
        {0, 90, 5, 0.5f, {0, 0, 5.5f}, false},  // a point on the edge is outside
        {0, 90, 5, 0, {3, 0, 2.9f}, false},
        {0, 90, 5, 0.5f, {3, 0, 2.9f}, true},      // the centre is outside, but the body reaches into the fan
        {0, 90, 5, 0.5f, {3.3f, 0, 2.2f}, false},  // it doesn't reach that far
        {90, 90, 5, 0, {3, 0, 2.9f}, true},
        {0, 90, 5, 1, {0, 0, -0.9f}, true},  // the body touches the centre of the fan
        {0, 360, 5, 0.5f, {0.1f, 0, -3}, true},
        {0, 360, 5, 0.5f, {0, 0, -3}, false},  // exactly behind the centre, without touching it
    };
    for (const auto& c : cases)
        EXPECT_EQ(VRN_BaseTool::PointInFunXZ({}, {0, c.yaw, 0}, c.angle, c.radius, c.target, c.body), c.inside)
            << c.target.x << " " << c.target.z << " body " << c.body;
}

TEST(Areas, RectanglesContainPointsAndCircles) {
    const auto before = [](float yaw, Vec3 target) {
        return VRN_BaseTool::IsPointInRectangleXZ({10, 0, 10}, {0, yaw, 0}, 6, 2, target);
    };
    EXPECT_TRUE(before(0, {10.9f, 5, 15.9f}));
    EXPECT_TRUE(before(0, {9.1f, 5, 10.1f}));
    EXPECT_FALSE(before(0, {11.1f, 0, 13}));
    EXPECT_FALSE(before(0, {10, 0, 9.9f}));
    EXPECT_FALSE(before(0, {10, 0, 16.1f}));
    EXPECT_TRUE(before(90, {15.9f, 0, 10.9f}));

    const auto byCorners = [](Vec3 point) {
        return VRN_BaseTool::IsPointInRectangleXZ(point, {0, 0, 4}, {0, 0, 0}, {2, 0, 0}, {2, 0, 4});
    };
    EXPECT_TRUE(byCorners({1, 50, 3.9f}));
    EXPECT_FALSE(byCorners({0, 0, 2}));
    EXPECT_FALSE(byCorners({2, 0, 2}));

    const auto circle = [](Vec3 target) {
        return VRN_BaseTool::IsCircleInRectangleXZ({}, {0, 0, 1}, 5, 2, target, 0.5f);
    };
    EXPECT_TRUE(circle({1.4f, 0, 3}));
    EXPECT_FALSE(circle({1.6f, 0, 3}));
    EXPECT_TRUE(circle({0, 3, 5.4f}));
    EXPECT_FALSE(circle({0, 0, -0.1f}));
}

TEST(Values, ColoursAreReadFromText) {
    const engine::Color colour = VRN_BaseTool::FormatColor("255,128,x");
    EXPECT_EQ(colour, (engine::Color{1, 128 / 255.0f, 1, 1}));
    EXPECT_FALSE(VRN_BaseTool::CheckValid(std::nanf(""), 0.0f, 1.0f));
}

class Rays : public World {
protected:
    engine::SceneObject* Put(const char* layer, Vec3 position, Vec3 size) {
        engine::SceneObject* object = engine::NewObject(layer);
        object->layer = engine::LayerOf(layer);
        object->node()->SetPosition(position);
        object->Add<engine::BoxCollider>()->size = size;
        return object;
    }
};

TEST_F(Rays, FindTheGround) {
    Put("ground", {0, -4, 0}, {10, 2, 10});  // its upper side is at the height -3
    EXPECT_EQ(VRN_BaseTool::GetGroundPoint({1, 0, 1}), Vec3(1, -3, 1));
    EXPECT_EQ(VRN_BaseTool::GetGroundPoint({50, 0, 1}), Vec3(0));
    EXPECT_EQ(VRN_BaseTool::OnGround({1, 0, 1}), Vec3(1, -3, 1));
    EXPECT_EQ(VRN_BaseTool::OnGround({50, 2, 1}), Vec3(50, 2, 1));
    EXPECT_EQ(CommonTools::GetTerrainHeight(Vec3{1, 0, 1}), -3);
    EXPECT_EQ(CommonTools::GetTerrainHeight(Vec3{50, 0, 1}), 0);
    EXPECT_TRUE(VRN_BaseTool::IsGroundDown({0, -3.1f, 0}));
    EXPECT_FALSE(VRN_BaseTool::IsGroundDown({0, -2.9f, 0}));
    EXPECT_TRUE(VRN_BaseTool::IsAboveTheGround({0, 21.9f, 0}));
    EXPECT_FALSE(VRN_BaseTool::IsAboveTheGround({0, 22.1f, 0}));
}

TEST_F(Rays, FindActorsAndWalls) {
    engine::SceneObject* monster = engine::NewObject("wolf");
    monster->node()->SetPosition({0, 0, 5});
    engine::SceneObject* body = Put("monster", {0, 0, 4}, {1, 1, 1});
    body->node()->SetParent(monster->node());
    Put("wall", {5, 0, 0}, {1, 1, 1});

    EXPECT_EQ(VRN_BaseTool::GetMonsterHitPoint({}, {0, 0, 9}), Vec3(0, 0, 5));
    EXPECT_EQ(VRN_BaseTool::GetMonsterHitPoint({}, {0, 0, 3}), Vec3(0, 0, 3));
    EXPECT_EQ(VRN_BaseTool::GetMonsterHitPoint({}, {}), Vec3(0));
    EXPECT_EQ(VRN_BaseTool::GetActorRaycast({}, {0, 0, 9}, AT_MECHANICS), body);
    EXPECT_EQ(VRN_BaseTool::GetActorRaycast({}, {0, 0, 9}, AT_BOSS), nullptr);
    EXPECT_EQ(VRN_BaseTool::GetActorRaycast({}, {0, 0, 9}, AT_NPC), nullptr);
    EXPECT_TRUE(VRN_BaseTool::IsWallPoint({3, 0, 0}, {}, 4.6f));
    EXPECT_FALSE(VRN_BaseTool::IsWallPoint({3, 0, 0}, {}, 4.4f));
}

}  // namespace
