#include "engine/clip_player.h"
#include "kit/actors.h"
namespace {
struct Topics : Actors {};
TEST_F(Topics, Fixture) {
    auto* a = NewActor();
    auto* p = NewMainPlayer({3, 0, 0});
    ASSERT_TRUE(a && p);
    Step(0.5);
}
}
