/*
 * Opens the connections to the servers, packs and sends messages, and watches the game connection
 * with heartbeats. `connect` creates the `NetClientThread` through which sending, binding and
 * closing then go. `OnTick` drives the rest: it updates that client, runs the queued actions, and
 * advances the heartbeat while the player is on the game page. The heartbeat state is shared with
 * the receiver's thread, so it is read and changed under `heartBeatLock`, while sending and
 * closing wait until the lock is released.
 */
#include "net/manager.h"

#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/ui_tips.h"
#include "core/ui_util.h"
#include "engine/objects/frame.h"
#include "messages/account.h"

void NetMgr::OnBegin() {
    LogMgr::Log("===== NetMgr start !!! ");
    LoadSettings();
    events_.On(GE_MSG_CLIENTSETTINGS_CHANGE, this, &NetMgr::OnClientSettings);
    events_.On(GE_CONNECT_IOError, this, &NetMgr::OnSendFailed);
}

void NetMgr::OnTick() {
    if (!m_net) return;
    // The queue is drained after the update, so an action that is queued during the update still
    // runs in this tick.
    m_net->update();
    RunMainThreadFun();
    // A heartbeat without a connection gets no answer, and the next connection would wait for it.
    if (IsLogin() && HeartTick && IsNetConnectted()) TickHeartBeat();
}

void NetMgr::RunMainThreadFun() {
    // An action may queue further ones: they run in this same call, because the loop ends only
    // when the list is empty.
    while (!MainThreadFun.empty()) {
        auto action = std::move(MainThreadFun.front());
        MainThreadFun.pop_front();  // removed first: an action that throws must not run again
        engine::Guard("an action of the network manager", action);
    }
}

NetClientThread& NetMgr::Net() const {
    if (!m_net) throw engine::NullReference("the client was never connected");
    return *m_net;
}

// ---- connecting

void NetMgr::connect(i32 page, const std::string& serverip, i32 port) {
    // The client is created once and kept for later connections, so a change of servers keeps this
    // object.
    if (!m_net) {
        m_net = std::make_unique<NetClientThread>();
        m_net->heartBeatAnswered = [this](i64 tick) { OnReceiveHearBeat(tick); };
    }
    // `IsLogin` depends on this value, so it turns true before the connection is up. That is why
    // callers also test `IsNetConnectted`.
    m_page = page;
    m_net->m_serverIP = engine::ResolveHost(serverip);
    m_net->m_serverPort = port;
    m_net->ConnectAsyncWithIp();
    m_net->onConnect.AddOnce({this, &NetMgr::onConnected});
    if (page == game || page == actor) {
        m_net->m_reconnect = &m_reconnect;
        m_reconnect.netClientThread = m_net.get();
    }
    if (page != game) return;
    {
        // A new game connection starts afresh: a `Lost` state is cleared, and with `gapCount` at 0
        // the first heartbeat goes out on the first tick that is allowed to send one. The counters
        // restart at 0, too, so a probe needs the link number besides the heartbeat's number.
        std::lock_guard guard(heartBeatLock);
        heartBeat = {};
    }
    try {
        registerMsgType_game::init(*this);
    } catch (...) {
        m_net->ForceClose();  // after this error, no handlers would be bound for the connection
        throw;
    }
}

// Unlike `disconnect`, this throws when `connect` was never called.
void NetMgr::forceClose() { Net().ForceClose(); }

void NetMgr::LeaveServer() {
    HeartTick = false;
    // The number must be noted before closing, while the connection still counts as connected.
    // `HasAnswered` then accepts probes of this link, whose answers can no longer arrive.
    if (IsNetConnectted()) leftLink_ = Link();
    forceClose();
}

void NetMgr::disconnect() {
    if (m_net) m_net->Disconnect();
}

void NetMgr::onConnected(bool isSuccessfull, const std::shared_ptr<IPEndPoint>& remote) {
    // The text is built in both cases, so `remote` must be set even when the attempt failed.
    const std::string text = engine::Format("===== connect server {0} !!! {1} address:{2}",
                                            isSuccessfull ? "success" : "failed", m_page, remote->ToString());
    if (isSuccessfull) return LogMgr::Log(text);
    LogMgr::LogError(text);
    UITips::ShowTips(text);
}

