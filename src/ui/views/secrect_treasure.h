#pragma once
#include <vector>

#include "ui/views/model_view.h"

// Shows up to four models side by side. All instances of the class share one view, which is active while one of
// them is shown, and is destroyed with the next instance when none is. A new weapon or wing doesn't replace the
// earlier one of the same model.
class SecrectTreasure : public PanelWidget {
public:
    static inline engine::Ref<engine::SceneObject> CameraObj;
    static inline std::vector<engine::Ref<engine::SceneObject>> modelParentList, RoleModelList;  // index: the slot

    static void LoadParent(const std::string& modelpath);
    void SetModel(int CreatureDisplayId, int index);
    void RemoveModel(int index);

    // ---- functions for the model that was set last

    void SetMagicKeyModelY(float y);
    void ShowSkillActionAnimation(const std::string& animation);
    void SetWeapon(int fashionWeapon, int shenbing, int weapon, int job);
    void ShowWeapon(int id, bool bDoubleWeapon);
    void SetWing(int id);
    // Turns the model. Scripts register it as a handler of drags.
    void OnDragEvent(engine::SceneObject*, const std::shared_ptr<const engine::PointerEvent>& drag);

    void OnShown() override { CountShown(1); }
    void OnHidden() override { CountShown(-1); }
    void OnRemove() override;

    static void Describe(engine::Class<SecrectTreasure>& c);

private:
    void CountShown(int change);
    void Stand(engine::SceneObject& model);
    static void Forget();

    std::string modelParentPath;  // path of the view's template
    engine::Ref<engine::SceneObject> modelParent, mRoleModel;
    std::string mStandActionName;
    int preCreatureDisplayId = 0;  // id of the model that was set last, in any slot
    static inline std::vector<int> shownIds;
    static inline int shownInstances = 0;
};
