/*
 * Shows texts of fixed kinds, above all for gained experience. The event handlers turn a gain into
 * an amount and bonus texts, and `AddGain` queues it or merges it with a waiting one. `OnTick`
 * takes one gain at a time from the queue, formats it and shows it through `ShowFixedFly`, then
 * advances all texts that are shown.
 */
#include "hud/texts/fixed_fly_manager.h"

#include "actor/player_data.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/ui_util.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"
#include "ui/panels/panel_mgr.h"

using engine::Format;

namespace {

// The index is the `FixedFlyType`. `items_` is filled in this order and indexed by type, so the
// order must match.
constexpr const char* kTemplates[FixedFlyType::Max] = {"UI/Templates/FixedFlyText/Item_Exp",
                                                       "UI/Templates/FixedFlyText/Item_Mochong",
                                                       "UI/Templates/FixedFlyText/Item_Huanling"};

// Returns the experience gained since `earlier`, an event with the level and the experience of that time. Each
// level that was passed since then adds its full experience.
std::int64_t GainSince(const EventParameter& earlier, int level, std::int64_t exp, RowGetter& levels) {
    // From level 10 with 900 to level 12 with 50, where levels 10 and 11 take 1000 and 1200, the
    // gain is 50 - 900 + 1000 + 1200 = 1350.
    double gain = double(exp) - double(earlier.longParameter);
    for (int passed = earlier.intParameter; passed < level; ++passed) {
        const LuaTable row = levels(passed);
        // Without a row for a level the sum ends there, and higher levels add nothing.
        if (!row) break;
        gain += row.GetOr<double>("exp");
    }
    return engine::TruncToInt64(gain);
}

}  // namespace

// ---- VRN_FixedFlyItem

void VRN_FixedFlyItem::Init(const std::string& text, int type) {
    time_ = 0;
    if (ShowText) ShowText->text = text;
    if (EffectGo) EffectGo->SetActive(type != FixedFlyType::Exp);
}

bool VRN_FixedFlyItem::UpdateItem(float elapsed) {
    if (!AniCurve) return false;
    // `time` is the value before the addition, so the first frame shows the start of the curves.
    const float time = std::exchange(time_, time_ + elapsed);
    CommonTools::SetFlyTextCurveParams(*AniCurve, time, ShowText ? ShowText->node() : nullptr, ShowText.Get());
    return time <= AniCurve->GetAnimationTime();
}

// ---- VRN_FixedFlyManager

void VRN_FixedFlyManager::InitializeSrv() {
    events_.On(GE_TYPE_EXP, this, &VRN_FixedFlyManager::OnTypeExp);
    events_.On(GE_CLEANUP_USER_DATA, this, &VRN_FixedFlyManager::OnCleanUp);
    // Cleared first, so that a repeated call doesn't add the kinds twice and shift the indices.
    items_.clear();
    for (const char* path : kTemplates) items_.emplace_back(path);
}

void VRN_FixedFlyManager::OnCleanUp() {
    mProcessText.Clear();
    for (auto& kind : items_) kind.RecycleAll();
}

void VRN_FixedFlyManager::ShowFixedFly(int type, const std::string& text) {
    // The type is a plain number used as an index, so values outside the list are rejected.
    if (type < 0 || type >= int(items_.size())) return;
    const engine::Node* root = UiUtil::GetFlyRoot();
    engine::Node* parent = root ? root->Child(type == FixedFlyType::Exp ? "ExpParent" : "SkillParent") : nullptr;
    if (!parent) return;
    if (VRN_FixedFlyItem* item = items_[std::size_t(type)].Take(parent)) item->Init(text, type);
}

void VRN_FixedFlyManager::OnTick() {
    // While the other roots are hidden, the queue waits and the shown texts stand still, since
    // their time grows only below.
    if (!MainPanelMgr::Instance()->ShowsOtherUIRoots()) return;
    if (const auto gain = mProcessText.Next(engine::Clock::RealTime()))
        ShowFixedFly(FixedFlyType::Exp, Format(LocalizeDocument::GetDoc(gain->text), NumberConvert(gain->amount),
                                               gain->bonus, gain->bonus2));
    // Unscaled time keeps the texts at normal speed when the game's time is slowed or stopped.
    const auto elapsed = float(engine::Clock::UnscaledDelta());
    for (auto& kind : items_) kind.Update([&](VRN_FixedFlyItem& item) { return item.UpdateItem(elapsed); });
}

// ---- experience

// From the fifth waiting gain on, they add up: with a longer queue, the texts would follow so soon that they cover
// each other.
void VRN_FixedFlyManager::AddGain(Gain gain) {
    if (gain.amount <= 0) return;
    auto& waiting = mProcessText.Waiting();
    // Searches from the back, so the newest waiting gain with the same text is found. With five
    // waiting, 300 merges into its 200 as 500, keeps that place in the queue and shows the bonuses
    // of the new gain.
    const auto same = std::ranges::find(waiting.rbegin(), waiting.rend(), gain.text, &Gain::text);
    if (waiting.size() < 5 || same == waiting.rend()) return mProcessText.Add(std::move(gain));
    gain.amount += same->amount;
    *same = std::move(gain);
}

// This event brings the amount and whole percentages itself, so nothing is computed from levels.
void VRN_FixedFlyManager::OnTypeExp(EventArg event) {
    AddGain({1306, event->intParameter, PercentConvertEx(event->intParameter1),
             PercentConvertEx(event->intParameter2)});
}

// The event holds the level and experience from before the change; `PlayerData` must already hold
// the new ones.
void VRN_FixedFlyManager::OnPlayerExp(EventArg event) {
    const BaseAttr& own = PlayerData::Instance()->BaseAttr;
    AddGain({1306, GainSince(*event, own.Level(), own.Exp(), ConfigDataMgr::Instance()->Actor().GetLevelUpConfig),
             PercentConvert(own.WorldLevelExpAdd())});
}

// Works like `OnPlayerExp` with the JingJie values and their own table. The different text number
// keeps `AddGain` from merging the two kinds.
void VRN_FixedFlyManager::OnPlayerJingJieExp(EventArg event) {
    const BaseAttr& own = PlayerData::Instance()->BaseAttr;
    AddGain({1307,
             GainSince(*event, own.JingJieLevel(), own.JingJieExp(),
                       ConfigDataMgr::Instance()->Actor().GetDianFengConfig),
             PercentConvert(own.WorldLevelExpAdd())});
}

// The division drops the rest: 1234567 gives 123 with text 4, and 2500000000 gives 25 with text 5.
std::string VRN_FixedFlyManager::NumberConvert(std::int64_t num) {
    if (num < 1000000) return engine::ToText(num);
    if (num < 1000000000) return Format(LocalizeDocument::GetDoc(4), num / 10000);
    return Format(LocalizeDocument::GetDoc(5), num / 100000000);
}

// Zero and negative values give an empty text, so no bonus appears; 12 gives "(+12%)".
std::string VRN_FixedFlyManager::PercentConvertEx(int percent) {
    return percent < 1 ? "" : Format("(+{0}%)", percent);
}

// Takes a fraction: 0.25 gives "(+25%)". Halves go to the even number, so 0.125 gives 12, and
// 0.004 rounds to 0 and gives an empty text.
std::string VRN_FixedFlyManager::PercentConvert(float percent) {
    return PercentConvertEx(engine::RoundHalfEven(percent * 100));
}