void registerMsgType_game::init(NetMgr& net) {
    // Runs for each game connection, and needs the client that `connect` has created: without it,
    // `registerMsgType` does nothing. A missing table `Net` makes this throw, and `connect` then
    // closes the connection again.
    for (const MsgType& type : GameMsgTypes()) net.registerMsgType(type.cmd, type.make);
    const auto scripts = ScriptGlobals().GetOr<LuaTable>("Net");
    if (!scripts) throw engine::NullReference("the scripts define no table Net");
    engine::Guard("Net.OnRegisterMsgType", [&] { scripts.CallMember("OnRegisterMsgType"); });
}

// ---- sending

// Writes the body into the shared buffer. `write` may send another message, which then gets a buffer of its own.
template <class F>
void NetMgr::SendBody(i32 cmd, F&& write) {
    if (!m_net) return;
    static bool writing = false;
    struct Scope {
        const bool outer = std::exchange(writing, true);
        ~Scope() { writing = outer; }
    } scope;
    const auto body = scope.outer ? std::make_shared<NetWriteBuffer>() : NetWriteBuffer::CacheBuff();
    // The body is complete before anything is sent: when `write` throws, no packet goes out.
    write(body);
    m_net->send(static_cast<i16>(cmd), body->Body());
}

void NetMgr::send(i32 cmd) {
    if (m_net) m_net->send(static_cast<i16>(cmd), {});
}

void NetMgr::send(i32 cmd, const MsgData& data) {
    SendBody(cmd, [&](const std::shared_ptr<NetWriteBuffer>& body) { data.pack(*body); });
}

void NetMgr::send(i32 cmd, std::shared_ptr<engine::ScriptTable> table) {
    // A null table is allowed and means a message without a body.
    if (!table) return send(cmd);
    SendBody(cmd, [&](const std::shared_ptr<NetWriteBuffer>& body) {
        const auto pack = table->Get("Pack").As<std::shared_ptr<engine::ScriptFunction>>();
        if (!pack) throw engine::NullReference("the message's table has no function Pack");
        // The table goes first, so that a `Pack` written as a method receives it as its self,
        // followed by the buffer to fill.
        const engine::Value args[] = {table, body};
        pack->Call(args, 2);
    });
}

// ---- heartbeat

void NetMgr::LoadSettings() {
    const CommonSetting& settings = *CommonSetting::Instance();
    HEART_BEAT_CHECK = settings.GetBoolValue("HEART_BEAT_CHECK");
    // A changed gap takes hold when the next heartbeat is sent, because `TickHeartBeat` copies it
    // into the state then. The other values are read there directly.
    HEAR_BEAT_GAP = settings.GetFloatValue("HEART_BEAT_GAP");
    HEAR_BEAT_TIME_OUT = settings.GetFloatValue("HEART_BEAT_TIMEOUT");
    HEART_BEAT_LOST_MAX = settings.GetFloatValue("HEART_BEAT_LOST_MAX");
}

// The caller must hold `heartBeatLock`. With 10, 20, 30, 40 and 50 stored, adding 60 drops the 10.
void NetMgr::HeartBeat::AddDelay(i32 value) {
    delay.push_back(value);
    if (delay.size() > 5) delay.erase(delay.begin());
}

std::vector<i32> NetMgr::HearBeatDelay() const {
    std::lock_guard guard(heartBeatLock);
    // Returns a copy, which the caller can read without the lock while new delays arrive.
    return heartBeat.delay;
}

void NetMgr::AddHearBeatDelay(i32 value) {
    std::lock_guard guard(heartBeatLock);
    heartBeat.AddDelay(value);
}

void NetMgr::OnReceiveHearBeat(i64 tick) {
    std::lock_guard guard(heartBeatLock);
    ++heartBeat.answered;
    // `Lost` is final for this connection: a late answer is counted but doesn't revive it. Only
    // `connect` to the game page resets the state.
    if (heartBeat.state == HeartBeat::Lost) return;
    heartBeat.state = HeartBeat::Gap;
    // `gap` is 0 if `SendProbe` was called while this answer was awaited, and then the next
    // heartbeat follows at once.
    heartBeat.gapCount = heartBeat.gap;
    heartBeat.timeOutCount = 0;
    // Ticks are units of 100 ns, so 10000 make a millisecond: a difference of 450000 gives 45.
    heartBeat.AddDelay(static_cast<i32>((tick - heartBeat.sendTimeTicks) / 10000));
}

