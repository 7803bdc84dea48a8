#pragma once
#include "engine/interface/rect_node.h"
#include "view/controls/skill_button.h"

// The skill buttons of the main panel: normal ones, and those that take their place while the player has another
// shape. It has the player lay his skills on them anew when they change, and shows which slots his level opens.
class VRN_SkillUIParentImpl : public engine::Component {
public:
    float delayTime = 4;  // seconds that a new slot is announced

    void OnBegin() override;
    void OnActivate() override;
    void OnDeactivate() override { events_.Clear(); }
    void delayInit();
    void DelayReBindLock();

    static void Describe(engine::Class<VRN_SkillUIParentImpl>& c);

private:
    void OnShapeChange(EventArg event);
    void OnLevelUp(EventArg event);
    void PlaceGroups();
    void BindSkills();
    void ReBindLock();

    using Button = engine::Ref<VRN_SkillButtonImpl>;
    engine::Ref<engine::SceneObject> SillUIHiti, SillUI;  // the groups, the one of the other shape first
    std::vector<Button> SkillButton;                      // in the order in which levels open them
    std::vector<Button> SkillHetiButton;
    Button SkillCell_Morph;
    Listeners events_;
};
