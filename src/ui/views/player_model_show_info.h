#pragma once
#include <array>

#include "core/event_mgr.h"
#include "ui/views/model_view.h"

struct MsgData_sPlayerShowChanged;

// The view of the local player's figure, which all panels share. While it is shown, the figure wears the player's
// current equipment. Scripts use the static functions.
class PlayerModelShowInfo : public TurnedView {
public:
    static inline std::string TemplatePath = "UI/Templates/RoleInfo/PlayerModelShowInfo";
    static inline engine::Ref<PlayerModelShowInfo> CurModeShow;  // destroyed with its scene

    static void ShowPlayerModel();
    static void HideModel();
    static void Refresh();
    static void SetCameraPosition(float x, float y, float z);
    static void SetCameraRotation(float x, float y, float z);
    static void Rotate(engine::Vec3 r) { TurnView<PlayerModelShowInfo>(r); }
    static void PlayAnimation(const std::string& animation);  // then returns to the standing clip
    static void SetWingVisible(bool v);
    static void HangZhenFa(int id);  // shows the model of a formation on the figure

    static void ShowSkill(int id) { ShowSkillEx(id, 0); }
    static void ShowSkillEx(int id, int transferLv);
    static void AddSkillEffect(int skillId, const LuaTable& actioncfg, int transferLv);

    // Try on equipment. The figure wears it until `CancelTryFashion`, or until the player's own equipment is shown
    // again. Parts: 1 weapon, 2 clothes, 3 wing.
    static void TryFashion(int id);
    static void TryGod(int part, int modelID);
    static void CancelTryFashion(int part);

    void ShowModel();
    void ChangeClothes(int id);
    void ChangeWeapon(int id);
    void ChangeWing(int id);
    void OnBagChange(EventArg event);

    void OnWake() override;
    void OnActivate() override;
    void OnDeactivate() override { events_.Clear(); }

    engine::Ref<engine::Camera> mCarmera;

    static void Describe(engine::Class<PlayerModelShowInfo>& c);

private:
    void OnLookChange(const MsgData_sPlayerShowChanged& change);
    void Change(int part, int modelID);
    void Dress();  // puts on the player's own equipment
    engine::ClipPlayer* Clips() const {
        return mPlayerObject ? mPlayerObject->Get<engine::ClipPlayer>() : nullptr;
    }

    engine::Ref<engine::Node> CameraT;

    engine::Ref<engine::SceneObject> mPlayerObject, mLeftWeapon, mRightWeapon, mWing, zhenFa_;
    int mCurClothesID = 0, mCurWeaponID = 0, mCurWing = 0;
    std::array<int, 4> own_{};  // by part: the model of the player's own equipment
    bool mHideWing = false;
    SkillPreview preview_;
    Listeners events_;
};

// On an image that shows a player's figure: drags turn the figure.
class PlayerModelDrag : public ViewImage {
public:
    bool IsOther = false;  // the image shows another player (`OtherPlayerModelShow`)

    void OnDrag(engine::Vec2 movement) override;
    static void Describe(engine::Class<PlayerModelDrag>& c);
};

// Like `PlayerModelDrag`, for the local player only. It also puts the view's picture on the image.
class PlayerModelDragInfo : public ViewImage {
public:
    bool IsOther = false;  // set by old templates, but never read

    void OnDrag(engine::Vec2 movement) override;
    void DelaySetRaw();
    // The panel's script creates the view later in this frame, or when the server has answered it.
    void OnShown() override { Call<&PlayerModelDragInfo::DelaySetRaw>(0.001); }
    void OnHidden() override { CancelCalls<&PlayerModelDragInfo::DelaySetRaw>(); }
    static void Describe(engine::Class<PlayerModelDragInfo>& c);
};
