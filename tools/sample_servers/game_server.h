#pragma once
#include <atomic>
#include <ctime>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "messages/record.h"
#include "sample_servers/listener.h"

struct MsgData_sLoginRole;

namespace sample {

using Bytes = std::vector<u8>;
using Account = std::array<u8, 64>;
Bytes Pack(const MsgData& record);
template <class Record>
Record Unpack(const Bytes& body) {
    NetReadBuffer in;
    in.Init(body, 0, static_cast<i32>(body.size()));
    Record record;
    record.unpack(in);
    return record;
}

struct GameRequest {
    int connection = 0;  // number of the connection, from 1
    i16 cmd = 0;
    i16 index = 0;
    Bytes body;
    bool compressed = false;
    bool sound = true;  // false when the header's sign, the checksum or the length is wrong
};

struct GameMessage {
    i16 cmd;
    Bytes body;
};

// A small game server on the loopback interface, with one thread for each connection. It answers logins,
// heartbeats and reconnects, and stores the roles of each account. For tests it records the requests, and can
// lose, repeat or delay messages as a bad network does.
class GameServer {
public:
    explicit GameServer(int port = 0);  // 0 takes a free port
    ~GameServer();
    GameServer(const GameServer&) = delete;
    GameServer& operator=(const GameServer&) = delete;
    int Port() const { return mListener.port(); }

    // Replaces the server's own answer to a request. The handler runs on the connection's thread.
    using Handler = std::function<void(const GameRequest&)>;
    void Handle(i16 cmd, Handler handler);
    void HandleNext(i16 cmd, Handler handler);  // for the next such request only
    std::atomic<bool> answersHeartBeats = true;
    std::atomic<bool> logsUnknown = false;  // logs each id for which there is no handler, once

    // For handlers that replace the server's own answers.
    bool AnswerReconnect(const GameRequest& request);  // true when the login is still valid
    bool UpdateRole(i64 id, const std::function<void(MsgData_sLoginRole&)>& update);  // false: no such role

    // These send to the newest connection. Without a connection they do nothing.
    void Send(i16 cmd, const MsgData& record) { Send(cmd, Pack(record)); }
    void Send(i16 cmd, const Bytes& body, bool compressed = false);
    void SendFrame(const std::vector<GameMessage>& messages);  // sends all messages in one packet
    void SendRaw(const Bytes& bytes);
    bool SendTo(int connection, const Bytes& bytes);  // false when the connection is closed
    void SendTo(int connection, i16 cmd, const MsgData& record) { SendTo(connection, Packet(cmd, Pack(record))); }
    static Bytes Packet(i16 cmd, Bytes body, bool compressed = false);
    static GameRequest ReadRequest(Bytes packet);  // decrypts and decompresses a packet of the client

    // Simulates a bad network: `fates` decides what happens to each message to the client. It runs on any thread,
    // under the server's lock, so it must not call the server.
    enum class Fate { Arrives, GetsLost, ComesTwice, ComesLate, EndsTheLink };
    void Disturb(std::function<Fate(i16 cmd)> fates);
    void SendLate();  // sends the messages that `ComesLate` has held back

    void Cut();                                       // closes all connections
    void Stall(bool stalled) { mStalled = stalled; }  // while stalled, the server reads nothing

    std::vector<GameRequest> Requests() const;  // the latest requests, oldest first
    int Count(i16 cmd) const;
    int Connections() const;  // number of connections made since the start
    bool IsOpen(int connection) const;

private:
    struct Connection {
        ~Connection();
        int fd = -1;
        int number = 0;
        std::atomic<bool> open = true;
        std::thread thread;
        std::mutex writing;
    };
    void Accept();
    void Serve(Connection& connection);
    std::size_t ReadRequests(Connection& connection, const Bytes& bytes);  // returns how many bytes it has used
    void Answer(const GameRequest& request);
    bool Write(int connection, const Bytes& bytes);

    void AnswerLogin(int connection, const Account& account, u32 server);
    void AnswerCreateRole(const GameRequest& request);

    Listener mListener;
    std::atomic<bool> mStopping = false;
    std::atomic<bool> mStalled = false;
    std::thread mAcceptor;

    mutable std::mutex mLock;  // guards the members below
    std::vector<std::shared_ptr<Connection>> mConnections;
    int mConnectionsMade = 0;
    std::map<i16, Handler> mHandlers, mNextHandlers;
    std::vector<GameRequest> mRequests;
    std::set<i16> mUnknown;  // ids of requests that it has logged
    std::function<Fate(i16 cmd)> mFates;
    std::vector<std::pair<int, Bytes>> mLate;
    std::map<Account, std::vector<std::shared_ptr<MsgData_sLoginRole>>> mAccounts;
    std::map<Account, i64> mGuids;   // clients store settings by this number of the account
    std::map<int, Account> mLogins;  // the account that each connection uses
    std::set<std::array<u8, 64>> mCookies;
    i64 mNextId = std::time(nullptr);  // new ids in each run: clients store settings by role id
};

}  // namespace sample
