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

// The connection to a game server. The client has only one, and uses it for each server in turn. The main thread
// starts attempts to connect, queues messages and handles received ones; a sender and a receiver thread run while
// the connection is open. Each request to connect makes up to two attempts.
class NetClientThread final : public NetDispatch {
public:
    NetClientThread();
    ~NetClientThread() override { ForceClose(); }

    std::string m_serverIP;
    i32 m_serverPort = 0;
    i32 accountId = 0;
    VRN_NetReconnect* m_reconnect = nullptr;  // null until the client first connects to a game server
    // Called when the server answers a heartbeat, usually on the receiver's thread. Set it before connecting.
    std::function<void(i64 tick)> heartBeatAnswered;

    engine::DelegateList<bool, const std::shared_ptr<IPEndPoint>&> onConnect;
    engine::DelegateList<> onClose;  // fired after the server's close message, or when its data is unreadable
    engine::DelegateList<i32> onError;

    void ConnectAsyncWithIp();  // connects to m_serverIP; a later `update` fires onConnect with the result
    void update();              // called in each frame
    // Without a connection, the message is dropped; but while `m_reconnect` is null, it is queued for the first
    // connection. Throws when the body is too long for a packet.
    void send(i16 cmd, std::span<const u8> body);

    bool IsConnectted() const { return stage_ >= Linked; }
    i32 Link() const { return m_link; }  // the number of the current connection
    bool IsTcpClientConnected() const { return m_tcpClient && m_tcpClient->Connected(); }

    void GiveUp();      // call it when the connection is lost: stops the threads, but leaves the socket open
    void ForceClose();  // ends the connection or the attempt; keeps handlers, callbacks and queued messages
    // Like `ForceClose`, but also removes the handlers, the callbacks for connecting and closing, and the messages
    // that wait to be sent. Error callbacks and received messages stay.
    void Disconnect();

private:
    // One attempt to connect. It runs on its own thread.
    struct ConnectThread {
        std::shared_ptr<engine::TcpSocket> socket;
        double begintime = 0;
        std::string error;  // empty on success; read it only after the thread has ended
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

    enum Stage {
        Idle,
        Wanted,  // the next `update` starts an attempt to connect, or gives up after the last one
        Trying,
        Linked,  // just connected: the next `update` starts the threads
        Open,
        Closed,  // the server has closed the connection: the next `update` reports it
    } stage_ = Idle;
    i32 tryCount = 0;
    i32 m_link = 0;  // number of the current connection: counts the requests to connect
    i16 m_PackHeaderIndex = 1;
    double updatetime = 0;

    struct EarlyRequest {
        i16 cmd;
        std::vector<u8> body;
    };
    std::vector<EarlyRequest> earlyRequests;  // messages that wait for the first connection
    ThreadQueue<std::shared_ptr<SendBuffer>> sendMsgs;
    LockedRecyclePool<SendBuffer> cacheSendMsgs{10};
    std::shared_ptr<engine::TcpSocket> m_tcpClient;
    std::unique_ptr<ConnectThread> m_connector;
    std::unique_ptr<engine::Worker> m_sender, m_receiver;
};
