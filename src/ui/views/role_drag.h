#pragma once
#include <vector>

#include "ui/views/model_view.h"

// On the area of a panel that shows the figure of a role: drags turn the figure, and a click plays its next skill
// clip, unless the last one is still playing.
class RoleDrag : public ViewImage {
public:
    void LoadParent();
    void SetModel(int CreatureDisplayId);
    bool findAction(const std::string& text) const;
    void OnDrag(engine::Vec2 movement) override;
    void OnClickEvent(engine::SceneObject*);

    void OnWake() override;
    void OnShown() override;
    void OnHidden() override;
    void OnRemove() override;

    static void Describe(engine::Class<RoleDrag>& c);

private:
    void Stand();
    std::string modelParentPath;  // path of the view's template
    engine::Ref<engine::SceneObject> CameraObj, modelParent, mRoleModel;
    engine::Ref<engine::ClipPlayer> mAnimator;
    int preCreatureDisplayId = 0;
    std::size_t actionNameIndex = 0;
    double m_lastActionOverTime = 0;
};
