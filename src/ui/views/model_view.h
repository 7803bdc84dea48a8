#pragma once
#include <vector>

#include "assets/pools/effect_pools.h"
#include "core/panel_widget.h"
#include "engine/interface/graphic.h"
#include "engine/interface/pointer_events.h"
#include "engine/show/camera.h"
#include "engine/show/clip_player.h"
#include "lua/lua_handle.h"

// Panels show 3D models through views. A view is a small scene far away from the map and from other views. Its
// camera draws into a texture, which an image of the panel shows. This file has what all views share.

// ---- scenes of views

// Creates the scene of a view below `PanelManager::UIRoot3d`; null without the template. The scene is destroyed
// with its owner, even when the owner never woke.
engine::SceneObject* NewViewScene(const std::string& path, PanelWidget* owner = nullptr);
// Returns the object of the scene's node "modelParent", below which the view puts its model. When there is no such
// node, logs an error that names the scene's template, and returns null.
engine::SceneObject* PlaceForModels(const engine::Node* modelParent, const std::string& path);
// Creates a view that all panels share, at the scene's root; null without the template.
engine::SceneObject* NewSharedView(const std::string& path, bool persists);

// Returns the shared view `View::CurModeShow`. Creates it from `View::TemplatePath` when there is none.
template <class View>
View* SharedView(bool persists = true) {
    if (!View::CurModeShow)
        if (engine::SceneObject* made = NewSharedView(View::TemplatePath, persists)) {
            View::CurModeShow = made->Get<View>();
            if (!View::CurModeShow) engine::DestroyNow(made);
        }
    return View::CurModeShow.Get();
}
// Returns the shared view; null when there is none or it is hidden.
template <class View>
View* ShownView() {
    return View::CurModeShow && View::CurModeShow->object()->Active() ? View::CurModeShow.Get() : nullptr;
}

// A shared view whose model the player can turn.
class TurnedView : public engine::Component {
public:
    void OnWake() override { asMade_ = ModelParent->rotation(); }
    void OnTick() override;
    void Turn(engine::Vec3 degrees) {
        if (ModelParent) ModelParent->Rotate(degrees);
    }
    void Hide();  // waits until no panel that is shown has an image of the view

protected:
    bool Appear();  // returns whether the view was hidden
    void Show() {   // shows a hidden view with the model in its original rotation
        if (Appear()) ModelParent->SetRotation(asMade_);
    }
    engine::Ref<engine::Node> ModelParent;

private:
    engine::Quat asMade_{1, 0, 0, 0};
    std::vector<engine::Ref<engine::RawImage>> seenOn_;  // images that the end of `Hide` waits for
};
template <class View>
void TurnView(engine::Vec3 degrees) {
    if (auto* view = ShownView<View>()) view->Turn(degrees);
}
template <class View>
void HideView() {
    if (View::CurModeShow) View::CurModeShow->Hide();
}

// ---- the panel's image

// Belongs on the panel's image that shows a view. Receives the player's drags over this image.
class ViewImage : public PanelWidget {
public:
    virtual void OnDrag(engine::Vec2 movement) = 0;
    void OnDragEvent(engine::SceneObject*, const std::shared_ptr<const engine::PointerEvent>& drag) {
        OnDrag(drag->movement);
    }
    void OnWake() override;
};

// Returns the turn about the vertical axis for one drag event: `step` degrees, however far the pointer moved to
// the side, and none when it moved straight up or down.
engine::Vec3 DragTurn(engine::Vec2 movement, float step);
void ShowPicture(engine::SceneObject& image, const engine::Camera* camera);

// ---- models

LuaTable ViewModelRow(int model);
// Makes the part a child of the anchor, at its position and rotation, but keeps the part's own scale.
void AttachUnscaled(engine::Node* part, engine::Node* anchor);
void ReplacePart(engine::Ref<engine::SceneObject>& part, engine::SceneObject* with);
// Sets position, rotation and scale from the row of a model. The scale is in "scaleX1" … for the interface, else
// in "scaleX" …
void PlaceByRow(engine::Node& node, const LuaTable& row, bool ui);

inline constexpr int kTwoHanded = 4;  // the profession that has a weapon in each hand
struct Hands {
    engine::SceneObject* right = nullptr;
    engine::SceneObject* left = nullptr;
    explicit operator bool() const { return right || left; }
};
// Puts a weapon into the figure's hands. A dual weapon has a part for each hand; any other goes to the right hand.
// When the figure lacks a hand, the weapon is destroyed.
Hands HangWeapon(engine::SceneObject& figure, engine::SceneObject* weapon, bool dual);
// Loads the weapon's model first; logs an error when that fails.
Hands HangWeapon(engine::SceneObject& figure, int weapon, bool dual, bool ui);
// Returns null when the figure has no node for a wing, or the model can't be loaded.
engine::SceneObject* HangWing(engine::SceneObject& figure, int wing, bool ui);

// When `returns` is set and the model's current clip has ended, plays the standing clip and resets `returns`.
void ReturnToStand(bool& returns, const engine::Ref<engine::SceneObject>& model, const std::string& stand);

// Shows the effect of a skill on a model in a view.
struct SkillPreview {
    static LuaTable ActionOf(int skill);  // row of the skill's action; empty when it has none
    void ShowEffect(engine::SceneObject& model, int skill, const LuaTable& action, int transferLv);
    void End();

    engine::Ref<VRN_EffectAttachPool> effect;
};
