#include <benchmark/benchmark.h>

#include "engine/objects/single.h"
#include "features/items/bag_data.h"
#include "messages/items.h"

namespace {

// Ten thousand changes of items in a full bag, including the events that they fire.
void BagUpdates(benchmark::State& state) {
    constexpr int kSlots = 400;
    {
        BagData bags;
        MsgData_sItemUpdate update;
        update.ID = 1;
        const auto change = [&](int i) {
            update.Pos = i % kSlots;
            update.UID = 1000 + update.Pos;
            update.Count = 1 + i % 99;
            bags.OnItemUpdate(update);
        };
        for (int i = 0; i < kSlots; ++i) change(i);
        for (auto _ : state)
            for (int i = 0; i < 10000; ++i) change(i);
    }
    engine::ResetSingles();
}
BENCHMARK(BagUpdates)->Unit(benchmark::kMillisecond);

}  // namespace
