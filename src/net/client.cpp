#include "net/client.h"

#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/platform_tool.h"
#include "core/ui_tips.h"
#include "engine/objects/frame.h"
#include "messages/account.h"
#include "net/reconnect.h"

namespace {

constexpr double kTick = 0.1;           // seconds of real time between two updates
constexpr double kConnectTimeOut = 10;  // seconds of game time
constexpr double kUntilWoken = 3600;    // seconds: the sender sleeps until it is woken
constexpr double kBehind = 0.016;  // seconds until the receiver checks again whether the main thread has caught up
constexpr engine::TcpSettings kSocketSettings{
    .noDelay = true, .receiveBufferSize = 32768, .sendBufferSize = 32768, .receiveTimeout = 10, .sendTimeout = 10};

// Returns the address to connect to. On some networks the platform replaces it, by "address&&ipv6".
std::pair<std::string, engine::AddressFamily> AskNetType(const std::string& host, i32 port) {
    try {
        const std::string answer = PlatformTool::GetIPv6(host, port);
        if (const auto at = answer.find("&&"); at != std::string::npos && answer.substr(at + 2) == "ipv6")
            return {answer.substr(0, at), engine::AddressFamily::IPv6};
    } catch (const std::exception& error) {
        LogMgr::ConsoleError(engine::Format("GetIPv6 error:{0}", error.what()));
    }
    const bool isIPv6 = host.find(':') != host.npos;
    return {host, isIPv6 ? engine::AddressFamily::IPv6 : engine::AddressFamily::IPv4};
}

}  // namespace

std::string IPEndPoint::ToString() const { return engine::Format("{0}:{1}", Address, Port); }

// ---- connecting

NetClientThread::NetClientThread() { LogMgr::Log("Start"); }

void NetClientThread::ConnectAsyncWithIp() {
    // Removes the handlers if the old connection is still open. After a loss, the next connection keeps them.
    if (IsConnectted()) {
        Disconnect();
        LogMgr::Log("Start");
    }
    ForceClose();
    BeginLink(++m_link);
    tryCount = 3;
    LogMgr::Log("ConnectAsyncWithIp m_prepareConnect = true ip:{0} port:{1}", m_serverIP, m_serverPort);
    stage_ = Wanted;
}

void NetClientThread::update() {
    updatetime += engine::Clock::UnscaledDelta();
    if (updatetime < kTick) return;
    updatetime = 0;

    if (m_reconnect) m_reconnect->Update();
    if (stage_ == Wanted) TakeTry();
    if (stage_ == Trying) return WatchConnect();
    if (stage_ == Closed) {
        LogMgr::Log("SetTerminateFlag!");
        GiveUp();
        LogMgr::Log("onClose!");
        onClose();
    } else if (stage_ == Linked) {
        StartThreads();
    }
    dispatchMsg();
}

void NetClientThread::TakeTry() {
    LogMgr::Log("_ConnectAsyncWithIp m_currentTry.tryCount:{0}", tryCount);
    if (--tryCount >= 1) return StartConnect();
    stage_ = Idle;
    onConnect(false, std::make_shared<IPEndPoint>(m_serverIP, m_serverPort));
}

void NetClientThread::StartConnect() {
    LogMgr::Log("beginconnect");
    const auto [host, family] = AskNetType(m_serverIP, m_serverPort);
    try {
        auto attempt = std::make_unique<ConnectThread>();
        attempt->socket = m_tcpClient = std::make_shared<engine::TcpSocket>(family);
        m_tcpClient->Configure(kSocketSettings);
        attempt->begintime = engine::Clock::Now();
        attempt->thread = std::make_unique<engine::Worker>(
            "connect", [host = host, port = m_serverPort, &attempt = *attempt](engine::Worker& self) {
                std::stop_callback abandon(self.Token(), [&] { attempt.socket->Shutdown(); });
                try {
                    attempt.socket->Connect(host, port);
                } catch (const std::exception& error) {
                    attempt.error = error.what();
                }
            });
        m_connector = std::move(attempt);
        stage_ = Trying;
    } catch (const engine::SocketError& error) {
        TryAgain();
        LogMgr::ConsoleWarning(engine::Format("_ConnectAsyncWithIp: exception {0}", error.what()));
        onError(error.code);
    }
}

