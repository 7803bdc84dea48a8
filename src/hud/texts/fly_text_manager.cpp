#include "hud/texts/fly_text_manager.h"

#include <limits>

#include "actor/kinds/main_player.h"
#include "actor/player_data.h"
#include "assets/atlas_manager.h"
#include "core/common_setting.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/ui_util.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"
#include "ui/over_point.h"

using engine::Format;

namespace {

constexpr const char* kTemplates[FlyTextType::Max] = {
    "FlyText_Monster",  "FlyText_Player",      "FlyText_Crit",     "FlyText_HP",
    "FlyText_Miss",     "FlyText_Special",     "FlyText_Huanling", "FlyText_Mochong",
    "FlyText_VipEquip", "FlyText_VipEquipNum", "FlyText_BuffImage"};

std::string Doc(int id) { return LocalizeDocument::GetDoc(id); }

std::int64_t Negated(std::int64_t value) {
    constexpr std::int64_t kLow = std::numeric_limits<std::int64_t>::min();
    return value == kLow ? std::numeric_limits<std::int64_t>::max() : -value;
}

// How a flag of a skill effect is shown.
enum Says {
    kWord,    // its own word
    kAmount,  // the amount in its own format, which replaces the plain amount
    kPlain,   // the plain amount
    kStrike   // a word with the picture of a VIP grade, then the amount
};
struct FlagText {
    int flags;
    Says says;
    int type = FlyTextType::Buff;
    int text = 0;
    bool onOthersOnly = false;  // not shown on the local player
    int grade = 0;
};
constexpr int kCrit = 2, kKill = 8, kKnockback = 32;
constexpr FlagText kFlagTexts[] = {
    {1024, kAmount, FlyTextType::Special, 1314, true},  // super hit
    {8192, kAmount, FlyTextType::Special, 1315, true},  // ignores the defence
    {kCrit, kAmount, FlyTextType::Crit, 1316},
    {512, kWord, FlyTextType::Buff, 1317},            // ignored
    {1, kWord, FlyTextType::Buff, 1318},              // missed
    {4, kWord, FlyTextType::Buff, 1319},              // blocked
    {16, kWord, FlyTextType::Buff, 1320},             // immune
    {4096, kWord, FlyTextType::Special, 1321},        // reflected
    {128, kWord, FlyTextType::Buff, 1322},            // rampage
    {2048, kWord, FlyTextType::Special, 1323, true},  // outclassed
    {kKill | kKnockback, kPlain},
    {0x800000, kStrike, FlyTextType::VipEquip, 1324, false, 1},   // diamond grade
    {0x1000000, kStrike, FlyTextType::VipEquip, 1325, false, 2},  // king grade
    {0x2000000, kStrike, FlyTextType::VipEquip, 1326, false, 3},  // supreme grade
    {0x4000000, kWord, FlyTextType::Buff, 9880},                  // paralysed
};

// Skills of these kinds show only their own texts, whatever the flags are.
struct SkillText {
    int kind;  // a skill's "showtype"
    int type, healing, damage;
};
constexpr SkillText kSkillTexts[] = {{SkillDataConfig::kMagicKey, FlyTextType::Mochong, 1310, 1311},
                                     {SkillDataConfig::kNamed, FlyTextType::Huanling, 1312, 1313}};

// Adds the plain amount: a positive value is damage, a negative one is healing.
void AddPlain(std::vector<EffectText>& texts, std::int64_t value, bool onPlayer) {
    if (value < 0) texts.push_back({FlyTextType::AddHP, Format("+{0}", Negated(value))});
    if (value > 0)
        texts.push_back({onPlayer ? FlyTextType::PlayerNormal : FlyTextType::MonsterNormal, Format("{0}", value)});
}

}  // namespace

std::vector<EffectText> TextsOf(const MsgData_sCastEffect& effect, ActorType target, ActorType caster) {
    const bool onPlayer = target == AT_LOCAL_PLAYER;
    const std::int64_t value = engine::TruncToInt64(effect.Damage);
    std::vector<EffectText> texts;

    const int kind = ConfigDataMgr::Instance()->Skill().GetSkillConfig(effect.SkillID).GetOr<int>("showtype");
    for (const SkillText& own : kSkillTexts) {
        if (own.kind != kind) continue;
        if (value < 0) texts.push_back({own.type, Format(Doc(own.healing), Negated(value))});
        if (value > 0) texts.push_back({own.type, Format(Doc(own.damage), value)});
        return texts;
    }
    if (effect.Flags == 0) AddPlain(texts, value, onPlayer);

    bool told = false;  // the amount is already shown
    for (const FlagText& row : kFlagTexts) {
        if (!(effect.Flags & row.flags) || (row.onOthersOnly && onPlayer)) continue;
        switch (row.says) {
            case kWord:
                texts.push_back({row.type, Doc(row.text)});
                break;
            case kAmount: {
                if (value == 0) break;
                const bool byMonster = row.flags == kCrit && onPlayer && caster == AT_MONSTER;
                texts.push_back({byMonster ? FlyTextType::PlayerNormal : row.type, Format(Doc(row.text), value)});
                told = true;
                break;
            }
            case kPlain:
                if (!told) AddPlain(texts, value, onPlayer);
                break;
            case kStrike:
                texts.push_back({row.type, Doc(row.text), row.grade});
                if (value > 0) texts.push_back({FlyTextType::VipEquipNum, Format("{0}", value)});
                break;
        }
    }
    return texts;
}

// ---- VRN_FlyText

