// Heights of the ground, overlapping shapes, and the events of touches.
#include "engine/physics/physics.h"

#include <cmath>

#include "engine/interface/rect_node.h"
#include "engine/objects/template_file.h"
#include "engine/physics/rigid_body.h"
#include "kit/world.h"

using namespace engine;

namespace {

struct PhysicsTest : World {
    template <class T>
    T* Make(Vec3 at = Vec3(0), const char* name = "x") {
        SceneObject* object = NewObject(name);
        object->node()->SetPosition(at);
        return object->Add<T>();
    }
    static double Down(float x, float z) {
        auto hit = Physics::Raycast({x, 10000, z}, {0, -1, 0});
        return hit ? double(hit->point.y) : -1;
    }
};

TEST_F(PhysicsTest, TemplatesCanContainHillsAndMeshes) {
    auto map = ReadTemplate(R"({"children": [
        {"name": "Hills", "pos": [10, 1, 0], "components": [{"class": "HeightCollider",
            "fields": {"columns": 3, "cell": 2, "heights": [0, 0, 0, 0, 4, 0, 0, 0, 0.5]}}]},
        {"name": "Ramp", "components": [{"class": "MeshCollider", "fields": {"mesh":
            {"vertices": [[0, 0, 0], [0, 0, 4], [4, 2, 4], [4, 2, 0]], "triangles": [0, 1, 2, 0, 2, 3]}}}]}]})",
                            "map", "test");
    SceneObject* copy = Instantiate(map->Root());
    struct Case {
        float x, z;
        double height;
    };
    for (auto [x, z, height] :
         {Case{12, 2, 5}, Case{10, 0, 1}, Case{14, 4, 1.5}, Case{11, 1, 3}, Case{13, 2, 3},
          Case{12.5f, 3.5f, 1 + 4 * 0.25 + 0.5 * 0.25}, Case{14.1f, 2, -1}, Case{9.9f, 2, -1}, Case{2, 2, 1},
          Case{3, 0.5f, 1.5}, Case{4, 4, 2}, Case{4.01f, 1, -1}})
        EXPECT_EQ(Down(x, z), height) << x << " " << z;
    // Rays hit only the fronts of triangles.
    auto hill = Physics::Raycast({0, 3, 2}, {1, 0, 0});
    ASSERT_TRUE(hill);
    EXPECT_NEAR(hill->point.x, 11, 1e-6);
    EXPECT_EQ(hill->object->name, "Hills");
    auto slanting = Physics::Raycast({20, 11, 10}, {-1, -1, -1});
    ASSERT_TRUE(slanting);
    EXPECT_NEAR(slanting->point.y, Down(slanting->point.x, slanting->point.z), 1e-5);
    EXPECT_FALSE(Physics::Raycast({2, -5, 2}, {0, 1, 0}));
    copy->node()->SetPosition({0, 0.25f, 0});
    EXPECT_EQ(Down(12, 2), 5.25);
}

