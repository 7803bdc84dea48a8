#include <netinet/in.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <random>

#include "core/game_event.h"
#include "core/ui_util.h"
#include "engine/services/host_bridge.h"
#include "kit/net_world.h"
#include "messages/account.h"

namespace {

using sample::Bytes;

struct Connection : NetWorld {
    std::vector<bool> outcomes;
    int closes = 0;

    void Listen() {
        Net().addConnectCB(
            [this](bool success, const std::shared_ptr<IPEndPoint>&) { outcomes.push_back(success); });
        Net().addConnectCloseCB([this] { ++closes; });
    }
    int Hear(GameEvent ge) {
        auto& count = heard.emplace_back(std::make_shared<int>(0));
        CoreEntry::gEventMgr()->AddListener(ge, [count](GameEvent, EventArg) { ++*count; });
        return int(heard.size()) - 1;
    }
    bool Received(i16 cmd, int count = 1) {
        return Until([&] { return server.Count(cmd) >= count; });
    }
    // Waits until the client has received all that the server has sent on this connection. Runs no frames, so that
    // the messages stay queued. Only heartbeats are handled without a frame: the answer to one shows that the
    // messages before it have arrived, too.
    void WaitForQueuedMessages() {
        Net().AddHearBeatDelay(-1);
        server.Send(MsgData_sHeartBeat::kId, MsgData_sHeartBeat());
        ASSERT_TRUE(kit::WaitFor([&] { return Net().HearBeatDelay().back() != -1; }));
    }

    // Connects to a server that doesn't read, and sends until the buffers of both sockets are full: the sender's
    // thread then waits. Returns the server's socket.
    int ConnectAndFillBuffers() {
        const sample::Listener listener;
        const int small = 4 << 10;
        ::setsockopt(listener.fd(), SOL_SOCKET, SO_RCVBUF, &small, sizeof small);
        Net().connect(NetMgr::game, "127.0.0.1", listener.port());
        EXPECT_TRUE(Until([&] { return Net().IsNetConnectted(); }));
        Step(0.1, 0.1);  // lets the connection's threads start
        const int peer = ::accept(listener.fd(), nullptr, nullptr);
        for (int i = 0; i < 60; ++i) Net().send(100, Noise());
        pollfd client{OtherEnd(peer), POLLOUT, 0};
        EXPECT_TRUE(kit::WaitFor([&] { return ::poll(&client, 1, 0) == 0; }));
        return peer;
    }
    // Returns this process's socket at the other end of the connection.
    static int OtherEnd(int socket) {
        const auto port = [](auto& ask, int of) {
            sockaddr_in address{};
            socklen_t size = sizeof address;
            return ask(of, reinterpret_cast<sockaddr*>(&address), &size) == 0 ? address.sin_port : 0;
        };
        int other = 0;
        while (port(::getsockname, other) != port(::getpeername, socket)) ++other;
        return other;
    }
    struct Noise : MsgData {
        void pack(NetWriteBuffer& out) const override {
            std::minstd_rand random;
            for (int i = 0; i < 1250; ++i) out.WriteInt32(i32(random()));
        }
    };

