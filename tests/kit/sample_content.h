#pragma once
#include <cstdlib>
#include <cstring>

#include "engine/services/files.h"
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
        if (!ScriptGlobals().GetOr<LuaFunction>("InitGame"))
            FAIL() << "The scripts don't start, because Lua/main.lua doesn't define the function InitGame. Correct "
                      "this first.";
    }
    void TearDown() override {
        if (const std::string report = Report(); !report.empty()) ADD_FAILURE() << report;
        if (HasFatalFailure()) engine::ResetWorld();  // scripts that didn't start can't end without errors
        ClearLog();
        Client::TearDown();
        CommonTools::textEncode = true;
    }
    // Returns the mistakes that were found so far, one per line. Errors in the log are mistakes of the content,
    // too. They come first: a table that can't be read explains many of the others.
    std::string Report() const {
        std::string lines;
        for (const engine::LogEntry& entry : log)
            if (entry.kind != engine::LogKind::Log && entry.kind != engine::LogKind::Warning)
                lines += entry.text + "\n";
        for (const std::string& mistake : mistakes) lines += mistake + "\n";
        return lines;
    }
    static std::filesystem::path Resources() {
        const char* other = std::getenv("CONTENT");
        return other ? std::filesystem::path(other) : kit::ProjectFile("resources");
    }

    std::vector<std::string> mistakes;  // fail the test; each line names its place
};

// A change of the samples, and all that the checks should then report: "" when the change is no mistake. Without
// `wrong` the file is deleted.
struct Change {
    const char *file, *right, *wrong, *report;
    friend void PrintTo(const Change& change, std::ostream* out) { *out << change.report; }
};

template <class Checks>
class WithChange : public Checks, public testing::WithParamInterface<Change> {
protected:
    void SetUp() override {
        std::filesystem::copy(kit::ProjectFile("resources"), copy_.Path(),
                              std::filesystem::copy_options::recursive);
        const std::filesystem::path file = copy_ / this->GetParam().file;
        std::string text = engine::ReadFile(file).value();
        const std::size_t place = text.find(this->GetParam().right);
        ASSERT_NE(place, text.npos) << this->GetParam().right;
        if (!this->GetParam().wrong)
            std::filesystem::remove(file);
        else
            engine::WriteFileAtomically(
                file, text.replace(place, std::strlen(this->GetParam().right), this->GetParam().wrong));
        ::setenv("CONTENT", copy_.Path().c_str(), 1);
        Checks::SetUp();
    }
    void TearDown() override {
        const std::string report = this->GetParam().report;
        EXPECT_EQ(this->Report(), report.empty() ? "" : report + "\n");
        this->mistakes.clear();
        this->ClearLog();
        Checks::TearDown();
        ::unsetenv("CONTENT");
    }

private:
    kit::TempFolder copy_;
};
