#include <benchmark/benchmark.h>

#include "allocations.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/objects/single.h"
#include "handlers/net_logic_game.h"
#include "messages/scene.h"
#include "net/manager.h"

namespace {

struct Link : NetDispatch {
    void OnCloseLink(i32, i32) override {}
    void OnHeartBeat(i64) override {}
};

constexpr int kMessages = 30;  // messages per tick: as many as the pool keeps buffers

// Receives the same small message repeatedly, from the bytes of the socket to the handler that counts it in `sum`.
void ReceiveMoves(benchmark::State& state, NetDispatch& net, const i64& sum) {
    MsgData_sOtherMoveTo move;
    move.DestX = 1;
    NetWriteBuffer body;
    move.pack(body);
    PacketHeader header;
    header.CMD = MsgData_sOtherMoveTo::kId;
    header.BodySize = body.Length();
    std::vector<u8> packet(PacketHeader::Length);
    header.Write(packet.data());
    packet.insert(packet.end(), body.Body().begin(), body.Body().end());
    VRN_PacketUtil::Encrypt(std::span(packet).subspan(PacketHeader::Length));

    PacketCutter cutter;
    auto tick = [&] {
        for (int i = 0; i < kMessages; ++i) {
            std::copy(packet.begin(), packet.end(), cutter.Room().begin());
            cutter.Added(packet.size());
        }
        while (cutter.HasPacket()) {
            auto message = net.cacheRecvMsgs.Get();
            if (cutter.Take(*message)) net.Receive(std::move(message));
        }
        net.dispatchMsg();
    };
    for (int i = 0; i < 10; ++i) tick();
    const std::size_t before = allocations;
    i64 messages = 0;
    for (auto _ : state) {
        tick();
        messages += kMessages;
    }
    if (sum != messages + 10 * kMessages) state.SkipWithError("messages are missing");
    state.SetItemsProcessed(messages);
    state.counters["allocations"] = double(allocations - before) / double(messages);
    state.counters["ns"] =
        benchmark::Counter(double(messages) * 1e-9, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}

// From the bytes to the message's handler, with all handlers of the game bound. Should take less than 500 ns and
// allocate only the record (the object and its shared count).
void ReceiveSmallMessages(benchmark::State& state) {
    Link net;
    i64 sum = 0;
    for (const MsgType& type : GameMsgTypes()) {
        net.registerMsgType(type.cmd, type.make);
        net.bindMsgHandler(type.cmd, [&sum](const std::shared_ptr<MsgData>& msg) {
            sum += static_cast<const MsgData_sOtherMoveTo&>(*msg).DestX;
        });
    }
    ReceiveMoves(state, net, sum);
}
BENCHMARK(ReceiveSmallMessages);

// From the bytes through the protocol front to a listener of the event. Should take less than 300 ns.
void MessageToListener(benchmark::State& state) {
    struct Listener : engine::Component {
        i64 sum = 0;
        void OnMove(const MsgData_sOtherMoveTo& move) { sum += move.DestX; }
    };
    LogMgr::SetLogSwitch(false);
    NetMgr& net = *CoreEntry::netMgr();
    net.connect(NetMgr::game, "127.0.0.1", 1);  // only creates the client: connecting would need a frame
    NetLogicGame::Instance()->onConnectedGame(true, nullptr);
    Listener* listener = engine::NewObject("listener")->Add<Listener>();
    CoreEntry::gEventMgr()->AddListener(GE_OTHER_MOVE_TO, EventMgr::Of(listener, &Listener::OnMove));
    ReceiveMoves(state, *net.Reconnect()->netClientThread, listener->sum);
    engine::ResetWorld();
    engine::ResetSingles();
    LogMgr::SetLogSwitch(true);
}
BENCHMARK(MessageToListener);

// Receives 2,000 messages per second, as many as 300 actors cause. `lag` is how many seconds the last message
// waits.
void LagOfACrowd(benchmark::State& state) {
    constexpr int kATick = 200;
    constexpr double kSeconds = 0.1;
    Link net;
    int handled = 0, sent = 0, ticks = 0;
    double lag = 0;
    net.bindMsgExHandler(1, [&](const std::shared_ptr<NetReadBuffer>&) { ++handled; });
    for (auto _ : state) {
        for (int i = 0; i < kATick; ++i, ++sent) {
            auto message = net.cacheRecvMsgs.Get();
            message->cmd = 1;
            message->Resize(0);
            net.Receive(std::move(message));
        }
        net.dispatchMsg();
        if (++ticks % 100 == 0) lag = std::max(lag, double(sent - handled) / kATick * kSeconds);
    }
    state.counters["lag"] = lag;
}
BENCHMARK(LagOfACrowd)->Iterations(1000);

}  // namespace
