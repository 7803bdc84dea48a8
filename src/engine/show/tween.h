#pragma once
#include <memory>
#include <vector>

#include "engine/objects/object.h"
#include "engine/show/curve.h"

// Gradual changes of values. A `Tweener` is a component that stays on its object and can be started again; a
// `Tween` is a short-lived chain of steps. Both run after the routines, for the first time in the frame after
// their start.
namespace engine {

enum class TweenStyle { Once, Loop, PingPong };

// Plays while it is enabled. At its end it disables itself; enabled again, it plays from its beginning.
class Tweener : public Component {
public:
    float duration = 1;
    float delay = 0;
    Curve easing;  // maps the factor from 0 to 1; linear without keys
    TweenStyle style = TweenStyle::Once;
    bool ignoreTimeScale = false;

    virtual void Step(float factor, bool finished) = 0;
    virtual void SetStartToCurrentValue() {}
    virtual void SetEndToCurrentValue() {}
    void Sample(float factor, bool finished);

    // Starts the object's tweener of exactly this class, or adds one. `set` sets the values that it animates;
    // other settings of an existing tweener stay. With a duration of 0 it jumps to its end before this returns,
    // and is disabled.
    template <class T, class F>
    static T* Begin(SceneObject* object, float duration, F&& set) {
        if (!object) return nullptr;
        auto* tweener = static_cast<T*>(Existing(*object, typeid(T)));
        if (!tweener) tweener = object->Add<T>();
        set(*tweener);
        tweener->Restart(duration);
        return tweener;
    }

    void OnPresence(bool here) override;
    void OnAnimate() override;

private:
    static Tweener* Existing(SceneObject& object, const std::type_info& type);
    void Restart(float seconds);
    double elapsed_ = 0;
    bool hasEnded_ = false;
    std::uint64_t startFrame_ = 0;
};

class TweenPosition : public Tweener {
public:
    Vec3 from{0}, to{0};
    bool worldSpace = false;

    // Starts at the object's present position.
    static TweenPosition* Begin(SceneObject* object, float duration, Vec3 to, bool worldSpace = false);
    Vec3 value() const { return worldSpace ? node()->position() : node()->localPosition(); }
    void SetValue(Vec3 v) { worldSpace ? node()->SetPosition(v) : node()->SetLocalPosition(v); }
    void Step(float factor, bool) override { SetValue(from * (1 - factor) + to * factor); }
    void SetStartToCurrentValue() override { from = value(); }
    void SetEndToCurrentValue() override { to = value(); }
};

class TweenScale : public Tweener {
public:
    Vec3 from{1}, to{1};

    static TweenScale* Begin(SceneObject* object, float duration, Vec3 to);
    void Step(float factor, bool) override { node()->SetLocalScale(from * (1 - factor) + to * factor); }
    void SetStartToCurrentValue() override { from = node()->localScale(); }
    void SetEndToCurrentValue() override { to = node()->localScale(); }
};

// A chain of steps that run one after the other, in game time, even when the object that started it is destroyed:
//     Tween::On(node)->Scale(Vec3(1.2f), 0.3f)->Scale(Vec3(1), 0.3f)->Then(done);
// It ends when its target is destroyed, but continues while the target is only inactive.
class Tween : public Shared, public std::enable_shared_from_this<Tween> {
public:
    using Ptr = std::shared_ptr<Tween>;
    static Ptr On(Node* target);

    // Movements and scalings start with the value that the target has at that moment.
    Ptr Move(Vec3 to, float seconds) { return Add({Kind::Move, seconds, {}, to}); }  // to a world position
    Ptr Scale(Vec3 to, float seconds) { return Add({Kind::Scale, seconds, {}, to}); }
    Ptr MoveAnchored(Vec3 to, float seconds) { return Add({Kind::MoveAnchored, seconds, {}, to}); }
    Ptr Float(float from, float to, float seconds, Delegate<void(float)> step);
    Ptr Then(Delegate<void()> callback);
    void Stop() { stopped_ = true; }  // leaves the target as it is; no more callbacks are called

private:
    friend struct Tweens;
    enum class Kind { Move, Scale, MoveAnchored, Float, Call };
    struct Part {
        Kind kind;
        float seconds;
        Vec3 from, to;
        Delegate<void(float)> step = {};
        Delegate<void()> callback = {};
    };
    Ptr Add(Part part);
    bool Running() const { return !stopped_ && target_ && !parts_.empty(); }
    void Advance(double dt);
    Vec3 Current(Kind kind) const;
    void Apply(const Part& part, float factor);

    Ref<Node> target_;
    // Those that aren't over. A script may hold the tween in a table that its callbacks use, so a part that stayed
    // here would keep the table in memory.
    std::vector<Part> parts_;
    double elapsed_ = 0;  // seconds since the current part began
    bool partBegun_ = false;
    bool stopped_ = false;
    std::uint64_t startFrame_ = 0;
};

bool Tweening(const Node* target);  // true while a `Tween` runs on the node
void StopTweens(const Node* target);
void AdvanceTweens();  // called by the frame

}  // namespace engine
