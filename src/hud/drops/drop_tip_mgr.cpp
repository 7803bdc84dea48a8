/*
 * Draws the names over drops, the flights of picked-up icons to the bag and the lines with item
 * names, on two roots that are hidden together. Requests come in as interface events through
 * `OnEvent` or as direct calls, and each takes an element from the pool of its kind. `OnLateTick`
 * then moves the elements by real time and recycles those that have ended. When an icon arrives, a
 * further event puts the item's name into a paced queue, from which `OnLateTick` takes the lines.
 * A scene change recycles all elements and clears the queue.
 */
#include "hud/drops/drop_tip_mgr.h"

#include "assets/atlas_manager.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "engine/show/tween.h"
#include "hud/drops/drop_mgr.h"
#include "ui/over_point.h"
#include "ui/panels/ui_event_mgr.h"
#include "ui/widgets/mesh_effects.h"

using engine::Color;
using engine::SceneObject;
using engine::Vec3;

namespace {

// Takes channels from 0 to 255 and returns an opaque colour; 186, for example, becomes about 0.73.
constexpr Color Bytes(float red, float green, float blue) { return {red / 255, green / 255, blue / 255, 1}; }

constexpr Color kGold = Bytes(255, 186, 51);
// The index is the quality, 0 to 6. `SetQuality` checks the range before it reads the table.
constexpr Color kByQuality[] = {Bytes(143, 255, 144), Bytes(123, 224, 249), Bytes(255, 126, 250),
                                Bytes(245, 216, 82),  Bytes(255, 179, 81),  Bytes(254, 85, 101),
                                Bytes(255, 179, 81)};

// Colours a text by quality. The highest quality is white with a gradient.
void SetQuality(engine::Text& text, int quality) {
    constexpr int kHighest = 7;
    const bool known = quality >= 0 && quality < int(std::size(kByQuality));
    text.color = known ? kByQuality[quality] : Color{1, 1, 1, 1};
    auto* gradient = text.Get<UIGradient>();
    if (!gradient) return;
    // Quality 7 is one past the table, so the text itself is white. For other qualities the
    // gradient is switched off explicitly, so that an earlier state can't tint them.
    gradient->SetEnabled(quality == kHighest);
    if (quality != kHighest) return;
    gradient->SetTopColor(Bytes(255, 109, 226));
    gradient->SetBottomColor(Bytes(66, 255, 248));
}

// Sets the size and transparency that the curves have at this time.
void SetLook(engine::Node& node, const MotionCurves& curves, float time,
             std::initializer_list<engine::Graphic*> graphics) {
    node.SetLocalScale(Vec3(curves.Scale(time)));
    // Only the alpha changes, so the colour set by `SetQuality` stays. A template may lack a
    // graphic, hence the null check.
    for (engine::Graphic* graphic : graphics)
        if (graphic) graphic->color.a = curves.Alpha(time);
}

// Reads one argument of the current interface event. The caller must know the type that the event
// puts there: `Param1` is an object for one event and a string for another.
template <class T>
T Slot(UIEventParam slot) {
    return VRN_UIEventMgr::GetArg(slot).As<T>();
}

}  // namespace

// ---- names over drops

void VRN_DropText::Init(SceneObject* drop, const std::string& label, int quality, bool isGold) {
    constexpr float kWidth = 10;  // units for each byte of the text
    dropItemObj = drop;
    // Not looked up in `OnWake`: while a cutscene hides the labels, a new one doesn't wake.
    const engine::Node *back = node()->Child("Bg"), *front = node()->Child("Text"),
                       *picture = node()->Child("Icon");
    // The width follows the label and the height stays: 9 bytes give 90 units, and a character of
    // 3 bytes counts for 30.
    if (engine::RectNode* rect = back ? back->AsRect() : nullptr)
        rect->SetSize({kWidth * float(label.size()), rect->size().y});
    // The drop has the picture of its item, too, but in no canvas, so nothing draws it there.
    const auto* item = drop ? drop->Get<VRN_DropItemShow>() : nullptr;
    const engine::Image* icon = item ? item->Icon() : nullptr;
    if (auto* image = picture ? picture->Get<engine::Image>() : nullptr) {
        image->sprite = icon ? icon->sprite : nullptr;
        image->SetEnabled(image->sprite != nullptr);  // gold has none; without a sprite, a block would appear
    }
    auto* text = front ? front->Get<engine::Text>() : nullptr;
    if (!text) return;
    text->text = label;
    // Gold passes 0 so that the gradient is off whatever the quality; the next line then replaces
    // the colour.
    SetQuality(*text, isGold ? 0 : quality);
    if (isGold) text->color = kGold;
}

void VRN_DropText::Follow() {
    constexpr Vec3 kOffset{0, 0.1f, 0};
    if (!dropItemObj) return;
    // When `OverPoint` gives no place, the label keeps its last position.
    if (const auto place = OverPoint(dropItemObj->node()->position())) PutElement(node(), *place + kOffset);
}

