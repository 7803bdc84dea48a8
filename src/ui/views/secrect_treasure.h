#pragma once
#include <vector>

#include "ui/views/model_view.h"

// Up to four models side by side. The view belongs to the class: it goes with the first panel that ends. Weapons
// and wings pile up on a model until it goes.
class SecrectTreasure : public engine::Component {
public:
    static inline engine::Ref<engine::SceneObject> CameraObj;
    static inline std::vector<engine::Ref<engine::SceneObject>> modelParentList, RoleModelList;  // by slot

    static void LoadParent(const std::string& modelpath);
    void SetModel(int CreatureDisplayId, int index);
    void RemoveModel(int index);

    // ---- of the model that was set last

    void SetMagicKeyModelY(float y);
    void ShowSkillActionAnimation(const std::string& animation);
    void SetWeapon(int fashionWeapon, int shenbing, int weapon, int job);
    void ShowWeapon(int id, bool bDoubleWeapon);
    void SetWing(int id);
    // Scripts connect it.
    void OnDragEvent(engine::SceneObject*, const std::shared_ptr<const engine::PointerEvent>& drag);

    void OnTick() override { ReturnToStand(bFinishReturn, mRoleModel, mStandActionName); }
    void OnRemove() override;

    static void Describe(engine::Class<SecrectTreasure>& c);

private:
    static void Forget();

    std::string modelParentPath;  // the view's template
    engine::Ref<engine::SceneObject> modelParent, mRoleModel;
    std::string mStandActionName;
    int preCreatureDisplayId = 0;  // the latest, in whatever slot
    bool bFinishReturn = false;    // stands when the clip ends
    static inline std::vector<int> shownIds;
};
