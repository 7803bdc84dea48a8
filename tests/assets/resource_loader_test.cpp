#include "assets/resource_loader.h"

#include "asset_world.h"
#include "assets/atlas_manager.h"
#include "core/core_entry.h"
#include "core/ui_sorting_order.h"
#include "engine/objects/class.h"
#include "engine/objects/scene.h"

class ResourceLoader : public AssetWorld {};

TEST_F(ResourceLoader, LoadsTemplatesAndScenesByPath) {
    Ship("Model/Hut.sceneobject", R"({"name": "Hut"})");
    ResLoader& loader = *CoreEntry::gResLoader();
    auto hut = loader.LoadResource("Model/Hut");
    ASSERT_TRUE(hut);
    EXPECT_EQ(hut->Root()->name, "Hut");
    EXPECT_EQ(loader.Load("model/hut", 8, "prefix"), hut);
    EXPECT_EQ(loader.Load<engine::TextAsset>("Model/Hut"), nullptr);

    // Scripts pass the name of a class, and native code passes a kind.
    Ship("Data/Names.text", "Ann");
    using engine::Value;
    auto load = [&](std::initializer_list<Value> args) {
        return engine::CallMethod(Value(&loader), "Load", args).As<std::shared_ptr<engine::Shared>>();
    };
    auto names = std::dynamic_pointer_cast<engine::TextAsset>(load({"Data/Names", "TextAsset"}));
    ASSERT_TRUE(names);
    EXPECT_EQ(names->Text(), "Ann");
    EXPECT_EQ(load({"Model/Hut", 8}), load({"Model/Hut", "SceneObject", 8, "prefix"}));

    engine::RegisterScene("Field", [] { engine::NewObject("Ground"); });
    EXPECT_TRUE(loader.LoadLevel("Scene/Maps/Field", 8));
    Step();
    EXPECT_EQ(engine::ActiveScene(), "Field");
    EXPECT_TRUE(engine::Find("Ground"));
}

TEST_F(ResourceLoader, SetsTheSortingOrderOfTemplatesLoadedOnWake) {
    Ship("Page.sceneobject", R"({"name": "Page", "pos": [5, 5, 5], "children": [
        {"name": "A", "components": [{"class": "VRN_UISortingOrder", "fields": {"m_Order": 3}}]},
        {"name": "B", "components": [{"class": "VRN_UISortingOrder", "fields": {"m_Order": 5}}]},
        {"name": "C", "components": [{"class": "VRN_UISortingOrder", "fields": {"m_Order": 9}}]}]})");
    Ship("Words.text", "no template");
    auto orders = [](const char* path, int order, bool same) {
        auto* holder = engine::NewObject("Holder");
        holder->layer = 10;
        holder->SetActive(false);
        auto* loader = holder->Add<VRN_TemplateLoaderAsync>();
        loader->m_Path = path;
        loader->order = order;
        loader->orderSame = same;
        holder->SetActive(true);
        std::vector<int> found;
        if (!loader->LoadedObject) return found;
        EXPECT_EQ(loader->LoadedObject->node()->Parent(), holder->node());
        EXPECT_EQ(loader->LoadedObject->node()->localPosition(), engine::Vec3(0));
        EXPECT_EQ(loader->LoadedObject->layer, 10);
        for (auto& part : holder->AllBelow<VRN_UISortingOrder>()) found.push_back(part->m_Order);
        return found;
    };
    using Orders = std::vector<int>;
    EXPECT_EQ(orders("Page", 10, false), (Orders{10, 12, 16}));
    EXPECT_EQ(orders("Page", 10, true), (Orders{10, 10, 10}));
    EXPECT_EQ(orders("Page", 0, true), (Orders{3, 5, 9}));
    EXPECT_EQ(orders("Words", 10, true), Orders{});
}

// Scripts may name the files. The names must not lead to other folders.
TEST_F(ResourceLoader, KeepsVersionFilesInTheirFolder) {
    ABCommon& common = *ABCommon::Instance();
    const std::filesystem::path usual = common.ForceVersionFilePath();
    for (const char* name : {"", ".", "..", "../x", "a/b", "a\\b", "/etc/passwd"}) {
        common.ForceVersionFileName = name;
        EXPECT_EQ(common.ForceVersionFilePath(), usual) << name;
    }
    common.ForceVersionFileName = "Other.txt";
    EXPECT_EQ(common.ForceVersionFilePath(), usual.parent_path() / "Other.txt");
}

TEST_F(ResourceLoader, TellsOnceThatTheSettingsNameNoVersion) {
    ShipSettings("RootUrl = https://cdn.example/");
    ExpectErrors(1);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(ABCommon::Instance()->ResVersion(), "0.0.0");
}

TEST_F(ResourceLoader, WarnsOfDownloadsThatOthersCanChange) {
    for (const auto& [address, warns] : {std::pair("http://cdn.example/", true),
                                         {"HTTP://127.0.0.1.example/", true},
                                         {"https://cdn.example/", false},
                                         {"http://127.0.0.1:80/", false}}) {
        engine::ResetSingles();
        ShipSettings(std::string("resversion = 1.0.0\nRootUrl = ") + address);
        ClearLog();
        EXPECT_EQ(ABCommon::Instance()->RootUrl(), address);
        EXPECT_EQ(std::ranges::count(log, engine::LogKind::Warning, &engine::LogEntry::kind), warns) << address;
    }
}

TEST_F(ResourceLoader, ProvidesSpritesOfAtlases) {
    auto sprite = [](const char* name) {
        auto made = std::make_shared<engine::Sprite>();
        made->name = name;
        return made;
    };
    // The test fills the atlases itself, instead of loading files with pictures.
    Ship("UI/Atlas/ItemIco.sceneobject", R"({"name": "ItemIco", "components": [{"class": "AtlasSprites"}]})");
    Ship("UI/Atlas/Plain.sceneobject", R"({"name": "Plain"})");
    Ship("Material/RTMaterial.mat", R"({"shader": "UI/Default"})");
    auto atlas = CoreEntry::gResLoader()->LoadResource("UI/Atlas/ItemIco");
    auto usual = sprite("Default"), sword = sprite("sword.png");
    atlas->Root()->Get<AtlasSprites>()->Sprites = {usual, nullptr, sword};

    AtlasManager& sprites = *AtlasManager::Instance();
    EXPECT_EQ(sprites.GetSprite("ItemIco", "sword"), sword);
    EXPECT_EQ(sprites.GetSprite("ItemIco:sword"), sword);
    EXPECT_EQ(sprites.GetSprite("ItemIco:sword:x"), sword);
    EXPECT_EQ(sprites.GetSprite("ItemIco:axe"), usual);
    EXPECT_EQ(sprites.GetSprite("sword"), usual);
    EXPECT_EQ(sprites.GetSprite("Missing", "sword"), nullptr);
    EXPECT_EQ(sprites.GetSprite("Plain", "sword"), nullptr);

    ASSERT_TRUE(sprites.UIGrey());
    EXPECT_EQ(sprites.UIGrey(), sprites.UIGrey());
    ASSERT_TRUE(sprites.RTMaterial());
    EXPECT_EQ(sprites.RTMaterial(), sprites.RTMaterial());

    auto axe = sprite("axe");
    atlas->Root()->Get<AtlasSprites>()->Sprites = {axe};
    EXPECT_EQ(sprites.GetSprite("ItemIco:axe"), usual) << "kept until packages are released";
    ABMgr::Instance()->ReleaseAllAssetBundle(false);
    EXPECT_EQ(sprites.GetSprite("ItemIco:axe"), axe);
}
