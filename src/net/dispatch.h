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
// Given the shared reader at the start of the body: valid until the handler returns.
using MsgExHandler = engine::Delegate<void(const std::shared_ptr<NetReadBuffer>& buffer)>;

// The main thread's side of receiving: who handles which message, and the messages that wait. Handlers may bind,
// unbind, connect and disconnect. A message goes to its raw handler; else it is decoded, when its record is known,
// and goes to its handler; else it goes to the scripts.
class NetDispatch {
public:
    virtual ~NetDispatch() = default;

    // One handler for each id: a second one is refused, with an error line.
    bool bindMsgHandler(i16 cmd, const MsgHandler& handler);
    void unbindMsgHandler(i16 cmd) { msgHandlers.erase(cmd); }
    bool bindMsgExHandler(i16 cmd, const MsgExHandler& handler);
    void unbindMsgExHandler(i16 cmd) { msgExHandlers.erase(cmd); }
    bool registerMsgType(i16 cmd, MsgFactory make) { return make && msgTypes.emplace(cmd, make).second; }
    void ClearHandlers();

    // Hands out the waiting messages, not more than a tick's share of them. What would wait for more than two
    // ticks goes, too: in a crowd the client must not show an ever older world.
    void dispatchMsg();
    static void ClearLua() { luaDispatchCall.Forget(); }  // before the scripts' environment goes
    void SendMessage(i16 cmd, std::span<const u8> body);  // one message; its errors are logged
    // What the server has told a role that is logged out, and goes on telling it, isn't for the next one: nothing
    // is handed out until a login is answered.
    void EndLogin() { loggedOut = true; }

    // The receiver's thread. While the client is behind it reads nothing more, so that the server holds back.
    void Receive(std::shared_ptr<RecvBuffer> message);
    bool Behind() const { return recvMsgs.Size() >= MaxWaiting || waitingBytes >= MaxWaitingBytes; }
    bool Waiting() const { return frame.buffer || recvMsgs.Size() > 0; }  // messages that nobody handled yet
    ThreadPool<RecvBuffer> cacheRecvMsgs{30};

    static constexpr i32 MessagesPerTick = 70;
    static constexpr std::size_t MaxWaiting = 4000;
    static constexpr std::size_t MaxWaitingBytes = 64 << 20;

protected:
    // Messages that the connection itself answers.
    virtual void OnCloseLink(i32 reason, i32 link) = 0;
    virtual void OnHeartBeat(i64 tick) = 0;

    // A new link serves another login, or goes on with the old one: then what came before it still counts.
    void BeginLink(i32 link) {
        if (std::exchange(loggedOut, false)) firstLink = link;
    }

private:
    // One message that carries several. It is handed out over as many ticks as it takes.
    struct Frame {
        std::shared_ptr<RecvBuffer> buffer;  // null: none is open
        i32 left = 0;
        NetReadBuffer in;  // at the next one
    };
    void OpenFrame(std::shared_ptr<RecvBuffer> buffer);
    i32 UnpackFrameMessages(i32 max);  // how many it handed out
    void Dispatch(i16 cmd, std::span<const u8> body, const RecvBuffer& carrier);
    bool IsForThisLogin(i16 cmd, i32 link);
    void OnLuaDispatchMsg(i16 cmd, const std::shared_ptr<NetReadBuffer>& buffer);

    std::unordered_map<i16, MsgFactory> msgTypes;
    std::unordered_map<i16, MsgHandler> msgHandlers;
    std::unordered_map<i16, MsgExHandler> msgExHandlers;
    ThreadQueue<std::shared_ptr<RecvBuffer>> recvMsgs;
    std::atomic<std::size_t> waitingBytes = 0;  // the memory of recvMsgs
    std::atomic<i32> waitingMessages = 0;       // in recvMsgs, with those that frames carry
    Frame frame;
    bool loggedOut = false;
    i32 firstLink = 0;  // of this login
    static inline ScriptMethod<void(i16, std::shared_ptr<NetReadBuffer>)> luaDispatchCall{"Net", "OnDispatchMsg"};
};
