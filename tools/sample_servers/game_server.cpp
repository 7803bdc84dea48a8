#include "sample_servers/game_server.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <stdexcept>

#include "messages/account.h"
#include "messages/frames.h"
#include "messages/message_ids.h"
#include "net/packet.h"

namespace sample {
namespace {

constexpr std::size_t kMostRequestsKept = 10000;
constexpr i32 kAccountTaken = 1;  // reason of a `MsgData_sCloseLink`: another client uses the account

}  // namespace

Bytes Pack(const MsgData& record) {
    // The size is the most that clients accept. Making such a buffer for each message would be slow.
    thread_local NetWriteBuffer out(RecvBuffer::MaxLength);
    out.Reset();
    record.pack(out);
    return Bytes(out.Body().begin(), out.Body().end());
}

// ---- connections

GameServer::GameServer(int port) : mListener(port) {
    mAcceptor = std::thread([this] { Accept(); });
}

GameServer::~GameServer() {
    mStopping = true;
    mAcceptor.join();
    Cut();
    std::unique_lock guard(mLock);
    const auto ended = std::exchange(mConnections, {});
    guard.unlock();  // the connections' threads may still need the lock to end
}

GameServer::Connection::~Connection() {
    thread.join();
    ::close(fd);
}

void GameServer::Accept() {
    while (!mStopping) {
        pollfd listener{mListener.fd(), POLLIN, 0};
        if (::poll(&listener, 1, 10) <= 0) continue;
        const int fd = ::accept4(mListener.fd(), nullptr, nullptr, SOCK_CLOEXEC);
        if (fd < 0) continue;
        const int yes = 1;
        ::setsockopt(fd, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
        std::lock_guard guard(mLock);
        std::erase_if(mConnections, [](const auto& one) { return !one->open; });
        const auto connection = mConnections.emplace_back(std::make_shared<Connection>());
        connection->fd = fd;
        connection->number = ++mConnectionsMade;
        connection->thread = std::thread([this, &served = *connection] { Serve(served); });
    }
}

void GameServer::Serve(Connection& connection) {
    Bytes waiting;
    u8 block[65536];
    while (!mStopping) {
        if (mStalled) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            continue;
        }
        pollfd stream{connection.fd, POLLIN, 0};
        if (::poll(&stream, 1, 10) <= 0) continue;
        const ssize_t count = ::recv(connection.fd, block, sizeof block, 0);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) break;
        waiting.insert(waiting.end(), block, block + count);
        try {
            waiting.erase(waiting.begin(), waiting.begin() + ReadRequests(connection, waiting));
        } catch (const std::exception& error) {
            std::fprintf(stderr, "game server: %s\n", error.what());
            break;
        }
    }
    ::shutdown(connection.fd, SHUT_RDWR);
    connection.open = false;
}

std::size_t GameServer::ReadRequests(Connection& connection, const Bytes& bytes) {
    std::size_t done = 0;
    while (bytes.size() - done >= PacketHeader::Length) {
        const i32 size = PacketHeader::Length + PacketHeader::Read(bytes.data() + done).BodySize;
        if (size < PacketHeader::Length || size > 65536)
            throw std::runtime_error("the client sent a packet with an impossible length");
        if (bytes.size() - done < static_cast<std::size_t>(size)) break;
        Bytes packet(bytes.begin() + done, bytes.begin() + done + size);
        done += size;
        GameRequest request = ReadRequest(std::move(packet));
        request.connection = connection.number;
        {
            std::lock_guard guard(mLock);
            mRequests.push_back(request);
            if (mRequests.size() > kMostRequestsKept) mRequests.erase(mRequests.begin(), mRequests.end() - 1000);
        }
        Answer(request);
    }
    return done;
}

void GameServer::Cut() {
    std::lock_guard guard(mLock);
    for (const auto& connection : mConnections) ::shutdown(connection->fd, SHUT_RDWR);
}

// ---- packets

GameRequest GameServer::ReadRequest(Bytes packet) {
    GameRequest request;
    PacketHeader header = PacketHeader::Read(packet.data());
    constexpr std::size_t kHead = 4, kHeadAt = PacketHeader::Length - kHead;
    request.compressed = header.GetCompressType() == PacketHeader::LZ4;
    const std::span<u8> whole = std::span(packet).subspan(kHeadAt);
    Bytes plain;
    if (request.compressed) {
        VRN_PacketUtil::Decrypt(whole.first(kHead));
        VRN_PacketUtil::Decrypt(whole.subspan(kHead));
        plain.resize(kHead + header.GetUnCompressLength());
        std::copy_n(whole.begin(), kHead, plain.begin());
        const auto size = VRN_PacketUtil::uncompress_lz4(whole.subspan(kHead), std::span(plain).subspan(kHead));
        request.sound = size == header.GetUnCompressLength();
    } else {
        VRN_PacketUtil::Decrypt(whole);
        plain.assign(whole.begin(), whole.end());
    }
    request.sound = request.sound && header.HeaderSign == PacketHeader::Sign &&
                    header.CheckSum == VRN_PacketUtil::CheckSum(header.RandSeed, plain);
    std::memcpy(&request.cmd, plain.data(), 2);
    std::memcpy(&request.index, plain.data() + 2, 2);
    request.body.assign(plain.begin() + kHead, plain.end());
    return request;
}

