/*
 * Checks how assets are found in downloaded packages, and when shipped resources take their place.
 * The tests put packages and a bundle list into the content folder, load by asset path and compare
 * the text they get. They also cover waiting for downloads, closing idle packages, and deleting
 * damaged ones so that they are fetched again. The package manager and the state manager are
 * shared objects, so the order of the loads and time steps within a test matters.
 */
#include "assets/package_cache.h"

#include "asset_world.h"
#include "assets/resource_loader.h"
#include "assets/update_state.h"
#include "core/core_entry.h"
#include "core/md5.h"
#include "core/text_asset.h"

using engine::AssetKind;
using engine::TextAsset;

namespace {

// A null asset and one of another kind both become "none", so failed loads can be compared as
// plain strings.
std::string TextOf(const std::shared_ptr<engine::Shared>& asset) {
    auto text = std::dynamic_pointer_cast<TextAsset>(asset);
    return text ? text->Text() : "none";
}
// Package names are in lower case and end in the kind of the asset: loading "Tables/Names" as text
// looks for assets/resources/tables/names.text.
std::string Bundle(const std::string& name) { return "assets/resources/" + name; }

class PackageCache : public AssetWorld {
protected:
    std::string Load(const std::string& path) { return TextOf(ABMgr::Instance()->Load(path, AssetKind::Text)); }
    void LoadAsync(const std::string& path) {
        // Set before the call because the loader may answer at once. If it did so first, the
        // answer would be overwritten.
        answer = "waiting";
        CoreEntry::gResLoader()->LoadAsync<TextAsset>(
            path, [this](bool isBunlde, std::shared_ptr<engine::Shared> o) {
                answer = (isBunlde ? "package " : "built in ") + TextOf(o);
            });
    }
    std::string answer;
    // Counted up for each new packet, so that packets within a test get different names.
    int packets = 0;
};

}  // namespace

TEST_F(PackageCache, NamesPackagesByTheKindOfTheirAsset) {
    EXPECT_EQ(ABMgr::GetAssetBundleName(AssetKind::Template), ".sceneobject");
    EXPECT_EQ(ABMgr::GetAssetBundleName(AssetKind::Text), ".text");
    EXPECT_EQ(ABMgr::GetAssetBundleName(AssetKind::Texture), ".texture");
    EXPECT_EQ(ABMgr::GetAssetBundleName(AssetKind::Texture2D), ".texture");
    EXPECT_EQ(ABMgr::GetAssetBundleName(AssetKind::Texture3D), ".texture");
    EXPECT_EQ(ABMgr::GetAssetBundleName(AssetKind::AudioClip), ".sound");
    EXPECT_EQ(ABMgr::GetAssetBundleName(AssetKind::Material), ".mat");
    EXPECT_EQ(ABMgr::GetAssetBundleName(AssetKind::RenderTexture), ".asset");
    EXPECT_EQ(ABMgr::GetAssetBundleName(AssetKind::Sprite), ".asset");
}

TEST_F(PackageCache, LoadsTheFirstAssetWhoseNameContainsTheLastPartOfThePath) {
    const std::vector<std::pair<std::string, std::string>> assets = {{"a/item", "first"},
                                                                     {"a/itemlist", "second"}};
    Download(Bundle("ui/a/item.text"), assets);
    Download(Bundle("ui/a/itemlist.text"), assets);
    Download(Bundle("ui/a/sword.text"), assets);
    // "item" already occurs in "a/item", the first asset. "itemlist" doesn't, so the next load
    // goes on to the second, and "sword" matches neither.
    EXPECT_EQ(Load("UI/A/Item"), "first");
    EXPECT_EQ(Load("UI/A/ItemList"), "second");
    EXPECT_EQ(Load("UI/A/Sword"), "none");
}

TEST_F(PackageCache, UsesShippedAssetsForMissingAndDamagedPackages) {
    Ship("Tables/Names.text", "shipped");
    const std::string names = Bundle("tables/names.text"), font = Bundle("font.asset");
    // Names depends on the font package, so it can't be used before both files are present and
    // readable.
    List({{names, {font}}, {font, {}}});
    EXPECT_EQ(Load("Tables/Names"), "shipped");
    Download(names, {{"names", "downloaded"}});
    EXPECT_EQ(Load("Tables/Names"), "shipped") << "its dependency is still missing";
    engine::WriteFileAtomically(ContentFile(font), "garbage");
    ExpectErrors(1);
    EXPECT_EQ(Load("Tables/Names"), "shipped");
    // A package without assets is enough to satisfy the dependency. The earlier failures aren't
    // remembered, so the next load tries the files again.
    Download(font);
    EXPECT_EQ(Load("Tables/Names"), "downloaded");
}

