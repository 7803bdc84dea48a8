#pragma once
#include "ui/views/model_view.h"

// On an image of a panel: shows any model in a view of its own. Setting the model that is already shown does
// nothing, because scripts set it at every refresh.
class MagicKeyDrag : public ViewImage {
public:
    // Loads a model in advance. The first view that shows the model takes it over.
    static void AddCache(int mid);
    static void RemoveCache(int mid);

    void LoadParent();
    void SetModel(int CreatureDisplayId, float scale, bool bDefault);
    void SetModelDefault(int CreatureDisplayId, float scale, bool bDefault, int type, int iParam);
    // With `bDefault`, a default model, chosen by `type` and `iParam`, is shown while the model itself can't be
    // loaded.
    void SetModelEx(int CreatureDisplayId, float scale, engine::Vec3 offset, engine::Vec3 dir, bool bDefault,
                    int type, int iParam);
    void RemoveModel();

    void SetCfgPosition(bool isUI);
    void SetFixedCfgPosition(float x, float y, float z, float rotateX, float rotateY, float rotateZ);
    void SetMagicKeyModelY(float y);
    void HideModelTran(const std::string& path);
    void SetNCAni(bool enable);
    void OnDrag(engine::Vec2 movement) override;

    // ---- clips. The model plays its standing clip, and its idle clip every ten seconds.

    bool PlayAnimation(const std::string& animation);  // loads the clip when the model lacks it
    void PlayAni(const std::string& animation);        // then returns to the standing clip
    void ShowSkillActionAnimation(const std::string& animation);
    void ShowActionAnimation(const std::string& animation);  // an empty name: the standing clip
    void PlayWeaponAnimation(const std::string& animation);

    // ---- what the model wears

    void SetWeapon(int fashionWeapon, int shenbing, int weapon, int job);
    void ShowWeapon(int id, bool bDoubleWeapon);
    void SetWing(int id);
    void SetWingModel(int id);
    void SetFootPrint(int id);
    void SetOutFootPrint(int id);
    void SetFootPrintModel(int id);
    void FootprintTrailingAddPfx(const std::string& strPfxName) { ShowTrail(mTrailObjPfx, strPfxName); }
    void FootprintTrailingAddPfx_new(const std::string& strPfxName) { ShowTrail(mTrailObjPfx_new, strPfxName); }
    engine::SceneObject* AddPfx(const std::string& strPfxName);  // earlier effects stay on the model

    // ---- skills

    void ShowSkill(int id) { ShowSkillEx(id, 0); }
    void ShowSkillEx(int id, int transferLv);
    void AddSkillEffect(int skillId, const LuaTable& actioncfg, int transferLv);

    void OnShown() override { ActivateScene(); }
    void OnHidden() override;
    void OnTick() override;
    void OnRemove() override;

    static void Describe(engine::Class<MagicKeyDrag>& c);

private:
    void ActivateScene();
    std::shared_ptr<engine::Template> FindModel(bool bDefault, int type, int iParam);
    void DropModel();
    void StartClips();
    bool HasClip(const std::string& name);  // loads the clip when the model lacks it
    void ShowTrail(engine::Ref<engine::SceneObject>& slot, const std::string& path);
    engine::SceneObject* NewEffect(const std::string& path);

    std::string modelParentPath;  // path of the view's template
    engine::Ref<engine::SceneObject> CameraObj;
    engine::Ref<engine::Camera> mCarmera;
    engine::Ref<engine::SceneObject> modelParent;

    engine::Ref<engine::SceneObject> mRoleModel;
    LuaTable mModelCfg;
    int preCreatureDisplayId = 0;  // id for which a model is shown; 0: none
    bool standsIn_ = false;        // the default model is shown instead of the requested one

    engine::Ref<engine::ClipPlayer> mAnimator;
    std::string mStandActionName, mIdleActionName;
    double mLastIdleTime = 0;
    bool bFinishReturn = false;  // return to the standing clip when the current clip ends

    engine::Ref<engine::SceneObject> mLeftWeapon, mRightWeapon, mWing, mFootPrint;
    engine::Ref<engine::SceneObject> mObjPfx, mTrailObjPfx, mTrailObjPfx_new;
    SkillPreview preview_;
};