// ---- sending

Bytes GameServer::Packet(i16 cmd, Bytes body, bool compressed) {
    PacketHeader header;
    header.CMD = cmd;
    if (compressed) {
        header.Compress = PacketHeader::LZ4 << 24 | static_cast<u32>(body.size());
        body = VRN_PacketUtil::compress_lz4(body);
    }
    header.BodySize = static_cast<i32>(body.size());
    VRN_PacketUtil::Encrypt(body);
    Bytes packet(PacketHeader::Length);
    header.Write(packet.data());
    packet.insert(packet.end(), body.begin(), body.end());
    return packet;
}

void GameServer::Send(i16 cmd, const Bytes& body, bool compressed) { SendRaw(Packet(cmd, body, compressed)); }

void GameServer::SendFrame(const std::vector<GameMessage>& messages) {
    MsgData_sFrameMsg frame;
    for (const GameMessage& message : messages) {
        const auto size = static_cast<u16>(message.body.size());
        for (u16 value : {static_cast<u16>(message.cmd), size})
            frame.content.insert(frame.content.end(), {static_cast<u8>(value), static_cast<u8>(value >> 8)});
        frame.content.insert(frame.content.end(), message.body.begin(), message.body.end());
    }
    frame.len = static_cast<u16>(frame.content.size());
    frame.packet_count = static_cast<u16>(messages.size());
    Send(MsgData_sFrameMsg::kId, frame);
}

void GameServer::SendRaw(const Bytes& bytes) { SendTo(Connections(), bytes); }

void GameServer::Disturb(std::function<Fate(i16 cmd)> fates) {
    std::lock_guard guard(mLock);
    mFates = std::move(fates);
}

bool GameServer::SendTo(int number, const Bytes& bytes) {
    Fate fate = Fate::Arrives;
    {
        std::lock_guard guard(mLock);
        if (mFates) fate = mFates(PacketHeader::Read(bytes.data()).CMD);
        if (fate == Fate::ComesLate) mLate.emplace_back(number, bytes);
    }
    if (fate == Fate::EndsTheLink) Cut();
    if (fate == Fate::GetsLost || fate == Fate::ComesLate) return true;
    if (fate == Fate::ComesTwice) Write(number, bytes);
    return Write(number, bytes);
}

void GameServer::SendLate() {
    std::unique_lock guard(mLock);
    const auto late = std::exchange(mLate, {});
    guard.unlock();
    for (const auto& [number, bytes] : late) Write(number, bytes);
}

