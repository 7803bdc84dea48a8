#include "actor/actor_object_mgr.h"
#include "actor/base_tool.h"
#include "actor/kinds/robot_manager.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "combat/buff_mgr.h"
#include "combat/skill_cast_mgr.h"
#include "combat/skill_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_time_mgr.h"
#include "core/main_handler.h"
#include "core/module_mgr.h"
#include "engine/objects/class.h"
#include "features/growth/tranform_mgr.h"
#include "hud/drops/drop_mgr.h"
#include "hud/drops/drop_tip_mgr.h"
#include "hud/texts/fly_attr_manager.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/agents/behaviour_tree_system.h"
#include "navigation/maps/scene_mgr.h"
#include "navigation/paths/auto_path_find_mgr.h"
#include "net/manager.h"
#include "script/gamedb/game_db_mgr.h"
#include "script/lua_mgr.h"
#include "sound/sound_clip_mgr.h"
#include "sound/sound_mgr.h"
#include "start/game_function.h"
#include "ui/panels/panel_mgr.h"
#include "ui/panels/ui_adapter_info.h"
#include "view/camera/camera_mgr.h"
#include "view/controls/game_pad_mgr.h"
#include "view/controls/touch_mgr.h"
#include "world/actor_loader.h"
#include "world/actor_msg_mgr.h"
#include "world/entity_mgr.h"
#include "world/player_display_mgr.h"
#include "world/preload_pool.h"

using engine::Class;

void CoreEntry::Describe(Class<CoreEntry>& c) {
    using C = CoreEntry;
    c.Name("CoreEntry").Base<engine::Component>();
    MEMBERS(c, StaticProperty, Instance, IsInit);

    MEMBERS(c, StaticProperty, CoreRootObj, gEventMgr);
    c.StaticProperty("gLogMgr", &C::gLogMgr, [](LogMgr* v) { m.log = v; });
    c.StaticProperty("gTimeMgr", &C::gTimeMgr, [](VRN_GameTimeMgr* v) { m.time = v; });
    MEMBERS(c, StaticProperty, Helper);
    c.StaticProperty("gGameMgr", &C::gGameMgr, [](VRN_GameActionMgr* v) { m.game = v; });
    MEMBERS(c, StaticProperty, gAutoAIMgr, gActorMgr, gEntityMgr, gSceneLoader, gBuffMgr);
    c.StaticProperty("gCameraMgr", &C::gCameraMgr, [](VRN_CameraMgr* v) { m.cameras = v; });
    MEMBERS(c, StaticProperty, gAudioMgr, gGameDBMgr);
    c.StaticProperty("gSkillMgr", &C::gSkillMgr, [](VRN_SkillMgr* v) { m.skills = v; });
    MEMBERS(c, StaticProperty, gBaseTool, gMainPanelMgr, gLuaMgr, gResLoader, gSceneObjMgr, gSceneMgr, gMorphMgr);
    c.StaticProperty("gObjPoolMgr", &C::gObjPoolMgr, [](VRN_PreloadPoolManager* v) { m.preloadPools = v; });
    MEMBERS(c, StaticProperty, gGameObjPoolMgr);
    c.StaticProperty("gBehaviourTreeSystem", &C::gBehaviourTreeSystem,
                     [](VRN_BehaviourTreeSystem* v) { m.behaviourTrees = v; });
    MEMBERS(c, StaticProperty, netMgr, gUIAdapterInfo, SoundEffectMgr, gMonsterPoolMgr, gJoystickMgr, gMainHandler,
            gPlayerDisplayerMgr, gAutoPathFindMgr, eventTouchComponent);

    c.StaticField("m_bInitUI", &flags.m_bInitUI).StaticField("m_bUseDistort", &flags.m_bUseDistort);
    c.StaticField("m_bUseExEff", &flags.m_bUseExEff).StaticField("mAutoTarget", &flags.mAutoTarget);
    c.StaticField("GameStart", &flags.GameStart);
    c.StaticField("g_CurrentSceneMusic", &flags.g_CurrentSceneMusic);
    c.StaticField("cfg_bMusicToggle", &flags.bMusicToggle);
    c.StaticProperty(
        "cfg_bEaxToggle", [] { return flags.cfg_bEaxToggle; }, &SoundMgr::SetSounds);
    c.StaticField("cfg_bQualityToggle", &flags.cfg_bQualityToggle);
    c.StaticField("cfg_bPushToggles", &flags.cfg_bPushToggles);
    c.StaticField("cfg_bModelShowToggle", &flags.bModelShow);
    c.StaticField("lastLoadSceneCompleteTime", &flags.lastLoadSceneCompleteTime);
    c.StaticField("bLoadSceneComplete", &flags.bLoadSceneComplete);
    c.StaticField("InFightScene", &flags.InFightScene).StaticField("gCurrentMapDesc", &flags.gCurrentMapDesc);
    c.StaticField("LastMainCameraObject", &flags.LastMainCameraObject);
    c.StaticProperty(
        "bMusicToggle", [] { return flags.bMusicToggle; }, &C::SetMusicToggle);
    c.StaticProperty(
        "bModelShow", [] { return flags.bModelShow; }, &C::SetModelShow);

    MEMBERS(c, Static, CoreInit, InitUI, GetInitUI, enterFight, leaveFight, SetFrameRate, SetUIFrameRate,
            SetBattleFrameRate, IsMobaGamePlay, RecordMainCameraObject, GetMainCamera);
}

void VRN_ModuleMgr::Describe(Class<VRN_ModuleMgr>& c) {
    c.Name("VRN_ModuleMgr");
    MEMBERS(c, StaticProperty, MM);
    MEMBERS(c, Field, GSkillCastMgr, GDropMgr, GFlyAttrMgr, GDropTextMgr, GRobotMgr);
}

void RegisterCoreHub(engine::Registry& registry) {
    registry.Add<CoreEntry>();
    registry.Add<VRN_ModuleMgr>();
}
