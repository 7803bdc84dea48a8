/*
 * Feeds messages straight into a dispatcher and checks which receiver gets them, in which order
 * and how many in a tick. Recorder fills the queue, dispatchMsg() empties it, and the handler
 * bound in SetUp() appends one code per decoded record to results. Tick() counts by the growth of
 * that list, so messages that end in raw handlers, scripts or errors don't show in it. Command
 * 9945 carries a frame, which packs several messages, and its entries share the limits and error
 * rules of messages queued singly.
 */
#include "net/dispatch.h"

#include "core/log_mgr.h"
#include "kit/net_world.h"
#include "messages/account.h"

namespace {

using sample::Bytes;

struct Recorder : NetDispatch {
    void OnCloseLink(i32 reason, i32 link) override { closes.emplace_back(reason, link); }
    void OnHeartBeat(i64 tick) override { beats.push_back(tick); }
    std::vector<std::pair<i32, i32>> closes;
    std::vector<i64> beats;

    // Link 3 and tick 99 are fixed marks, which the test of closes and heartbeats expects to find
    // again.
    void Queue(i16 cmd, const Bytes& body) {
        auto message = cacheRecvMsgs.Get();
        message->cmd = cmd;
        message->link = 3;
        message->tick = 99;
        std::copy(body.begin(), body.end(), message->Resize(static_cast<i32>(body.size())).begin());
        Receive(std::move(message));
    }
    // Queues a message frame that contains `count` messages with an i32 each.
    void QueueFrame(i16 cmd, int count) {
        Bytes body{0, 0, u8(count), u8(count >> 8)};
        // An entry is the command, the length of its body and the body, low bytes first. Entry 5
        // has the length bytes 4, 0 and the body 5, 0, 0, 0, which reads as 5.
        for (int i = 0; i < count; ++i) body.insert(body.end(), {u8(cmd), u8(cmd >> 8), 4, 0, u8(i), 0, 0, 0});
        Queue(9945, body);
    }
};

struct Dispatch : NetWorld {
    Recorder net;
    std::vector<i32> results;  // result codes of the handled MsgData_sEnterGame, in order
    void SetUp() override {
        NetWorld::SetUp();
        LogMgr::EnableLog = true;
        net.registerMsgType(MsgData_sEnterGame::kId,
                            []() -> std::shared_ptr<MsgData> { return std::make_shared<MsgData_sEnterGame>(); });
        // The cast to a reference throws if the factory registered above made another type.
        net.bindMsgHandler(MsgData_sEnterGame::kId, [this](const std::shared_ptr<MsgData>& msg) {
            results.push_back(dynamic_cast<MsgData_sEnterGame&>(*msg).ResultCode);
        });
    }
    std::size_t Tick() {
        const std::size_t before = results.size();
        net.dispatchMsg();
        return results.size() - before;
    }
};

TEST_F(Dispatch, HandlesSeventyMessagesInATick) {
    for (int i = 0; i < 100; ++i) net.Queue(MsgData_sEnterGame::kId, {u8(i), 0, 0, 0});
    EXPECT_EQ(Tick(), 70u);
    EXPECT_EQ(Tick(), 30u);
    for (int i = 0; i < 100; ++i) ASSERT_EQ(results[i], i);

    // The second tick handles the rest of this frame before later messages.
    net.QueueFrame(MsgData_sEnterGame::kId, 100);
    for (int i = 0; i < 40; ++i) net.Queue(MsgData_sEnterGame::kId, {0, 0, 0, 0});
    // All 70 come from the frame. The next tick takes its last 30 entries and the 40 single
    // messages.
    EXPECT_EQ(Tick(), 70u);
    EXPECT_EQ(Tick(), 70u);
    EXPECT_EQ(results[199], 99);
    EXPECT_EQ(results[200], 0);

    for (int i = 0; i < 50; ++i) net.Queue(MsgData_sEnterGame::kId, {0, 0, 0, 0});
    for (int i = 0; i < 500; ++i) net.QueueFrame(MsgData_sEnterGame::kId, 0);  // empty frames don't count
    net.QueueFrame(MsgData_sEnterGame::kId, 30);
    // The 50 single messages and entries 0 to 19 of the last frame fill this tick, which leaves 10
    // entries.
    EXPECT_EQ(Tick(), 70u);
    EXPECT_EQ(results.back(), 19);
    EXPECT_EQ(Tick(), 10u);
}

TEST_F(Dispatch, LetsNoMessageWaitForMoreThanTwoTicks) {
    for (const bool inFrames : {false, true})
        for (int tick = 0; tick < 10; ++tick) {
            for (int i = 0; i < 10; ++i) {
                if (inFrames) net.QueueFrame(MsgData_sEnterGame::kId, 20);
                for (int k = 0; k < 20 && !inFrames; ++k) net.Queue(MsgData_sEnterGame::kId, {0, 0, 0, 0});
            }
            // A tick handles up to 70 messages, or more if otherwise more than 70 would be left
            // waiting. The first tick has 200 and handles 130. Later ones have 70 + 200 and handle
            // 200, also in the first round with frames, which inherits 70 single messages.
            EXPECT_EQ(Tick(), tick || inFrames ? 200u : 130u);
        }
    EXPECT_EQ(Tick(), 70u);
    net.Queue(9945, {0, 0, 0xFF, 0xFF});  // a frame that claims 65535 messages, but contains none
    for (int i = 0; i < 100; ++i) net.Queue(MsgData_sEnterGame::kId, {0, 0, 0, 0});
    ExpectErrors(1);
    // If the claimed 65535 counted as waiting, this tick would handle all 100.
    EXPECT_EQ(Tick(), 70u);
}

TEST_F(Dispatch, PrefersRawHandlersThenHandlersOfRecordsThenScripts) {
    int raw = 0;
    std::shared_ptr<NetReadBuffer> kept;
    auto handler = [&](const std::shared_ptr<NetReadBuffer>& in) {
        raw = in->ReadInt32();
        kept = in;
    };
    EXPECT_TRUE(net.bindMsgExHandler(MsgData_sEnterGame::kId, handler));
    net.Queue(MsgData_sEnterGame::kId, {5, 0, 0, 0});
    EXPECT_EQ(Tick(), 0u);
    EXPECT_EQ(raw, 5);
    EXPECT_THROW(kept->ReadUInt8(), std::out_of_range);  // the kept reader is empty
    net.unbindMsgExHandler(MsgData_sEnterGame::kId);

    ExpectErrors(2);  // second handlers are refused
    EXPECT_FALSE(net.bindMsgHandler(MsgData_sEnterGame::kId, [&](const std::shared_ptr<MsgData>&) { raw = 6; }));
    EXPECT_TRUE(net.bindMsgExHandler(1, handler));
    EXPECT_FALSE(net.bindMsgExHandler(1, handler));
    net.Queue(MsgData_sEnterGame::kId, {7, 0, 0, 0});
    EXPECT_EQ(Tick(), 1u);
    EXPECT_EQ(raw, 5);

    // No handler is bound for 7902, so the scripts get it. They read 8 + 1 * 256 = 264.
    net.Queue(7902, {8, 1, 0, 0});
    net.dispatchMsg();
    const auto got = ScriptGlobals().GetPath<LuaTable>("got").Get<LuaTable>(1);
    EXPECT_EQ(got.Get<int>(1), 7902);
    EXPECT_EQ(got.Get<int>(2), 264);
}

TEST_F(Dispatch, ContinuesWithTheNextMessageAfterAnError) {
    net.bindMsgHandler(1, {});
    net.registerMsgType(1, []() -> std::shared_ptr<MsgData> { return std::make_shared<MsgData_sEnterGame>(); });
    net.Queue(1, {1, 0, 0, 0});                                                        // an empty handler
    net.Queue(MsgData_sEnterGame::kId, {1, 0, 0});                                     // cut short
    net.Queue(7902, {1});                                                              // the script reads too much
    net.Queue(MsgData_sCloseLink::kId, {1});                                           // cut short
    net.Queue(9945, {1, 2});                                                           // a frame without a head
    // The first entry is complete, so its 9 reaches the handler. The second claims 5 bytes but has
    // 1.
    net.Queue(9945, {0, 0, 2, 0, 0x59, 0x1B, 4, 0, 9, 0, 0, 0, 0x59, 0x1B, 5, 0, 1});  // ends early
    net.Queue(9945, {0, 0, 2, 0, 0x59, 0x1B, 0xFF, 0xFF, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});  // a negative length
    net.Queue(MsgData_sEnterGame::kId, {2, 0, 0, 0});
    ExpectErrors(7);
    Tick();
    // Each of the seven bad messages costs one error, and the last message is still handled.
    EXPECT_EQ(results, (std::vector<i32>{9, 2}));
}

TEST_F(Dispatch, AllowsHandlersToRemoveThemselves) {
    // SetUp() has bound a handler already, and a second one would be refused.
    net.unbindMsgHandler(MsgData_sEnterGame::kId);
    int calls = 0;
    net.bindMsgHandler(MsgData_sEnterGame::kId,
                       [&, big = std::vector<int>(100, 1)](const std::shared_ptr<MsgData>&) {
                           // This removes the handler while it runs. The dispatcher has to hold on
                           // to it until it returns, or big would be gone on the next line.
                           net.ClearHandlers();
                           calls += big[99];
                       });
    net.QueueFrame(MsgData_sEnterGame::kId, 3);
    Tick();
    EXPECT_EQ(calls, 1);
    // Without a handler, the other two messages go to the scripts.
    EXPECT_EQ(ScriptGlobals().GetPath<LuaTable>("got").Count(), 2u);
}

TEST_F(Dispatch, HandlesClosesAndHeartbeatsInsideFramesToo) {
    net.Queue(MsgData_sCloseLink::kId, {2, 0, 0, 0, 0, 0, 0, 0});
    net.Queue(MsgData_sCloseLink::kId, {4, 0, 0, 0, 0, 0, 0, 0});  // reason 4 doesn't close the connection
    // Entries have no link or tick of their own. They take the 3 and the 99 of the message that
    // carries the frame.
    net.Queue(9945, {0, 0, 2, 0, 0x74, 0x17, 8, 0, 5, 0, 0, 0, 0, 0, 0, 0, 0xE0, 0x1B, 0, 0});
    net.dispatchMsg();
    EXPECT_EQ(net.closes, (std::vector<std::pair<i32, i32>>{{2, 3}, {5, 3}}));
    EXPECT_EQ(net.beats, std::vector<i64>{99});
}

TEST_F(Dispatch, LimitsTheNumberAndMemoryOfQueuedMessages) {
    auto fill = [&](i32 size) {
        int count = 0;
        for (; !net.Behind(); ++count) {
            auto message = std::make_shared<RecvBuffer>();
            message->cmd = MsgData_sEnterGame::kId;
            message->Resize(size);
            net.Receive(message);
        }
        return count;
    };
    const int large = fill(RecvBuffer::MaxLength);
    EXPECT_GT(large, 400);
    EXPECT_LT(large, 513);
    Tick();
    // The tick has left 70 large messages in the queue, so large - 70 more fit.
    EXPECT_EQ(fill(RecvBuffer::MaxLength), large - 70);
    while (Tick() > 0) {
    }
    // Small messages reach the limit on their number before the one on memory. The queue was
    // emptied first, so the full 4000 fit.
    EXPECT_EQ(fill(20), 4000);
}

}  // namespace
