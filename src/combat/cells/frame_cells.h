#pragma once
#include <optional>

#include "combat/skill_cell.h"
#include "engine/show/curve.h"

class CurveShake;
class VRN_ICameraBase;

// Cells that emphasise a hit: they change the speed of a clip, stop the game's clock or move the camera.

inline constexpr const char* kFrameStop = "Skill/Cell/frameStop";
// Adds a frame-stop cell for the struck actor to the cast.
void AddFrameStop(VRN_SkillBase& skill, const std::string& templatePath,
                  const std::optional<VRN_FrameStopCellDesc>& desc, CActorObject& struck);

// Plays the struck actor's clip faster for a moment of real time.
class VRN_FrameStopCell : public VRN_ISkillCell {
public:
    using VRN_ISkillCell::Init;
    void Init(const VRN_ISkillCellData&, VRN_SkillBase* skillBase, CActorObject* actorBase) override;
    void OnTick() override;
    void OnDeactivate() override { End(); }

private:
    void StartStep() override;
    void End();
    ActorRef m_actor;
    std::string clip_;
    double end_ = 0;  // 0: not running
};

// Stops the game's clock for a moment of real time.
class VRN_FrameStopCellEx : public VRN_ISkillCell {
public:
    using VRN_ISkillCell::Init;
    void Init(const VRN_ISkillCellData& cellData, VRN_SkillBase* skillBase, CActorObject*) override;
    void OnTick() override;
    void OnDeactivate() override { End(); }

private:
    void StartStep() override;
    void End();
    float m_frameStopTime = 0;
    double end_ = 0;
};

// Base of the shake and zoom cells, which move the main camera for a while.
template <class Desc>
class CameraCell : public SkillCell<Desc> {
public:
    static constexpr int Order = -50;  // ticks after the camera mode, before labels are placed over the picture
    engine::Curve m_animationCurve;    // authored in the cell's template
    void OnActivate() override;

protected:
    engine::Ref<VRN_ICameraBase> m_cameraFollow;
    std::shared_ptr<void> blur_;  // keeps the main camera blurred while it is held
};

// Shakes the main camera up and down.
class VRN_CameraShakeCell : public CameraCell<VRN_CameraShakeCellDesc> {
public:
    void OnEvent(SkilCellActionType eventType) override;
    void OnLateTick() override;

private:
    void OnInit() override;
    void BeginShake();
    void EndBlur() { blur_ = nullptr; }
    std::shared_ptr<CurveShake> shake_;
};

// Pushes the main camera forward, for the casts of the local player and of bosses.
class VRN_CameraZoomCell : public CameraCell<VRN_CameraZoomCellDesc> {
public:
    void OnTick() override { PullBack(); }
    void OnLateTick() override;
    void OnDeactivate() override { PullBack(); }

private:
    void OnInit() override;
    void Zoom(float time);
    void PullBack();
    void Blur(float time);
    bool active_ = false;
    bool isZoomEnd = false;
    std::shared_ptr<void> zoom_;  // keeps the camera mode from moving the camera while it is held
    engine::Vec3 push_{0};        // in the last frame
    double beginTime = 0;
};