// The triangles of a shape, placed by its node, show where a ray must hit it: also on a turned part of a scaled
// model, and from any side and distance.
TEST_F(PhysicsTest, RaysHitWhatTheTrianglesShow) {
    auto* hills = Make<HeightCollider>();
    hills->columns = 9;
    hills->cell = 2;
    for (int i = 0; i < 9 * 7; ++i) hills->heights.push_back(Random::Float(0, 5));
    auto* mesh = Make<MeshCollider>();
    mesh->mesh = std::make_shared<Mesh>();
    for (int i = 0; i < 60; ++i) {
        mesh->mesh->vertices.push_back({Random::Float(0, 9), Random::Float(0, 9), Random::Float(0, 9)});
        mesh->mesh->triangles.push_back(i);
    }
    auto* box = Make<BoxCollider>();
    box->center = {3, 1, 2};
    box->size = {4, 5, 6};
    auto* ground = Make<GroundCollider>();
    ground->size = {12, 9};
    Extent everywhere;
    everywhere.Add(glm::dvec3(-1000));
    everywhere.Add(glm::dvec3(1000));
    const auto anywhere = [](float size) {
        return Vec3(Random::Float(-size, size), Random::Float(-size, size), Random::Float(-size, size));
    };
    for (Collider* shape : std::initializer_list<Collider*>{hills, mesh, box, ground}) {
        SCOPED_TRACE(typeid(*shape).name());
        for (Collider* c : {static_cast<Collider*>(hills), static_cast<Collider*>(mesh),
                            static_cast<Collider*>(box), static_cast<Collider*>(ground)})
            c->SetEnabled(c == shape);
        int hits = 0;
        for (int i = 0; i < 600; ++i) {
            if (i % 100 == 0) {
                Node* above = NewObject("model")->node();
                above->SetPosition(anywhere(50));
                above->SetEulerAngles(i == 0 ? Vec3(0) : anywhere(180));
                above->SetLocalScale({2, 2, 2});
                shape->node()->SetParent(above, false);
                shape->node()->SetLocalPosition(anywhere(5));
                shape->node()->SetLocalEulerAngles(i == 0 ? Vec3(0) : anywhere(180));
            }
            const Vec3 from = shape->node()->ToWorld(Vec3(5) + anywhere(i % 2 ? 30 : 6));
            Vec3 way = shape->node()->ToWorld(Vec3(5, 2, 5) + anywhere(5)) - from;
            if (i % 3 == 0) way[i % 2 ? 0 : 2] = 0;  // along a row of cells
            const LocalRay ray{glm::dvec3(from), glm::normalize(glm::dvec3(way))};
            std::optional<double> nearest;
            shape->EachTriangle(everywhere, [&](Triangle triangle) {
                for (auto& corner : triangle) corner = glm::dvec3(shape->node()->ToWorld(Vec3(corner)));
                const auto t = EnterTriangle(ray, triangle);
                if (t && (!nearest || *t < *nearest)) nearest = t;
            });
            const auto hit = Physics::Raycast(from, way);
            ASSERT_EQ(bool(hit), bool(nearest)) << i;
            if (hit) {
                ASSERT_NEAR(hit->distance, *nearest, 0.001) << i;
            }
            hits += bool(hit);
        }
        EXPECT_GT(hits, 50);
    }
}

// Large and small colliders move, grow and disappear.
TEST_F(PhysicsTest, SearchesOfSmallAreasFindAllColliders) {
    std::vector<Ref<BoxCollider>> boxes;
    const auto somewhere = [] {
        return Vec3(Random::Float(-60, 60), Random::Float(-5, 5), Random::Float(-60, 60));
    };
    for (int i = 0; i < 200; ++i) {
        boxes.push_back(Make<BoxCollider>(somewhere()));
        boxes.back()->size = Vec3(i % 10 ? 1.0f : 50.0f);
    }
    for (int round = 0; round < 50; ++round) {
        for (int i = 0; i < 40; ++i) {
            const auto& box = boxes[std::size_t(Random::Int(0, 200))];
            if (!box) continue;
            box->node()->SetPosition(i == 0 ? Vec3(1e11f, 0, 0) : somewhere());
            if (i == 1) box->size = Vec3(Random::Float(0.1f, 40));
            if (i == 2) box->SetEnabled(!box->enabled());
            if (i == 3) DestroyNow(box->object());
        }
        Step();
        for (int i = 0; i < 20; ++i) {
            Extent area;
            const glm::dvec3 corner(somewhere());
            area.Add(corner);
            area.Add(corner + glm::dvec3(Random::Float(0, 20), 5, Random::Float(0, 20)));
            std::vector<Collider*> expected, found = Physics::Near(area);
            for (const auto& box : boxes) {
                if (!box || !box->enabled()) continue;
                const glm::dvec3 at(box->node()->position()), half = glm::dvec3(box->size) / 2.0;
                if (Extent{at - half, at + half}.Meets(area)) expected.push_back(box.Get());
            }
            std::ranges::sort(found);
            std::ranges::sort(expected);
            ASSERT_EQ(found, expected) << round;
        }
    }
}