// ---- flights and lines

void VRN_DropItemFly::Init(double startTime, const std::string& icon, Vec3 startPos, Vec3 endPos,
                           const std::string& itemName, int quality) {
    mAniStart = startTime;
    mItemName = itemName;
    mItemQuality = quality;
    if (mItemIcon) {
        mItemIcon->sprite = AtlasManager::Instance()->GetSprite(icon);
        mItemIcon->SetNativeSize();
    }
    // The start is a point of the scene and is converted once, so the flight doesn't follow later
    // camera movement. `endPos` is used as it is and must already be a position in the interface.
    mStartPos = OverPoint(startPos).value_or(Vec3(0));
    mEndPos = endPos;
    PutElement(node(), mStartPos);
}

bool VRN_DropItemFly::UpdateItem(double now) {
    const double flown = now - mAniStart;
    // A flight of 2 s is at 0.25 after 0.5 s. A start time that is still ahead gives 0, so the
    // icon waits at the start. A duration of 0 counts as complete, which avoids the division.
    const float part = mAniTime > 0 ? engine::Clamp01(float(flown) / mAniTime) : 1;
    // Without curves the icon stays at the start, but the flight still ends after `mAniTime` and
    // is reported as arrived.
    if (mAniCurve) {
        const Vec3 way = mEndPos - mStartPos;
        PutElement(node(), mStartPos + Vec3(mAniCurve->x.At(part) * way.x, mAniCurve->y.At(part) * way.y, 0));
        SetLook(*node(), *mAniCurve, part, {mItemIcon.Get()});
    }
    return flown <= mAniTime;
}

void VRN_DropGoldFly::Init(double now, int count, Vec3 pos) {
    mAniStart = now;
    mItemPos = pos;
    if (mItemText) mItemText->text = engine::Format("+ {0}", count);
}

bool VRN_DropGoldFly::UpdateItem(double now) {
    // The curves also define how long the text lasts, so without them it ends at its first update.
    if (!mAniCurve) return false;
    const float time = float(now - mAniStart);
    // Converted anew in each frame, so the text stays over its place in the scene while the camera
    // moves. The curves add an offset in units, not a part of a distance as for the icons.
    const Vec3 base = OverPoint(mItemPos).value_or(Vec3(0));
    PutElement(node(), base + Vec3(mAniCurve->x.At(time), mAniCurve->y.At(time), 0));
    SetLook(*node(), *mAniCurve, time, {mItemText.Get()});
    return time <= mAniCurve->GetAnimationTime();
}

void VRN_DropItemGet::Init(double now, const std::string& name, int quality) {
    mAniStart = now;
    if (!mItemText) return;
    mItemText->text = name;
    SetQuality(*mItemText, quality);
}

bool VRN_DropItemGet::UpdateItem(double now) {
    if (!mAniCurve) return false;
    const float time = float(now - mAniStart);
    node()->SetLocalPosition({mAniCurve->x.At(time), mAniCurve->y.At(time), 0});
    SetLook(*node(), *mAniCurve, time, {mItemText.Get(), mItemBg.Get()});
    return time <= mAniCurve->GetAnimationTime();
}

// ---- VRN_DropTipMgr

void VRN_DropTipMgr::InitializeSrv() {
    // Clearing both before and after a load also removes what was added while it ran.
    for (const GameEvent ge : {GE_AFTER_LOADSCENE, GE_BEGIN_LOADSCENE, GE_BEGIN_LOADSCENE_LOGIN,
                               GE_BEGIN_LOADSCENE_CREATE_ROLE, GE_CLEANUP_USER_DATA})
        events_.On(ge, this, &VRN_DropTipMgr::OnBeginSceneLoad);
    events_.On(GE_DROP_FLY_TIPS, this, &VRN_DropTipMgr::OnShowFlyTips);
    for (const char* name : {"EU_ADD_DROPITEMTEXT", "EU_REMOVE_DROPITEMTEXT", "EU_SHOW_DROPFLY",
                             "EU_SHOW_DROPGOLDGFLY", "EU_SHOW_DROPFLYTIP"})
        VRN_UIEventMgr::RegisterEvent(name, {this, &VRN_DropTipMgr::OnEvent});
}

void VRN_DropTipMgr::OnEvent() {
    using enum UIEventParam;
    const std::string& event = VRN_UIEventMgr::sEvent();
    if (event == "EU_ADD_DROPITEMTEXT") {
        // A quality of -1 means that the drop gets no label.
        if (const int quality = Slot<int>(Param3); quality != -1)
            Create(Slot<SceneObject*>(Param1), Slot<std::string>(Param2), quality, Slot<bool>(Param4));
    } else if (event == "EU_REMOVE_DROPITEMTEXT") {
        RemoveTextsOf(Slot<SceneObject*>(Param1));
    } else if (event == "EU_SHOW_DROPFLY") {
        ShowDropFlyItem(engine::Clock::RealTime(), Slot<std::string>(Param1), Slot<Vec3>(Param2),
                        Slot<Vec3>(Param3), Slot<std::string>(Param4), Slot<int>(Param5));
    } else if (event == "EU_SHOW_DROPFLYTIP") {
        mProcessFlyTips.Add({Slot<std::string>(Param1), Slot<int>(Param2)});
    }  // "EU_SHOW_DROPGOLDGFLY", for picked-up gold, shows nothing
}

