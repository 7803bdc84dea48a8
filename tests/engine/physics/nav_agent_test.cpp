// Agents that walk over a navigation mesh, and capsules that slide along colliders.
#include "engine/physics/nav_agent.h"

#include <cmath>
#include <limits>

#include "engine/objects/scene.h"
#include "engine/physics/capsule_mover.h"
#include "kit/wait.h"
#include "kit/world.h"

using namespace engine;

namespace {

// Gives each test the same small world. The top of the ground is at y = 0, as its boxes are 1 high
// and centred at -0.5, so expected heights can be read directly.
struct WalkTest : World {
    // `at` is the middle of the box and `size` its full extent. The layer's name also names the
    // object, and the layer decides whether the box is ground or an obstacle.
    BoxCollider* Box(const char* layer, Vec3 at, Vec3 size) {
        SceneObject* object = NewObject(layer);
        object->layer = LayerOf(layer);
        object->node()->SetPosition(at);
        auto* box = object->Add<BoxCollider>();
        box->size = size;
        return box;
    }
    void SetUp() override {
        World::SetUp();
        // A floor of 20 by 20 with a wall that leaves a gap at x > 5, and an island.
        Box("ground", {0, -0.5f, 0}, {20, 1, 20});
        // Spans x from -11 to 5 and z from -0.05 to 0.05. The floor ends at x = 10, so the gap is
        // 5 wide, and the wall's faces give the limits used in the tests below.
        Box("wall", {-3, 1, 0}, {16, 3, 0.1f});
        Box("ground", {30, -0.5f, 0}, {6, 1, 6});
    }
    // With unlimited acceleration the agent has its full speed from the first frame, so the way it
    // covers is simply speed times time.
    NavAgent* Agent(Vec3 at) {
        SceneObject* object = NewObject("agent");
        object->node()->SetPosition(at);
        auto* agent = object->Add<NavAgent>();
        agent->speed = 6;
        agent->acceleration = std::numeric_limits<float>::max();
        return agent;
    }
};

TEST_F(WalkTest, AgentsWalkAroundWalls) {
    NavAgent* agent = Agent({0, 0, -5});
    ASSERT_TRUE(agent->SetDestination({0, 0, 5}));
    EXPECT_EQ(agent->status(), NavStatus::Complete);
    // Straight lines by way of the wall's end at x = 5 would measure 2 * 7.07 = 14.1. The real
    // path is a little longer because it keeps clear of the wall.
    float way = agent->remainingDistance();
    EXPECT_GT(way, 14);
    EXPECT_LT(way, 17);
    Step(0.5);
    // Half a second at speed 6 is 3 units.
    EXPECT_NEAR(agent->remainingDistance(), way - 3, 0.01);
    float widest = 0;
    for (int i = 0; i < 150; ++i) {
        Step();
        Vec3 at = agent->node()->position();
        EXPECT_EQ(at.y, 0);
        // Records how far out the agent is while it passes the line of the wall. More than 5.3
        // means that it used the gap and kept some distance from the end of the wall.
        if (std::abs(at.z) < 0.1f) widest = std::max(widest, at.x);
    }
    EXPECT_GT(widest, 5.3f);
    EXPECT_LT(Distance(agent->node()->position(), {0, 0, 5}), 0.01f);
    EXPECT_EQ(agent->remainingDistance(), 0);
    EXPECT_EQ(agent->status(), NavStatus::Complete);

    agent->node()->SetEulerAngles({0, 0, 0});
    // The goal lies along +x, a turn of 90 degrees. Half a second allows only 60, so the check
    // sees the turn while it is still going on.
    agent->SetDestination({8, 0, 5});
    Step(0.5);
    EXPECT_NEAR(agent->node()->eulerAngles().y, 60, 3) << "it turns towards its way by 120 degrees per second";
}

TEST_F(WalkTest, AgentsReportUnreachablePlaces) {
    NavAgent* agent = Agent({0, 0, -5});
    // StraightRay returns true if something blocks the way: here the wall does, while the next ray
    // runs along free floor.
    EXPECT_TRUE(agent->StraightRay({0, 0, 5}));
    EXPECT_FALSE(agent->StraightRay({8, 0, -5}));
    // A path contains its start and its end, so 2 points mean a straight line, and a third one is
    // a corner at the wall.
    EXPECT_GE(agent->CalculatePath({0, 0, 5}).size(), 3u);
    EXPECT_EQ(agent->CalculatePath({5, 0, -5}).size(), 2u);
    // The island has a mesh but no connection to the floor, so the destination is accepted with a
    // partial path. Around x = 100 there is no mesh at all, and the call fails.
    EXPECT_TRUE(agent->SetDestination({30, 0, 0}));
    EXPECT_EQ(agent->status(), NavStatus::Partial);
    EXPECT_FALSE(agent->SetDestination({100, 0, 0}));
    auto nearest = NavAgent::Nearest({60, 8, 0});
    ASSERT_TRUE(nearest);
    // The island ends at x = 33, and the mesh stays about half a unit inside the edge.
    EXPECT_NEAR(nearest->x, 32.5, 0.4);
    EXPECT_EQ(nearest->y, 0);
    EXPECT_FALSE(NavAgent::Nearest({200, 0, 0}));
    auto atWall = NavAgent::Nearest({0, 0, 0});
    ASSERT_TRUE(atWall);
    // The place asked for is inside the wall, so the answer must lie clear of it on one side or
    // the other.
    EXPECT_GT(std::abs(atWall->z), 0.4f);
    agent->SetEnabled(false);
    EXPECT_FALSE(agent->SetDestination({0, 0, 5}));
    Vec3 before = agent->node()->position();
    Step(0.5);
    agent->SetEnabled(true);  // it doesn't go on
    Step(0.5);
    EXPECT_EQ(agent->node()->position(), before);
}

TEST_F(WalkTest, AgentsFollowHillsExactlyAndClimbNoCliffs) {
    SceneObject* hills = NewObject("hills");
    hills->layer = LayerOf("ground");
    hills->node()->SetPosition({100, 0, 100});
    auto* ground = hills->Add<HeightCollider>();
    constexpr int kSide = 31;
    ground->columns = kSide;
    // Heights are stored row by row along x. The ground is a wave of 1.5 up and down as far as
    // column 19, then jumps to a plateau at 30, which makes a cliff that agents can't climb.
    for (int z = 0; z < kSide; ++z)
        for (int x = 0; x < kSide; ++x) ground->heights.push_back(x < 20 ? 1.5f * std::sin(float(x) * 0.4f) : 30);
    NavAgent* agent = nullptr;
    // At speed 6 the long frame moves the agent by almost 2 units, across more than one cell, and
    // it must still end exactly on the surface. Three seconds allow 18 units for a horizontal way
    // of about 15.
    for (const double frame : {0.02, 0.33}) {  // the client may be slow for a moment
        agent = Agent({102, 1, 110});
        ASSERT_TRUE(agent->SetDestination({117, -40, 112}));  // the height doesn't matter
        EXPECT_EQ(agent->status(), NavStatus::Complete);
        for (double time = 0; time < 3; time += frame) {
            Frame(frame);
            Vec3 at = agent->node()->position();
            auto exact = Physics::Raycast({at.x, 50, at.z}, {0, -1, 0});
            ASSERT_NEAR(at.y, exact->point.y, 1e-5);
        }
        EXPECT_NEAR(agent->node()->position().x, 117, 0.01);
    }
    // This goal is on the plateau, so the path can only lead to the foot of the cliff.
    ASSERT_TRUE(agent->SetDestination({125, 30, 112}));
    EXPECT_EQ(agent->status(), NavStatus::Partial);
}

TEST_F(WalkTest, TheMeshFollowsAddedAndRemovedColliders) {
    RegisterScene("void", [] {});
    LoadScene("void");
    Step();
    NavAgent* agent = Agent({0, 0, -5});
    // Asks twice because the message about the missing ground must be logged just once.
    for (int i = 0; i < 2; ++i) EXPECT_FALSE(agent->SetDestination({0, 0, 5}));  // there is no ground yet
    ASSERT_EQ(log.size(), 1u);
    EXPECT_EQ(log[0].text, "the scene void has no ground to walk on");
    Box("ground", {0, -0.5f, 0}, {20, 1, 20});
    // No frame passes between a change of the colliders and the next search, so the search itself
    // has to take the change into account.
    EXPECT_EQ(agent->CalculatePath({0, 0, 5}).size(), 2u);
    BoxCollider* wall = Box("wall", {-3, 1, 0}, {16, 3, 0.1f});
    EXPECT_GT(agent->CalculatePath({0, 0, 5}).size(), 2u);
    wall->SetEnabled(false);
    EXPECT_EQ(agent->CalculatePath({0, 0, 5}).size(), 2u);
    BoxCollider* island = Box("ground", {200, -0.5f, 0}, {20, 1, 20});
    EXPECT_TRUE(NavAgent::Nearest({200, 0, 0}, 1));
    DestroyNow(island->object());
    EXPECT_FALSE(NavAgent::Nearest({200, 0, 0}, 1));
}

// The ground reaches 15 units from the middle along x and 10 along z. Places beyond that, inside
// the house or the rock, or under the table, whose lower side is at 1.3, must have no mesh. The
// whole scene is repeated at other heights, as nothing may depend on y = 0.
TEST_F(WalkTest, TheMeshEndsAtTheEdgeOfTheGroundAndOutsideOfHouses) {
    for (const float height : {0.0f, 40.0f, -40.0f}) {
        SCOPED_TRACE(height);
        const Vec3 middle{100, height, 100};
        SceneObject* ground = NewObject("meadow");
        ground->layer = LayerOf("ground");
        ground->node()->SetPosition(middle);
        ground->Add<GroundCollider>()->size = {30, 20};
        const auto* house = Box("wall", middle + Vec3(0, 2, 0), {8, 6, 8});
        const auto* table = Box("wall", middle + Vec3(9, 1.4f, -5), {4, 0.2f, 4});
        SceneObject* rock = NewObject("rock");
        rock->layer = LayerOf("wall");
        rock->node()->SetPosition(middle + Vec3(-9, 0, -4));
        rock->Add<SphereCollider>()->radius = 3;
        EXPECT_TRUE(NavAgent::Nearest(middle + Vec3(13, 0, 8), 0.5f));
        EXPECT_TRUE(NavAgent::Nearest(middle + Vec3(-9, 0, 0.2f), 0.5f));
        for (const Vec3& outside : {Vec3(17, 0, 0), {0, 0, 12}, {0, 0, 0}, {9, 0, -5}, {-9, 0, -4}, {-7, 0, -4}})
            EXPECT_FALSE(NavAgent::Nearest(middle + outside, 0.5f)) << outside.x << " " << outside.z;
        // The next pass builds at the same x and z, so the old objects must not remain above or
        // below it.
        for (SceneObject* used : {house->object(), table->object(), rock, ground}) DestroyNow(used);
    }
}

TEST_F(WalkTest, PathsThroughManyTilesAreShort) {
    Box("ground", {500, -0.5f, 500}, {300, 1, 300});
    NavAgent* agent = Agent({380, 0, 390});
    const auto length = [&](Vec3 to) {
        EXPECT_TRUE(agent->SetDestination(to));
        EXPECT_EQ(agent->status(), NavStatus::Complete);
        return agent->remainingDistance();
    };
    // On open ground the borders between tiles must not add any bends to the path.
    EXPECT_NEAR(length({630, 0, 560}), Distance({380, 0, 390}, {630, 0, 560}), 0.1);
    Box("wall", {500, 1, 480}, {10, 3, 200});
    // The limit is the way around the wall's end at z = 580, one unit clear of it: 223 + 10 +
    // 126.7 = 359.7, and 5 percent more, which is about 378.
    EXPECT_LT(length({630, 0, 560}),
              1.05 * (Distance({380, 0, 390}, {495, 0, 581}) + Distance({505, 0, 581}, {630, 0, 560}) + 10));
}

// Without waiting for the mesh: the first path is guessed with rays, and corrected while the agent walks.
TEST_F(WalkTest, TheFirstSearchReturnsAtOnce) {
    NavMesh::waitsForAll = false;
    NavAgent* agent = Agent({0, 0, -5});
    EXPECT_FALSE(agent->StraightRay({8, 0, -5}));
    EXPECT_TRUE(agent->StraightRay({0, 0, 5}));
    EXPECT_EQ(NavAgent::Nearest({3, 1, -3}, 2), Vec3(3, 0, -3));
    EXPECT_FALSE(agent->SetDestination({0, 0, 50}));
    // The guess stops one unit before the face of the wall: -0.05 - 1 = -1.05.
    EXPECT_NEAR(agent->CalculatePath({0, 0, 5}).back().z, -1.05, 0.01);  // in front of the wall
    ASSERT_TRUE(agent->SetDestination({0, 0, 5}));
    EXPECT_TRUE(kit::WaitFor([&] {
        Step();
        // The sum is near 0 only on the line of the wall up to its end at x = 5. Crossing at x =
        // 5.5 gives 0.5 and passes; walking through the wall fails.
        EXPECT_GT(std::abs(agent->node()->position().z) + std::max(agent->node()->position().x - 5, 0.0f), 0.1f);
        return Distance(agent->node()->position(), {0, 0, 5}) < 0.01f;
    }));
}

TEST_F(WalkTest, AGuessedPathOverAHillFollowsTheGroundAndWaitsAtAWall) {
    NavMesh::waitsForAll = false;
    SceneObject* hill = NewObject("hill");
    hill->layer = LayerOf("ground");
    hill->node()->SetPosition({100, 0, 100});
    auto* ground = hill->Add<HeightCollider>();
    ground->columns = 3;
    ground->cell = 20;
    // A hill of 40 by 40 with its peak of 10 in the middle, at (120, 120). The agent starts near
    // one edge, and the wall stands just behind the peak.
    ground->heights = {0, 0, 0, 0, 10, 0, 0, 0, 0};
    Box("wall", {120, 10, 123}, {16, 20, 1});
    NavAgent* agent = Agent({120, 0.5f, 101});
    // Fast enough to cover the whole way in one frame, so only the wall can have held the agent
    // back.
    agent->speed = 1000;
    ASSERT_TRUE(agent->SetDestination({120, 0, 139}));
    Step(0.04);
    const Vec3 at = agent->node()->position();
    // The front of the wall is at z = 122.5, and the guess again stops one unit before it. The
    // distance left is 139 - 121.5 = 17.5, measured without the slope.
    EXPECT_NEAR(at.z, 121.5, 0.1);  // in front of the wall
    EXPECT_NEAR(at.y, Physics::Raycast({at.x, 50, at.z}, {0, -1, 0})->point.y, 0.001);
    EXPECT_NEAR(agent->remainingDistance(), 17.5, 0.1);  // it hasn't arrived
    EXPECT_EQ(agent->status(), NavStatus::Partial);
    EXPECT_TRUE(kit::WaitFor([&] { return Step(), agent->remainingDistance() == 0; }));
    EXPECT_EQ(agent->node()->position().z, 139);
}

TEST_F(WalkTest, APathIsCorrectOnceTheTilesAroundItAreBuilt) {
    NavMesh::waitsForAll = false;
    Box("ground", {500, -0.5f, 500}, {240, 1, 240});  // more than 60 tiles
    Box("wall", {600, 1, 600}, {10, 3, 1});
    NavAgent* agent = Agent({600, 0, 596});
    EXPECT_TRUE(kit::WaitFor([&] { return Step(), agent->CalculatePath({600, 0, 604}).size() > 2; }));
    // The path was right before the age reached 40, although the ground has more than 60 tiles, so
    // a search needn't wait for the distant ones.
    EXPECT_LT(NavMesh::OfScene().Age(), 40);
}

TEST_F(WalkTest, AnAgentThatHasArrivedStaysWhereItIsPut) {
    NavMesh::waitsForAll = false;
    NavAgent* agent = Agent({0, 0, -5});
    agent->speed = 1000;
    ASSERT_TRUE(agent->SetDestination({2, 0, -5}));  // no mesh yet
    Step();
    EXPECT_EQ(agent->node()->position(), Vec3(2, 0, -5));
    // Moves the agent after its arrival but before the mesh is ready. Correcting the guessed path
    // later must not send it back to x = 2.
    agent->node()->SetPosition({8, 0, -5});
    EXPECT_TRUE(kit::WaitFor([&] { return Step(), NavMesh::OfScene().Age() >= 4; }));
    Step(1);
    EXPECT_EQ(agent->node()->position(), Vec3(8, 0, -5));
}

// The world is larger than a mesh can be, so the mesh is built around the latest search, even beside the ground.
TEST_F(WalkTest, TheMeshGrowsForASearchBesideAHugeWorld) {
    NavMesh::waitsForAll = false;
    Box("ground", {0, -0.5f, 0}, {3000, 1, 3000});
    NavMesh& mesh = NavMesh::OfScene();
    // Both places are 60 units beyond the edges at 1500 and -1500, so the searches find nothing.
    // The age must still advance on each side, which shows that the mesh follows even a search
    // without a result.
    for (const float x : {1560.0f, -1560.0f}) {
        SCOPED_TRACE(x);
        const int before = mesh.Age();
        EXPECT_TRUE(kit::WaitFor([&] {
            EXPECT_FALSE(mesh.Nearest({x, 0, 0}, 1));
            Step();
            return mesh.Age() >= before + 3;
        }));
    }
}

TEST_F(WalkTest, EachSceneHasAMeshOfItsOwn) {
    EXPECT_TRUE(NavAgent::Nearest({0, 0, -5}, 1));
    RegisterScene("void", [] {});
    LoadScene("void");
    Step();
    EXPECT_FALSE(NavAgent::Nearest({0, 0, -5}, 1));
    EXPECT_FALSE(Agent({0, 0, 0})->SetDestination({1, 0, 0}));
    // Loading the same scene again must also start with a fresh mesh, which then has to form
    // around ground far from the origin.
    LoadScene("void");
    Step();
    Box("ground", {3000, -0.5f, 1000}, {20, 1, 20});  // far from the origin
    EXPECT_TRUE(NavAgent::Nearest({3000, 0, 1000}, 1));
}

TEST_F(WalkTest, CapsulesFallSlideAndStand) {
    SceneObject* object = NewObject("walker");
    auto* mover = object->Add<CapsuleMover>();
    object->node()->SetPosition({0, 4, -3});
    EXPECT_FALSE(mover->SimpleMove(Vec3(0)));
    // Steps first and moves afterwards, once per frame. Falling is part of SimpleMove, so even a
    // speed of zero brings the capsule down.
    auto walk = [&](Vec3 speed, int frames) {
        for (int i = 0; i < frames; ++i) {
            Step();
            mover->SimpleMove(speed);
        }
        return object->node()->position();
    };
    Vec3 landed = walk(Vec3(0), 60);
    // The node is the middle of a capsule 2 high, so it rests at 1.
    EXPECT_NEAR(landed.y, 1, 0.001);
    EXPECT_TRUE(mover->isGrounded());
    Vec3 slid = walk({3, 0, 3}, 60);  // against the wall and along it
    // 60 frames of 0.02 s at speed 3 make 3.6 along the wall. Across it, the capsule stops with
    // its radius of 0.5 before the face at -0.05.
    EXPECT_NEAR(slid.x, 3.6, 0.01);
    EXPECT_NEAR(slid.z, -0.55, 0.01);
    object->node()->SetPosition({-2, 1, -3});
    // At this speed a frame covers 4 units, far more than the wall is thick. The upward part must
    // not count either, or the capsule would rise over the wall.
    EXPECT_NEAR(walk({0, 99, 200}, 10).z, -0.55, 0.01);  // not through the wall at any speed
    object->node()->SetPosition({9, 1, -5});
    EXPECT_LT(walk({3, 0, 0}, 50).y, 0);  // falls over the edge

    Box("wall", {0, 1.9f, -8}, {20, 0.4f, 0.1f});  // a beam at the height of the head
    object->node()->SetPosition({0, 1, -5});
    // The beam's near face is at z = -7.95, and the radius adds 0.5. It meets the rounded top of
    // the capsule, hence the wider tolerance.
    EXPECT_NEAR(walk({0, 0, -3}, 60).z, -7.45, 0.05);
    // Scaling doubles the capsule: it now rests at y = 2 and stops at -0.05 - 1 = -1.05.
    object->node()->SetLocalScale(Vec3(2));
    object->node()->SetPosition({0, 4, -4});
    EXPECT_NEAR(walk({0, 0, 3}, 60).y, 2, 0.001);
    EXPECT_NEAR(object->node()->position().z, -1.05, 0.01);
    auto* hill = NewObject("hill")->Add<HeightCollider>();
    hill->node()->SetPosition({-100, 7, 50});
    hill->columns = 2;
    hill->cell = 20;
    hill->heights = {0, 0, 4, 4};
    object->node()->SetPosition({-90, 14, 60});
    // The slope rises from 0 to 4 along z, and the capsule stands halfway: 7 for the node of the
    // hill, 2 for the slope and 2 for half the scaled capsule.
    EXPECT_NEAR(walk(Vec3(0), 60).y, 7 + 2 + 2, 0.1);
}

}  // namespace
