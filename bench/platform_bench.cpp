#include <benchmark/benchmark.h>
#include <lzma.h>

#include "platform/picture.h"

namespace {

void Add(engine::Bytes& png, std::string_view name, const engine::Bytes& data) {
    const auto number = [&](std::uint32_t n) {
        for (int shift : {24, 16, 8, 0}) png.push_back(std::uint8_t(n >> shift));
    };
    number(std::uint32_t(data.size()));
    const std::size_t start = png.size();
    png.insert(png.end(), name.begin(), name.end());
    png.insert(png.end(), data.begin(), data.end());
    number(lzma_crc32(png.data() + start, png.size() - start, 0));
}

// Reads a photo of 8 MB, a usual size on phones. The client reads it within one frame, so it should take less than
// 10 ms.
void BM_ReadPicture(benchmark::State& state) {
    engine::Bytes png = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    Add(png, "IHDR", {0, 0, 16, 0, 0, 0, 12, 0, 8, 2, 0, 0, 0});
    for (int i = 0; i < 128; ++i) Add(png, "IDAT", engine::Bytes(65536, std::uint8_t(i)));
    Add(png, "IEND", {});
    if (!ReadPicture(png)) state.SkipWithError("ReadPicture rejects the picture");
    for (auto _ : state) benchmark::DoNotOptimize(ReadPicture(png));
}
BENCHMARK(BM_ReadPicture)->Unit(benchmark::kMillisecond);

}  // namespace
