#include "net/server_list.h"

#include "assets/update_settings.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "kit/net_world.h"
#include "sample_servers/http_server.h"

namespace {

struct Servers : NetWorld {
    int finished = 0;
    void SetUp() override {
        NetWorld::SetUp();
        CoreEntry::gEventMgr()->AddListener(GE_SERVERLIST_FINISH, [this](GameEvent, EventArg) { ++finished; });
    }
    ServerList& List() { return *ServerList::Instance(); }
};

constexpr const char* kDocument = R"(<?xml version="1.0"?>
<Root><!-- a comment -->
  <server>
    <a id="1" name="One" ip="10.0.0.1" port="9001" group="2" state="3" show="1" advice="1" param="x"/>
    <!-- another -->
    <b id="2" port="abc" show="true" param=""/> text
  </server>
  <other><c id="9"/></other>
  <group><g id="5" name="Five" show="1" param="y"/></group>
  <server><c/></server>
</Root>)";

TEST_F(Servers, AreReadFromTheDocument) {
    List().ReadServerList(kDocument);
    EXPECT_EQ(finished, 1);
    ASSERT_EQ(List().ServersList().size(), 3u);
    const ServerData& one = *List().ServersList()[0];
    EXPECT_EQ(one.id, 1);
    EXPECT_EQ(one.name, "One");
    EXPECT_EQ(one.ip, "10.0.0.1");
    EXPECT_EQ(one.port, 9001);
    EXPECT_EQ(one.group, 2);
    EXPECT_EQ(one.state, 3);
    EXPECT_TRUE(one.show && one.advice);
    EXPECT_EQ(one.param, "x");
    const ServerData& two = *List().ServersList()[1];
    EXPECT_EQ(two.port, 0);
    EXPECT_FALSE(two.show);
    EXPECT_EQ(two.param, "");
    EXPECT_EQ(List().ServersList()[2]->param, std::nullopt);
    ASSERT_EQ(List().ServerGroup().size(), 1u);
    EXPECT_EQ(List().ServerGroup()[0]->id, 5);
    EXPECT_EQ(List().ServerGroup()[0]->name, "Five");
    EXPECT_EQ(List().ServerGroup()[0]->param, "y");
    EXPECT_TRUE(List().ServerGroup()[0]->show);

    List().LoadServerList("");  // already loaded: only fires the event
    EXPECT_EQ(finished, 2);
    EXPECT_EQ(List().ServersList().size(), 3u);
}

TEST_F(Servers, MalformedDocumentsChangeNothing) {
    LogMgr::EnableLog = true;
    ExpectErrors(3);
    for (const char* text : {"", "<Root><server><a/></server>", "<Other/>"}) List().ReadServerList(text);
    LogMgr::EnableLog = false;
    EXPECT_FALSE(List().IsSuccess());
    EXPECT_TRUE(List().ServersList().empty());
    EXPECT_EQ(finished, 0);
}

TEST_F(Servers, AreDownloadedAgainAfterAFailure) {
    sample::HttpServer http;
    std::string settings = "ServerUrl = " + http.Url("/lists/");
    ShipFile("Data/UpSetting.text", CommonTools::TextDecode(settings));
    UpSetting::Instance()->ReLoadClientSettingData();
    List().LoadServerList("http://127.0.0.1:1/unused");
    auto tried = [&](int count) { return Until([&] { return http.Count("/lists/ServerList.xml") >= count; }); };
    ASSERT_TRUE(tried(2));
    const double before = realTime;
    ASSERT_TRUE(tried(4));
    EXPECT_GE(realTime - before, 4);  // the pause grows by a second with each attempt
    http.Handle("/lists/ServerList.xml", sample::HttpReply{.body = "<html>Log in to this network</html>"});
    ASSERT_TRUE(tried(7));
    http.Handle("/lists/ServerList.xml", sample::HttpReply{.body = kDocument});
    EXPECT_TRUE(Until([&] { return finished == 1; }));
    EXPECT_EQ(List().ServersList().size(), 3u);
    ExpectErrors(engine::LogCount(engine::LogKind::Error));  // each failed download logs an error
}

// After maintenance, players needn't restart the client.
TEST_F(Servers, AreLoadedAgainAfterAllWereClosed) {
    sample::HttpServer http;
    std::string settings = "ServerUrl = " + http.Url("/lists/");
    ShipFile("Data/UpSetting.text", CommonTools::TextDecode(settings));
    UpSetting::Instance()->ReLoadClientSettingData();
    for (int loads = 1; loads <= 4; ++loads) {
        const std::string server = loads < 3 ? R"(<a id="1" show="0"/>)" : R"(<a id="1" show="1"/>)";
        http.Handle("/lists/ServerList.xml",
                    sample::HttpReply{.body = "<Root><server>" + server + "</server></Root>"});
        List().LoadServerList("");
        ASSERT_TRUE(Until([&] { return finished == loads; }));
        ASSERT_EQ(List().ServersList().size(), 1u);
        EXPECT_EQ(List().ServersList()[0]->show, loads >= 3);
    }
    EXPECT_EQ(http.Count("/lists/ServerList.xml"), 3) << "open servers needn't be loaded again";
}

// One refused connection makes the client load the list again. The content server may be down by then.
TEST_F(Servers, StayKnownWhileTheContentServerIsDown) {
    sample::HttpServer http;
    std::string settings = "ServerUrl = " + http.Url("/lists/");
    ShipFile("Data/UpSetting.text", CommonTools::TextDecode(settings));
    UpSetting::Instance()->ReLoadClientSettingData();
    http.Handle("/lists/ServerList.xml", sample::HttpReply{.body = kDocument});
    List().LoadServerList("");
    ASSERT_TRUE(Until([&] { return finished == 1; }));
    http.Handle("/lists/ServerList.xml", sample::HttpReply{.status = 503});
    List().Distrust();
    List().LoadServerList("");
    EXPECT_TRUE(Until([&] { return finished == 2; }));
    EXPECT_EQ(List().ServersList().size(), 3u);
    http.Handle("/lists/ServerList.xml", sample::HttpReply{.body = kDocument});
    EXPECT_TRUE(Until([&] { return finished == 3; }));
    EXPECT_EQ(List().ServersList().size(), 3u);
    ExpectErrors(engine::LogCount(engine::LogKind::Error));
}

// On a slow network a download takes longer than the scripts wait before they load the list again.
TEST_F(Servers, AreReadFromADownloadThatOutlastsThePatienceOfTheScripts) {
    sample::HttpServer http;
    std::string settings = "ServerUrl = " + http.Url("/lists/");
    ShipFile("Data/UpSetting.text", CommonTools::TextDecode(settings));
    UpSetting::Instance()->ReLoadClientSettingData();
    std::atomic<int> requests = 0;
    http.Handle("/lists/ServerList.xml", [&](const sample::HttpRequest&) {
        const int own = ++requests;
        kit::WaitFor([&] { return requests >= own + 2; });
        return sample::HttpReply{.body = kDocument};
    });
    for (int loads = 1; loads <= 3; ++loads) {
        List().LoadServerList("");
        ASSERT_TRUE(Until([&] { return requests >= loads; }));
    }
    EXPECT_TRUE(Until([&] { return finished == 1; }));
    requests += 2;  // the other two answers arrive, too
    Step(1, 0.1);
    EXPECT_EQ(List().ServersList().size(), 3u);
}

}  // namespace
