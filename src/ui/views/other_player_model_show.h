#pragma once
#include "ui/views/model_view.h"

// The view of another player whose details the local player looks at, dressed as the server reported.
class OtherPlayerModelShow : public TurnedView {
public:
    static inline std::string TemplatePath = "UI/Templates/RoleInfo/OtherPlayerModelShow";
    static inline engine::Ref<OtherPlayerModelShow> CurModeShow;

    static void ShowOtherPlayerModel();
    static void HideModel() { HideView<OtherPlayerModelShow>(); }
    static void Rotate(engine::Vec3 r) { TurnView<OtherPlayerModelShow>(r); }
    void ShowModel();

    static void Describe(engine::Class<OtherPlayerModelShow>& c);

private:
    engine::Ref<engine::SceneObject> mPlayerObject;
};