TEST_F(PhysicsTest, LargeMeshesAreAsSolidAsTheirTriangles) {
    auto mesh = std::make_shared<Mesh>();
    constexpr int kSide = 40;
    auto height = [](int x, int z) { return float((x * 7 + z * 13) % 10); };
    for (int z = 0; z <= kSide; ++z)
        for (int x = 0; x <= kSide; ++x) mesh->vertices.push_back({x, height(x, z), z});
    for (int z = 0; z < kSide; ++z)
        for (int x = 0; x < kSide; ++x) {
            int a = z * (kSide + 1) + x, b = a + kSide + 1;
            for (int corner : {a, b, b + 1, a, b + 1, a + 1}) mesh->triangles.push_back(corner);
        }
    auto* hills = Make<MeshCollider>();
    hills->mesh = mesh;
    auto* ball = Make<SphereCollider>({0, -9, 0});
    for (int z = 0; z <= kSide; z += 3)
        for (int x = 0; x <= kSide; ++x) {
            ASSERT_EQ(Down(float(x), float(z)), height(x, z)) << x << " " << z;
            ball->node()->SetPosition({x, height(x, z), z});
            ASSERT_TRUE(Physics::Overlap(*hills, *ball)) << x << " " << z;
        }
}

TEST_F(PhysicsTest, RaysHitMovedAndResizedShapes) {
    auto* box = Make<BoxCollider>();
    box->node()->SetParent(NewObject("above")->node());
    EXPECT_EQ(Down(0, 0), 0.5);
    box->size.y = 3;
    EXPECT_EQ(Down(0, 0), 1.5);
    box->node()->Parent()->SetPosition({5, 1, 0});
    EXPECT_EQ(Down(0, 0), -1);
    EXPECT_EQ(Down(5, 0), 2.5);
    SceneObject* other = NewObject("other");
    other->node()->SetPosition({-5, 0, 0});
    box->node()->SetParent(other->node(), false);
    EXPECT_EQ(Down(-5, 0), 1.5);
    other->node()->SetLocalScale({1, 2, 1});
    EXPECT_EQ(Down(-5, 0), 3);
    Step();
    box->size.y = 1;
    Physics::Step();
    EXPECT_EQ(Down(-5, 0), 1);
    box->size.y = 2;
    Step();
    EXPECT_EQ(Down(-5, 0), 2);
    DestroyNow(box->object());
    other->node()->SetPosition({0, 0, 0});
    EXPECT_EQ(Down(0, 0), -1);

    auto* frame = new RectNode;
    NewObject("frame", std::unique_ptr<Node>(frame));
    auto* corner = new RectNode;
    NewObject("corner", std::unique_ptr<Node>(corner), frame);
    corner->SetAnchorMin({1, 1});
    corner->SetAnchorMax({1, 1});
    NewObject("on it", corner)->Add<BoxCollider>();
    EXPECT_EQ(Down(50, 0), 50.5);
    frame->SetSize({20, 40});
    EXPECT_EQ(Down(10, 0), 20.5);
}

// A tap on an actor is such a ray.
TEST_F(PhysicsTest, RaysHitCapsulesWhereTheyMeetTheSurface) {
    const Vec3 foot(3, 0.5f, -2), head(3, 2.5f, -2);
    auto* actor = Make<CapsuleCollider>((foot + head) / 2.0f);
    actor->radius = 0.5f;
    actor->height = 3;
    const auto fromAxis = [&](Vec3 p) { return Distance(p, {3, std::clamp(p.y, foot.y, head.y), -2}); };
    for (int i = 0; i < 300; ++i) {
        const auto around = [&](float size) {
            return actor->node()->position() +
                   Vec3(Random::Float(-size, size), Random::Float(-size, size), Random::Float(-size, size));
        };
        const Vec3 from = around(9), way = glm::normalize(around(1.5f) - from);
        float nearest = 0, far = 30;  // along the ray
        for (int step = 0; step < 60; ++step) {
            const float third = (far - nearest) / 3;
            if (fromAxis(from + way * (nearest + third)) < fromAxis(from + way * (far - third)))
                far -= third;
            else
                nearest += third;
        }
        const float gap = fromAxis(from + way * nearest) - actor->radius;
        if (std::abs(gap) < 0.001f || fromAxis(from) < 0.6f) continue;
        const auto hit = Physics::Raycast(from, way);
        ASSERT_EQ(bool(hit), gap < 0) << i;
        if (!hit) continue;
        EXPECT_NEAR(fromAxis(hit->point), actor->radius, 0.001) << i;
        EXPECT_LT(Distance(from, hit->point), nearest) << i;
    }
}

