#include "assets/resource_publisher.h"

#include "engine/services/files.h"
#include "kit/temp_folder.h"
#include "kit/world.h"

namespace {

using Publisher = World;

// If the missing file was listed as a dependency, clients would wait for its package forever, and no player could
// enter the map.
TEST_F(Publisher, ReportsAndDropsDependenciesOnMissingFiles) {
    const kit::TempFolder folder;
    const auto put = [&](const char* file, const char* text) {
        engine::WriteFileAtomically(folder / "content" / file, std::string_view(text));
    };
    put("Scene/town.scene", R"({"children": [{"template": "Props/tree"}, {"template": "Props/treee"}]})");
    put("Props/tree.sceneobject", R"({"name": "tree"})");
    ResourcePublisher{folder / "content", folder / "packages", folder / "server"}.Publish();
    EXPECT_EQ(engine::ReadFile(folder / "packages/depends.json"),
              R"({"assets/resources/props/tree.sceneobject":[],)"
              R"("assets/scene/town.scene":["assets/resources/props/tree.sceneobject"]})");
    ASSERT_EQ(log.size(), 1u);
    EXPECT_EQ(log[0].text,
              "assets/scene/town.scene refers to a missing file: "
              "assets/resources/props/treee.sceneobject");
}

}  // namespace