TEST_F(PackageCache, DeletesAPackageWithOneWrongByteInTheNameOfItsAsset) {
    // Registers a digest for a package with the asset name `published`, replaces the file by one
    // with the name `asset`, loads it and tells whether the file survived.
    const auto isKept = [&](const std::string& bundle, const std::string& asset, const std::string& published) {
        const auto packet = std::make_shared<VRN_ABPacketData>(0, 0, ++packets);
        packet->Files = {bundle};
        VRN_ABStateMgr& states = *VRN_ABStateMgr::Instance();
        states.AddConfig(packet);
        states.SetState(packet->PacketName, FileState::DOWNLOADED);
        Download(bundle, {{published, "text"}});
        // The digest comes from the real published file, so it must be taken before the next
        // Download overwrites that file.
        states.SetDigest(bundle, MD5SumTool::GetMD5(engine::ReadFileBytes(ContentFile(bundle)).value()));
        Download(bundle, {{asset, "text"}});
        // Turns the package name back into an asset path: "assets/resources/ui/a.text" loses its
        // 17 leading characters and its ending, which leaves "ui/a".
        Load(bundle.substr(Bundle("").size(), bundle.rfind('.') - Bundle("").size()));
        return std::filesystem::exists(ContentFile(bundle));
    };
    const std::string a = Bundle("ui/a.text"), b = Bundle("ui/b.text"), c = Bundle("ui/c.text"),
                      d = Bundle("ui/d.text"), e = Bundle("ui/e.text");
    EXPECT_TRUE(isKept(a, a, a));
    EXPECT_TRUE(isKept(b, "Assets/UI/b.text", "Assets/UI/b.text")) << "publishers may use other asset names";
    // The next three names each differ from the published one in a single character, at the end,
    // in the middle and near the start. Their length is unchanged.
    EXPECT_FALSE(isKept(c, "assets/resources/ui/C.text", c));
    EXPECT_FALSE(isKept(d, "assets/resources/uj/d.text", d));
    EXPECT_FALSE(isKept(e, "assets/sesources/ui/e.text", e));
    ExpectErrors(3);
}

// The package is whole, but its text makes no sense to the reader.
TEST_F(PackageCache, DeletesAPackageWithADamagedText) {
    const std::string names = Bundle("tables/names.text");
    const auto packet = std::make_shared<VRN_ABPacketData>(0, 0, ++packets);
    packet->Files = {names};
    VRN_ABStateMgr& states = *VRN_ABStateMgr::Instance();
    states.AddConfig(packet);
    states.SetState(packet->PacketName, FileState::DOWNLOADED);
    // No MD5 digest can equal this text, so the package on disk differs from the published one.
    states.SetDigest(names, "the digest of the published file");
    Download(names, {{names, "<root"}});
    // Reporting the asset by its path is what gets the package deleted and takes its packet from
    // DOWNLOADED back to NONE.
    TellSenseless("Tables/Names");
    EXPECT_FALSE(std::filesystem::exists(ContentFile(names)));
    EXPECT_EQ(states.GetState(packet->PacketName), FileState::NONE) << "it is fetched again";
    ExpectErrors(1);
}

TEST_F(PackageCache, AsynchronousLoadsWaitForTheUpdate) {
    Ship("Names.text", "shipped");
    const std::string names = Bundle("names.text"), font = Bundle("font.asset");
    List({{names, {font}}, {font, {}}});

    LoadAsync("Other");  // not in the bundle list, so it can't be downloaded
    EXPECT_EQ(answer, "built in none");

    // The package is listed but not yet on disk, so the loader waits for it instead of answering
    // with the shipped text.
    LoadAsync("Names");
    Step(1);
    Download(names, {{"names", "downloaded"}});
    Step(1);
    EXPECT_EQ(answer, "waiting");
    Download(font);
    // Once the last dependency is there, the answer has to come within 0.22 seconds of game time.
    Step(0.22);
    EXPECT_EQ(answer, "package downloaded");

    LoadAsync("Names");
    EXPECT_EQ(answer, "package downloaded") << "an open package needs no waiting";
}

