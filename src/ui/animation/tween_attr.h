/*
 * Tweens a plain number. `Begin` passes through `Start`, which stores the range and the callback
 * in the tweener. Each `Step` then turns a factor into a value and hands it to the virtual
 * `SetValue`, the one place where the two classes differ while running.
 */
#pragma once
#include "engine/show/tween.h"

// Tweens a number and passes each new value to a callback.
class TweenAttr : public engine::Tweener {
public:
    using SetAttr = engine::Delegate<void(float attr)>;

    float from = 0, to = 100;
    // `Step` uses this and not `to`, so a change of `to` alone doesn't affect a tween that has
    // begun.
    float count = 0;  // `to` minus `from` when the tween began
    SetAttr fnAttr;

    static TweenAttr* Begin(engine::SceneObject* go, const SetAttr& fnAttr, float duration, float from, float to) {
        return Start<TweenAttr>(go, fnAttr, duration, from, to);
    }
    float value() const { return mCurValue; }
    virtual void SetValue(float value) {
        mCurValue = value;
        fnAttr(value);
    }
    // From 10 to 30, `count` is 20, and a factor of 0.25 gives 15.
    void Step(float factor, bool) override { SetValue(from + count * factor); }
    void SetStartToCurrentValue() override { from = mCurValue; }
    void SetEndToCurrentValue() override { to = mCurValue; }

    static void Describe(engine::Class<TweenAttr>& c);

protected:
    // `T` must derive from `TweenAttr`, since the setup works on that type.
    template <class T>
    static T* Start(engine::SceneObject* go, const SetAttr& fnAttr, float duration, float from, float to) {
        return Tweener::Begin<T>(go, duration, [&](TweenAttr& tween) {
            tween.count = to - from;
            tween.from = from;
            tween.to = to;
            tween.fnAttr = fnAttr;
        });
    }
    float mCurValue = 0;
};

// Like `TweenAttr`, but goes on when the callback's object is destroyed.
class TweenAttr2 : public TweenAttr {
public:
    static TweenAttr2* Begin(engine::SceneObject* go, const SetAttr& fnAttr, float duration, float from,
                             float to) {
        return Start<TweenAttr2>(go, fnAttr, duration, from, to);
    }
    void SetValue(float value) override {
        mCurValue = value;
        // The value is stored even without a living callback, so `value()` keeps following the
        // tween.
        if (fnAttr.Alive()) fnAttr(value);
    }

    static void Describe(engine::Class<TweenAttr2>& c);
};
