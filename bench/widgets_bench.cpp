// Parsing a chat line of 500 characters with ten links should take less than 20 µs. Longer lines should take
// proportionally longer, even with unclosed tags.
#include <benchmark/benchmark.h>

#include "ui/widgets/rich_text.h"

namespace {

void Read(benchmark::State& state, std::string_view piece) {
    std::string markup;
    while (markup.size() < std::size_t(state.range(0))) markup += piece;
    for (auto _ : state) benchmark::DoNotOptimize(RichText::Parse(markup, 20, {1, 1, 1, 1}));
}

void BM_RichText(benchmark::State& state) { Read(state, "<href param=1><color=#00FF00>(35,60)</color></href>"); }
BENCHMARK(BM_RichText)->Arg(500)->Arg(5000)->Unit(benchmark::kMicrosecond);

void BM_RichTextLeftOpen(benchmark::State& state) { Read(state, "<href param=1><color=#0><image name="); }
BENCHMARK(BM_RichTextLeftOpen)->Arg(500)->Arg(50000)->Unit(benchmark::kMicrosecond);

}  // namespace
