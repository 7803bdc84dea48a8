#pragma once
#include <atomic>
#include <functional>
#include <string>

#include "engine/services/tcp_socket.h"
#include "engine/services/worker.h"
#include "net/dispatch.h"

class VRN_NetReconnect;

struct IPEndPoint : engine::Shared {
    IPEndPoint(std::string address, i32 port) : Address(std::move(address)), Port(port) {}
    std::string ToString() const;
    std::string Address;
    i32 Port;
};

using delegateNetConnected = engine::Delegate<void(bool isSuccessfull, const std::shared_ptr<IPEndPoint>& remote)>;
using delegateNetClose = engine::Delegate<void()>;
using delegateNetError = engine::Delegate<void(i32 errorCode)>;

// The one connection to a game server, reused for every server. The main thread connects, sends and dispatches;
// a sender and a receiver thread run while the link stands. A request to connect allows two attempts.
class NetClientThread final : public NetDispatch {
public:
    NetClientThread();
    ~NetClientThread() override { ForceClose(); }

    std::string m_serverIP;
    i32 m_serverPort = 0;
    i32 accountId = 0;
    VRN_NetReconnect* m_reconnect = nullptr;  // of the game and actor pages
    // The server answered a heartbeat. Called on the receiver's thread; set it before connecting.
    std::function<void(i64 tick)> heartBeatAnswered;

    engine::DelegateList<bool, const std::shared_ptr<IPEndPoint>&> onConnect;
    engine::DelegateList<> onClose;  // the server closed the link; not told when we did
    engine::DelegateList<i32> onError;

    void ConnectAsyncWithIp();  // to m_serverIP; the outcome is told in a later tick
    void update();              // each frame
    // Without a link the message is dropped, or waits for one while there is no reconnect controller.
    // Throws when the body is longer than any packet.
    void send(i16 cmd, std::span<const u8> body);

    bool IsConnectted() const { return m_isConnectted; }
    i32 Link() const { return m_link; }  // which one it is, of all that were asked for
    bool IsTcpClientConnected() const { return m_tcpClient && m_tcpClient->Connected(); }

    void GiveUp();      // the link is lost: stops the threads and leaves the socket open
    void ForceClose();  // ends the link or the attempt; handlers, callbacks and waiting messages stay
    void Disconnect();  // they go, except for the error callbacks and what was received

private:
    // An attempt to connect, on a thread of its own.
    struct ConnectThread {
        std::shared_ptr<engine::TcpSocket> socket;
        double begintime = 0;
        std::string error;  // valid once the thread has ended
        std::unique_ptr<engine::Worker> thread;
    };

    void OnCloseLink(i32 reason, i32 link) override;
    void OnHeartBeat(i64 tick) override { heartBeatAnswered(tick); }

    void TakeTry();
    void StartConnect();
    void WatchConnect();
    void TryAgain();
    void ConnectOK();
    void StartThreads();
    void StopThreads();

    void SendLoop(engine::Worker& self, engine::TcpSocket& socket, i32 link);
    void ReceiveLoop(engine::Worker& self, engine::TcpSocket& socket, i32 link);
    bool ScanPackets(engine::Worker& self, PacketCutter& cutter, i32 link);
    void ReceiveClose(i32 link);

    bool m_isConnectted = false;
    bool m_prepareConnect = false;  // an attempt starts in the next tick
    bool m_linkClose = false;       // the next tick reports the close
    bool m_startThreads = false;    // the link has just been made
    i32 tryCount = 0;
    i32 m_link = 0;  // counts the requests to connect, each of which makes one link at most
    i16 m_PackHeaderIndex = 1;
    double updatetime = 0;

    struct EarlyRequest {
        i16 cmd;
        std::vector<u8> body;
    };
    std::vector<EarlyRequest> earlyRequests;  // they get their numbers from the link that comes
    ThreadQueue<std::shared_ptr<SendBuffer>> sendMsgs;
    ThreadPool<SendBuffer> cacheSendMsgs{10};
    std::shared_ptr<engine::TcpSocket> m_tcpClient;
    std::unique_ptr<ConnectThread> m_connector;
    std::unique_ptr<engine::Worker> m_sender, m_receiver;
};