TEST_F(PhysicsTest, AnyTwoShapesCanOverlap) {
    auto* box = Make<BoxCollider>();  // from -0.5 to 0.5
    auto* ball = Make<SphereCollider>();
    auto* post = Make<CapsuleCollider>();
    auto* ground = Make<GroundCollider>();
    ground->size = {4, 4};
    auto* hill = Make<HeightCollider>();
    hill->columns = 2;
    hill->heights = {0, 0, 1, 1};  // rises along z
    auto mesh = std::make_shared<Mesh>();
    mesh->vertices = {{-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}};
    mesh->triangles = {0, 1, 2};
    auto* plate = Make<MeshCollider>();
    plate->mesh = mesh;
    struct Case {
        Collider *a, *b;
        Vec3 near, far;  // positions of `b` where the two overlap, and where they don't
        Vec3 turned{0};
    };
    Case cases[] = {
        {box, ball, {0.84f, 0.84f, 0}, {0.86f, 0.86f, 0}},
        {box, post, {0, 1.49f, 0}, {0, 1.51f, 0}},
        {ball, post, {0.99f, 0.3f, 0}, {1.01f, 0.3f, 0}},
        {ball, box, {1.2f, 0, 0}, {1.21f, 0, 0}, {0, 45, 0}},
        {ground, ball, {1.5f, 0.49f, 0}, {1.5f, 0.51f, 0}},
        {ground, box, {2.49f, 0, 0}, {2.51f, 0, 0}},
        {ground, post, {0, 0.9f, 0}, {0, -1.1f, 0}},
        {hill, ball, {0.5f, 0.5f + 0.7f, 0.5f}, {0.5f, 0.5f + 0.72f, 0.5f}},
        {plate, box, {-0.9f, 0.4f, 0.9f}, {1, 0.4f, -1}},
        {plate, ground, {0, 0, 0}, {0, 0.01f, 0}},
        {hill, plate, {0, 0.5f, 0}, {0, 1.1f, 0}},
    };
    for (auto& c : cases) {
        c.a->node()->SetPosition(Vec3(0));
        c.b->node()->SetEulerAngles(c.turned);
        for (bool near : {true, false}) {
            c.b->node()->SetPosition(near ? c.near : c.far);
            EXPECT_EQ(Physics::Overlap(*c.a, *c.b), near) << &c - cases;
            EXPECT_EQ(Physics::Overlap(*c.b, *c.a), near) << &c - cases;
        }
        c.b->node()->SetPosition(Vec3(0));
        c.b->node()->SetEulerAngles(Vec3(0));
    }
    EXPECT_TRUE(Physics::Overlap(*box, *ball));
    ball->SetEnabled(false);
    EXPECT_FALSE(Physics::Overlap(*box, *ball));
}

struct Feeler : Component {
    std::string heard;
    std::function<void()> reaction;
    void OnTouchEnter(Collider* other) override {
        heard += "+" + other->object()->name;
        if (reaction) reaction();
    }
    void OnTouchExit(Collider* other) override { heard += "-" + other->object()->name; }
    std::string Take() { return std::exchange(heard, ""); }
};

