#include "kit/world.h"

#include <tuple>

#include "core/common_tools.h"
#include "core/log_mgr.h"
#include "engine/physics/nav_mesh.h"
#include "net/packet.h"

namespace {

auto Keys() {
    return std::tie(CommonTools::luaKey, CommonTools::codeKey, CommonTools::textEncode,
                    VRN_PacketUtil::EncryptKey);
}
const std::tuple<int, int, bool, std::array<u8, 30>> kBuiltInKeys = Keys();

}  // namespace

// Not in `TearDown`: the threads of a test's server read the keys until the server's destructor.
World::~World() { Keys() = kBuiltInKeys; }

void World::SetUp() {
    engine::ResetLogCounts();
    ClearLog();
    engine::Clock::SetSources([this] { return realTime; }, [this] { return utcTicks; });
    engine::Random::Lock(1);
    engine::NavMesh::waitsForAll = true;
}

void World::TearDown() {
    engine::ResetWorld();
    engine::ResetSingles();
    LogMgr::Reset();
    engine::SetLogSink({});
    engine::SetLogListener({});
    engine::Clock::SetSources({}, {});
    engine::Random::Unlock();
    int errors = 0;
    std::string lines;
    for (const engine::LogEntry& entry : log)
        if (entry.kind != engine::LogKind::Log && entry.kind != engine::LogKind::Warning) {
            ++errors;
            lines += entry.text + " " + entry.trace + "\n";
        }
    EXPECT_EQ(errors, expectedErrors_) << lines;
}

void World::ClearLog(const std::function<bool(const engine::LogEntry&)>& which) {
    engine::SetLogSink({});
    std::erase_if(log, [&](const engine::LogEntry& entry) { return !which || which(entry); });
    engine::SetLogSink([this](const engine::LogEntry& entry) { log.push_back(entry); });
}

void World::Step(double seconds, double dt) {
    // Half a frame of tolerance, because the sum of many small steps is never exact.
    for (double done = 0; done + dt / 2 < seconds || done == 0; done += dt) {
        realTime += dt;
        utcTicks += std::int64_t(dt * 1e7);
        engine::Frame(dt);
    }
}
