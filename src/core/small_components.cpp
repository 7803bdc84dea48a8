#include "core/small_components.h"

#include <cstdio>

#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/services/web.h"

void VRN_AutoRemove::OnTick() {
    _count += float(engine::Clock::Delta());
    if (_count >= Delay) engine::Destroy(object());
}

void VRN_RotateThis::OnFixed() {
    if (isRoll) node()->Rotate(speed * float(engine::Clock::kFixedStep));
}

void FpsCaculate::OnBegin() { lastTime = engine::Clock::RealTime(); }

void FpsCaculate::OnTick() {
    ++frames;
    const double now = engine::Clock::RealTime();
    if (now <= lastTime + interval) return;
    fps = float(frames / (now - lastTime));
    frames = 0;
    lastTime = now;
}

std::string FpsCaculate::Label() const {
    char text[64];
    std::snprintf(text, sizeof text, "FPS:%.2f", double(fps));
    return text;
}

// Stores number plus random value. The sum is stored unchanged when it is odd, and negated when it is even. It
// wraps around on overflow.
void VRN_IntKeeper::Set(int mValue) {
    RandomValue = engine::Random::Int(9, 9999);
    const unsigned sum = unsigned(mValue) + unsigned(RandomValue);
    TempValue = int(sum % MOD ? sum : 0u - sum);
}

int VRN_IntKeeper::Get() const {
    const unsigned temp = unsigned(TempValue);
    return int((temp % MOD ? temp : 0u - temp) - unsigned(RandomValue));
}

engine::Routine Test::DownLoadData() {
    auto request = engine::WebRequest::Get("");
    co_await request;
    GetUrlStr = request->Text();
    LogMgr::Log(GetUrlStr);
}
