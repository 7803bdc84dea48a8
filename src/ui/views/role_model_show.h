#pragma once
#include "ui/views/model_view.h"

// Puts the role that is being created on the platform of the role scene, and lets it speak. Once it has made its
// entrance, drags turn it.
class RoleModelShow : public engine::Component {
public:
    // Models of the body, the weapon and the wing; sounds; the profession.
    void SetModel(const std::string& showSkills, int mainModelID, int weaponModelId, int wingModelID,
                  bool doubleBlade, int audioID, int enterAudioID, int job);
    void Do3DModleStandbyAni();
    void OnDragEvent(engine::SceneObject*, const std::shared_ptr<const engine::PointerEvent>& drag);
    void OnClickEvent(engine::SceneObject*) {}

    void OnWake() override;

    static void Describe(engine::Class<RoleModelShow>& c);

private:
    void ShowWeapon(int model, bool dual, int job, const std::string& body);  // which error lines name
    void ShowWing(int model);
    void Speak(int sound);

    std::string Path = "UIRoot3D/RoleUI/cs_juese_pingtai001/modelParent";  // of the platform
    engine::Ref<engine::SceneObject> modelParent, mRoleModel;
    engine::Ref<engine::SceneObject> mModelDragUI;  // where the player drags
    engine::Ref<engine::ClipPlayer> mAnimator;
    std::string standy = "enter001_standby";
    double m_enterFinishTime = 0;
};
