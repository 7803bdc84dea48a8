#include "assets/resource_publisher.h"

#include "core/common_tools.h"
#include "engine/services/files.h"
#include "engine/services/json.h"
#include "kit/model.h"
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

    // Publishes the folder and returns the error.
    std::string Refusal() {
        try {
            publisher.Publish();
            return "";
        } catch (const std::exception& error) {
            return error.what();
        }
    }

    kit::TempFolder folder;
    ResourcePublisher publisher{folder / "content", folder / "packages", folder / "server"};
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

// Otherwise the game would go on without these files until the player restarts it.
TEST_F(Publisher, AssetsNeedTheFilesOfArtists) {
    Put("Lua/main.lua", "");
    const engine::Bytes model = kit::ModelMaker().Make(R"("images": [{"uri": "Skins\\\\dark%20red.png"}],
        "textures": [{"source": 0}], "materials": [{"pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}}])");
    ASSERT_TRUE(engine::WriteFileAtomically(folder / "content/hero.glb", model));
    Put("Skins/dark red.blend", "the artist's source");
    Put("Skins/dark red.png", "picture");
    Put("hero.png", "");
    Put("hero.asset", R"({"kind": "mesh", "file": "hero", "animations": {"run": "Running"}})");
    Put("hat.asset", R"({"kind": "mesh", "file": "hero", "animations": "hero"})");
    Put("hero.texture", R"({"image": "hero"})");
    Put("hero.mat", R"({"values": {"_MainTex": "hero", "_Rotate": 90}})");
    Put("hero.sceneobject", R"({"components": [{"class": "MeshRenderer", "fields": {"mesh": {"asset": "hero",
        "kind": "model"}}}]})");
    publisher.Publish();
    const auto needs = engine::Json::Parse(engine::ReadFile(folder / "packages/depends.json").value());
    const auto of = [&](const char* file) {
        return needs.At(std::string("assets/resources/hero") + file).As<std::vector<std::string>>();
    };
    EXPECT_EQ(of(".asset"), std::vector<std::string>{"assets/resources/hero.glb"});
    EXPECT_EQ(of(".sceneobject"), std::vector<std::string>{"assets/resources/hero.glb"});
    EXPECT_EQ(of(".glb"), std::vector<std::string>{"assets/resources/skins/dark red.text"});
    const auto package = engine::ReadFile(folder / "packages/0-0/assets/resources/skins/dark red.text").value();
    EXPECT_TRUE(package.ends_with("picture"));
    EXPECT_EQ(needs.At("assets/resources/hat.asset").As<std::vector<std::string>>(),
              (std::vector<std::string>{"assets/resources/hero.asset", "assets/resources/hero.glb"}));
    EXPECT_EQ(of(".texture"), std::vector<std::string>{"assets/resources/hero.text"});
    EXPECT_EQ(of(".mat"), std::vector<std::string>{"assets/resources/hero.texture"});
}

// Editors and exports leave them beside the script, which players would then never get again.
TEST_F(Publisher, LeavesOutCopiesOfScripts) {
    Put("Lua/main.lua", "");
    for (const char* file : {"Lua/Bag.lua", "Lua/Bag.lua.bytes", "Lua/Items.lua~", "Lua/Items.xml"})
        Put(file, file);
    publisher.Publish();
    for (const auto& [name, file] : {std::pair("bag.lua", "Lua/Bag.lua"), {"items", "Lua/Items.xml"}}) {
        const auto package =
            engine::ReadFile(folder / "packages/0-0/assets/resources/lua" / (std::string(name) + ".text"));
        EXPECT_TRUE(package.value().ends_with(file)) << name;
    }
}

// Nobody could enter the game any more.
TEST_F(Publisher, RefusesFilesThatClientsRefuse) {
    Put("Lua/main.lua", "");
    Put("hero.glb", "not a model");
    Put("hero.asset", R"({"kind": "mesh", "file": "hero"})");
    EXPECT_NE(Refusal().find("hero.glb can't be read: it isn't a .glb file"), std::string::npos);
    std::filesystem::remove(folder / "content/hero.asset");
    Put("hero.png", std::string(80 << 20, '\0'));  // packs so well that clients take it for an attack
    EXPECT_NE(Refusal().find("hero.png can't be read: "), std::string::npos);
    EXPECT_FALSE(std::filesystem::exists(folder / "packages"));
    std::filesystem::remove(folder / "content/hero.png");
    EXPECT_EQ(Refusal(), "");  // nothing needs the model
    ASSERT_EQ(log.size(), 1u);
    EXPECT_NE(log[0].text.find("hero.glb can't be read: it isn't a .glb file"), std::string::npos);
    EXPECT_FALSE(std::filesystem::exists(folder / "packages/0-0/assets/resources/hero.glb"));
}

