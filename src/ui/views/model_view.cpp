#include "ui/views/model_view.h"

#include <algorithm>

#include "assets/atlas_manager.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "combat/skill_mgr.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "core/missing_content.h"
#include "engine/objects/single.h"
#include "engine/services/text.h"
#include "script/config/config_data_mgr.h"
#include "ui/panels/panel_mgr.h"
#include "ui/widgets/ui_event_listener.h"
#include "world/actor_loader.h"

using engine::Node;
using engine::SceneObject;
using engine::Vec3;

namespace {

constexpr Vec3 kSharedPlace{0, -1000, 0};  // far below the map
constexpr float kHeight = 100;             // distance between two views

// Puts views at different heights, so that no camera sees the model of another view.
struct ViewPlaces : engine::Single<ViewPlaces> {
    std::vector<engine::Ref<SceneObject>> views;
    void Put(SceneObject& view, Vec3 place) {
        const auto isTaken = [&](const auto& other) { return other && other->node()->localPosition() == place; };
        while (std::ranges::any_of(views, isTaken)) place.y += kHeight;
        view.node()->SetLocalPosition(place);
        view.GetOrAdd<engine::SmallScene>();
        std::erase_if(views, [](const auto& other) { return !other; });
        views.emplace_back(&view);
    }
};

// Switches the scene off when a script has set its model on a closed tab or panel, and destroys it once its owner
// is gone: an owner that never woke gets no `OnRemove` to do it in.
class OwnedScene : public engine::Component {
public:
    engine::Ref<PanelWidget> owner;
    void OnWake() override { CallEvery<&OwnedScene::FollowOwner>(0.5, 0.5); }  // also while the scene is inactive
    void OnLateTick() override { FollowOwner(); }                              // before the scene is drawn
    void FollowOwner() {
        if (!owner)
            engine::Destroy(object());
        else if (!owner->IsShown())
            object()->SetActive(false);
    }
};

}  // namespace

// ---- scenes of views

SceneObject* NewViewScene(const std::string& path, PanelWidget* owner) {
    SceneObject* scene = ResLoader::Make(path);
    if (!scene) return nullptr;
    SceneObject* root = MainPanelMgr::Instance()->UIRoot3d.Get();
    engine::Attach(scene->node(), root ? root->node() : nullptr);
    ViewPlaces::Instance()->Put(*scene, Vec3(0));
    if (owner) scene->Add<OwnedScene>()->owner = owner;
    scene->SetActive(true);
    return scene;
}

SceneObject* PlaceForModels(const Node* modelParent, const std::string& path) {
    if (modelParent) return modelParent->Owner();
    TellBroken(engine::Format("{0} has no node \"modelParent\", so no model can be shown in it", path));
    return nullptr;
}

SceneObject* NewSharedView(const std::string& path, bool persists) {
    SceneObject* view = ResLoader::Make(path);
    if (!view) return nullptr;
    if (persists) engine::Persist(view);
    ViewPlaces::Instance()->Put(*view, kSharedPlace);
    view->node()->SetLocalScale(Vec3(1));
    return view;
}

// ---- shared views

static bool IsSeen(const engine::RawImage& image) {
    const auto* panel = image.object()->GetAbove<PanelBase>();
    return image.ActiveAndEnabled() && panel && panel->IsShown();
}

bool TurnedView::Appear() {
    const bool wasHidden = !object()->Active() || !seenOn_.empty();
    seenOn_.clear();
    object()->SetActive(true);
    return wasHidden;
}

// Scripts call this when they close a panel. Another panel may still show the view, and some scripts call it
// before they close their own.
void TurnedView::Hide() {
    seenOn_.clear();
    const auto* camera = object()->GetBelow<engine::Camera>(SceneObject::Which::All);
    engine::EachComponent([&](engine::Component& component) {
        auto* image = dynamic_cast<engine::RawImage*>(&component);
        const bool shows = image && camera && camera->target && image->texture == camera->target;
        if (shows && IsSeen(*image)) seenOn_.push_back(image);
    });
    if (seenOn_.empty()) object()->SetActive(false);
}

void TurnedView::OnTick() {
    if (seenOn_.empty()) return;
    std::erase_if(seenOn_, [](const auto& image) { return !image || !IsSeen(*image); });
    if (seenOn_.empty()) Hide();  // unless another image has appeared meanwhile
}

// ---- the panel's image

void ViewImage::OnWake() { UIEventListener::Get(*object())->onDrag = {this, &ViewImage::OnDragEvent}; }

Vec3 DragTurn(engine::Vec2 movement, float step) {
    return {0, movement.x > 0 ? -step : movement.x < 0 ? step : 0, 0};
}

