#include "engine/show/weapon_trail.h"

#include "kit/world.h"

namespace {

struct WeaponTrails : World {};

TEST_F(WeaponTrails, StartAgainEachTimeTheyAreActivated) {
    engine::SceneObject* sword = engine::NewObject("sword");
    engine::SceneObject* tip = engine::NewObject("tip", sword->node());
    sword->SetActive(false);
    auto* trail = sword->Add<engine::WeaponTrail>();
    trail->base = sword->node();
    trail->tip = tip->node();
    trail->emitTime = 0.5f;
    trail->lifeTime = 0.2f;
    for (const bool isShort : {false, true, false}) {
        sword->SetActive(true);
        EXPECT_TRUE(trail->Edges().empty());
        Step(0.4);
        EXPECT_NEAR(double(trail->Edges().size()), 10, 1);
        if (!isShort) {
            Step(0.4);  // it has stopped emitting, and its last edges are removed
            EXPECT_TRUE(trail->Edges().empty());
        }
        sword->SetActive(false);
    }
}

}  // namespace