TEST_F(PhysicsTest, TouchesAreReportedOnceToBothSides) {
    auto* zone = Make<SphereCollider>({0, 0, 0}, "zone");
    zone->isTrigger = true;
    auto* inZone = zone->object()->Add<Feeler>();
    auto* walker = Make<CapsuleCollider>({5, 0, 0}, "walker");
    auto* inWalker = walker->object()->Add<Feeler>();
    inWalker->SetEnabled(false);  // disabled components get the events, too
    Make<BoxCollider>({5, 0, 0}, "wall");
    Step();
    EXPECT_EQ(inZone->Take() + inWalker->Take(), "");  // solid colliders cause no events among themselves
    walker->node()->SetPosition({0.5f, 0, 0});
    Clock::SetScale(0);
    Step();
    EXPECT_EQ(inZone->Take(), "");
    Clock::SetScale(1);
    Step(0.1);
    EXPECT_EQ(inZone->Take(), "+walker");
    EXPECT_EQ(inWalker->Take(), "+zone");
    walker->node()->SetPosition({5, 0, 0});
    Step(0.1);
    EXPECT_EQ(inZone->Take() + inWalker->Take(), "-walker-zone");

    walker->node()->SetPosition({0.5f, 0, 0});
    Step();
    inZone->Take();
    // Switching a collider off ends its touches without an event. Switching it on reports them again, even within
    // one frame.
    walker->SetEnabled(false);
    Step();
    EXPECT_EQ(inZone->Take(), "");
    walker->SetEnabled(true);
    Step();
    EXPECT_EQ(inZone->Take(), "+walker");
    walker->SetEnabled(false);
    walker->SetEnabled(true);
    Step();
    EXPECT_EQ(inZone->Take(), "+walker");
    Destroy(walker->object());
    Step(0.1);
    EXPECT_EQ(inZone->Take(), "");
}

// In a long frame, a shot may pass its target.
TEST_F(PhysicsTest, JumpsFindWhatIsOnTheirWayInEachDirection) {
    auto* shot = Make<SphereCollider>();
    shot->isTrigger = true;
    const std::pair<const char*, float> posts[] = {{"far ", 6}, {"near ", 3}, {"behind ", -3}, {"beyond ", 13}};
    for (const auto& [name, distance] : posts) Make<BoxCollider>({}, name);
    for (const Vec3& way : {Vec3(1, 0, 0), Vec3(-1, 0, 0), Vec3(0, 1, 0), Vec3(0, -1, 0), Vec3(0, 0, 1),
                            Vec3(0, 0, -1), Vec3(0.8f, 0, -0.6f), Vec3(-0.6f, 0, 0.8f)}) {
        for (const auto& [name, distance] : posts) Find(name)->node()->SetPosition(way * distance);
        shot->node()->SetPosition(way * 10.0f);
        std::string found;
        for (const auto& post : Physics::JumpedOver(*shot, {})) found += post->object()->name;
        EXPECT_EQ(found, "near far ") << way.x << " " << way.y << " " << way.z;
    }
}

TEST_F(PhysicsTest, TouchCallbacksMayDestroyAndDisableColliders) {
    auto* shot = Make<SphereCollider>({0, 0, 0}, "shot");
    shot->isTrigger = true;
    auto* feeler = shot->object()->Add<Feeler>();
    Ref<Feeler> other = Make<BoxCollider>({0, 0, 0}, "a")->object()->Add<Feeler>();
    Make<BoxCollider>({0, 0, 0}, "b");
    feeler->reaction = [&] {
        if (other) DestroyNow(other->object());
        shot->SetEnabled(false);
    };
    Step();
    EXPECT_EQ(feeler->heard, "+a");
    EXPECT_FALSE(other);
    feeler->reaction = [&] { DestroyNow(shot->object()); };
    shot->SetEnabled(true);
    Step(0.1);
}

// Counts how often its exact shape is looked at.
struct CountedCollider : SphereCollider {
    glm::dvec3 Farthest(const glm::dvec3& direction) const override {
        ++looks;
        return SphereCollider::Farthest(direction);
    }
    static inline int looks = 0;
};

// In a crowd every player touches every other one.
TEST_F(PhysicsTest, TouchesThatNothingHandlesAreNotComputed) {
    std::vector<SceneObject*> crowd;
    for (int i = 0; i < 9; ++i) {
        crowd.push_back(Make<CountedCollider>({0.01f * float(i), 0, 0}, "player")->object());
        crowd.back()->Get<Collider>()->isTrigger = true;
    }
    CountedCollider::looks = 0;
    Step();
    for (SceneObject* player : crowd) player->node()->Translate({0, 0.1f, 0});
    Step();
    EXPECT_EQ(CountedCollider::looks, 0);

    // A component that is added to a player who stands still finds the others all the same.
    auto* late = crowd[4]->Add<Feeler>();
    Step();
    EXPECT_EQ(late->Take(), "+player+player+player+player+player+player+player+player");
}