void NetClientThread::TryAgain() {
    m_connector.reset();
    stage_ = Wanted;
}

void NetClientThread::WatchConnect() {
    const bool ended = m_connector->thread->Ended();
    const bool succeeded = ended && m_connector->error.empty();
    if (!succeeded && m_connector->begintime + kConnectTimeOut < engine::Clock::Now()) {
        TryAgain();
        return UITips::ShowTips(" Time out:");
    }
    if (!ended) return;
    if (!succeeded) {
        const std::string text = "Connect error:" + m_connector->error;
        TryAgain();
        LogMgr::ConsoleError(text);
        return UITips::ShowTips(text);
    }
    m_connector.reset();
    if (!IsTcpClientConnected()) {
        TryAgain();
        return UITips::ShowTips(" connect fail");
    }
    ConnectOK();
}

void NetClientThread::ConnectOK() {
    stage_ = Linked;
    m_PackHeaderIndex = 1;
    sendMsgs.Clear();  // messages for the previous connection
    for (const EarlyRequest& request : std::exchange(earlyRequests, {})) send(request.cmd, request.body);
    onConnect(true, std::make_shared<IPEndPoint>(m_serverIP, m_serverPort));
    Fire(GE_CC_CrossConnect, EventParameter::Get());
}

// ---- the end of a connection

void NetClientThread::OnCloseLink(i32 reason, i32 link) {
    if (link != m_link) return;           // a late message of an earlier connection
    if (IsConnectted()) stage_ = Closed;  // the connection may have been lost before this message is handled
    VRN_NetReconnect::CloseReason = reason;
}

void NetClientThread::GiveUp() {
    stage_ = Idle;
    StopThreads();
    // Drop the unsent data. If it arrived after the network has returned, an old login request could replace the
    // next one.
    if (m_tcpClient) m_tcpClient->DropUnsent();
}

void NetClientThread::ForceClose() {
    stage_ = Idle;
    m_connector.reset();
    StopThreads();
    if (m_tcpClient) m_tcpClient->Shutdown();
    m_tcpClient.reset();
}

void NetClientThread::Disconnect() {
    LogMgr::Log("Disconnect SetTerminateFlag");
    ForceClose();
    onClose.Clear();
    onConnect.Clear();
    sendMsgs.Clear();
    earlyRequests.clear();
    ClearHandlers();
}

// ---- threads

void NetClientThread::StartThreads() {
    stage_ = Open;
    m_sender = std::make_unique<engine::Worker>(
        "sender",
        [this, socket = m_tcpClient, link = m_link](engine::Worker& self) { SendLoop(self, *socket, link); });
    m_receiver = std::make_unique<engine::Worker>(
        "receiver",
        [this, socket = m_tcpClient, link = m_link](engine::Worker& self) { ReceiveLoop(self, *socket, link); });
}

void NetClientThread::StopThreads() {
    if (m_sender) m_sender->RequestStop();
    if (m_receiver) m_receiver->RequestStop();
    m_sender.reset();
    m_receiver.reset();
}

void NetClientThread::send(i16 cmd, std::span<const u8> body) {
    if (!IsConnectted() && m_reconnect) return;
    auto packet = cacheSendMsgs.Get();
    packet->Init(cmd, m_PackHeaderIndex, body);
    if (!IsConnectted()) {
        earlyRequests.push_back({cmd, {body.begin(), body.end()}});
        return cacheSendMsgs.Cache(std::move(packet));
    }
    m_PackHeaderIndex = m_PackHeaderIndex >= 9999 ? 1 : m_PackHeaderIndex + 1;
    sendMsgs.Push(std::move(packet));
    if (m_sender) m_sender->Wake();
}

