#include "hud/texts/fly_attr_manager.h"

#include <limits>

#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/interface/canvas_group.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "lua/script_fn.h"
#include "navigation/maps/map_mgr.h"
#include "sound/sound_mgr.h"
#include "ui/panels/panel_mgr.h"
#include "ui/widgets/number_scroll.h"

using engine::Vec3;

namespace {

enum Popup { kPowerUp, kPowerDown, kUp, kDown };

std::int64_t Difference(std::int64_t now, std::int64_t before) {
    std::int64_t difference;
    if (!__builtin_sub_overflow(now, before, &difference)) return difference;
    return now > before ? std::numeric_limits<std::int64_t>::max() : std::numeric_limits<std::int64_t>::min();
}

std::string Signed(std::int64_t change) { return (change > 0 ? "+" : "") + engine::ToText(change); }

}  // namespace

void AddChange(std::deque<FlyAttrInfo>& waiting, const FlyAttrInfo& change) {
    const auto same = std::ranges::find(waiting, change.AttrType, &FlyAttrInfo::AttrType);
    if (same == waiting.end() || same->NewValue != change.OldValue)
        waiting.push_back(change);
    else if (same->OldValue == change.NewValue)
        waiting.erase(same);
    else
        same->NewValue = change.NewValue;
}

// ---- popups

void VRN_FlyAttrCurve::Init(float x, float y, float delay) {
    mStart = {x, y};
    mDuration = Duration();
    mCount = 0;
    mEnd = false;
    mDelay = delay;
    Evaluate(0);
    node()->SetLocalScale(Vec3(delay > 0 ? 0.0f : 1.0f));
}

void VRN_FlyAttrCurve::Evaluate(float time) {
    if (SelfRT) {
        SelfRT->SetAnchoredPosition(mStart + PosUnit * engine::Vec2(x.At(time), y.At(time)));
        const float size = Scale(time);
        SelfRT->SetLocalScale({size, size, 1});
    }
    if (AlphaShow) AlphaShow->alpha = Alpha(time);
}

void VRN_FlyAttrCurve::OnTick() {
    if (mEnd || !MainPanelMgr::Instance()->ShowsOtherUIRoots()) return;
    const float elapsed = float(engine::Clock::Delta());
    if (mDelay > 0) {
        mDelay -= elapsed;
        if (mDelay > 0) return;
        mDelay = 0;
        node()->SetLocalScale(Vec3(1));
        return Evaluate(0);
    }
    mCount += elapsed;
    Evaluate(mCount);
    if (mCount <= mDuration) return;
    mEnd = true;
    if (FlyAttrManager* manager = VRN_ModuleMgr::MM()->GFlyAttrMgr.Get())
        manager->RemoveFlyAttr(Get<ItemFlyAttr>());
}

void ItemFlyAttr::Init(int type, std::int64_t oldvalue, std::int64_t newvalue, float x, float y, float delay) {
    mType = type;
    const std::int64_t change = Difference(newvalue, oldvalue);
    if (type == BaseAttrType::Power) {
        constexpr int kPowerSound = 900028, kDigitWidth = 23;
        SoundMgr::PlayUISound(kPowerSound);
        if (Scroll) {
            Scroll->SetValue(oldvalue, false);
            Scroll->SetValue(newvalue, true);
            if (engine::RectNode* rect = Scroll->node()->AsRect()) {
                const std::size_t digits = engine::ToText(std::max(oldvalue, newvalue)).size();
                rect->SetSize({float(kDigitWidth * digits), rect->size().y});
            }
        }
        if (ChangeText) ChangeText->text = Signed(change);
    } else {
        if (NameText) NameText->text = BaseAttr::GetBasicAttrName(type);
        if (ValueText) ValueText->text = Signed(change);
    }
    if (AniCurve) AniCurve->Init(x, y, delay);
}

void ItemFlyAttr::OnActivate() {
    if (!Effect) return;
    if (!EffectGo) EffectGo = CommonTools::AddSubChildEx(Effect->node(), ZhanliEffectPath);
    Effect->SetActive(false);
    Effect->SetActive(true);
}

void ItemFlyAttr::OnDeactivate() {
    CommonTools::RemoveSubChildEx(EffectGo.Get());
    EffectGo = nullptr;
}

