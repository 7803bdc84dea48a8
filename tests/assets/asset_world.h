/*
 * Gives asset tests a world whose shipped resources and downloaded content both lie in one
 * temporary folder. Ship and ShipSettings fill the resources and redirect the asset service to
 * them, while Download and List fill the content folder that the package code reads.
 */
#pragma once
#include "assets/bundle_list.h"
#include "assets/update_settings.h"
#include "core/common_tools.h"
#include "engine/services/assets.h"
#include "engine/services/package.h"
#include "engine/services/paths.h"
#include "kit/temp_folder.h"
#include "kit/world.h"

// A world with an empty content folder and shipped resources of its own.
class AssetWorld : public World {
protected:
    void SetUp() override {
        World::SetUp();
        engine::Paths().persistentData = folder / "data";
        // The version must agree with the 1.0.0 in ContentFile, or downloads would land in a
        // folder that isn't read.
        ShipSettings("resversion = 1.0.0");
    }
    void TearDown() override {
        World::TearDown();
        // Paths and the asset folder are global and would otherwise still point into the temporary
        // folder after it is gone.
        engine::Paths() = {};
        engine::Assets::SetFolder("resources");
    }

    void Ship(const std::string& file, const std::string& text) {
        ASSERT_TRUE(engine::WriteFileAtomically(folder / "resources" / file, text));
        engine::Assets::SetFolder(folder / "resources");
    }
    void ShipSettings(const std::string& text) {
        engine::Bytes bytes(text.begin(), text.end());
        // Decoding plain text serves as encoding here, as the settings file is stored in encoded
        // form.
        CommonTools::TextDecode(bytes);
        Ship("Data/UpSetting.text", {bytes.begin(), bytes.end()});
    }

    std::filesystem::path ContentFile(const std::string& bundle) { return folder / "data/1.0.0/Out" / bundle; }
    // Writes a package with text assets into the content folder, as the update would.
    void Download(const std::string& bundle, const std::vector<std::pair<std::string, std::string>>& assets = {}) {
        engine::PackageWriter writer;
        for (auto& [name, text] : assets) writer.Add(name, engine::AssetKind::Text, {text.begin(), text.end()});
        ASSERT_TRUE(engine::WriteFileAtomically(ContentFile(bundle), writer.Finish()));
    }
    void List(const std::vector<AssetBundleConfigSimple>& bundles) {
        std::filesystem::create_directories(ContentFile(""));
        JsonTool::SaveABConfig(ContentFile("ABList"), bundles, false);
    }

    kit::TempFolder folder;
};
