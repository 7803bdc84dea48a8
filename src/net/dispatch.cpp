#include "net/dispatch.h"

#include <algorithm>

#include "core/log_mgr.h"
#include "messages/account.h"
#include "messages/frames.h"

// ---- bindings

// Logs an error when a message already has a different handler: the second one would never be called. The same
// handler is bound again on each new connection, which is fine.
static void ReportTaken(i16 cmd, std::string_view kind, bool sameHandler) {
    if (!sameHandler) engine::LogError(engine::Format("网络{0}处理重复注册:{1}", kind, int(cmd)));
}

bool NetDispatch::bindMsgHandler(i16 cmd, const MsgHandler& handler) {
    auto [held, added] = msgHandlers.emplace(cmd, handler);
    if (added) return true;
    ReportTaken(cmd, "消息", held->second == handler);
    return false;
}

bool NetDispatch::bindMsgExHandler(i16 cmd, const MsgExHandler& handler) {
    auto [held, added] = msgExHandlers.emplace(cmd, handler);
    if (added) return true;
    ReportTaken(cmd, "扩展消息", held->second == handler);
    return false;
}

void NetDispatch::ClearHandlers() {
    msgTypes.clear();
    msgHandlers.clear();
    msgExHandlers.clear();
}

// ---- queued messages

// Returns the number of messages in a packet. The number that a frame states may be wrong, so it is limited by the
// frame's length.
static i32 CountOf(const RecvBuffer& message) {
    if (message.cmd != MsgData_sFrameMsg::kId) return 1;
    const std::span<const u8> body = message.Body();
    if (body.size() < 4) return 0;
    return std::min<i32>(body[2] | body[3] << 8, i32(body.size() / 4) - 1);
}

void NetDispatch::Receive(std::shared_ptr<RecvBuffer> message) {
    waitingBytes += message->Memory();
    waitingMessages += CountOf(*message);
    recvMsgs.Push(std::move(message));
}

void NetDispatch::dispatchMsg() {
    const i32 surplus = waitingMessages + frame.left - 2 * MessagesPerTick;
    i32 budget = MessagesPerTick + std::max(surplus, 0);
    budget -= UnpackFrameMessages(budget);
    // Empty message frames don't use up the budget. The limit keeps a stream of them from blocking the client.
    for (int taken = 0; budget > 0 && !frame.buffer && taken < 1000; ++taken) {
        std::shared_ptr<RecvBuffer> message = recvMsgs.Pop();
        if (!message) return;
        waitingBytes -= message->Memory();
        waitingMessages -= CountOf(*message);
        if (message->cmd == MsgData_sFrameMsg::kId) {
            OpenFrame(std::move(message));
            budget -= UnpackFrameMessages(budget);
        } else {
            Dispatch(message->cmd, message->Body(), *message);
            cacheRecvMsgs.Cache(std::move(message));
            --budget;
        }
    }
}

// A message frame consists of u16 length, u16 count, and for each message u16 id, u16 length and the body.
void NetDispatch::OpenFrame(std::shared_ptr<RecvBuffer> buffer) {
    frame.buffer = std::move(buffer);
    frame.in.Init(frame.buffer->Body(), 0, frame.buffer->length);
    frame.left = 0;
    if (frame.buffer->length < 4) {
        LogMgr::ConsoleError("a message frame is too short for its header and dropped");
        return;
    }
    frame.in.pos = 2;
    frame.left = frame.in.ReadUInt16();
}

i32 NetDispatch::UnpackFrameMessages(i32 max) {
    i32 count = 0;
    while (frame.buffer && frame.left > 0 && count < max) {
        i16 cmd = 0;
        std::span<const u8> body;
        try {
            cmd = frame.in.ReadInt16();
            const i16 length = frame.in.ReadInt16();
            body = {frame.in.Take(length), static_cast<std::size_t>(length)};
        } catch (const std::out_of_range&) {
            LogMgr::ConsoleError(engine::Format("a message frame ends early, {0} messages are lost", frame.left));
            frame.left = 0;
            break;
        }
        --frame.left;
        ++count;
        Dispatch(cmd, body, *frame.buffer);
    }
    if (frame.buffer && frame.left == 0) cacheRecvMsgs.Cache(std::move(frame.buffer));
    return count;
}

// ---- one message

void NetDispatch::Dispatch(i16 cmd, std::span<const u8> body, const RecvBuffer& carrier) {
    if (cmd == MsgData_sHeartBeat::kId) return OnHeartBeat(carrier.tick);
    if (cmd != MsgData_sCloseLink::kId) {
        if (IsForThisLogin(cmd, carrier.link)) Handle(cmd, body);
        return;
    }
    NetReadBuffer in;
    in.Init(body, 0, static_cast<i32>(body.size()));
    MsgData_sCloseLink close;
    try {
        close.unpack(in);
    } catch (const std::out_of_range& error) {
        return LogMgr::LogError("{0}\n", error.what());
    }
    constexpr i32 kStaysOpen = 4;
    if (close.m_i4reason != kStaysOpen) OnCloseLink(close.m_i4reason, carrier.link);
}

bool NetDispatch::IsForThisLogin(i16 cmd, i32 link) {
    if (link < firstLink) return false;
    if (cmd == MsgData_sLogin::kId) loggedOut = false;  // the next login may use the same connection
    return !loggedOut || cmd == MsgData_sVerifyAccount::kId;
}

// Writes the error in a release, too, because the data of this message will be missing in the game.
static void LogFailure(i16 cmd, const std::exception& error, std::string_view trace = {}) {
    engine::WriteLog(engine::LogKind::Error, engine::Format("message {0}: {1}", int(cmd), error.what()), trace);
}

void NetDispatch::Handle(i16 cmd, std::span<const u8> body) {
    const std::shared_ptr<NetReadBuffer>& in = NetReadBuffer::CacheBuff();
    in->Init(body, 0, static_cast<i32>(body.size()));
    try {
        // Calls a copy of the handler, because it may unbind itself.
        if (auto raw = msgExHandlers.find(cmd); raw != msgExHandlers.end()) {
            MsgExHandler(raw->second)(in);
        } else if (auto type = msgTypes.find(cmd); type != msgTypes.end()) {
            const std::shared_ptr<MsgData> record = type->second();
            record->unpack(*in);
            if (auto handler = msgHandlers.find(cmd); handler != msgHandlers.end())
                MsgHandler(handler->second)(record);
        } else {
            OnLuaDispatchMsg(cmd, in);
        }
    } catch (const ScriptError& error) {
        LogFailure(cmd, error, error.trace);
    } catch (const std::exception& error) {
        LogFailure(cmd, error);
    }
    in->Reset();  // the body's memory is reused: a reader that a handler has kept must not see it
}

void NetDispatch::OnLuaDispatchMsg(i16 cmd, const std::shared_ptr<NetReadBuffer>& buffer) {
    if (!luaDispatchCall) throw engine::NullReference("the scripts define no Net.OnDispatchMsg");
    luaDispatchCall.Call(cmd, buffer);
}
