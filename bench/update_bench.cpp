/*
 * Measures a download and installation of packets by the client against the same work done by
 * command line tools, and separately the reading of a packet list. `Offer` writes random files,
 * builds packets from them and serves them over HTTP. `TheOffer` keeps one per number of files, so
 * both contestants get the same packets and the slow build happens once. Each pass starts without
 * the files of the one before, which are deleted while the clock is paused.
 */
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <cstring>
#include <map>
#include <random>
#include <thread>

#include "assets/content_builder.h"
#include "assets/packet_downloads.h"
#include "assets/packet_list.h"
#include "assets/update_driver.h"
#include "assets/update_settings.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/objects/post.h"
#include "engine/objects/single.h"
#include "engine/services/assets.h"
#include "engine/services/files.h"
#include "engine/services/paths.h"
#include "engine/services/text.h"
#include "kit/temp_folder.h"
#include "sample_servers/http_server.h"

// Compares the first phase of an update with `curl` and `unzip` for the same packets: once with large files, once
// with many small ones.
namespace {

namespace fs = std::filesystem;

struct Offer {
    Offer(int files, std::size_t fileBytes) {
        // The fixed seed gives the same contents in each run, which keeps results comparable.
        std::mt19937_64 random(1);
        for (int i = 0; i < files; ++i) {
            std::string bytes(fileBytes, '\0');
            for (std::size_t at = 0; at < bytes.size(); at += 16) {  // compresses to half its size
                // Writes 8 random bytes out of each 16 and leaves the others zero. The file size
                // must be a multiple of 16, or the last copy could run over the end.
                const auto word = random();
                std::memcpy(bytes.data() + at, &word, sizeof word);
            }
            engine::WriteFileAtomically(folder / engine::Format("packages/0-0/assets/{0}/{1}", i / 16, i), bytes);
        }
        ContentBuilder{folder / "packages", folder / "server", "2", 8 << 20}.Build();
        server.ServeFolder(folder / "server");
        std::string settings = engine::Format("RootUrl = {0}\nresversion = 1\n", server.Url());
        engine::WriteFileAtomically(folder / "resources/Data/UpSetting.text", CommonTools::TextDecode(settings));
    }
    kit::TempFolder folder;
    sample::HttpServer server;
};
Offer& TheOffer(const benchmark::State& state) {
    static std::map<std::int64_t, Offer> offers;
    // The key is the number of files alone, so two argument sets with the same number but
    // different sizes would share the first offer. References into a std::map stay valid when more
    // offers are added.
    return offers.try_emplace(state.range(0), int(state.range(0)), std::size_t(state.range(1))).first->second;
}

void FirstPhase(benchmark::State& state) {
    Offer& offer = TheOffer(state);
    engine::Paths().persistentData = offer.folder / "phone";
    for (auto _ : state) {
        engine::Assets::SetFolder(offer.folder / "resources");
        bool complete = false;
        // The listener has to be in place before BeginUpdate, or it could miss the first events.
        // It confirms at once, where otherwise a player would have to answer.
        CoreEntry::gEventMgr()->AddListener(GE_DOWNLOAD_ASSET, [&](GameEvent, EventArg p) {
            if (p->intParameter == UpdateCode::Confirm) ABUpdateMgr::Instance()->ConfirmUpdate();
            if (p->intParameter == UpdateCode::Complete) complete = true;
        });
        ABUpdateMgr::Instance()->BeginUpdate();
        // The update advances with the frames, so the loop has to run them. The pause of 5 ms per
        // round is part of the measured time.
        while (!complete) {
            engine::Frame(0.01);
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        state.PauseTiming();
        engine::ResetWorld();
        engine::ResetSingles();
        engine::DropPosted();
        // Without this the next pass would find the files already there and have less to download.
        fs::remove_all(offer.folder / "phone");
        state.ResumeTiming();
    }
    // The paths and the asset folder are global, so later benchmarks would otherwise use the
    // folders of this offer.
    engine::Paths() = {};
    engine::Assets::SetFolder("resources");
}
// Real time is needed because waiting for the network and work on other threads don't show in the
// CPU time of this thread.
BENCHMARK(FirstPhase)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->Iterations(5)
    ->ArgNames({"files", "bytes"})
    ->Args({320, 512 << 10})
    ->Args({3000, 4 << 10});

void CurlAndUnzip(benchmark::State& state) {
    Offer& offer = TheOffer(state);
    // Unpacks with up to five processes at once. The exit status is that of the last xargs, which
    // isn't zero if one of its commands fails.
    const std::string command = engine::Format(
        // Create the folders first: parallel unzip processes fail when they create the same one.
        "mkdir -p {0}/tools && cd {0}/packages/0-0 && find . -type d | (cd {0}/tools && xargs mkdir -p) && "
        "cd {0}/tools && ls {0}/server/Assets/Android/*.zip | xargs -n1 basename | "
        "xargs -P5 -I@ sh -c 'curl -s -o @ {1}Assets/Android/@ && unzip -qo @ && rm @'",
        offer.folder.Path().string(), offer.server.Url());
    for (auto _ : state) {
        if (std::system(command.c_str()) != 0) {
            state.SkipWithError("needs curl and unzip");
            // SkipWithError doesn't leave the loop by itself.
            break;
        }
        state.PauseTiming();
        fs::remove_all(offer.folder / "tools");
        state.ResumeTiming();
    }
}
BENCHMARK(CurlAndUnzip)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->Iterations(5)
    ->ArgNames({"files", "bytes"})
    ->Args({320, 512 << 10})
    ->Args({3000, 4 << 10});

// Reads the list of a packet with the given number of files.
void ReadPacketList(benchmark::State& state) {
    kit::TempFolder folder;
    VRN_ABPacket list(folder.Path());
    auto packet = std::make_shared<VRN_ABPacketData>(0, 0, 1);
    // Puts 64 files into each folder: file 130 becomes assets/2/130.bundle.
    for (int i = 0; i < int(state.range(0)); ++i)
        packet->Files.push_back(engine::Format("assets/{0}/{1}.bundle", i / 64, i));
    list.AppendPacketData(packet);
    list.SaveDataToBytes();
    for (auto _ : state) list.LoadDataFromBytes();
}
BENCHMARK(ReadPacketList)->Arg(3000)->Arg(30000)->Unit(benchmark::kMillisecond);

}  // namespace