TEST_F(PhysicsTest, CopiesGetTouchEventsEvenWhenTheOtherSideHandlesNone) {
    Template shape("zone");
    shape.Root()->Add<SphereCollider>()->isTrigger = true;
    shape.Root()->Add<Feeler>();
    auto* zone = Instantiate(shape.Root())->Get<Feeler>();
    auto* walker = Make<CapsuleCollider>({0.5f, 0, 0}, "walker");
    auto* inWalker = walker->object()->Add<Feeler>();
    Step();
    EXPECT_EQ(zone->Take(), "+walker");
    DestroyNow(inWalker);
    walker->node()->SetPosition({5, 0, 0});
    Step();
    EXPECT_EQ(zone->Take(), "-walker");
}

TEST_F(PhysicsTest, PushedBodiesFlyUntilTheyReachTheGround) {
    Make<GroundCollider>()->object()->layer = LayerOf("ground");
    Make<BoxCollider>({1.5f, 0, 0});  // the box that it was a part of, for example
    auto *pushed = Make<RigidBody>({0, 1, 0}), *other = Make<RigidBody>({0, 1, 0}),
         *held = Make<RigidBody>({0, 1, 0});
    for (RigidBody* body : {pushed, held}) body->AddForce({100, 150, 0});
    held->isKinematic = true;
    Step(0.3);
    EXPECT_GT(pushed->node()->position().y, 1.3f);
    Step(2);
    const Vec3 place = pushed->node()->position();
    EXPECT_TRUE(pushed->IsSleeping());
    EXPECT_NEAR(place.x, 1.8, 0.2);  // 2 m/s for 0.85 s, and on in the last step
    EXPECT_NEAR(place.y, 0, 1e-4);
    pushed->WakeUp();
    Step(1);
    EXPECT_EQ(pushed->node()->position(), place);
    for (RigidBody* body : {other, held}) EXPECT_EQ(body->node()->position(), Vec3(0, 1, 0));
}

TEST_F(PhysicsTest, PushedBodiesLandOnSlopesAndBesideWallsAndUnderBridges) {
    Make<GroundCollider>()->object()->layer = LayerOf("ground");
    auto* hill = Make<HeightCollider>({2, 0, -5});
    hill->columns = 2, hill->cell = 10, hill->heights = {0, 5, 0, 5};
    auto *wall = Make<BoxCollider>({-3, 5, 0}), *bridge = Make<BoxCollider>({0, 1.5f, 20});
    wall->size = {1, 10, 10}, bridge->size = {10, 0.2f, 10};
    for (Collider* part : std::initializer_list<Collider*>{hill, wall, bridge})
        part->object()->layer = LayerOf("ground");
    const struct {
        Vec3 from, force, low, high;
    } cases[] = {
        {{0, 1, 0}, {300, 100, 0}, {2.5f, 0.2f, 0}, {6, 2, 0}},       // on the hill
        {{0, 1, 0}, {-300, 100, 0}, {-2.5f, 0, 0}, {-2, 1e-4f, 0}},   // beside the wall
        {{0, 1, 20}, {10, 300, 0}, {0, 0, 20}, {0.5f, 1e-4f, 20}},    // under the bridge
        {{0, -0.05f, 0}, {50, 150, 0}, {0.5f, 0, 0}, {1, 1e-4f, 0}},  // starts in the ground
    };
    for (const auto& c : cases) {
        auto* body = Make<RigidBody>(c.from);
        body->AddForce(c.force);
        Step(3);
        const Vec3 place = body->node()->position();
        EXPECT_TRUE(body->IsSleeping());
        for (int i = 0; i < 3; ++i) EXPECT_TRUE(c.low[i] <= place[i] && place[i] <= c.high[i]) << &c - cases << i;
    }
}

}  // namespace
