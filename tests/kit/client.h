#pragma once
#include <fstream>

#include "core/common_tools.h"
#include "engine/services/assets.h"
#include "engine/services/device.h"
#include "engine/services/paths.h"
#include "engine/services/prefs.h"
#include "kit/project_file.h"
#include "kit/temp_folder.h"
#include "kit/world.h"

// A client with its own settings, preferences and saved files.
class Client : public World {
protected:
    void SetUp() override {
        World::SetUp();
        engine::Paths().persistentData = folder_ / "saved";
        engine::Prefs::Forget();
        Ship("", "");
    }
    void TearDown() override {
        World::TearDown();
        engine::Paths() = {};
        engine::Prefs::Forget();
        engine::Device() = {};
        engine::Assets::SetFolder("resources");
    }
    // Writes both settings files, encoded as when shipped, unless `textEncode` is false.
    void Ship(const std::string& settings, const std::string& updateSettings = {}) {
        std::string common = settings, update = "resversion = 1.0.0\n" + updateSettings;
        ShipFile("Data/CommonSetting.text", CommonTools::TextDecode(common));
        ShipFile("Data/UpSetting.text", CommonTools::TextDecode(update));
    }
    void ShipScript(const std::string& entry) {
        ShipFile("Lua/main.lua", entry);
        ShipFile("Lua/Dispose.lua", "");
    }
    void ShipFile(const std::string& path, const std::string& content) {
        std::filesystem::create_directories((folder_ / path).parent_path());
        std::ofstream(folder_ / path) << content;
        engine::Assets::SetFolder(folder_.Path());
    }
    void ShipSample(const std::filesystem::path& path) {  // a file or folder of the sample content
        std::filesystem::create_directories((folder_ / path).parent_path());
        using Options = std::filesystem::copy_options;
        std::filesystem::copy(kit::ProjectFile("resources") / path, folder_ / path,
                              Options::recursive | Options::overwrite_existing);
        engine::Assets::SetFolder(folder_.Path());
    }
    const std::filesystem::path& Folder() const { return folder_.Path(); }

private:
    kit::TempFolder folder_;
};
