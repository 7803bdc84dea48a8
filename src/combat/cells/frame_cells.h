#pragma once
#include <optional>

#include "combat/skill_cell.h"
#include "engine/show/curve.h"

class CurveShake;
class VRN_ICameraBase;

// Cells that give a hit its weight on the screen.

inline constexpr const char* kFrameStop = "Skill/Cell/frameStop";
// Lets the struck actor feel the hit.
void AddFrameStop(VRN_SkillBase& skill, const std::string& templatePath,
                  const std::optional<VRN_FrameStopCellDesc>& desc, CActorObject& struck);

// Plays the struck actor's clip faster for a moment of real time.
class VRN_FrameStopCell : public VRN_ISkillCell {
public:
    using VRN_ISkillCell::Init;
    void Init(const VRN_ISkillCellData&, VRN_SkillBase* skillBase, CActorObject* actorBase) override;
    void OnTick() override;
    void OnDeactivate() override;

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
    void OnDeactivate() override;

private:
    void StartStep() override;
    void End();
    float m_frameStopTime = 0;
    double end_ = 0;
};

// What shake and zoom have in common: the mode of the main camera, which they take over for a while.
template <class Desc>
class CameraCell : public SkillCell<Desc> {
public:
    static constexpr int Order = -50;  // after the mode, before what is placed on the picture
    engine::Curve m_animationCurve;    // authored with the cell
    void OnActivate() override;

protected:
    engine::Ref<VRN_ICameraBase> m_cameraFollow;
    std::shared_ptr<void> blur_;  // holds the camera's blur on
};

// Shakes the main camera up and down.
class VRN_CameraShakeCell : public CameraCell<VRN_CameraShakeCellDesc> {
public:
    void OnEvent(SkilCellActionType eventType) override;
    void OnLateTick() override;
    void OnDeactivate() override;

private:
    void OnInit() override;
    void BeginShake();
    void EndBlur() { blur_ = nullptr; }
    std::shared_ptr<CurveShake> shake_;
};

// Pushes the main camera forward, for the casts of the local player and of bosses.
class VRN_CameraZoomCell : public CameraCell<VRN_CameraZoomCellDesc> {
public:
    void OnLateTick() override;
    void OnDeactivate() override;

private:
    void OnInit() override;
    void Zoom(float time);
    void Blur(float time);
    bool active_ = false;
    bool isZoomEnd = false;
    std::shared_ptr<void> zoom_;  // holds the camera
    double beginTime = 0;
};
