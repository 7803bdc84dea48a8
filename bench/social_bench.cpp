/*
 * Measures how fast chat lines are taken in and whether memory still grows once the lists are
 * full.
 */
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "features/social/chat_data.h"
#include "kit/client.h"

namespace {

struct Talk : Client {
    Talk() { SetUp(); }
    ~Talk() override { TearDown(); }
    void TestBody() override {}
};

// Receives chat lines on all channels and from 50 partners. Once the lists are full, more lines must not use more
// memory.
void ChatLinesComeIn(benchmark::State& state) {
    constexpr int kLines = 100'000, kChannels = 10, kPartners = 50;
    const Talk world;
    ChatData& chat = *ChatData::Instance();
    const auto talk = [&] {
        for (int i = 0; i < kLines; ++i) {
            const auto line = std::make_shared<MsgData_sChat>();
            // Ten lines in a row come from one partner, one per channel: i = 537 gives 53 % 50 =
            // 3, so sender 103 on channel 7.
            line->SenderID = 100 + i / kChannels % kPartners;
            line->Channel = i % kChannels;
            line->Text.assign(40, u8('a' + i % 26));
            chat.OnChatMessage(line);
        }
    };
    // Fills the lists before the first reading of the heap, so that their normal growth doesn't
    // count as bytes left.
    talk();
    const std::size_t before = mallinfo2().uordblks;
    for (auto _ : state) talk();
    state.counters["bytes left"] = double(mallinfo2().uordblks) - double(before);
    state.counters["lines"] = benchmark::Counter(double(state.iterations()) * kLines, benchmark::Counter::kIsRate);
}
BENCHMARK(ChatLinesComeIn)->Unit(benchmark::kMillisecond);

}  // namespace
