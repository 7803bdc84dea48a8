#pragma once
#include "ui/views/model_view.h"

// Shows the role that the player is creating on the platform of the role scene, and plays its voice. Drags turn
// the figure once its entrance is over.
class RoleModelShow : public engine::Component {
public:
    // Takes the ids of the models of body, weapon and wing, of two sounds, and of the profession.
    void SetModel(const std::string& showSkills, int mainModelID, int weaponModelId, int wingModelID,
                  bool doubleBlade, int audioID, int enterAudioID, int job);
    void Do3DModleStandbyAni();
    void OnDragEvent(engine::SceneObject*, const std::shared_ptr<const engine::PointerEvent>& drag);
    void OnClickEvent(engine::SceneObject*) {}

    void OnWake() override;
    void OnRemove() override { engine::Destroy(mRoleModel.Get()); }  // the platform may outlive the panel

    static void Describe(engine::Class<RoleModelShow>& c);

private:
    void ShowWeapon(int model, bool dual, int job, const std::string& body);  // error messages name `body`
    void ShowWing(int model);
    void Speak(int sound);

    std::string Path = "UIRoot3D/RoleUI/cs_juese_pingtai001/modelParent";  // parent of the figure
    engine::Ref<engine::SceneObject> modelParent, mRoleModel;
    engine::Ref<engine::SceneObject> mModelDragUI;  // the element on which the player drags
    engine::Ref<engine::ClipPlayer> mAnimator;
    std::string standy = "enter001_standby";
    double m_enterFinishTime = 0;
};