// Some programs leave such names when they unpack an archive. Without the check, the error wouldn't name the file.
TEST_F(Publisher, RefusesNamesThatArentUtf8) {
    Put("Lua/main.lua", "");
    Put("Icons/B\xe4r.xml", "");
    EXPECT_NE(Refusal().find("Icons/B\uFFFDr.xml needs another name"), std::string::npos);
}

// Without their files, a downloaded sound would be silent, and a font would look like any other.
TEST_F(Publisher, ListsTheFilesOfSoundsAndFonts) {
    Put("Lua/main.lua", "");
    Put("Sound/bell.sound", R"({"kind": "audioclip", "length": 1, "audio": "Sound/bell"})");
    Put("Sound/bell.mp3", "ID3");
    Put("UI/title.asset", R"({"kind": "font", "font": "UI/title", "next": "UI/chinese"})");
    Put("UI/title.blend", "the artist's source");
    Put("UI/title.woff2", "wOF2");
    Put("UI/chinese.asset", R"({"kind": "font"})");
    publisher.Publish();
    EXPECT_EQ(engine::ReadFile(folder / "packages/depends.json"),
              R"({"assets/resources/sound/bell.sound":["assets/resources/sound/bell.text"],)"
              R"("assets/resources/ui/chinese.asset":[],"assets/resources/ui/title.asset":)"
              R"(["assets/resources/ui/chinese.asset","assets/resources/ui/title.text"]})");
    const auto font = engine::ReadFile(folder / "packages/0-0/assets/resources/ui/title.text").value();
    EXPECT_TRUE(font.ends_with("wOF2"));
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

// They may hold passwords. An earlier version of this program published them.
TEST_F(Publisher, WithdrawsHiddenFiles) {
    Put("Lua/main.lua", "");
    publisher.Publish();
    const std::filesystem::path published = folder / "packages/0-0/assets/resources";
    ASSERT_TRUE(engine::WriteFileAtomically(published / ".git/config.bytes", std::string_view("password")));
    Put(".git/config", "password");
    Put("Lua/.main.lua.swp", "");
    publisher.Publish();
    std::vector<std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder / "packages"))
        if (entry.is_regular_file()) files.push_back(entry.path().filename());
    std::ranges::sort(files);
    EXPECT_EQ(files, (std::vector<std::string>{"depends.json", "main.lua.text"}));
}

// Clients are installed with the folder, so players could read the keys.
TEST_F(Publisher, RefusesAFolderWithTheHostSettings) {
    Put("Lua/main.lua", "");
    Put("Data/host.xml", "");
    Put("Data/host.xml~", "luaKey = 5\r\nEncryptKey=12");
    EXPECT_NE(Refusal().find("Data/host.xml~ has the name or a key"), std::string::npos);
    Put("Data/host.xml~", "");
    EXPECT_EQ(Refusal(), "");
    publisher.hostSettings = "keys/host.xml";  // known by its name, without EncryptKey
    EXPECT_NE(Refusal().find("Data/host.xml has the name or a key"), std::string::npos);
}

// Without the list of game servers nobody could log in.
TEST_F(Publisher, RefusesAServerListThatClientsCantRead) {
    Put("Lua/main.lua", "");
    const std::string file = (folder / "content/Data/ServerList.xml").string();
    Put("Data/ServerList.xml", "<Root>\n<item name=\"East/>\n</Root>");
    EXPECT_EQ(Refusal(), file + " can't be read: Error parsing element attribute at line 2");
    std::string servers = "<Root/>";
    Put("Data/ServerList.xml", CommonTools::TextDecode(servers));
    CommonTools::textEncode = false;
    EXPECT_EQ(Refusal(), file +
                             " has no element Root. If it is scrambled, the host settings need textEncode = 1 and "
                             "the right luaKey");
    CommonTools::textEncode = true;
    EXPECT_FALSE(std::filesystem::exists(folder / "packages") || std::filesystem::exists(folder / "server"));
    EXPECT_EQ(Refusal(), "");
}

// Otherwise all clients would lose their content.
TEST_F(Publisher, RefusesAFolderWithoutScripts) {
    EXPECT_ANY_THROW(publisher.Publish());
    Put("Data/ServerList.xml", "<Root/>");
    EXPECT_ANY_THROW(publisher.Publish());
    EXPECT_FALSE(std::filesystem::exists(folder / "packages") || std::filesystem::exists(folder / "server"));
}

}  // namespace
