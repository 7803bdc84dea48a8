/*
 * Publishes the cutscene classes to the engine under fixed names. RegisterCutscene is the entry
 * point: it adds the classes to the registry, then hands the same registry to the functions that
 * register timeline clips and sequence events. Each Describe function states a class's name and
 * the members that can be reached by name. The components are also marked TemplatesOnly and name
 * engine::Component as their base.
 */
#include "cutscene/chapter_component.h"
#include "cutscene/cutscene_end_event.h"
#include "cutscene/plot_ani_mgr.h"
#include "cutscene/story_trigger.h"
#include "engine/objects/class.h"

using engine::Class;

void PlotAniMgr::Describe(Class<PlotAniMgr>& c) {
    c.Name("PlotAniMgr");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, StaticField, UI_PATH);
    MEMBERS(c, Static, GetDungeonID, SetJoystickEnable);
    // Stands apart from MEMBERS, which takes only names, because it also passes a list with one
    // empty Value.
    c.Static("PlayCutScene", &PlotAniMgr::PlayCutScene, {engine::Value()});
    MEMBERS(c, Property, CurID);
    MEMBERS(c, Method, Init, RegisterGameEventListener, SkipCutScene, IsHavePlay, SetHavePlay,
            IsHaveTaskSubmitAnimation, ChechSubmitTaskPlayAni, CheckDungeon, CheckDialoguePlayAni,
            PlayImageAnimation);
    c.Method("TryPlayerCutScene", &PlotAniMgr::TryPlayerCutScene, {engine::Value()});
// The enumerator's own name becomes the key and its number the value, so TRIGGER_TYPE_MANUAL is
// published as 5. Renaming an enumerator therefore changes what callers have to ask for.
#define CONSTANT(_, name) c.Constant(#name, int(name));
    EACH(CONSTANT, _, TRIGGER_TIME_ONCE, TRIGGER_TIME_EVERYTIME, TRIGGER_TYPE_SCENE, TRIGGER_TYPE_TASK,
         TRIGGER_TYPE_MONSTER, TRIGGER_TYPE_DUNGEON, TRIGGER_TYPE_MANUAL, SCENE_TYPE_ENTER, SCENE_TYPE_POSITION,
         MONSTER_TYPE_BORN, MONSTER_TYPE_DIE, DUNGEON_TYPE_ENTER, DUNGEON_TYPE_COMPLETE)
#undef CONSTANT
}

void CutsceneEndEvent::Describe(Class<CutsceneEndEvent>& c) {
    c.Name("CutsceneEndEvent").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Method, PlayFinished);
}

void StoryPlayCountSave::Describe(Class<StoryPlayCountSave>& c) {
    c.Name("StoryPlayCountSave").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, StoryName, KeyTag);
}

void StoryTriggerOnBossBorn::Describe(Class<StoryTriggerOnBossBorn>& c) {
    c.Name("StoryTriggerOnBossBorn").TemplatesOnly().Base<engine::Component>();
}

void VRN_ChapterComponent::Describe(Class<VRN_ChapterComponent>& c) {
    c.Name("VRN_ChapterComponent").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Method, ShowOpenAnimation, ShowCloseAnimation, CloseClick);
}

void RegisterTimelineClips(engine::Registry&);
void RegisterSequenceEvents(engine::Registry&);

void RegisterCutscene(engine::Registry& registry) {
    registry.Add<PlotAniMgr>();
    // Accept, Finish and Submit stand for 1, 2 and 3, which RowOfQuest compares with the column
    // `quest`, so renumbering them would match other rows.
    registry.Enum<PlotAniMgr::AniTaskStateType>("PlotAniMgr.AniTaskStateType",
                                                {NAMED(PlotAniMgr, None, Accept, Finish, Submit)});
    registry.Add<CutsceneEndEvent>();
    registry.Add<StoryPlayCountSave>();
    registry.Add<StoryTriggerOnBossBorn>();
    registry.Add<VRN_ChapterComponent>();
    RegisterTimelineClips(registry);
    RegisterSequenceEvents(registry);
}
