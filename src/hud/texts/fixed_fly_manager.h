#pragma once
#include <string>
#include <vector>

#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "core/module_mgr.h"
#include "engine/interface/text.h"
#include "hud/hud_pool.h"
#include "hud/texts/fly_text_curve.h"

struct FixedFlyType {
    enum : int { Exp, Mochong, Huanling, Max };
};

class VRN_FixedFlyItem : public HudElement {
public:
    void Init(const std::string& text, int type);
    bool UpdateItem(float elapsed);  // false when the animation has ended

    // Set by the template.
    engine::Ref<engine::Text> ShowText;
    engine::Ref<FlyTextCurve> AniCurve;
    engine::Ref<engine::SceneObject> EffectGo;  // shown with all texts but experience

    static void Describe(engine::Class<VRN_FixedFlyItem>& c);

private:
    float time_ = 0;  // seconds since the text appeared, without those in which nobody could see it
};

// Shows texts that rise at fixed places of the screen: gained experience, and notices about skills, which nothing
// sends at present.
class VRN_FixedFlyManager : public VRN_IModuleBase {
public:
    bool LoadSrv(VRN_ModuleMgr&) override { return true; }
    void InitializeSrv() override;
    void OnTick() override;

    void ShowFixedFly(int type, const std::string& text);
    void OnTypeExp(EventArg event);  // event: the gain, and two bonuses in percent
    // Show the gained experience: `OnPlayerExp` that of the player, `OnPlayerJingJieExp` that of the player's
    // realm. The event carries the level and the experience from before the gain. Nothing calls them at present.
    void OnPlayerExp(EventArg event);
    void OnPlayerJingJieExp(EventArg event);

    static std::string NumberConvert(std::int64_t num);
    static std::string PercentConvertEx(int percent);
    static std::string PercentConvert(float percent);  // `percent` is a fraction: 0.1 is 10 %

private:
    struct Gain {
        int text;  // the number of a localized text
        std::int64_t amount;
        std::string bonus, bonus2 = {};
    };
    void AddGain(Gain gain);
    void OnCleanUp();

    std::vector<HudPool<VRN_FixedFlyItem>> items_;  // index: `FixedFlyType`
    PacedQueue<Gain> mProcessText{0.3};
    Listeners events_;
};