void ShowPicture(SceneObject& image, const engine::Camera* camera) {
    auto* raw = image.Get<engine::RawImage>();
    if (!raw || !camera) return;
    raw->texture = camera->target;
    raw->material = AtlasManager::Instance()->RTMaterial();
}

// ---- models

LuaTable ViewModelRow(int model) { return ConfigDataMgr::Instance()->Common().GetModelConfig(model); }

void AttachUnscaled(Node* part, Node* anchor) {
    const Vec3 scale = part->localScale();
    engine::Attach(part, anchor);
    part->SetLocalScale(scale);
}

void ReplacePart(engine::Ref<SceneObject>& part, SceneObject* with) {
    if (part) engine::Destroy(part.Get());
    part = with;
}

void PlaceByRow(Node& node, const LuaTable& row, bool ui) {
    const auto read = [&](const char* x, const char* y, const char* z) {
        return Vec3(row.GetOr<float>(x), row.GetOr<float>(y), row.GetOr<float>(z));
    };
    node.SetLocalPosition(read("posX", "posY", "posZ"));
    node.SetLocalEulerAngles(read("rotateX", "rotateY", "rotateZ"));
    node.SetLocalScale(ui ? read("scaleX1", "scaleY1", "scaleZ1") : read("scaleX", "scaleY", "scaleZ"));
}

Hands HangWeapon(SceneObject& figure, SceneObject* weapon, bool dual) {
    const auto hang = [&](Node* part, Node* hand) -> SceneObject* {
        if (!part) return nullptr;
        part->Owner()->SetActive(true);
        engine::Attach(part, hand);
        return part->Owner();
    };
    Node* right = figure.node()->DeepFindChild("DM_R_Hand");
    Node* left = dual ? figure.node()->DeepFindChild("DM_L_Hand") : nullptr;
    if (right && !dual) return {.right = hang(weapon->node(), right)};
    Hands hands;
    if (right && left)
        hands = {hang(weapon->node()->Child("DM_R_wuqi01"), right),
                 hang(weapon->node()->Child("DM_L_wuqi01"), left)};
    else
        LogMgr::ConsoleError(right ? "no DM_L_Hand point!!!" : "no DM_R_Hand point!!!");
    engine::Destroy(weapon);
    return hands;
}

Hands HangWeapon(SceneObject& figure, int weapon, bool dual, bool ui) {
    if (SceneObject* model = ActorLoader::LoadModelObject(weapon, false, ui, false))
        return HangWeapon(figure, model, dual);
    LogMgr::ConsoleError("no weapon:id " + engine::ToText(weapon));
    return {};
}

SceneObject* HangWing(SceneObject& figure, int wing, bool ui) {
    Node* back = figure.node()->DeepFindChild("E_back");
    SceneObject* model = back ? ActorLoader::LoadModelObject(wing, false, ui, false) : nullptr;
    if (!model) return nullptr;
    AttachUnscaled(model->node(), back);
    model->SetActive(true);
    return model;
}

void ReturnToStand(bool& returns, const engine::Ref<SceneObject>& model, const std::string& stand) {
    if (!returns || stand.empty() || !model) return;
    auto* player = model->Get<engine::ClipPlayer>();
    if (!player || player->IsPlaying()) return;
    player->Play(stand);
    returns = false;
}

// ---- previews of skills

LuaTable SkillPreview::ActionOf(int skill) {
    SkillDataConfig& skills = ConfigDataMgr::Instance()->Skill();
    const LuaTable row = skills.GetSkillConfig(skill);
    const auto action = row ? engine::ParseInt(row.GetOr<std::string>("skill_action")) : std::nullopt;
    return action ? skills.GetSkillActionConfig(*action) : LuaTable();
}

void SkillPreview::ShowEffect(SceneObject& model, int skill, const LuaTable& action, int transferLv) {
    End();
    const std::string path = VRN_SkillMgr::GetEffectPath(nullptr, skill, action, transferLv);
    SceneObject* made = path.empty() ? nullptr : CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (!made) return;
    auto* playing = made->GetOrAdd<VRN_EffectAttachPool>();
    playing->Init(model.node(), action.GetOr<float>("skillEfxLength"), false);
    effect = playing;

    Node& place = *made->node();
    if (action.GetOr<bool>("isBind")) {
        const auto point = action.GetOr<std::string>("hangPoint");
        Node* anchor = point.empty() ? nullptr : model.node()->DeepFindChild(point);
        engine::Attach(&place, anchor ? anchor : model.node());
    } else {
        place.SetParent(model.node()->Parent());
        place.SetPosition(model.node()->position());
        place.SetRotation(model.node()->rotation());
        place.SetLocalScale(Vec3(1));
    }
}

void SkillPreview::End() {
    if (effect) CoreEntry::gGameObjPoolMgr()->Destroy(effect->object());
    effect = {};
}