// `RecycleAll` doesn't report flights as arrived, so icons cut off here neither move the bag nor
// queue a name.
void VRN_DropTipMgr::OnBeginSceneLoad() {
    mDropTextList.RecycleAll();
    mDropFlyItemList.RecycleAll();
    mDropGoldFlyItemList.RecycleAll();
    mDropFlyTipItemList.RecycleAll();
    mProcessFlyTips.Clear();
}

// Only the roots are switched off. Flights go on by real time and can end meanwhile; their names
// then wait in the queue.
void VRN_DropTipMgr::SetHidden(bool hidden) {
    isHidden_ = hidden;
    for (UiRoot* root : {&mDropTextRoot, &mDropFlyRoot})
        if (engine::Node* node = root->Get()) node->Owner()->SetActive(!hidden);
}

// The label still belongs to the pool, which takes it back in `RemoveTextsOf` or at a scene
// change. Null if none could be taken.
VRN_DropText* VRN_DropTipMgr::Create(SceneObject* dropItemObj, const std::string& text, int quality, bool isGold) {
    VRN_DropText* label = mDropTextList.Take(mDropTextRoot.Get());
    if (label) label->Init(dropItemObj, text, quality, isGold);
    return label;
}

void VRN_DropTipMgr::RemoveTextsOf(const SceneObject* drop) {
    // `Update` serves as a filter here: the step returns false for each label of this drop, which
    // recycles it.
    mDropTextList.Update([&](const VRN_DropText& label) { return !(label.dropItemObj == drop); });
}

// `startTime` must come from `Clock::RealTime`, because `OnLateTick` compares it with that clock.
void VRN_DropTipMgr::ShowDropFlyItem(double startTime, const std::string& icon, Vec3 startPos, Vec3 endPos,
                                     const std::string& itemName, int quality) {
    if (VRN_DropItemFly* item = mDropFlyItemList.Take(mDropFlyRoot.Get()))
        item->Init(startTime, icon, startPos, endPos, itemName, quality);
}

void VRN_DropTipMgr::ShowDropGoldFlyItem(int count, Vec3 pos) {
    if (VRN_DropGoldFly* item = mDropGoldFlyItemList.Take(mDropFlyRoot.Get()))
        item->Init(engine::Clock::RealTime(), count, pos);
}

void VRN_DropTipMgr::ShowDropFlyTipItem(const VRN_FlyTipInfo& tip) {
    const engine::Node* root = mDropFlyRoot.Get();
    if (VRN_DropItemGet* item = mDropFlyTipItemList.Take(root ? root->Child("CenterTopRoot") : nullptr))
        item->Init(engine::Clock::RealTime(), tip.name, tip.quality);
}

void VRN_DropTipMgr::OnArrived(const VRN_DropItemFly& item) {
    DoBagTween();
    // The arguments must be in place before the event is sent, since `OnEvent` reads them from the
    // same slots.
    VRN_UIEventMgr::SetArg(UIEventParam::Param1, item.mItemName);
    VRN_UIEventMgr::SetArg(UIEventParam::Param2, item.mItemQuality);
    VRN_UIEventMgr::SendEvent("EU_SHOW_DROPFLYTIP");
}

void VRN_DropTipMgr::DoBagTween() {
    VRN_DropMgr* drops = VRN_ModuleMgr::MM()->GDropMgr.Get();
    engine::Node* bag = drops ? drops->BagNode() : nullptr;
    // While the bag is still moving, further arrivals don't start another tween, so several icons
    // at once cause one pulse.
    if (bag && !engine::Tweening(bag)) engine::Tween::On(bag)->Scale(Vec3(1.2f), 0.3f)->Scale(Vec3(1), 0.3f);
}

void VRN_DropTipMgr::OnLateTick() {
    const double now = engine::Clock::RealTime();
    const auto update = [now](auto& item) { return item.UpdateItem(now); };
    mDropFlyItemList.Update(update, [&](const VRN_DropItemFly& item) { OnArrived(item); });
    mDropGoldFlyItemList.Update(update);
    mDropFlyTipItemList.Update(update);
    if (!isHidden_)
        if (const auto tip = mProcessFlyTips.Next(now)) ShowDropFlyTipItem(*tip);
    // Done after the flights and lines. `Follow` only moves a label, so the list doesn't change
    // during the loop.
    for (const auto& label : mDropTextList.Shown())
        if (label) label->Follow();
}
