#pragma once
#include <algorithm>
#include <filesystem>

#include "engine/objects/post.h"
#include "engine/services/assets.h"
#include "engine/services/files.h"
#include "engine/services/host_bridge.h"
#include "engine/services/paths.h"
#include "engine/services/prefs.h"
#include "kit/project_file.h"
#include "kit/temp_folder.h"
#include "kit/world.h"
#include "start/client.h"

namespace fs = std::filesystem;

// Runs the whole client, which is installed with a copy of the sample game's content. Tests can change this copy.
class Installed : public World {
protected:
    explicit Installed(const fs::path& game = kit::ProjectFile("resources")) {
        fs::copy(game, folder / "resources", fs::copy_options::recursive);
    }
    void TearDown() override {
        World::TearDown();
        engine::SetHost(nullptr);
        engine::DropPosted();
        engine::Paths() = {};
        engine::Prefs::Forget();
        engine::Assets::SetFolder("resources");
    }
    // Without an account, the client logs in with the last one.
    void Start(const std::string& account = "") {
        StartClient({.resources = folder / "resources",
                     .data = folder / "data",
                     .host = kit::ProjectFile("host.settings"),
                     .account = account});
    }
    virtual void Stop() {
        engine::ResetWorld();
        engine::ResetSingles();
        engine::DropPosted();
    }
    void Restart() {
        Stop();
        Start();
    }
    // Changes a file of the installed content, or of another copy in `folder`.
    void Replace(const char* file, std::string_view from, std::string_view to, const char* copy = "resources") {
        const fs::path path = folder / copy / file;
        std::string text = engine::ReadFile(path).value();
        ASSERT_NE(text.find(from), text.npos) << file;
        ASSERT_TRUE(engine::WriteFileAtomically(path, text.replace(text.find(from), from.size(), to)));
    }
    bool Told(std::string_view line) {
        return std::ranges::any_of(log, [&](const auto& entry) { return entry.text.find(line) != line.npos; });
    }
    static bool IsError(const engine::LogEntry& entry) {
        return entry.kind != engine::LogKind::Log && entry.kind != engine::LogKind::Warning;
    }

    kit::TempFolder folder;
};