    std::vector<std::shared_ptr<int>> heard;
};

TEST_F(Connection, SendsAndReceives) {
    const int crossed = Hear(GE_CC_CrossConnect);
    Net().connect(NetMgr::game, "localhost", server.Port());
    EXPECT_EQ(Net().getSettedHost(), "127.0.0.1");
    Listen();
    ASSERT_TRUE(Until([&] { return !outcomes.empty(); }));
    EXPECT_EQ(outcomes, std::vector<bool>{true});
    EXPECT_EQ(*heard[crossed], 1);
    EXPECT_EQ(ScriptGlobals().Get<int>("registered"), 1);

    i32 entered = 0;
    Net().bindMsgHandler(MsgData_sEnterGame::kId, [&](const std::shared_ptr<MsgData>& msg) {
        entered = dynamic_cast<MsgData_sEnterGame&>(*msg).ResultCode;
    });
    MsgData_cLogout record;
    record.AccountGUID = 77;
    Net().send(MsgData_cLogout::kId, record);
    Net().send(MsgData_cLogout::kId);
    // The outer table's Pack sends another message while it writes its own.
    ScriptGlobals().Set("net", &Net());
    LuaMgr::DoString(R"(
        inner = {Pack = function(self, out) out:WriteInt32(5) end}
        outer = {Pack = function(self, out) out:WriteInt32(1) net:send(102, inner) out:WriteInt32(2) end}
        net:send(101, outer)
        CommonTools.SendLuaRequest(105, inner)
        net:send(103, nil))");
    EXPECT_ANY_THROW(LuaMgr::DoString("net:send(104, {})"));
    ASSERT_TRUE(Received(103));
    const auto requests = server.Requests();
    ASSERT_EQ(requests.size(), 6u);
    EXPECT_EQ(requests[0].body, sample::Pack(record));
    EXPECT_TRUE(requests[1].body.empty());
    EXPECT_EQ(requests[2].body, (Bytes{5, 0, 0, 0}));
    EXPECT_EQ(requests[3].body, (Bytes{1, 0, 0, 0, 2, 0, 0, 0}));
    EXPECT_EQ(requests[4].body, requests[2].body);
    for (int i = 0; i < 6; ++i) {
        EXPECT_TRUE(requests[i].sound);
        EXPECT_EQ(requests[i].index, i + 1);
    }

    server.SendFrame({{MsgData_sEnterGame::kId, {3, 0, 0, 0}}, {7902, {4, 0, 0, 0}}});
    ASSERT_TRUE(Until([&] { return ScriptGlobals().GetPath<LuaTable>("got").Count() == 1; }));
    EXPECT_EQ(entered, 3);
}

TEST_F(Connection, ReachesServersWithIPv6Addresses) {
    const int listener = ::socket(AF_INET6, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in6 address{};
    address.sin6_family = AF_INET6;
    address.sin6_addr = in6addr_loopback;
    socklen_t size = sizeof address;
    auto* const raw = reinterpret_cast<sockaddr*>(&address);
    const bool hasIPv6 =
        !::bind(listener, raw, size) && !::listen(listener, 2) && !::getsockname(listener, raw, &size);
    // The server's own IPv6 address, then one by which the phone replaces an IPv4 address.
    for (const auto& [host, answer] : {std::pair{"::1", "::1&&ipv4"}, {"127.0.0.1", "::1&&ipv6"}}) {
        if (!hasIPv6) break;
        auto phone = std::make_unique<engine::RecordingHost>();
        phone->answers["GetIPv6"] = [text = std::string(answer)](const engine::HostValues&) {
            return engine::HostValue(text);
        };
        engine::SetHost(std::move(phone));
        Net().connect(NetMgr::game, host, ntohs(address.sin6_port));
        EXPECT_TRUE(Until([&] { return Net().IsNetConnectted(); })) << host;
        Net().forceClose();
    }
    engine::SetHost(nullptr);
    ::close(listener);
    if (!hasIPv6) GTEST_SKIP() << "this machine has no IPv6";
}

TEST_F(Connection, TriesTwiceThenReportsTheFailure) {
    const int closed = [] { return sample::GameServer().Port(); }();
    Net().connect(NetMgr::login, "127.0.0.1", closed);
    Listen();
    ExpectErrors(2);
    ASSERT_TRUE(Until([&] { return !outcomes.empty(); }));
    Step(1, 0.1);
    EXPECT_EQ(outcomes, std::vector<bool>{false});
    EXPECT_EQ(Tips(),
              "Connect error:Connection refused|Connect error:Connection refused|"
              "===== connect server failed !!! 0 address:127.0.0.1:" +
                  std::to_string(closed) + "|");
    EXPECT_THROW(Net().connect(NetMgr::login, "no.such.host.invalid", 1), engine::SocketError);
}

TEST_F(Connection, ReportsAFailureWhenNoFileHandlesAreLeft) {
    Net().connect(NetMgr::login, "127.0.0.1", server.Port());
    Listen();
    rlimit before;
    getrlimit(RLIMIT_NOFILE, &before);
    const rlimit none{0, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    for (int i = 0; i < 10; ++i) Step(0.1, 0.1);
    setrlimit(RLIMIT_NOFILE, &before);
    EXPECT_EQ(outcomes, std::vector<bool>{false});
}

TEST_F(Connection, HandlesEveryMessageOfAFlood) {
    constexpr int kFlood = 130000;
    Connect();
    Listen();
    int handled = 0;
    Net().bindMsgHandler(MsgData_sEnterGame::kId, [&](const std::shared_ptr<MsgData>&) { ++handled; });
    const Bytes packet = sample::GameServer::Packet(MsgData_sEnterGame::kId, {0, 0, 0, 0});
    Bytes flood;
    for (int i = 0; i < kFlood; ++i) flood.insert(flood.end(), packet.begin(), packet.end());
    std::thread sender([&] { server.SendRaw(flood); });
    for (int idle = 0; handled < kFlood && closes == 0 && idle < 5000;) {
        const int before = handled;
        Step(0.1, 0.1);
        if (handled > before) continue;
        ++idle;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    sender.join();
    EXPECT_EQ(handled, kFlood);
    EXPECT_EQ(closes, 0);
}

TEST_F(Connection, EndsAnAttemptAfterTenSeconds) {
    // A listener whose queue is full doesn't answer new connections.
    const sample::Listener full(0, 0);
    engine::TcpSocket first;
    first.Connect("127.0.0.1", full.port());

    engine::Clock::SetScale(1);
    Net().connect(NetMgr::login, "127.0.0.1", full.port());
    Listen();
    Step(10, 0.5);
    EXPECT_EQ(Tips(), "");
    Step(1, 0.5);
    EXPECT_EQ(Tips(), " Time out:|");
    Step(13, 0.5);
    EXPECT_TRUE(outcomes == std::vector<bool>{false});
}

TEST_F(Connection, ReportsOnceThatTheServerHasClosedIt) {
    Connect();
    Listen();
    MsgData_sCloseLink close;
    close.m_i4reason = 4;
    server.Send(MsgData_sCloseLink::kId, close);
    close.m_i4reason = 12;
    server.Send(MsgData_sCloseLink::kId, close);
    ASSERT_TRUE(Until([&] { return closes > 0; }));
    Step(1, 0.1);
    EXPECT_EQ(closes, 1);
    EXPECT_FALSE(Net().IsNetConnectted());
    EXPECT_EQ(VRN_NetReconnect::CloseReason, 12);

    // After a lost connection, handlers and callbacks stay in place for the next one.
    int calls = 0;
    Net().bindMsgHandler(MsgData_sEnterGame::kId, [&](const std::shared_ptr<MsgData>&) { ++calls; });
    Net().bindMsgExHandler(MsgData_sLogin::kId, [](const std::shared_ptr<NetReadBuffer>&) {});
    Connect();
    EXPECT_EQ(outcomes.size(), 1u);
    server.Send(MsgData_sEnterGame::kId, MsgData_sEnterGame());
    EXPECT_TRUE(Until([&] { return calls == 1; }));
    // Connecting while a connection is open removes them.
    Connect();
    EXPECT_EQ(outcomes.size(), 1u);
    EXPECT_TRUE(
        Net().bindMsgHandler(MsgData_sEnterGame::kId, [&](const std::shared_ptr<MsgData>&) { calls += 10; }));
    EXPECT_TRUE(Net().bindMsgExHandler(MsgData_sLogin::kId, [](const std::shared_ptr<NetReadBuffer>&) {}));
    server.Send(MsgData_sEnterGame::kId, MsgData_sEnterGame());
    EXPECT_TRUE(Until([&] { return calls == 11; }));
    server.Send(MsgData_sCloseLink::kId, close);
    EXPECT_TRUE(Until([&] { return !Net().IsNetConnectted(); }));
    EXPECT_EQ(closes, 1);
}

// When a connection is lost, the system still holds unsent data. It must not arrive at the server after the next
// login.
TEST_F(Connection, DropsUnsentDataWhenItIsLost) {
    for (const bool isLost : {true, false}) {
        const int peer = ConnectAndFillBuffers();
        if (isLost) {
            const Bytes close =
                sample::GameServer::Packet(MsgData_sCloseLink::kId, sample::Pack(MsgData_sCloseLink()));
            EXPECT_EQ(::write(peer, close.data(), close.size()), ssize_t(close.size()));
            ASSERT_TRUE(Until([&] { return !Net().IsNetConnectted(); }));
        }
        Net().forceClose();
        char block[65536];
        ssize_t count = 1;
        while (count > 0) count = ::read(peer, block, sizeof block);
        EXPECT_EQ(count, isLost ? -1 : 0);  // -1: reset, 0: closed normally
        ::close(peer);
    }
}

TEST_F(Connection, ClosesQuicklyEvenIfTheServerNeverReads) {
    const auto begin = std::chrono::steady_clock::now();
    const int peer = ConnectAndFillBuffers();
    Net().disconnect();
    // After ten seconds the sender gives up by itself.
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(10));
    ::close(peer);
}

TEST_F(Connection, IgnoresTheCloseMessageOfAnEarlierConnection) {
    Connect();
    server.Send(MsgData_sCloseLink::kId, MsgData_sCloseLink());
    WaitForQueuedMessages();
    Net().forceClose();
    Connect();
    Step(1, 0.1);
    EXPECT_TRUE(Net().IsNetConnectted());

    // A handler connects to another server. The old server's close message follows in the same frame.
    Net().bindMsgHandler(MsgData_sEnterGame::kId, [&](const std::shared_ptr<MsgData>&) {
        Net().connect(NetMgr::game, "127.0.0.1", server.Port());
    });
    const int before = server.Connections();
    server.SendFrame(
        {{MsgData_sEnterGame::kId, {0, 0, 0, 0}}, {MsgData_sCloseLink::kId, sample::Pack(MsgData_sCloseLink())}});
    ASSERT_TRUE(Until([&] { return server.Connections() > before; }));
    WaitForLink(before);
    Step(1, 0.1);
    EXPECT_TRUE(Net().IsNetConnectted());
}

TEST_F(Connection, DropsMessagesForARoleThatHasLoggedOut) {
    std::string heard;
    const auto connect = [&] {
        const int before = server.Connections();
        Net().connect(NetMgr::game, "127.0.0.1", server.Port());
        // Bound before the first frame, which handles the messages that are still queued.
        Net().unbindMsgHandler(MsgData_sEnterGame::kId);
        Net().bindMsgHandler(MsgData_sEnterGame::kId, [&](const std::shared_ptr<MsgData>& msg) {
            heard += std::to_string(dynamic_cast<MsgData_sEnterGame&>(*msg).ResultCode);
        });
        WaitForLink(before);
    };
    const auto send = [&](int code) {
        MsgData_sEnterGame message;
        message.ResultCode = code;
        server.Send(message.kId, message);
        WaitForQueuedMessages();
    };
    connect();
    send(1);
    Net().forceClose();
    connect();  // continues the same login
    Step(1, 0.1);
    EXPECT_EQ(heard, "1");

    send(2);
    Net().ResetLoginStaus();
    send(3);
    Step(1, 0.1);
    EXPECT_EQ(heard, "1");
    server.Send(MsgData_sLogin::kId, MsgData_sLogin());  // the next login uses the same connection
    send(4);
    Step(1, 0.1);
    EXPECT_EQ(heard, "14");

    send(5);
    Net().ResetLoginStaus();
    send(6);
    connect();  // this time the next login uses a new connection
    Step(1, 0.1);
    send(7);
    Step(1, 0.1);
    EXPECT_EQ(heard, "147");
}

TEST_F(Connection, ClosesAfterInvalidData) {
    Connect();
    Listen();
    ExpectErrors(1);
    VRN_NetReconnect::CloseReason = 12;  // from an earlier connection
    server.SendRaw(Bytes(100, 0xFF));
    EXPECT_TRUE(Until([&] { return closes == 1; }));
    EXPECT_FALSE(Net().IsNetConnectted());
    EXPECT_EQ(VRN_NetReconnect::CloseReason, VRN_NetReconnect::Unreadable);
}

TEST_F(Connection, EndsWithTheFirstWriteThatFails) {
    Connect();
    const int errors = Hear(GE_CONNECT_IOError);
    server.Cut();
    EXPECT_TRUE(Until([&] {
        Net().send(MsgData_cLogout::kId);
        return !Net().IsNetConnectted();
    }));
    Step(1, 0.1);
    EXPECT_EQ(*heard[errors], 1);
    EXPECT_EQ(VRN_NetReconnect::CloseReason, -1);
    ExpectErrors(1);

    const i32 broken = Net().Link();
    Connect();
    Fire(GE_CONNECT_IOError, broken);  // told late
    EXPECT_TRUE(Net().IsNetConnectted());
}

TEST_F(Connection, NeverSendsOldRequestsToTheNextServer) {
    Net().connect(NetMgr::login, "127.0.0.1", server.Port());
    Net().send(100);  // queued until the client is connected to the login server
    ASSERT_TRUE(Received(100));
    Net().send(100);
    ASSERT_TRUE(Received(100, 2));
    EXPECT_EQ(server.Requests().front().index, 1);
    EXPECT_EQ(server.Requests().back().index, 2);

    Net().connect(NetMgr::game, "127.0.0.1", server.Port());
    Net().send(101);  // dropped, because the client isn't connected yet
    ASSERT_TRUE(Until([&] { return Net().IsNetConnectted(); }));
    Net().send(102);  // the sender hasn't started yet
    Net().forceClose();
    Connect();
    Net().send(103);
    ASSERT_TRUE(Received(103));
    EXPECT_EQ(server.Count(101) + server.Count(102), 0);
    EXPECT_EQ(server.Requests().back().index, 1);
}

// ---- heartbeat

struct HeartBeats : Connection {
    void Start(const std::string& settings) {
        Settings(settings);
        Step();
        Connect();
        engine::Clock::SetScale(1);
        NetMgr::HeartTick = true;
    }
};

TEST_F(HeartBeats, AreSentFiveSecondsAfterTheLastAnswer) {
    // The first answer takes a millisecond, the second one two, and so on.
    server.Handle(MsgData_cHeartBeat::kId, [this](const sample::GameRequest& request) {
        wallTicks += server.Count(request.cmd) * 10000;
        server.SendTo(request.connection, MsgData_sHeartBeat::kId, MsgData_sHeartBeat());
    });
    // Runs no frames, so that game time stops until the answer has arrived.
    const auto isAnswered = [&](int beat) {
        return kit::WaitFor([&] {
            const std::vector<i32> delays = Net().HearBeatDelay();
            return !delays.empty() && delays.back() == beat;
        });
    };
    Start("HEART_BEAT_GAP = 5\nHEART_BEAT_TIMEOUT = 10\nHEART_BEAT_LOST_MAX = 3\nHEART_BEAT_CHECK = 1");
    Step();
    for (int beats = 1; beats <= 7; ++beats) {
        ASSERT_TRUE(isAnswered(beats));
        ASSERT_EQ(server.Count(MsgData_cHeartBeat::kId), beats);
        EXPECT_NEAR(double(sample::Unpack<MsgData_cHeartBeat>(server.Requests().back().body).Time),
                    double(UiUtil::GetNowTimeStamp()), 1);
        Step(4.9, 0.1);
        EXPECT_EQ(server.Count(MsgData_cHeartBeat::kId), beats);
        Step(0.2, 0.1);
    }
    ASSERT_TRUE(isAnswered(8));
    EXPECT_EQ(Net().HearBeatDelay(), (std::vector{4, 5, 6, 7, 8}));
}

TEST_F(HeartBeats, EndTheConnectionAfterThreeMissingAnswers) {
    server.answersHeartBeats = false;
    Start("HEART_BEAT_GAP = 5\nHEART_BEAT_TIMEOUT = 10\nHEART_BEAT_LOST_MAX = 3\nHEART_BEAT_CHECK = 1");
    Listen();
    Step(30, 0.1);
    EXPECT_TRUE(Net().IsNetConnectted());
    Step(1, 0.1);
    EXPECT_FALSE(Net().IsNetConnectted());
    EXPECT_EQ(VRN_NetReconnect::CloseReason, -1);
    EXPECT_EQ(closes, 0);
    Net().OnReceiveHearBeat(0);  // too late
    Step(30, 0.1);
    EXPECT_TRUE(Net().HearBeatDelay().empty());
    EXPECT_LE(server.Count(MsgData_cHeartBeat::kId), 3);

    server.answersHeartBeats = true;
    engine::Clock::SetScale(0.02f);
    Connect();
    EXPECT_TRUE(Until([&] { return !Net().HearBeatDelay().empty(); })) << "the next connection sends them again";
}

// After a long frame, such as the load of a map, the answer is queued behind other messages.
TEST_F(HeartBeats, KeepTheConnectionWhileMessagesAreUnhandled) {
    server.answersHeartBeats = false;
    Start("HEART_BEAT_GAP = 5\nHEART_BEAT_TIMEOUT = 10\nHEART_BEAT_LOST_MAX = 1\nHEART_BEAT_CHECK = 1");
    Step(0.1, 0.1);
    server.SendFrame(std::vector<sample::GameMessage>(200, {MsgData_sEnterGame::kId, {0, 0, 0, 0}}));
    ASSERT_TRUE(kit::WaitFor([&] { return Net().Reconnect()->netClientThread->Waiting(); }));
    Step(15, 15);
    Step(9, 0.1);
    EXPECT_TRUE(Net().IsNetConnectted());
    Step(2, 0.1);
    EXPECT_FALSE(Net().IsNetConnectted());
}

// On a weak network, some answers get lost in the course of hours.
TEST_F(HeartBeats, KeepTheConnectionWhileSomeAnswersArrive) {
    server.Handle(MsgData_cHeartBeat::kId, [this](const sample::GameRequest& request) {
        if (server.Count(request.cmd) % 3 == 1)
            server.SendTo(request.connection, MsgData_sHeartBeat::kId, MsgData_sHeartBeat());
    });
    Start("HEART_BEAT_GAP = 5\nHEART_BEAT_TIMEOUT = 10\nHEART_BEAT_LOST_MAX = 3\nHEART_BEAT_CHECK = 1");
    Step();
    for (int answers = 1; answers <= 4; ++answers) {
        ASSERT_TRUE(kit::WaitFor([&] { return int(Net().HearBeatDelay().size()) == answers; }));
        Step(26, 0.1);
        ASSERT_TRUE(Net().IsNetConnectted()) << answers;
    }
}

// Confirms requests that must not get lost.
TEST_F(HeartBeats, AnswerAProbeAtOnce) {
    Start("HEART_BEAT_GAP = 8\nHEART_BEAT_TIMEOUT = 10");
    int beats = 0;
    const auto areAnswered = [&](int more) {
        beats += more;
        return kit::WaitFor([&] { return server.Count(MsgData_cHeartBeat::kId) == beats; }) &&
               kit::WaitFor([&] { return int(Net().HearBeatDelay().size()) == beats; });
    };
    Step();
    ASSERT_TRUE(areAnswered(1));
    for (int request = 0; request < 2; ++request) {
        const NetMgr::Probe probe = Net().SendProbe();
        EXPECT_FALSE(Net().HasAnswered(probe));
        Step(0.1, 0.1);
        ASSERT_TRUE(areAnswered(1));
        EXPECT_TRUE(Net().HasAnswered(probe));
        Step(7.8, 0.1);  // afterwards the usual pause follows
        EXPECT_EQ(server.Count(MsgData_cHeartBeat::kId), beats);
    }
}

// In the second case the time limit in the settings has a stray comma. It counts as 0: no limit.
TEST_F(HeartBeats, KeepTheConnectionWithoutACheckOrATimeLimit) {
    server.answersHeartBeats = false;
    for (const char* settings : {"", "HEART_BEAT_CHECK = 1\nHEART_BEAT_LOST_MAX = 3\nHEART_BEAT_TIMEOUT = 3,"}) {
        Start(settings);
        Step(1, 0.1);
        EXPECT_TRUE(Received(MsgData_cHeartBeat::kId, 4));  // the heartbeats go on
        EXPECT_TRUE(Net().IsNetConnectted());
    }
    ExpectErrors(1);
}

TEST_F(Connection, RunsEachActionOnceEvenIfItThrows) {
    Connect(NetMgr::login);
    std::string order;
    Net().AddToMainThreadFun([&] {
        order += "a";
        Net().AddToMainThreadFun([&] { order += "c"; });
        throw std::runtime_error("broken");
    });
    Net().AddToMainThreadFun([&] { order += "b"; });
    ExpectErrors(1);
    Step(0.04);
    EXPECT_EQ(order, "abc");
}

// ---- random events

TEST_F(Connection, SurvivesAnyOrderOfEvents) {
    NetMgr::HeartTick = true;
    u32 seed = 12345;
    auto random = [&](u32 below) { return ((seed = seed * 1664525 + 1013904223) >> 8) % below; };
    for (int i = 0; i < 400; ++i) {
        switch (random(12)) {
            case 0:
            case 1:
                Net().connect(random(4) ? NetMgr::game : NetMgr::login, "127.0.0.1", server.Port());
                break;
            case 2:
                if (i > 50) Net().forceClose();
                break;
            case 3:
                Net().disconnect();
                break;
            case 4:
                server.Cut();
                break;
            case 5:
                server.SendRaw(Bytes(20, 0xFF));
                break;
            case 6:
                server.Send(MsgData_sCloseLink::kId, MsgData_sCloseLink());
                break;
            case 7:
                server.SendFrame({{7902, {1, 2, 3, 4}}, {MsgData_sEnterGame::kId, {1, 2, 3, 4}}});
                break;
            default:
                Net().send(MsgData_cLogout::kId);
                Step(0.1 * (1 + random(4)), 0.1);
                std::this_thread::sleep_for(std::chrono::milliseconds(random(5)));
        }
    }
    Net().disconnect();
    Connect();
    MsgData_cLogout last;
    last.AccountGUID = 4711;
    Net().send(MsgData_cLogout::kId, last);
    EXPECT_TRUE(Until([&] {
        const auto requests = server.Requests();
        return !requests.empty() && requests.back().body == sample::Pack(last);
    }));
    Net().disconnect();
    ExpectErrors(engine::LogCount(engine::LogKind::Error) + engine::LogCount(engine::LogKind::Exception));
}

TEST_F(Connection, EndsItsThreadsWhenTheClientQuits) {
    Connect();
    server.Stall(true);
    Net().send(MsgData_cLogout::kId);
    engine::Quit();
    Step();
    EXPECT_TRUE(engine::HasQuit());
}

}  // namespace
