#include "assets/resource_publisher.h"

#include "core/common_tools.h"
#include "engine/services/files.h"
#include "kit/temp_folder.h"
#include "kit/world.h"

namespace {

class Publisher : public World {
protected:
    void Put(const char* file, std::string_view text) {
        ASSERT_TRUE(engine::WriteFileAtomically(folder / "content" / file, text));
    }
    std::string Offered(const char* file) {
        return engine::ReadFile(folder / "server" / file).value_or("missing");
    }

    kit::TempFolder folder;
    const ResourcePublisher publisher{folder / "content", folder / "packages", folder / "server"};
};

// If the missing file was listed as a dependency, clients would wait for its package forever, and no player could
// enter the map.
TEST_F(Publisher, ReportsAndDropsDependenciesOnMissingFiles) {
    Put("Lua/main.lua", "");
    Put("Scene/town.scene", R"({"children": [{"template": "Props/tree"}, {"template": "Props/treee"}]})");
    Put("Props/tree.sceneobject", R"({"name": "tree"})");
    publisher.Publish();
    EXPECT_EQ(engine::ReadFile(folder / "packages/depends.json"),
              R"({"assets/resources/props/tree.sceneobject":[],)"
              R"("assets/scene/town.scene":["assets/resources/props/tree.sceneobject"]})");
    ASSERT_EQ(log.size(), 1u);
    EXPECT_EQ(log[0].text,
              "assets/scene/town.scene refers to a missing file: "
              "assets/resources/props/treee.sceneobject");
}

TEST_F(Publisher, MakesEverythingThatAContentServerOffers) {
    std::string servers = "<Root>East</Root>";
    Put("Data/ServerList.xml", CommonTools::TextDecode(servers));  // clients read it from the server as it is
    Put("Bin/Lua/main.lua", "scrambled");
    const std::string version = publisher.Publish();
    EXPECT_EQ(Offered("Version.txt"), version);
    EXPECT_EQ(Offered("ServerList.xml"), "<Root>East</Root>");
    EXPECT_EQ(Offered("CDNFlag.txt"), "");
    EXPECT_FALSE(std::filesystem::exists(folder / "packages.new"));

    ASSERT_TRUE(engine::WriteFileAtomically(folder / "server/CDNFlag.txt", "mirror"));
    Put("Data/ServerList.xml", "<Root>West</Root>");
    EXPECT_NE(publisher.Publish(), version);
    EXPECT_EQ(Offered("ServerList.xml"), "<Root>West</Root>");
    EXPECT_EQ(Offered("CDNFlag.txt"), "mirror");
}

// A backup that an editor left beside a file isn't published, and doesn't cause a new version each time.
TEST_F(Publisher, IgnoresBackups) {
    Put("Lua/main.lua", "");
    for (const char* name : {"a", "b", "c", "d"}) Put((std::string(name) + ".xml").c_str(), "newest");
    const std::string version = publisher.Publish();
    for (const char* name : {"a", "b", "c", "d"}) Put((std::string(name) + ".xml~").c_str(), "older");
    EXPECT_EQ(publisher.Publish(), version);
}

// Otherwise all clients would lose their content.
TEST_F(Publisher, RefusesAFolderWithoutScripts) {
    EXPECT_ANY_THROW(publisher.Publish());
    Put("Data/ServerList.xml", "<Root/>");
    EXPECT_ANY_THROW(publisher.Publish());
    EXPECT_FALSE(std::filesystem::exists(folder / "packages") || std::filesystem::exists(folder / "server"));
}

}  // namespace
