/*
 * Holds two elements at a point over something in the world: the name of a collectable object and
 * the speech of a pet. `Init` binds an element to a node, and until then the late tick places
 * nothing. The name is placed on each late tick, the speech only while a line is shown. The speech
 * also has a timer, which `OnTick` reads to switch between a line and silence through `SetTalk`.
 */
#include "hud/bars/name_plates.h"

#include "core/ui_util.h"
#include "engine/objects/frame.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "hud/bars/hp_bar_manager.h"
#include "script/config/config_data_mgr.h"
#include "ui/over_point.h"
#include "world/things/collection_object.h"

using engine::Clock;

// ---- names of collectable objects

void VRN_CollectionInfo::Init(engine::SceneObject* owner) {
    if (!owner) return;
    const auto* collection = owner->Get<VRN_CCollectionObject>();
    Init(owner, collection ? collection->Name() : "test");
}

void VRN_CollectionInfo::Init(engine::SceneObject* owner, const std::string& name) {
    if (!owner) return;
    SetBindNode(*owner, BIND_NAME);
    if (NameText) NameText->text = name;
}

void VRN_CollectionInfo::SetBindNode(engine::SceneObject& owner, const char* name) {
    BindNode = owner.node()->DeepFindChild(name);
    if (!BindNode) {
        engine::LogWarning(engine::Format("{0} has no child {1}. Use self instead.", owner.name, name));
        BindNode = owner.node();
    }
    // Places the name at once, so that it needn't wait for the next late tick.
    UpdatePosition();
}

void VRN_CollectionInfo::UpdatePosition() {
    if (BindNode) PlaceOverPoint(node(), BindNode->position());
}

// ---- the pet's speech

void VRN_TalkTipPet::Init(engine::Node* owner) {
    if (!owner) return;
    BindNode = owner->DeepFindChild(BIND_NAME);
    if (!BindNode) BindNode = owner;
    talkGap = HPBarManager::Instance()->TalkGap();
    talkDuration = HPBarManager::Instance()->TalkDuration();
    SetTalk(false);
}

void VRN_TalkTipPet::SetTalk(bool state) {
    bTalk = state;
    // Restarts the timer before the check of `RootRT`, so the rhythm goes on even without it.
    lastTime = Clock::Now();
    if (!RootRT) return;
    if (state) {
        const std::string line = GetRandomTalk();
        // The width follows the line: a length of 10 gives 18 * 10 + 32 = 212.
        RootRT->SetSize({float(18 * UiUtil::GetStringLength(line) + 32), 38});
        if (ContentText) ContentText->text = line;
    }
    RootRT->Owner()->SetActive(state);
}

void VRN_TalkTipPet::OnTick() {
    if (Clock::Now() - lastTime > (bTalk ? talkDuration : talkGap)) SetTalk(!bTalk);
}

void VRN_TalkTipPet::OnLateTick() {
    if (bTalk && BindNode) PlaceOverPoint(node(), BindNode->position());
}

std::string VRN_TalkTipPet::GetRandomTalk() {
    VRN_HeroDataConfig& heroes = ConfigDataMgr::Instance()->HeroConfig();
    const int count = heroes.GetHeroTalkCount();
    return count > 0 ? heroes.GetHeroTalkConfig(engine::Random::Int(1, count + 1)).GetOr<std::string>("words")
                     : "";
}