void NetClientThread::SendLoop(engine::Worker& self, engine::TcpSocket& socket, i32 link) {
    LogMgr::ConsoleLog("NetMgr.SenderThread.Main: Begin");
    // Stopping this thread must not wait for a server that no longer reads: shutting down the socket ends the
    // write.
    std::atomic<bool> writing = false;
    std::stop_callback unblock(self.Token(), [&] {
        if (writing) socket.Shutdown();
    });
    while (!self.Stopping()) {
        auto packet = sendMsgs.Pop();
        if (!packet) {
            self.Wait(kUntilWoken);
            continue;
        }
        writing = true;
        try {
            if (!self.Stopping()) socket.WriteAll(packet->Bytes().data(), packet->Bytes().size());
        } catch (const engine::SocketError& error) {
            if (self.Stopping()) break;  // `unblock` has shut down the socket
            // The packet may be half sent. Send nothing after it, or the server would read that as the rest.
            LogMgr::ConsoleError(engine::Format("SenderThread, Message: {0}", error.what()));
            socket.EndWriting();
            const auto told = EventParameter::Get(error.what());
            told->intParameter = link;
            EventMgr::TriggerEventThread(GE_CONNECT_IOError, told);
            break;
        }
        writing = false;
        cacheSendMsgs.Cache(std::move(packet));
    }
    LogMgr::ConsoleLog("NetMgr.SenderThread.Main: End");
}

void NetClientThread::ReceiveLoop(engine::Worker& self, engine::TcpSocket& socket, i32 link) {
    LogMgr::ConsoleLog("NetMgr.ReceiverThread.Main: Begin");
    PacketCutter cutter;
    std::stop_callback unblock(self.Token(), [&] { socket.EndReading(); });
    try {
        while (!self.Stopping()) {
            if (!ScanPackets(self, cutter, link)) {
                self.Wait(kBehind);
            } else if (const std::size_t available = socket.Available()) {
                const std::span<u8> room = cutter.Room();
                cutter.Added(socket.Read(room.data(), std::min(available, room.size())));
            } else if (!socket.WaitForData()) {
                break;  // closed by the server without a message: the next send or heartbeat notices the loss
            }
        }
    } catch (const PacketError& error) {
        LogMgr::ConsoleError(engine::Format("rcv thread error:{0}", error.what()));
        ReceiveClose(link);
    } catch (const engine::SocketError& error) {
        LogMgr::ConsoleError(engine::Format("rcv thread error:{0}", error.what()));
    }
    LogMgr::ConsoleLog("NetMgr.ReceiverThread.Main: End");
}

// Passes complete packets to the main thread. Returns false if the main thread is behind, so that the receiver
// must pause, or if the thread must end.
bool NetClientThread::ScanPackets(engine::Worker& self, PacketCutter& cutter, i32 link) {
    while (!self.Stopping() && !Behind()) {
        if (!cutter.HasPacket()) return true;
        auto message = cacheRecvMsgs.Get();
        message->tick = engine::Clock::UtcTicks();
        message->link = link;
        if (!cutter.Take(*message)) {
            cacheRecvMsgs.Cache(std::move(message));
        } else if (message->cmd == MsgData_sHeartBeat::kId) {
            heartBeatAnswered(message->tick);
            cacheRecvMsgs.Cache(std::move(message));
        } else {
            Receive(std::move(message));
        }
    }
    return false;
}

// Queues a close message, as if the server had closed the connection after its last readable message.
void NetClientThread::ReceiveClose(i32 link) {
    MsgData_sCloseLink close;
    close.m_i4reason = VRN_NetReconnect::Unreadable;
    NetWriteBuffer body;
    close.pack(body);
    auto message = cacheRecvMsgs.Get();
    message->cmd = MsgData_sCloseLink::kId;
    message->link = link;
    std::ranges::copy(body.Body(), message->Resize(static_cast<i32>(body.Body().size())).begin());
    Receive(std::move(message));
}
