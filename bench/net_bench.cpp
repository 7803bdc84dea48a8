#include <benchmark/benchmark.h>

#include "allocations.h"
#include "messages/message_ids.h"
#include "messages/scene.h"
#include "net/dispatch.h"

namespace {

struct Link : NetDispatch {
    void OnCloseLink(i32, i32) override {}
    void OnHeartBeat(i64) override {}
};

constexpr int kMessages = 30;  // a tick's: as many buffers as the pool keeps

// From the bytes of the socket to the handler: under 500 ns for a small message, allocating nothing but its record
// (the object and its shared count).
void ReceiveSmallMessages(benchmark::State& state) {
    Link net;
    i64 sum = 0;
    for (const MsgType& type : GameMsgTypes()) {
        net.registerMsgType(type.cmd, type.make);
        net.bindMsgHandler(type.cmd, [&sum](const std::shared_ptr<MsgData>& msg) {
            sum += static_cast<const MsgData_sOtherMoveTo&>(*msg).DestX;
        });
    }
    MsgData_sOtherMoveTo move;
    move.DestX = 1;
    NetWriteBuffer body;
    move.pack(body);
    PacketHeader header;
    header.CMD = VRN_NetMsgDef::S_OTHERMOVETO;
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
BENCHMARK(ReceiveSmallMessages);

}  // namespace
