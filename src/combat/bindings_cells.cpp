/*
 * Registers the skill cells and the classes for effects and projectiles. `RegisterSkillCells`
 * enters the common base `VRN_ISkillCell`, then the cells through a macro, and then the other
 * classes. The `Describe` methods here open the fields whose values come from templates.
 */
#include "combat/cells/damage_cells.h"
#include "combat/cells/flow_cells.h"
#include "combat/cells/frame_cells.h"
#include "combat/cells/move_cells.h"
#include "combat/cells/state_cells.h"
#include "combat/effect_components.h"
#include "combat/projectiles.h"
#include "engine/objects/class.h"

void VRN_EffectPointAttach::Describe(engine::Class<VRN_EffectPointAttach>& c) {
    c.Name("VRN_EffectPointAttach").Base<engine::Component>();
    MEMBERS(c, Template, m_attachPointEnum);
}
void VRN_EffectRemains::Describe(engine::Class<VRN_EffectRemains>& c) {
    c.Name("VRN_EffectRemains").Base<engine::Component>();
    MEMBERS(c, Template, frameCount);
}
void VRN_ExplosionNode::Describe(engine::Class<VRN_ExplosionNode>& c) {
    c.Name("VRN_ExplosionNode").Base<engine::Component>();
    MEMBERS(c, Template, mEffectGo);
}
void VRN_ExplosionMgr::Describe(engine::Class<VRN_ExplosionMgr>& c) {
    c.Name("VRN_ExplosionMgr").Base<engine::Component>();
    MEMBERS(c, Template, mAniCurve, Delay);
}

// Templates refer to these classes by name.
void RegisterSkillCells(engine::Registry& registry) {
    // The base is entered before the cells that name it as theirs.
    registry.Begin<VRN_ISkillCell>("VRN_ISkillCell").Base<engine::Component>();
// `#Name` turns the class name into the registered text, so renaming a cell class also changes the
// name that templates must use. The second definition below serves the camera cells, which also
// open `m_animationCurve` to templates.
#define CELL(Name) registry.Begin<Name>(#Name).Base<VRN_ISkillCell>();
    // A new cell belongs in this list, or in the second one if templates set its
    // `m_animationCurve`.
    CELL(VRN_ActionCell)
    CELL(VRN_BreakPrepareCell)
    CELL(VRN_CompositedSkillCell)
    CELL(VRN_DamageCell)
    CELL(VRN_CollideDamageCell)
    CELL(VRN_CurveDamageCell)
    CELL(VRN_LightningChainCell)
    CELL(VRN_FocusAttackCell)
    CELL(VRN_FireflyCell)
    CELL(VRN_FrameStopCell)
    CELL(VRN_FrameStopCellEx)
    CELL(VRN_CurveMoveCell)
    CELL(VRN_PositionCell)
    CELL(VRN_ThrowCell)
    CELL(VRN_SummonCell)
    CELL(VRN_ForceFactoryCell)
    CELL(VRN_ImmuneCell)
    CELL(VRN_StealthCell)
    CELL(VRN_BuffFactoryCell)
#undef CELL
#define CELL(Name) \
    registry.Begin<Name>(#Name).Base<VRN_ISkillCell>().Template("m_animationCurve", &Name::m_animationCurve);
    CELL(VRN_CameraShakeCell)
    CELL(VRN_CameraZoomCell)
#undef CELL
    registry.Add<VRN_EffectPointAttach>();
    registry.Add<VRN_EffectRemains>();
    registry.Add<VRN_ExplosionNode>();
    registry.Add<VRN_ExplosionMgr>();
    registry.Add<VRN_Bullet>();
    registry.Add<VRN_TanTanLe>();
    // These three are entered with a name and a base only, so a field that a template should set
    // would need its own entry.
    registry.Begin<VRN_EffectAttach>("VRN_EffectAttach").Base<engine::Component>();
    registry.Begin<EffectDestroy>("EffectDestroy").Base<engine::Component>();
    registry.Begin<VRN_EffectLightningChain>("VRN_EffectLightningChain").Base<engine::Component>();
}
