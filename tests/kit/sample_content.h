#pragma once
#include <cstdlib>

#include "kit/client.h"
#include "kit/project_file.h"
#include "lua/script_fn.h"

// The sample content with its scripts running, or the folder that the environment variable CONTENT names:
// designers check theirs that way (scripts/check_content.sh).
class SampleContent : public Client {
protected:
    void SetUp() override {
        Client::SetUp();
        engine::Assets::SetFolder(Resources());
        CommonTools::textEncode = false;  // as in host.settings
        ScriptGlobals();
    }
    // Errors in the log are mistakes of the content, too.
    void TearDown() override {
        for (const engine::LogEntry& entry : log)
            if (entry.kind != engine::LogKind::Log && entry.kind != engine::LogKind::Warning) {
                mistakes.push_back(entry.text);
                ExpectErrors(1);
            }
        std::string lines;
        for (const std::string& mistake : mistakes) lines += "\n" + mistake;
        if (!lines.empty()) ADD_FAILURE() << lines.substr(1);
        Client::TearDown();
        CommonTools::textEncode = true;
    }
    static std::filesystem::path Resources() {
        const char* other = std::getenv("CONTENT");
        return other ? std::filesystem::path(other) : kit::ProjectFile("resources");
    }

    std::vector<std::string> mistakes;  // fail the test; each line names its place
};