void VRN_FlyText::Init(engine::SceneObject* owner, const std::string& text, int type, int isGood) {
    AniStart = engine::Clock::RealTime();
    if (type == FlyTextType::BuffImage) {
        ShowPicture(text);
        mAniShow = ShowImage;
    } else {
        if (ShowText) ShowText->text = text;
        mAniShow = ShowText;
    }
    if (type == FlyTextType::VipEquip) {
        if (isGood >= 1 && isGood <= 3) ShowPicture(Doc(1417 + isGood));
        if (ShowImage) ShowImage->SetNativeSize();
    }
    InitBindPosition(owner);
    const auto random = [](int range) { return float(engine::Random::Int(0, range)); };
    if (IsReduceRandom)
        StartPosition = {random(10) - 10, random(15) - 10};
    else
        StartPosition = {2 * (random(40) - 20), 2 * (random(60) - 20)};
}

void VRN_FlyText::ShowPicture(const std::string& sprite) {
    if (ShowImage) ShowImage->sprite = AtlasManager::Instance()->GetSprite(sprite);
}

void VRN_FlyText::InitBindPosition(const engine::SceneObject* owner) {
    const bool isActor = owner && owner->Get<CActorObject>();
    const auto point = isActor ? TextPointOf(owner) : std::nullopt;
    if (!point) return;
    BindPosition = *point;
    UpdateBindPosition();
    Inverse = StandsLeftOfPlayer(*owner);
}

void VRN_FlyText::UpdateBindPosition() { PutElement(node(), OverPoint(BindPosition).value_or(engine::Vec3(0))); }

bool VRN_FlyText::UpdateItem(double now) {
    const float time = float(now - AniStart);
    UpdateBindPosition();
    if (!AniCurve) return false;
    if (mMaxTime == 0) mMaxTime = AniCurve->GetAnimationTime();
    CommonTools::SetFlyTextCurveParamsOffest(*AniCurve, time, Inverse, StartPosition.x, StartPosition.y,
                                             mAniShow ? mAniShow->node() : nullptr, mAniShow.Get());
    return time <= mMaxTime;
}

// ---- VRN_FlyTextManager

void VRN_FlyTextManager::InitializeSrv() {
    events_.On(GE_FLYTEXT, this, &VRN_FlyTextManager::OnFlyTextEvent);
    events_.On(GE_FLY_BUFF_IMAGE, this, &VRN_FlyTextManager::OnFlyBuffImage);
    events_.On(GE_SC_SKILLEFFECT, this, &VRN_FlyTextManager::OnSkillEffect);
    events_.On(GE_SC_OBJ_DEAD, this, &VRN_FlyTextManager::OnActorDead);
    events_.On(GE_CLEANUP_USER_DATA, this, &VRN_FlyTextManager::OnCleanUp);
    texts_.clear();
    for (const char* name : kTemplates) texts_.emplace_back(std::string("UI/Templates/FlyText/") + name);
    ActiveFlyTextCountLimit = CommonSetting::Instance()->GetIntValue("FLYTEXT_COUNT_LIMIT");
}

int VRN_FlyTextManager::ActiveFlyTextCount() const {
    std::size_t count = 0;
    for (const auto& kind : texts_) count += kind.Shown().size();
    return int(count);
}

void VRN_FlyTextManager::ShowText(engine::SceneObject* owner, const std::string& text, int type, int isGood) {
    if (type < 0 || type >= int(texts_.size()) || ActiveFlyTextCount() >= ActiveFlyTextCountLimit) return;
    if (VRN_FlyText* shown = texts_[std::size_t(type)].Take(UiUtil::GetFlyRoot()))
        shown->Init(owner, text, type, isGood);
}

void VRN_FlyTextManager::OnLateTick() {
    const double now = engine::Clock::RealTime();
    if (const auto next = mPlayerInfo.Next(now))
        if (const CPlayerObject* player = MainPlayer())
            ShowText(player->object(), next->text, next->type, next->grade);
    for (auto& kind : texts_) kind.Update([&](VRN_FlyText& text) { return text.UpdateItem(now); });
}

void VRN_FlyTextManager::OnSkillEffect(const MsgData_sCastEffect& effect) {
    ActorObjectMgr& actors = *CoreEntry::gActorMgr();
    CActorObject* target = actors.GetActorByServerID(effect.TargetID);
    if (!target) return;
    const CActorObject* caster = actors.GetActorByServerID(effect.CasterID);
    for (EffectText& text : TextsOf(effect, target->m_ActorType, caster ? caster->m_ActorType : AT_MONSTER)) {
        if (target->IsLocalPlayer())
            mPlayerInfo.Add(std::move(text));
        else
            ShowText(target->object(), text.text, text.type, text.grade);
    }
}

void VRN_FlyTextManager::OnFlyTextEvent(EventArg event) {
    const int type = event->intParameter;
    const std::int64_t value = event->longParameter;
    std::string text;
    if (type >= FlyTextType::MonsterNormal && type <= FlyTextType::AddHP) {
        if (value == 0) return;
        text = type == FlyTextType::Crit    ? Format(Doc(1327), value)
               : type == FlyTextType::AddHP ? Format("+{0}", Negated(value))
                                            : Format("{0}", value);
    } else if (type == FlyTextType::Buff || type == FlyTextType::Special) {
        text = event->objParameter.As<std::string>();
    }
    ShowText(event->goParameter.Get(), text, type, event->intParameter2);
}

void VRN_FlyTextManager::OnFlyBuffImage(EventArg event) {
    ShowText(event->goParameter.Get(), event->stringParameter, FlyTextType::BuffImage, 0);
}

void VRN_FlyTextManager::OnActorDead(const MsgData_sObjDeadInfo& dead) {
    if (dead.ID == PlayerData::Instance()->RoleID) mPlayerInfo.Clear();
}