// ---- FlyAttrManager

void FlyAttrManager::InitializeSrv() {
    events_.On(GE_FLY_ATTR, this, &FlyAttrManager::OnGameEventAttrChange);
    events_.On(GE_BEGIN_LOADSCENE, this, &FlyAttrManager::OnSceneBegin);
    events_.On(GE_LOADSCENE_FINISH, this, &FlyAttrManager::OnSceneFinish);
    events_.On(GE_CLEANUP_USER_DATA, this, &FlyAttrManager::OnCleanUp);
}

bool FlyAttrManager::IsInGame() {
    const auto map = MapMgr::Instance()->CurMapType();
    return map != MapMgr::Map_Login && map != MapMgr::Map_SelectRole;
}

void FlyAttrManager::OnCleanUp() {
    NeedShow.clear();
    for (auto& [type, popups] : popups_) popups.RecycleAll();
}

void FlyAttrManager::OnGameEventAttrChange(EventArg event) {
    if (!isSceneLoad || !IsInGame()) return;
    const auto before = event->objParameter.As<std::vector<double>>();
    const auto after = event->objParameter1.As<std::vector<double>>();
    const std::size_t count = std::min({ShowAttr.size(), before.size(), after.size()});
    for (std::size_t i = 0; i < count; ++i) {
        if (engine::TruncToInt64(after[i] - before[i]) == 0) continue;
        const FlyAttrInfo change{ShowAttr[i], engine::TruncToInt64(before[i]), engine::TruncToInt64(after[i])};
        if (change.AttrType == BaseAttrType::Power)
            ShowAttrChange(change.AttrType, change.OldValue, change.NewValue, 0);
        else
            AddChange(NeedShow, change);
    }
}

void FlyAttrManager::OnTick() {
    const double now = engine::Clock::RealTime();
    if (!isSceneLoad || NeedShow.empty() || now - m_LastShowTime < ShowAttrGap) return;
    if (!MainPanelMgr::Instance()->ShowsOtherUIRoots()) return;
    const FlyAttrInfo next = NeedShow.front();
    NeedShow.pop_front();
    ShowAttrChange(next.AttrType, next.OldValue, next.NewValue, 0);
    m_LastShowTime = now;
}

void FlyAttrManager::ShowAttrChange(int type, std::int64_t oldvalue, std::int64_t newvalue, float delay) {
    const std::int64_t change = Difference(newvalue, oldvalue);
    if (!IsInGame() || change == 1 || change == -1) return;
    if (type != BaseAttrType::Power) {
        if (ItemFlyAttr* item = GetFlyAttr(change > 0 ? kUp : kDown))
            item->Init(type, oldvalue, newvalue, 200, 50, delay);
        return;
    }
    RemoveFlyAttr(CurPowerFlyAttr.Get());
    if (!ScriptGlobals().GetPath<bool>("ModelManager.FlyTextModel.isShowPowerFlyAttr")) return;
    CurPowerFlyAttr = GetFlyAttr(change > 0 ? kPowerUp : kPowerDown);
    if (CurPowerFlyAttr) CurPowerFlyAttr->Init(type, oldvalue, newvalue, 0, -150, delay);
}

void FlyAttrManager::ShowTextChange(const std::string& text, std::int64_t oldvalue, std::int64_t newvalue,
                                    float delay) {
    ItemFlyAttr* item = GetFlyAttr(newvalue > oldvalue ? kUp : kDown);
    if (!item) return;
    item->Init(BaseAttrType::Exp, oldvalue, newvalue, 200, 50, delay);
    if (item->NameText) item->NameText->text = text;
}

ItemFlyAttr* FlyAttrManager::GetFlyAttr(int type) {
    if (type < 0 || type >= int(Templates.size())) return nullptr;
    const std::string& path = Templates[std::size_t(type)];
    ItemFlyAttr* item = popups_.try_emplace(type, path).first->second.Take(FlyAttrRoot());
    if (item) item->ShowType = type;
    return item;
}

void FlyAttrManager::RemoveFlyAttr(ItemFlyAttr* item) {
    if (!item) return;
    if (const auto pool = popups_.find(item->ShowType); pool != popups_.end()) pool->second.Recycle(item);
}
