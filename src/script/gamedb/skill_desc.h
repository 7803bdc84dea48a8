#pragma once
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/actor_type.h"
#include "engine/objects/shared.h"
#include "engine/services/math.h"

// Records of what happens during a cast, as the data files describe it. After reading, only the order of the
// compose rules changes. Texts that are missing in the file are empty.

enum DamageTypeID : int { DTID_FUN = 1, DTID_RECT = 2 };  // fan, rectangle; 0: no shape
enum BehitType : int { BT_NONE, BT_NORMAL, BT_HITBACK, BT_HITDOWN, BT_HITSKY, BT_MAX };
enum ChangeSkillType : int { CST_DISTANCE = 1 };

// The four numbers of a damage area: a fan or a rectangle. Code may write a number through one struct and read it
// through the other, so the members must match in type and order.
struct FunDamageNode {
    float angle = 0, radius = 0, offDistance = 0, offDistanceX = 0;
};
struct RectDamageNode {
    float width, length, offDistance, offDistanceX;
};
union DamageNodeUnion {
    FunDamageNode funDamage{};
    RectDamageNode rectDamage;
};

// A cell: one step of a cast. The component of the template at `templatePath` runs the cell, and casts this record
// to the class that it expects.
struct VRN_ISkillCellData {
    virtual ~VRN_ISkillCellData() = default;
    std::string templatePath;
    int stage = 1;  // 0 prepare stage, 1 cast stage
};

struct VRN_FrameStopCellDesc : VRN_ISkillCellData {
    float frameStopTime = 0;
};

struct VRN_CameraShakeCellDesc : VRN_ISkillCellData {
    float playTime = 0;
    bool activeWhenHit = false;
    bool bBlur = false;
    float fBlurTime = 0;
};

struct VRN_DizzyParamDesc {
    float keepTime = 0;  // milliseconds
};

struct VRN_OneDamageInfo : VRN_ISkillCellData {
    DamageTypeID type{};
    std::vector<ActorType> aimActorTypeList;
    float hitTime = 0;
    bool isRepeatedly = false;
    float damageDiff = 0;  // seconds between repeats
    int keepTime = 0;      // number of repeats, despite the name
    int resetSkillWeight = 0;
    bool isNotUseCurveMove = false;
    std::optional<VRN_DizzyParamDesc> dizzyParamDesc;
    std::optional<VRN_FrameStopCellDesc> frameStopDesc;
    std::optional<VRN_CameraShakeCellDesc> cameraShakeDesc;
    DamageNodeUnion damageNode;
    bool m_bUseRemain = true;
    std::string efxWarning;
};

struct VRN_ActionCellDesc : VRN_ISkillCellData {
    DamageTypeID type{};
    float playTime = 0;
    float delayTime = 0;
    std::string name;
    std::string efx;
    float setStartTime = 0;
    float speed = 1;
    int sound1 = 0;
    int sound2 = 0;
    DamageNodeUnion damageNode;
    std::string efxWarning;
    bool shouldAttachToOwner = true;
};

struct VRN_MovePosAttackDesc : VRN_ISkillCellData {
    bool isCarryOffTarget = false;
    bool isStopForTarget = false;
    std::vector<ActorType> resetAimActorTypeList;
    std::string efxTemplate;
    float moveDistance = 0;
};

struct VRN_FireFlyAttackDesc : VRN_ISkillCellData {
    float flySpeed = 0;
    float flyTime = 0;
    std::string firePos;
    float fireTime = 0;
    float neerDistance = 0;
    std::vector<ActorType> aimActorTypeList;
    std::string bulletTemplate;
    int bulletNum = 0;
    float fAngle = 0;
    bool bThroughFlag = false;
    bool bOnGound = false;
    float projectile = 0;
    int TanTanLeCount = 0;
    float TanTanLeDis = 0;
    float dizzyTime = 0;
    bool bTakeAwayTarget = false;
    bool disappearWhenTouchWall = true;
    bool bCanNotMoveWhenTakenAway = false;
    bool bTraceTarget = false;
    bool bAttachToSkill = false;
    bool bAttackMoreThanOnce = false;
    bool bEndTheSkillWhenDisappear = false;
    float displayWidth = 1;
    float displayLength = 8;
    std::optional<VRN_CameraShakeCellDesc> cameraShakeDesc;
};

struct VRN_CollideDamageDesc : VRN_ISkillCellData {
    float endCarryOffTargetTime = 0;
    std::vector<int> aimActorTypeList;
};

