#pragma once
#include "engine/interface/rect_node.h"
#include "engine/objects/object.h"
#include "engine/show/curve.h"

// Moves, scales and turns its object along curves. Disables itself when nothing plays, so that it costs no time.
class TransformAnimation : public engine::Component {
public:
    engine::Vec3 MoveUnit{100};  // distance that the value 1 of a move curve stands for
    engine::Curve CurveMoveX = Flat(0), CurveMoveY = Flat(0);
    engine::Curve CurveScaleX = Flat(1), CurveScaleY = Flat(1);
    engine::Curve CurveRotateZ = Flat(0);  // 1 is a whole turn
    bool SetPos = true;                    // false: ignore the move curves
    bool PlayOnAwake = false;
    bool Loop = false;

    // The move curves start from the position that the object has when it is first needed. With `SetInitPos` they
    // start from `DestPostion` instead, and an interface element stays at `OriPosition` until it plays.
    bool SetInitPos = false;
    engine::Vec3 DestPostion{0}, OriPosition{0};
    engine::Vec3 InitPosition();
    void SetInitPosition(engine::Vec3 position);
    void ResetInitPosition();

    void Play();
    void Evaluate(float t);
    float Duration() const { return m_Duration; }
    float Time() const { return m_Count; }
    bool IsPlaying() const { return m_IsPlaying && enabled(); }

    void OnWake() override;
    void OnTick() override;

    static engine::Curve Flat(float value) { return engine::Curve({{0, value}, {1, value}}); }
    static void Describe(engine::Class<TransformAnimation>& c);

private:
    engine::Vec3 Place() const;
    void SetPlace(engine::Vec3 place);

    std::optional<engine::Vec3> initPosition_;
    float m_Count = 0, m_Duration = 0;
    bool m_IsPlaying = false;
};

// Scales an interface element along curves.
class ScaleAni : public engine::Component {
public:
    engine::Curve CurveX = TransformAnimation::Flat(1), CurveY = TransformAnimation::Flat(1);
    bool PlayOnAwake = false;
    engine::Ref<engine::RectNode> Target;  // default: its own object

    void Play();
    void Evaluate(float t);
    float Duration() const { return _duration; }

    void OnWake() override;
    void OnTick() override;

    static void Describe(engine::Class<ScaleAni>& c);

private:
    float _count = 0, _duration = 0;
    bool _playing = false;
};
