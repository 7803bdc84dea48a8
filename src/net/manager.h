#pragma once
#include <functional>
#include <list>
#include <mutex>

#include "core/event_mgr.h"
#include "engine/objects/object.h"
#include "net/client.h"
#include "net/reconnect.h"

// The rest of the client reaches the network through this class: `CoreEntry::netMgr()`. It connects, sends
// messages, binds handlers and sends heartbeats. Before the first `connect`, sending and binding have no effect.
class NetMgr : public engine::Component {
public:
    enum Page { login = 0, actor = 1, game = 2 };
    enum ConnectInfo {  // the parameter of GE_CONNECTINFO
        connectlogin = 0,
        loginok = 1,
        loginfailed = 2,
        cannotlogin = 3,
        connectactor = 4,
        actorok = 5,
        connectgame = 6,
        gameok = 7,
        connectedlogin_Successfull = 8,
        connecttimeout = 9,
    };

    NetMgr() : m_reconnect(*this) {}

    // Resolves the host name first, and throws when it is unknown.
    void connect(i32 page, const std::string& serverip, i32 port);
    void forceClose();
    void LeaveServer();  // closes the connection and ends the heartbeats, for a planned change of servers
    void disconnect();
    bool IsNetConnectted() const { return m_net && m_net->IsConnectted(); }
    bool IsLogin() const { return m_page == game; }
    void ResetLoginStaus() {  // call it when the player logs out
        m_page = login;
        if (m_net) m_net->EndLogin();
    }
    std::string getSettedHost() const { return Net().m_serverIP; }
    i32 getSettedPort() const { return Net().m_serverPort; }
    VRN_NetReconnect* Reconnect() { return &m_reconnect; }

    // `bind…` adds a callback only once; `add…` adds it again each time.
    void bindConnect(const delegateNetConnected& cb) { removeConnectCB(cb), addConnectCB(cb); }
    void bindConnectClose(const delegateNetClose& cb) { removeConnectCloseCB(cb), addConnectCloseCB(cb); }
    void bindConnectError(const delegateNetError& cb) { removeConnectErrorCB(cb), addConnectErrorCB(cb); }
    void addConnectCB(const delegateNetConnected& cb) {
        if (m_net) m_net->onConnect.Add(cb);
    }
    void addConnectCloseCB(const delegateNetClose& cb) {
        if (m_net) m_net->onClose.Add(cb);
    }
    void addConnectErrorCB(const delegateNetError& cb) {
        if (m_net) m_net->onError.Add(cb);
    }
    void removeConnectCB(const delegateNetConnected& cb) {
        if (m_net) m_net->onConnect.Remove(cb);
    }
    void removeConnectCloseCB(const delegateNetClose& cb) {
        if (m_net) m_net->onClose.Remove(cb);
    }
    void removeConnectErrorCB(const delegateNetError& cb) {
        if (m_net) m_net->onError.Remove(cb);
    }

    // These throw, and send nothing, when the body doesn't fit into a packet.
    void send(i32 cmd);  // a message without a body
    void send(i32 cmd, const MsgData& data);
    void send(i32 cmd, std::shared_ptr<engine::ScriptTable> table);  // the table's "Pack" writes the body
    template <class Request>
    requires requires { Request::kId; }
    void send(const Request& request) { send(Request::kId, request); }

    // Binds a method to the message whose record it takes: `void OnReconnect(const MsgData_sReconnect&)`. A method
    // that keeps the record takes `const std::shared_ptr<MsgData_sReconnect>&`. Returns false when the message
    // already has a handler, and before the first `connect`.
    template <class T, class M, class Record>
    bool bind(T* object, void (M::*method)(const Record&)) {
        return bindMsgHandler(Record::kId, MsgHandler::Through<MsgCall>(object, method));
    }
    template <class T, class M, class Record>
    bool bind(T* object, void (M::*method)(const std::shared_ptr<Record>&)) {
        return bindMsgHandler(Record::kId, MsgHandler::Through<MsgCall>(object, method));
    }
    // Binds several methods of one object: bind(this, &Mail::OnList, &Mail::OnItem).
    template <class T, class... Methods>
    requires(sizeof...(Methods) > 1) void bind(T* object, Methods... methods) { (bind(object, methods), ...); }
    template <class Record>
    void unbind() {
        unbindMsgHandler(Record::kId);
    }

