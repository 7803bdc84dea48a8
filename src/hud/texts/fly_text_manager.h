#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "core/actor_type.h"
#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "core/module_mgr.h"
#include "engine/interface/text.h"
#include "hud/hud_pool.h"
#include "hud/texts/fly_text_curve.h"

struct MsgData_sCastEffect;
struct MsgData_sObjDeadInfo;

// Kinds of texts that fly up from actors. Each has a template.
struct FlyTextType {
    enum : int {
        MonsterNormal,
        PlayerNormal,
        Crit,
        AddHP,
        Buff,
        Special,
        Huanling,
        Mochong,
        VipEquip,
        VipEquipNum,
        BuffImage,
        Max
    };
};

// One text about the effect of a skill.
struct EffectText {
    int type;
    std::string text;
    int grade = 0;  // grade of a `VipEquip` text, 1 to 3
    bool operator==(const EffectText&) const = default;
};
std::vector<EffectText> TextsOf(const MsgData_sCastEffect& effect, ActorType target, ActorType caster);

// A text that flies up from a point of an actor. It doesn't follow the actor.
class VRN_FlyText : public HudElement {
public:
    void Init(engine::SceneObject* owner, const std::string& text, int type, int isGood);
    bool UpdateItem(double now);  // false when the animation has ended

    // Set by the template.
    engine::Ref<FlyTextCurve> AniCurve;
    engine::Ref<engine::Text> ShowText;
    engine::Ref<engine::Image> ShowImage;
    bool IsReduceRandom = false;  // the random starting points are close together

    static void Describe(engine::Class<VRN_FlyText>& c);

private:
    void ShowPicture(const std::string& sprite);
    void InitBindPosition(const engine::SceneObject* owner);
    void UpdateBindPosition();

    engine::Ref<engine::Graphic> mAniShow;
    engine::Vec3 BindPosition{0};
    engine::Vec2 StartPosition{0};
    bool Inverse = false;  // true for actors left of the player: their texts fly the opposite way
    double AniStart = 0;
    float mMaxTime = 0;
};

// Shows the effects of skills as texts over actors. Texts over the local player are queued and shown one after the
// other. When too many texts are visible, new ones are dropped.
class VRN_FlyTextManager : public VRN_IModuleBase {
public:
    static constexpr int Order = HudElement::Order;

    bool LoadSrv(VRN_ModuleMgr&) override { return true; }
    void InitializeSrv() override;
    void OnLateTick() override;

    void ShowText(engine::SceneObject* owner, const std::string& text, int type, int isGood);
    int ActiveFlyTextCount() const;
    int ActiveFlyTextCountLimit = 10;

private:
    void OnFlyTextEvent(EventArg event);
    void OnFlyBuffImage(EventArg event);
    void OnSkillEffect(const MsgData_sCastEffect& effect);
    void OnActorDead(const MsgData_sObjDeadInfo& dead);
    void OnCleanUp() { mPlayerInfo.Clear(); }

    std::vector<HudPool<VRN_FlyText>> texts_;  // index: `FlyTextType`
    PacedQueue<EffectText> mPlayerInfo{0.1};
    Listeners events_;
};