TEST_F(PackageCache, ReleaseClosesIdlePackagesExceptThoseOfTheMainScreen) {
    // This package of the main screen is only listed and never downloaded. Its entry alone keeps
    // its dependency `kept` open.
    const std::string bar = Bundle("ui/templates/uimain/activitybar.sceneobject");
    const std::string kept = Bundle("kept.text"), plain = Bundle("plain.text"), user = Bundle("user.text");
    List({{bar, {kept}}, {kept, {}}, {plain, {}}, {user, {plain}}});
    // The one asset name contains the last part of all three paths, so each load finds it.
    for (const std::string& name : {kept, plain, user}) Download(name, {{"kept plain user", "open"}});
    for (const char* path : {"Kept", "Plain", "User"}) ASSERT_EQ(Load(path), "open");
    auto taken = ABMgr::Instance()->Load("User", AssetKind::Text);
    std::filesystem::remove_all(ContentFile("assets"));  // from now on, only open packages can provide assets
    // Each call loads all three and so renews the use times of the open packages. The idle times
    // below count from the last call.
    auto open = [&] { return Load("Kept") + " " + Load("Plain") + " " + Load("User"); };

    realTime += 1;
    ABMgr::Instance()->ReleaseAllAssetBundle(false);
    EXPECT_EQ(open(), "open open open") << "used a second ago";

    realTime += 0.8;
    Load("User");  // also renews the use time of `plain`, which it needs
    // `plain` was last loaded directly 1.6 seconds ago, but through `user` only 0.8 seconds ago,
    // so it stays open.
    realTime += 0.8;
    ABMgr::Instance()->ReleaseAllAssetBundle(false);
    EXPECT_EQ(open(), "open open open");

    // At 1.1 seconds without use `plain` and `user` are closed, whereas 1 second was still short
    // enough. With their files gone, they can't be opened again.
    realTime += 1.1;
    ABMgr::Instance()->ReleaseAllAssetBundle(false);
    EXPECT_EQ(open(), "open none none");

    // Reloading the bundle list closes the remaining package too, even though the main screen
    // needs it.
    ABMgr::Instance()->UpdateBundleConfigData();
    EXPECT_EQ(open(), "none none none");
    EXPECT_EQ(TextOf(taken), "open") << "loaded assets stay valid";
}

TEST_F(PackageCache, ListsMissingPackagesAndRequestsThem) {
    const std::string hut = Bundle("hut.sceneobject"), wood = Bundle("wood.mat"),
                      scene = "assets/scene/field.scene";
    List({{hut, {wood}}, {wood, {}}, {scene, {wood}}});
    ABMgr& packages = *ABMgr::Instance();
    using Names = std::vector<std::string>;

    // The package itself comes first, then its dependencies.
    EXPECT_EQ(packages.GetTemplateUnfinishAssetBundles("Hut"), (Names{hut, wood}));
    EXPECT_FALSE(packages.SceneIsReady("Scene/Field"));
    Download(hut);
    EXPECT_EQ(packages.GetTemplateUnfinishAssetBundles("Hut"), Names{wood});
    // True means that something is still missing, here wood. Once both packages are there, the
    // same call gives false.
    EXPECT_TRUE(packages.CheckAssetDownloaded<engine::Template>("Hut"));
    Download(wood);
    EXPECT_TRUE(packages.TemplateIsReady("Hut"));
    EXPECT_FALSE(packages.CheckAssetDownloaded<engine::Template>("Hut"));
    EXPECT_TRUE(packages.SceneIsReady("Scene/Unknown"))
        << "it isn't in the bundle list, so it can't be downloaded";
    // Only hut and wood are on disk, as the scene package was never downloaded.
    EXPECT_EQ(packages.GetReadyNum({hut, wood, scene}), 2);
}

TEST_F(PackageCache, TestModeUsesShippedResourcesOnly) {
    ShipSettings("resversion = 1.0.0\nIsTestMode = 1");
    Ship("Names.text", "shipped");
    const std::string names = Bundle("names.text");
    List({{names, {}}, {Bundle("hut.sceneobject"), {}}});
    Download(names, {{"names", "downloaded"}});
    EXPECT_EQ(Load("Names"), "shipped");
    LoadAsync("Names");
    EXPECT_EQ(answer, "built in shipped");
    // Hut is listed but not downloaded. In test mode it counts as ready all the same, and nothing
    // is reported as missing.
    EXPECT_TRUE(ABMgr::Instance()->TemplateIsReady("Hut"));
    EXPECT_FALSE(ABMgr::Instance()->CheckAssetDownloaded<engine::Template>("Hut"));
    EXPECT_EQ(ABMgr::Instance()->GetReadyNum({names}), 1);
}

TEST_F(PackageCache, ReadsNoFileOutsideTheContentFolder) {
    const std::string names = Bundle("names.text"), outside = "../../outside.text";
    Download(names, {{"names", "downloaded"}});
    // The file really exists, at data/outside.text, so only its place outside the content folder
    // can make it unusable. Names fails with it, as it depends on that package.
    Download(outside);
    List({{names, {outside}}, {outside, {}}});
    EXPECT_EQ(Load("Names"), "none");
    EXPECT_FALSE(ABMgr::Instance()->GetReadyNum({outside}));
}
