#include "core/small_components.h"

#include <cstdio>

#include "core/log_mgr.h"
#include "engine/interface/canvas.h"
#include "engine/objects/frame.h"
#include "engine/services/web.h"

void VRN_AutoRemove::OnTick() {
    _count += float(engine::Clock::Delta());
    if (_count >= Delay) engine::Destroy(object());
}

void VRN_RotateThis::OnFixed() {
    if (isRoll) node()->Rotate(speed * float(engine::Clock::kFixedStep));
}

void FpsCaculate::OnBegin() {
    lastTime = engine::Clock::RealTime();
    const auto add = [](const char* name, engine::Node* parent) {
        return engine::NewObject(name, std::make_unique<engine::RectNode>(), parent);
    };
    auto* canvas = add("FrameRate", node())->Add<engine::Canvas>();
    canvas->SetReferenceSize({1136, 640});
    canvas->SetExpands(true);
    canvas->sortingOrder = 30000;  // above all panels
    text_ = add("Text", canvas->node())->Add<engine::Text>();
    text_->fontSize = 30;
    text_->color = {1, 0, 0, 1};
    text_->alignment = engine::TextAnchor::UpperRight;
    text_->raycastTarget = false;
    text_->text = Label();
    engine::RectNode& place = *text_->rect();
    for (const auto set :
         {&engine::RectNode::SetAnchorMin, &engine::RectNode::SetAnchorMax, &engine::RectNode::SetPivot})
        (place.*set)({1, 1});
    place.SetSizeDelta({200, 40});
    place.SetAnchoredPosition({-200, -20});  // beside the menu's button
}

void FpsCaculate::OnRemove() {
    if (text_) engine::Destroy(text_->node()->Parent()->Owner());
}

void FpsCaculate::OnTick() {
    ++frames;
    const double now = engine::Clock::RealTime();
    if (now <= lastTime + interval) return;
    fps = float(frames / (now - lastTime));
    frames = 0;
    lastTime = now;
    if (text_) text_->text = Label();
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
