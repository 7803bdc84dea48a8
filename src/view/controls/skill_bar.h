#pragma once
#include "engine/interface/rect_node.h"
#include "view/controls/skill_button.h"

// The skill buttons of the main panel: the normal group, and the group that replaces it while the player is
// morphed. When the player's skills change, it assigns them to the buttons again. When a new level opens a slot,
// it announces the slot.
class VRN_SkillUIParentImpl : public engine::Component {
public:
    float delayTime = 4;  // seconds for which a new slot is announced

    void OnBegin() override;
    void OnActivate() override;
    void OnDeactivate() override { events_.Clear(); }
    void delayInit();
    void DelayReBindLock();

    static void Describe(engine::Class<VRN_SkillUIParentImpl>& c);

private:
    void OnLevelUp(EventArg event);
    void PlaceGroups();
    void BindSkills();
    void ReBindLock();

    using Button = engine::Ref<VRN_SkillButtonImpl>;
    engine::Ref<engine::SceneObject> SillUIHiti, SillUI;  // the buttons of a morphed player, and the usual ones
    std::vector<Button> SkillButton;                      // in the order in which the player's levels open them
    std::vector<Button> SkillHetiButton;
    Button SkillCell_Morph;
    Listeners events_;
};