// Moves between `Gap`, where it counts down to the next heartbeat, and `Waiting`, where it looks
// for a timeout. `OnReceiveHearBeat` ends the waiting when an answer comes. The step is chosen
// under the lock and carried out after it. `m_net` must exist, which `OnTick` ensures.
void NetMgr::TickHeartBeat() {
    enum { Nothing, Send, Lose } todo = Nothing;
    // While messages are unhandled, the answer may be queued behind them. So the connection isn't counted as lost.
    const bool behind = HEART_BEAT_CHECK && m_net->Waiting();
    {
        std::lock_guard guard(heartBeatLock);
        HeartBeat& h = heartBeat;
        if (h.state == HeartBeat::Gap) {
            h.gapCount -= static_cast<float>(engine::Clock::Delta());
            if (h.gapCount <= 0) {
                // The state changes before the heartbeat is sent, so even a very quick answer
                // finds it complete.
                h.state = HeartBeat::Waiting;
                ++h.sent;
                // Restores the normal gap after a probe has set it to 0.
                h.gap = HEAR_BEAT_GAP;
                h.sendTimeStamp = engine::Clock::RealTime();
                h.sendTimeTicks = engine::Clock::UtcTicks();
                todo = Send;
            }
        } else if (h.state == HeartBeat::Waiting && behind) {
            // The wait starts again on each such tick, so the timeout runs only from the moment
            // when the queue is empty.
            h.sendTimeStamp = engine::Clock::RealTime();
            h.timeOutCount = 0;
        } else if (h.state == HeartBeat::Waiting &&
                   engine::Clock::RealTime() - h.sendTimeStamp > HEAR_BEAT_TIME_OUT) {
            ++h.timeOutCount;
            // With a timeout of 10 and a maximum of 3, the third unanswered heartbeat ends the
            // connection after about 30 seconds. When the check is off, heartbeats are repeated
            // but the state never becomes `Lost`.
            const bool lost = HEART_BEAT_CHECK && HEAR_BEAT_TIME_OUT > 0 &&
                              static_cast<float>(h.timeOutCount) >= HEART_BEAT_LOST_MAX;
            // The gap was over when the last heartbeat was sent, so the next one follows at once.
            h.state = lost ? HeartBeat::Lost : HeartBeat::Gap;
            if (lost) todo = Lose;
        }
    }
    if (todo == Send) SendHeartBeat();
    if (todo == Lose) OnLinkLost();
}

NetMgr::Probe NetMgr::SendProbe() {
    std::lock_guard guard(heartBeatLock);
    // Both are cleared: `gapCount` lets a running gap end on the next tick, and `gap` does the
    // same for a heartbeat that is still awaiting its answer.
    heartBeat.gap = heartBeat.gapCount = 0;
    // A heartbeat already under way was sent before the message, so its answer proves nothing.
    // With 7 sent, the probe waits for number 8.
    return {Link(), heartBeat.sent + 1};
}

bool NetMgr::HasAnswered(const Probe& probe) const {
    std::lock_guard guard(heartBeatLock);
    // Link 0 means that there was no client, and is never answered. A probe of an earlier link
    // that wasn't left through `LeaveServer` stays unanswered, whatever the new link has counted.
    return probe.link && (probe.link == leftLink_ || (probe.link == Link() && heartBeat.answered >= probe.beat));
}

void NetMgr::SendHeartBeat() {
    MsgData_cHeartBeat request;
    request.Time = UiUtil::GetNowTimeStamp();
    send(request);
}

void NetMgr::OnSendFailed(EventArg event) {
    // The event carries the number of the link that failed. An event that arrives late, from an
    // earlier connection, must not end the current one.
    if (m_net && IsLogin() && IsNetConnectted() && event->intParameter == m_net->Link()) OnLinkLost();
}

void NetMgr::OnLinkLost() {
    // The reason is set before the two calls below, so they don't start with one left from an
    // earlier close. Both callers have made sure that `m_net` exists.
    VRN_NetReconnect::CloseReason = -1;
    m_net->GiveUp();
    m_reconnect.onConnectedClose();
}