    bool registerMsgType(i32 cmd, MsgFactory make) { return m_net && m_net->registerMsgType(i16(cmd), make); }
    bool bindMsgHandler(i32 cmd, const MsgHandler& handler) {
        return m_net && m_net->bindMsgHandler(i16(cmd), handler);
    }
    void unbindMsgHandler(i32 cmd) {
        if (m_net) m_net->unbindMsgHandler(i16(cmd));
    }
    bool bindMsgExHandler(i32 cmd, const MsgExHandler& handler) {
        return m_net && m_net->bindMsgExHandler(i16(cmd), handler);
    }
    void unbindMsgExHandler(i32 cmd) {
        if (m_net) m_net->unbindMsgExHandler(i16(cmd));
    }

    void AddToMainThreadFun(std::function<void()> fun) { MainThreadFun.push_back(std::move(fun)); }
    void setActorId(i32 id) { m_actorId = id; }
    i32 getActorId() const { return m_actorId; }
    void setAccountId(i32 id) { Net().accountId = id; }
    i32 getAccountId() const { return Net().accountId; }

    // ---- heartbeat
    static inline bool HeartTick = false;         // heartbeats are sent only while this is true
    static inline bool HEART_BEAT_CHECK = false;  // when true, missing answers end the connection
    static inline float HEAR_BEAT_GAP = 5;        // seconds from an answer to the next heartbeat
    static inline float HEAR_BEAT_TIME_OUT = 10;  // seconds to wait for an answer
    static inline float HEART_BEAT_LOST_MAX = 3;  // number of missing answers in a row that ends the connection
    std::vector<i32> HearBeatDelay() const;       // the last five round trips in milliseconds, oldest first
    void AddHearBeatDelay(i32 delay);
    // For messages that must not get lost. Call `SendProbe` after sending one: a heartbeat follows at once, and
    // `HasAnswered` is true as soon as the server has answered it. It is also true after `LeaveServer`, because
    // the server still reads what was sent before.
    struct Probe {
        i32 link = 0, beat = 0;  // the numbers of a connection and of a heartbeat on it
    };
    Probe SendProbe();
    bool HasAnswered(const Probe& probe) const;
    i32 Link() const { return m_net ? m_net->Link() : 0; }  // the number of the current connection
    void OnReceiveHearBeat(i64 tick);                       // may be called on the receiver's thread
    void LoadSettings();
    void OnClientSettings() { LoadSettings(); }

    void OnWake() override { HeartTick = false; }
    void OnBegin() override;
    void OnTick() override;
    void OnQuit() override { disconnect(); }
    static void Describe(engine::Class<NetMgr>& c);

private:
    struct HeartBeat {
        enum State { Gap, Waiting, Lost } state = Gap;
        i32 sent = 0, answered = 0;
        i32 timeOutCount = 0;  // missing answers in a row
        float gapCount = 0;    // seconds until the next heartbeat
        float gap = 0;         // seconds from an answer to the next heartbeat
        double sendTimeStamp = 0;
        i64 sendTimeTicks = 0;
        std::vector<i32> delay;
        void AddDelay(i32 value);
    };

    struct MsgCall {
        template <class M, class Record>
        void operator()(M& object, void (M::*method)(const Record&), const std::shared_ptr<MsgData>& msg) const {
            (object.*method)(dynamic_cast<const Record&>(*msg));
        }
        template <class M, class Record>
        void operator()(M& object, void (M::*method)(const std::shared_ptr<Record>&),
                        const std::shared_ptr<MsgData>& msg) const {
            (object.*method)(std::dynamic_pointer_cast<Record>(msg));
        }
    };

    NetClientThread& Net() const;
    template <class F>
    void SendBody(i32 cmd, F&& write);
    void onConnected(bool isSuccessfull, const std::shared_ptr<IPEndPoint>& remote);
    void RunMainThreadFun();
    void TickHeartBeat();
    void SendHeartBeat();
    void OnSendFailed(EventArg event);
    void OnLinkLost();  // handles a loss that the server didn't announce

    i32 m_page = login;
    i32 m_actorId = 0;
    std::list<std::function<void()>> MainThreadFun;

    // Call nothing while you hold this lock. The receiver's thread takes it, too, so joining that thread would
    // never end.
    mutable std::mutex heartBeatLock;
    HeartBeat heartBeat;
    i32 leftLink_ = 0;  // the number of the connection that `LeaveServer` has closed

    VRN_NetReconnect m_reconnect;
    Listeners events_;
    std::unique_ptr<NetClientThread> m_net;  // last, so destroyed first: its threads use the members above
};

// Registers the record types of all game messages, and lets the scripts register theirs.
struct registerMsgType_game {
    static void init(NetMgr& net);
};