struct VRN_OneCurveDamageInfo {
    float offsetAngle = 0;
    float length = 0;
    float hitTime = 0;
    float damageWidth = 0;
    float damageLength = 0;
};

struct VRN_CurveDamageCellDesc : VRN_ISkillCellData {
    std::vector<VRN_OneCurveDamageInfo> curveDamageInfoList;
    std::vector<ActorType> aimActorTypeList;
};

struct VRN_CameraZoomCellDesc : VRN_ISkillCellData {
    float playTime = 0;
    float distance = 0;
    float blurStart = 0;  // below 0: no blur
    float blurDuration = 0;
};

struct VRN_ImmuneCellDesc : VRN_ISkillCellData {
    float startTime = 0;
    float keepTime = 0;
};

struct VRN_BreakPrepareDesc : VRN_ISkillCellData {
    int breakDamageHP = 0;
    std::string behitAction;
    bool isUsedUI = false;
};

struct VRN_BossDeathFromSkyDesc : VRN_ISkillCellData {
    float riseTime = 0;
    float prepareDownTime = 0;
    float downTime = 0;
    std::string efxTemplate;
};

struct VRN_SummonCellDesc : VRN_ISkillCellData {
    int npcPosType = 0;
    int npcID = 0;
    int npcCount = 1;
    float npcDis = 3;
    int killBefore = 0;
    int buffID = 0;
    float lifeTime = std::numeric_limits<float>::max();
    bool deadthToKill = false;
    int summonType = 0;
    bool followMe = false;
};

struct VRN_StealthCellDesc : VRN_ISkillCellData {
    float startTime = 0;
    float durationTime = 0;
};

struct VRN_PointDesc {
    engine::Vec3 VRN_Point{};
    bool BackToActor = false;
    bool EndSkill = false;
    bool SkipWhenTouch = false;
};

struct VRN_RotationDesc {
    float BeginRadius = 1;
    float EndRadius = 2;
    float Duration = 2;
    float Speed = 1;
};

struct VRN_PositionCellDesc : VRN_ISkillCellData {
    bool AttachToActor = false;
    bool SyncRotation = false;
    bool SyncOwnerPosition = false;
    bool LookAtActor = true;
    float Speed = 0;
    float DelayMovingTime = 0;
    engine::Vec3 AttachOffset{};
    int BehaviorSkillId = -1;
    std::vector<VRN_PointDesc> PointList;
    std::vector<VRN_RotationDesc> RotationList;
};

struct VRN_BuffFactoryCellDesc : VRN_ISkillCellData {
    float Radius = 10;
    float Delay = 0;
};

struct VRN_ForceFactoryCellDesc : VRN_ISkillCellData {
    float Radius = 10;
    float Speed = 10;
    float Delay = 0;
    bool IsAoe = true;
    float LastTime = 1;
};

struct VRN_SubSkillDesc {
    int SkillId = 0;
    float DelayTime = 0;
};

struct VRN_CompositedSkillCellDesc : VRN_ISkillCellData {
    std::vector<VRN_SubSkillDesc> SkillList;
};

struct VRN_PrepareStage {
    bool open = false;
    float keepTime = 0;
    bool isLookAtTarget = false;
};

using SkillCellList = std::vector<std::unique_ptr<VRN_ISkillCellData>>;

struct VRN_SkillClassDisplayDesc {
    int skillID = 0;
    std::string templatePath;
    std::optional<VRN_PrepareStage> prepareStage;
    SkillCellList prepareStageDataList;
    SkillCellList castStageDataList;
};

// A rule: `composeSkillID` is cast in place of `dstSkillID` during a cast of `srcSkillID`.
struct VRN_ComposeSkillDesc : engine::Shared {
    int srcSkillID = 0;
    int dstSkillID = 0;
    int composeSkillID = 0;
    int ratio = 0;  // weight in the random choice; from 100 the rule is always chosen
    int order = 0;
    int defaultorder = 0;
    bool isOrder = false;
    float changeTime = 0;
    float startTime = 0;
};

struct VRN_ChangeSkillDesc {
    int srcSkillID = 0;
    int dstSkillID = 0;
    int changeType = 0;  // ChangeSkillType
};

struct NonControlSet {
    int keepTime = 0;
    bool canReset = false;
};

// How an actor with this kind of body reacts to a hit of this weight.
struct VRN_SkillBehitDisplayDesc {
    short skillWeight = 0;
    short creatureBody = 0;
    bool isNonControl = false;
    BehitType behitType = BT_NONE;
    NonControlSet nonControlSet;
    std::vector<std::string> actionList;
};