bool GameServer::Write(int number, const Bytes& bytes) {
    std::shared_ptr<Connection> connection;
    {
        std::lock_guard guard(mLock);
        for (const auto& one : mConnections)
            if (one->number == number) connection = one;
    }
    if (!connection) return false;
    std::lock_guard writing(connection->writing);
    // The first write to a connection that the client has closed would succeed.
    pollfd end{connection->fd, POLLRDHUP, 0};
    if (::poll(&end, 1, 0) != 0) return false;
    // Never waits: a phone that sleeps would stop the game for everybody. The system stores some megabytes for a
    // client that reads slowly. Once they are full, the connection ends, and the client can reconnect.
    const ssize_t count = ::send(connection->fd, bytes.data(), bytes.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
    const bool isSent = count == ssize_t(bytes.size());
    if (!isSent) ::shutdown(connection->fd, SHUT_RDWR);
    return isSent;
}

// ---- records for tests

std::vector<GameRequest> GameServer::Requests() const {
    std::lock_guard guard(mLock);
    return mRequests;
}

int GameServer::Count(i16 cmd) const {
    std::lock_guard guard(mLock);
    return static_cast<int>(std::ranges::count(mRequests, cmd, &GameRequest::cmd));
}

int GameServer::Connections() const {
    std::lock_guard guard(mLock);
    return mConnectionsMade;
}

bool GameServer::IsOpen(int number) const {
    std::lock_guard guard(mLock);
    return std::ranges::any_of(mConnections, [&](const auto& one) { return one->number == number && one->open; });
}

// ---- answers

void GameServer::Handle(i16 cmd, Handler handler) {
    std::lock_guard guard(mLock);
    mHandlers[cmd] = std::move(handler);
}

void GameServer::HandleNext(i16 cmd, Handler handler) {
    std::lock_guard guard(mLock);
    mNextHandlers[cmd] = std::move(handler);
}

void GameServer::Answer(const GameRequest& request) {
    Handler handler;
    {
        std::lock_guard guard(mLock);
        if (auto next = mNextHandlers.extract(request.cmd))
            handler = std::move(next.mapped());
        else if (auto found = mHandlers.find(request.cmd); found != mHandlers.end())
            handler = found->second;
    }
    if (handler) return handler(request);
    auto reply = [&](i16 cmd, const MsgData& record) { SendTo(request.connection, Packet(cmd, Pack(record))); };

    if (request.cmd == MsgData_cHeartBeat::kId) {
        if (!answersHeartBeats) return;
        MsgData_sHeartBeat answer;
        answer.Time = Unpack<MsgData_cHeartBeat>(request.body).Time;
        reply(MsgData_sHeartBeat::kId, answer);
    } else if (request.cmd == VRNMsgData_cLogin::kId) {
        const auto login = Unpack<VRNMsgData_cLogin>(request.body);
        AnswerLogin(request.connection, login.Account, login.ServerID);
    } else if (request.cmd == MsgData_cLogin::kId) {
        const auto login = Unpack<MsgData_cLogin>(request.body);
        AnswerLogin(request.connection, login.Account, login.ServerID);
    } else if (request.cmd == MsgData_cCreateRole::kId) {
        AnswerCreateRole(request);
    } else if (request.cmd == MsgData_cEnterGame::kId) {
        reply(MsgData_sEnterGame::kId, MsgData_sEnterGame());
    } else if (request.cmd == MsgData_cLeaveGame::kId) {
        reply(MsgData_sLeaveGame::kId, MsgData_sLeaveGame());
    } else if (request.cmd == MsgData_cReconnect::kId) {
        AnswerReconnect(request);
    } else if (logsUnknown) {
        std::lock_guard guard(mLock);
        if (mUnknown.insert(request.cmd).second)
            std::fprintf(stderr, "game server: ignores the request %d (see src/messages)\n", request.cmd);
    }
}

void GameServer::AnswerLogin(int connection, const Account& account, u32 server) {
    MsgData_sLogin login;
    MsgData_sCookieUpdate cookie;
    MsgData_sRoleInfo roles;
    std::vector<int> others;  // other connections that use the account
    {
        std::lock_guard guard(mLock);
        for (const auto& [other, played] : mLogins)
            if (other != connection && played == account) others.push_back(other);
        for (const int other : others) mLogins.erase(other);
        mLogins[connection] = account;
        login.GUID = login.AccountGUID = mGuids.try_emplace(account, mNextId).first->second;
        const std::string text = "cookie " + std::to_string(mNextId++);
        std::copy(text.begin(), text.end(), cookie.Cookie.begin());
        mCookies.insert(cookie.Cookie);
        for (const auto& role : mAccounts[account])
            roles.Roles.push_back(std::make_shared<MsgData_sLoginRole>(*role));
    }
    MsgData_sCloseLink close;
    close.m_i4reason = kAccountTaken;
    for (const int other : others) SendTo(other, MsgData_sCloseLink::kId, close);
    login.Account = account;
    login.ServerID = server;
    login.ServerTime = std::time(nullptr);
    login.RoleCount = roles.RoleCount = static_cast<i8>(roles.Roles.size());
    SendTo(connection, MsgData_sLogin::kId, login);
    SendTo(connection, MsgData_sCookieUpdate::kId, cookie);
    SendTo(connection, MsgData_sRoleInfo::kId, roles);
}

void GameServer::AnswerCreateRole(const GameRequest& request) {
    const auto create = Unpack<MsgData_cCreateRole>(request.body);
    MsgData_sCreateRole answer;
    if (!create.RoleName[0]) {  // clients leave out a name of more than 32 bytes
        answer.Result = -1;
        return SendTo(request.connection, MsgData_sCreateRole::kId, answer);
    }
    auto role = std::make_shared<MsgData_sLoginRole>();
    role->Job = create.Job;
    role->Name = create.RoleName;
    role->Level = 1;
    role->CreateTime = std::time(nullptr);
    answer.Job = role->Job;
    answer.Name = role->Name;
    answer.createtime = role->CreateTime;
    {
        std::lock_guard guard(mLock);
        answer.ID = role->ID = mNextId++;
        mAccounts[mLogins[request.connection]].push_back(std::move(role));
    }
    SendTo(request.connection, MsgData_sCreateRole::kId, answer);
}

bool GameServer::AnswerReconnect(const GameRequest& request) {
    constexpr u8 kGoesOn = 0, kRefused = 2;
    const auto reconnect = Unpack<MsgData_cReconnect>(request.body);
    MsgData_sReconnect answer;
    {
        std::lock_guard guard(mLock);
        answer.Result = mCookies.contains(reconnect.Cookie) ? kGoesOn : kRefused;
        if (answer.Result == kGoesOn) mLogins[request.connection] = reconnect.Account;
    }
    SendTo(request.connection, MsgData_sReconnect::kId, answer);
    return answer.Result == kGoesOn;
}

bool GameServer::UpdateRole(i64 id, const std::function<void(MsgData_sLoginRole&)>& update) {
    std::lock_guard guard(mLock);
    for (auto& [account, roles] : mAccounts)
        for (const auto& role : roles)
            if (role->ID == id) {
                update(*role);
                return true;
            }
    return false;
}

}  // namespace sample
