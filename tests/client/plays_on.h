#pragma once
#include "assets/resource_publisher.h"
#include "client/play.h"
#include "engine/interface/widgets.h"
#include "sample_servers/http_server.h"
#include "script/config/config_data_mgr.h"
#include "ui/panels/panel_mgr.h"

// After each failure, the player must be able to play on without restarting the client.
struct PlaysOn : Play {
    void LeaveTheGame() {
        ClearLog();
        PanelBase* main = MainPanelMgr::Instance()->GetPanel("UIMain");
        if (!main) return;
        main->node()->Child("Menu")->Get<engine::Button>()->Click();
        main->node()->Child("Menu/Entries/Leave")->Get<engine::Button>()->Click();
        const PanelBase* question = MainPanelMgr::Instance()->GetPanel("UICommonTk");
        question->node()->Child("Frame/Ok")->Get<engine::Button>()->Click();
    }
    // Changes the list of game servers. The client reads the new one when it loads the list again.
    void PublishServers(std::string_view from, std::string_view to) {
        Replace("Data/ServerList.xml", from, to);
        engine::Assets::SetFolder(folder / "resources");  // clears the cache
    }
    // Disturbs the next call of a method of the phone's channel (its app store). `how`: 0 no answer, 1 refusal,
    // 2 exception. Later calls are answered as before.
    void DisturbChannel(const std::string& method, int how) {
        static const std::map<std::string, std::string> kAnswers{
            {"doInit", "InitCallback"}, {"doLogin", "LoginCallback"}, {"doLogout", "LogoutCallback"}};
        auto& answer = dynamic_cast<engine::AnsweringHost&>(engine::Host()).answers[method];
        disturbed = false;
        answer = [this, method, how, accept = answer](const engine::HostValues& args) {
            if (std::exchange(disturbed, true)) return accept(args);
            if (how == 2) throw std::runtime_error("the channel is busy");
            if (how == 1) engine::SendFromHost("ThirdPartyObj", kAnswers.at(method), R"({"re":0})");
            return engine::HostValue();
        };
    }
    bool disturbed = false;  // the disturbed call was made
};

// The installed application has only settings, the first scenes and the panels. It must download everything else,
// so no shipped file can replace a missing download.
class Downloaded : public PlaysOn {
protected:
    static constexpr const char* kOut = "data/1.0.0/Out";

    void SetUp() override {
        PlaysOn::SetUp();
        Stop();
        fs::rename(folder / "resources", folder / "newer");
        for (const char* kept : {"Data/UpSetting.text", "Data/InterfaceTexts.json", "Data/CommonSetting.text",
                                 "Scene/VRN_SceneStart.scene", "Scene/allMap/ui", "UI"}) {
            fs::create_directories((folder / "resources" / kept).parent_path());
            fs::copy(folder / "newer" / kept, folder / "resources" / kept, fs::copy_options::recursive);
        }
        Replace("Data/UpSetting.text", "http://127.0.0.1:18080/", content.Url());
        Replace("Data/UpSetting.text", "IsTestMode = 1", "IsTestMode = 0");
        Publish();
        content.ServeFolder(folder / "server");
        Start();
    }
    void Publish() {
        ResourcePublisher{folder / "newer", folder / "packages", folder / "server", 16 << 10, duringPlay}
            .Publish();
    }
    void ChangeContent(const char* file, std::string_view from, std::string_view to) {
        std::string text = engine::ReadFile(folder / "newer" / file).value();
        ASSERT_NE(text.rfind(from), text.npos) << from;
        engine::WriteFileAtomically(folder / "newer" / file, text.replace(text.rfind(from), from.size(), to));
    }
    static std::string MapName() {
        return ConfigDataMgr::Instance()->Map().GetMapConfig(kQingyun).GetOr<std::string>("name");
    }
    // Deletes a folder. Tries again until it succeeds, because the running client may create files in it
    // meanwhile.
    void Remove(const fs::path& name) {
        for (std::error_code ignored; fs::exists(folder / name);) fs::remove_all(folder / name, ignored);
    }
    // Like `Play::Until`, but waits for at least 20 seconds of real time: on a busy machine, downloads are much
    // slower than the test's clock.
    template <class F>
    bool Until(F&& done, double seconds) {
        const auto patience = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        do {
            if (PlaysOn::Until(done, seconds)) return true;
        } while (std::chrono::steady_clock::now() < patience);
        return false;
    }
    bool Plays() {
        return Until([&] { return Body().map && IsInMap(Body().map); }, 200);
    }
    std::vector<fs::path> Packages() {
        std::vector<fs::path> files;
        for (const auto& entry : fs::recursive_directory_iterator(folder / kOut / "assets"))
            if (entry.is_regular_file()) files.push_back(entry.path());
        std::ranges::sort(files);
        return files;
    }
    void ExpectTold() { ExpectErrors(int(std::ranges::count_if(log, IsError))); }

    // Makes the content server refuse the packets that clients download during play, or offer them again.
    void Hold(bool held) {
        for (const auto& entry : fs::directory_iterator(folder / "server/Assets/Android")) {
            const std::string packet = entry.path().filename();
            if (!packet.starts_with("base-0-1")) continue;
            if (held)
                content.Handle("/Assets/Android/" + packet, sample::HttpReply{.status = 503});
            else
                content.Handle("/Assets/Android/" + packet, sample::HttpServer::Handler());
        }
    }

    const char* duringPlay = "Scene/allMap/field/ridge";
    sample::HttpServer content;
};
