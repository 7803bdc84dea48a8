#pragma once
#include "ui/views/model_view.h"

// The view of the NPC to whom the player talks.
class NpcCameraShow : public engine::Component {
public:
    static inline std::string TemplatePath = "UI/Templates/NPC/NpcTkCamera";
    static inline engine::Ref<NpcCameraShow> CurModeShow;

    static void ShowModel(const std::string& path);  // path of the model's template
    static void DestroyNpcCamera();
    void Show(const std::string& path);

    static void Describe(engine::Class<NpcCameraShow>& c);

private:
    engine::Ref<engine::SceneObject> modelParent;
};
