#pragma once
#include <functional>
#include <list>
#include <mutex>

#include "core/event_mgr.h"
#include "engine/objects/object.h"
#include "net/client.h"
#include "net/reconnect.h"

// The network, for the rest of the client: `CoreEntry::netMgr()`. Connects, sends, binds handlers and keeps the
// heartbeat. Before the first `connect` nothing is sent or bound.
class NetMgr : public engine::Component {
public:
    enum Page { login = 0, actor = 1, game = 2 };
    enum ConnectInfo {  // what GE_CONNECTINFO tells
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

    // Looks the host up first; throws when it is unknown.
    void connect(i32 page, const std::string& serverip, i32 port);
    void forceClose();
    void disconnect();
    bool IsNetConnectted() const { return m_net && m_net->IsConnectted(); }
    bool IsLogin() const { return m_page == game; }
    void ResetLoginStaus() {  // the player has logged out
        m_page = login;
        if (m_net) m_net->EndLogin();
    }
    std::string getSettedHost() const { return Net().m_serverIP; }
    i32 getSettedPort() const { return Net().m_serverPort; }
    VRN_NetReconnect* Reconnect() { return &m_reconnect; }

    // `bind…` holds a callback once, `add…` as often as it is added.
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

    // Throws when the body doesn't fit into a packet; nothing is sent then.
    void send(i32 cmd);  // the id alone
    void send(i32 cmd, const MsgData& data);
    void send(i32 cmd, std::shared_ptr<engine::ScriptTable> table);  // its own "Pack" writes the body
    template <class Request>
    requires requires { Request::kId; }
    void send(const Request& request) { send(Request::kId, request); }

    // Hands the record that `method` takes to it: `void OnReconnect(const MsgData_sReconnect&)`, or who keeps it
    // `const std::shared_ptr<MsgData_sReconnect>&`. False when it has a handler already, or before the first
    // connect.
    template <class T, class M, class Record>
    bool bind(T* object, void (M::*method)(const Record&)) {
        return bindMsgHandler(Record::kId, MsgHandler::Through<MsgCall>(object, method));
    }
    template <class T, class M, class Record>
    bool bind(T* object, void (M::*method)(const std::shared_ptr<Record>&)) {
        return bindMsgHandler(Record::kId, MsgHandler::Through<MsgCall>(object, method));
    }
    // Several methods of one object: bind(this, &Mail::OnList, &Mail::OnItem).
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
    static inline bool HeartTick = false;         // runs only while this is on
    static inline bool HEART_BEAT_CHECK = false;  // missing answers close the link
    static inline float HEAR_BEAT_GAP = 5;        // seconds
    static inline float HEAR_BEAT_TIME_OUT = 10;
    static inline float HEART_BEAT_LOST_MAX = 3;  // missing answers in a row
    std::vector<i32> HearBeatDelay() const;       // the last round trips, in milliseconds, oldest first
    void AddHearBeatDelay(i32 delay);
    void OnReceiveHearBeat(i64 tick);  // the receiver's thread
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
        i32 timeOutCount = 0;  // answers missed in a row
        float gapCount = 0;    // seconds until the next one
        float gap = 0;         // … counted from the answer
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
    void OnLinkLost();  // without a word from the server

    i32 m_page = login;
    i32 m_actorId = 0;
    std::list<std::function<void()>> MainThreadFun;

    // Never held while the receiver is joined, or anything else is called.
    mutable std::mutex heartBeatLock;
    HeartBeat heartBeat;

    VRN_NetReconnect m_reconnect;
    Listeners events_;
    std::unique_ptr<NetClientThread> m_net;  // last: its threads use what stands above
};

// Makes the records of the game's messages known, and lets the scripts add theirs.
struct registerMsgType_game {
    static void init(NetMgr& net);
};
