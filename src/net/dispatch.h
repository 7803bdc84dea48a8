#pragma once
#include <atomic>
#include <unordered_map>
#include <utility>

#include "engine/objects/delegate.h"
#include "lua/script_fn.h"
#include "messages/message_registry.h"
#include "net/packet.h"
#include "net/thread_queue.h"

using MsgHandler = engine::Delegate<void(const std::shared_ptr<MsgData>& msg)>;
// Gets a shared reader, positioned at the start of the message's body. The reader is valid until the handler
// returns.
using MsgExHandler = engine::Delegate<void(const std::shared_ptr<NetReadBuffer>& buffer)>;

// Queues received messages and passes them to their handlers on the main thread. A message goes to its raw handler
// (`bindMsgExHandler`), if it has one. Otherwise, if its record type is registered, it is decoded and goes to the
// handler of `bindMsgHandler`. All other messages go to the scripts. Handlers may bind, unbind, connect and
// disconnect.
class NetDispatch {
public:
    virtual ~NetDispatch() = default;

    // Each message id has one handler. Binding it again changes nothing and returns false. If the new handler is a
    // different one, this is also logged as an error.
    bool bindMsgHandler(i16 cmd, const MsgHandler& handler);
    void unbindMsgHandler(i16 cmd) { msgHandlers.erase(cmd); }
    bool bindMsgExHandler(i16 cmd, const MsgExHandler& handler);
    void unbindMsgExHandler(i16 cmd) { msgExHandlers.erase(cmd); }
    bool registerMsgType(i16 cmd, MsgFactory make) { return make && msgTypes.emplace(cmd, make).second; }
    void ClearHandlers();

    // Handles queued messages, normally up to `MessagesPerTick`. When more than two ticks' worth are queued, it
    // handles the excess as well: otherwise the client would fall further and further behind in a crowd.
    void dispatchMsg();
    static void ClearLua() { luaDispatchCall.Forget(); }  // call it before the Lua environment is destroyed
    void Handle(i16 cmd, std::span<const u8> body);       // handles one received message and logs its errors
    // Call it when the player logs out. Messages are dropped until the client connects again or the server answers
    // the next login, because they belong to the role that has logged out.
    void EndLogin() { loggedOut = true; }

    // For the receiver's thread. While `Behind` returns true, it stops reading, so that the server has to wait.
    void Receive(std::shared_ptr<RecvBuffer> message);
    bool Behind() const { return recvMsgs.Size() >= MaxWaiting || waitingBytes >= MaxWaitingBytes; }
    bool Waiting() const { return frame.buffer || recvMsgs.Size() > 0; }  // true while messages are unhandled
    LockedRecyclePool<RecvBuffer> cacheRecvMsgs{30};

    static constexpr i32 MessagesPerTick = 70;
    static constexpr std::size_t MaxWaiting = 4000;
    static constexpr std::size_t MaxWaitingBytes = 64 << 20;

protected:
    // Called for the two messages that concern the connection itself.
    virtual void OnCloseLink(i32 reason, i32 link) = 0;
    virtual void OnHeartBeat(i64 tick) = 0;

    // Call it for each new connection. After a logout, messages of earlier connections are dropped. After a mere
    // loss of the connection the login goes on, and they are still handled.
    void BeginLink(i32 link) {
        if (std::exchange(loggedOut, false)) firstLink = link;
    }

private:
    // A message frame: one message that contains several others. Handling them may take more than one tick.
    struct Frame {
        std::shared_ptr<RecvBuffer> buffer;  // null when no frame is being handled
        i32 left = 0;                        // messages that aren't handled yet
        NetReadBuffer in;                    // positioned at the next message
    };
    void OpenFrame(std::shared_ptr<RecvBuffer> buffer);
    i32 UnpackFrameMessages(i32 max);  // returns the number of messages that it handled
    void Dispatch(i16 cmd, std::span<const u8> body, const RecvBuffer& carrier);
    bool IsForThisLogin(i16 cmd, i32 link);
    void OnLuaDispatchMsg(i16 cmd, const std::shared_ptr<NetReadBuffer>& buffer);

    std::unordered_map<i16, MsgFactory> msgTypes;
    std::unordered_map<i16, MsgHandler> msgHandlers;
    std::unordered_map<i16, MsgExHandler> msgExHandlers;
    ThreadQueue<std::shared_ptr<RecvBuffer>> recvMsgs;
    std::atomic<std::size_t> waitingBytes = 0;  // memory used by the messages in recvMsgs
    std::atomic<i32> waitingMessages = 0;       // number of messages in recvMsgs, including those inside frames
    Frame frame;
    bool loggedOut = false;
    i32 firstLink = 0;  // the first connection of the current login
    static inline ScriptMethod<void(i16, std::shared_ptr<NetReadBuffer>)> luaDispatchCall{"Net", "OnDispatchMsg"};
};
