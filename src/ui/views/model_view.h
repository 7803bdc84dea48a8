#pragma once
#include "assets/pools/effect_pools.h"
#include "engine/interface/pointer_events.h"
#include "engine/show/camera.h"
#include "engine/show/clip_player.h"
#include "lua/lua_handle.h"

// Panels show models through views: small scenes far from the game's own, whose camera draws into a texture that
// an image of the panel shows. What the views have in common stands here.

// ---- where a view stands

// The view's scene, below the root of those that panels bring along; null without a template. It ends with its
// owner, also with one that never woke.
engine::SceneObject* NewViewScene(const std::string& path, engine::Component* owner = nullptr);
// One that all panels share, at the root; null without a template.
engine::SceneObject* NewSharedView(const std::string& path, bool persists);

// The one view of its class, `View::CurModeShow`: made from `View::TemplatePath` when there is none.
template <class View>
View* SharedView(bool persists = true) {
    if (!View::CurModeShow)
        if (engine::SceneObject* made = NewSharedView(View::TemplatePath, persists)) {
            View::CurModeShow = made->Get<View>();
            if (!View::CurModeShow) engine::DestroyNow(made);
        }
    return View::CurModeShow.Get();
}
// Null while it is hidden, too.
template <class View>
View* ShownView() {
    return View::CurModeShow && View::CurModeShow->object()->Active() ? View::CurModeShow.Get() : nullptr;
}
template <class View>
void HideView() {
    if (View::CurModeShow) View::CurModeShow->object()->SetActive(false);
}

// One that players turn.
class TurnedView : public engine::Component {
public:
    void OnWake() override { asMade_ = ModelParent->rotation(); }
    void Turn(engine::Vec3 degrees) {
        if (ModelParent) ModelParent->Rotate(degrees);
    }

protected:
    void Show();  // when it was hidden, it faces the viewer again
    engine::Ref<engine::Node> ModelParent;

private:
    engine::Quat asMade_{1, 0, 0, 0};
};
template <class View>
void TurnView(engine::Vec3 degrees) {
    if (auto* view = ShownView<View>()) view->Turn(degrees);
}

// ---- the panel's image

// Hears the drags over it.
class ViewImage : public engine::Component {
public:
    virtual void OnDrag(engine::Vec2 movement) = 0;
    void OnDragEvent(engine::SceneObject*, const std::shared_ptr<const engine::PointerEvent>& drag) {
        OnDrag(drag->movement);
    }
    void OnWake() override;
};

// How far one drag event turns a model about its own upright axis, however far the pointer went.
engine::Vec3 DragTurn(engine::Vec2 movement, float step);
void ShowPicture(engine::SceneObject& image, const engine::Camera* camera);

// ---- models

LuaTable ViewModelRow(int model);
// Below the anchor, where it stands and turned like it, in its own size.
void AttachUnscaled(engine::Node* part, engine::Node* anchor);
void ReplacePart(engine::Ref<engine::SceneObject>& part, engine::SceneObject* with);
// By the model row's fields: "scaleX1" … in the interface, else "scaleX" …
void PlaceByRow(engine::Node& node, const LuaTable& row, bool ui);

inline constexpr int kTwoHanded = 4;  // the profession with a weapon in each hand
struct Hands {
    engine::SceneObject* right = nullptr;
    engine::SceneObject* left = nullptr;
    explicit operator bool() const { return right || left; }
};
// A dual weapon brings a part for each hand, any other goes to the right one whole. Nothing is hung on a figure
// that lacks a hand; the weapon is gone then.
Hands HangWeapon(engine::SceneObject& figure, engine::SceneObject* weapon, bool dual);
// Loads the weapon first, with error lines.
Hands HangWeapon(engine::SceneObject& figure, int weapon, bool dual, bool ui);
// Null when the figure has no back for it, or there is no such model.
engine::SceneObject* HangWing(engine::SceneObject& figure, int wing, bool ui);

// A clip that was played once gives way to the one of standing.
void ReturnToStand(bool& returns, const engine::Ref<engine::SceneObject>& model, const std::string& stand);

// The effect of a skill that a model shows.
struct SkillPreview {
    static LuaTable ActionOf(int skill);  // empty for a skill without one
    void ShowEffect(engine::SceneObject& model, int skill, const LuaTable& action, int transferLv);
    void End();

    PlayingEffect effect;
};
