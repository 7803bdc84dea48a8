/*
 * Sets up a map with the local player, a main camera and a few scripted panels, so that tests can
 * play cutscenes and check their effects. A test writes scenes as template files, then the table
 * rows that name them, then starts a row by a call or an event and lets time pass. Two records
 * serve the checks: a string to which listeners append events in the order they arrive, and a
 * snapshot of settings that a test compares before and after. A scene must be written before a row
 * that names it is played.
 */
#pragma once
#include "activities/dungeons/res_level_data.h"
#include "actor/player_data.h"
#include "core/common_setting.h"
#include "core/game_event.h"
#include "cutscene/plot_ani_mgr.h"
#include "engine/show/camera.h"
#include "engine/show/timeline.h"
#include "kit/actors.h"
#include "kit/panel_world.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "view/controls/game_pad_mgr.h"

// The local player on a map, with panels and cameras. `told` records the events of cutscenes: "start 7", "end 7",
// "called", "stick on", "stick off".
class Cutscenes : public WithPanels<Actors> {
protected:
    void SetUp() override {
        WithPanels<Actors>::SetUp();
        // The panels share one template and one logic module, whose InitData keeps its argument in
        // the global `asked`. The two TaskConfig functions only flip `followsQuests`, which
        // State() reads back.
        LuaMgr::DoString(R"(
            package.preload.ask = function() return {InitData = function(self, id) asked = id end} end
            local function Panel(name, type)
                return {panelName = name, type = type, templatePath = 'ui/plain', logicPath = 'ask'}
            end
            t_MainPanelUI = {Panel('UIMain', 1), Panel('Album', 1), Panel('Ask', 2), Panel('Wait', 2),
                             Panel('NPCCommonTkPanel', 2)}
            followsQuests = true
            function ConfigData.TaskConfig.AutoTaskStop() followsQuests = false end
            function ConfigData.TaskConfig.AutoTaskContinue() followsQuests = true end)");
        Panels().InitBase();
        Panels().ShowPanel("UIMain");
        CoreEntry::flags.m_bInitUI = true;
        engine::SceneObject* view = engine::NewObject("MainCamera");
        view->tag = "MainCamera";
        camera = view->Add<engine::Camera>();
        MapMgr::Instance()->EnterMapId = 1;
        MapMgr::Instance()->Arrive();
        PlayerData::Instance()->RoleID = 1;
        player = NewMainPlayer();
        const auto tell = [this](GameEvent ge, const char* what) {
            CoreEntry::gEventMgr()->AddListener(
                ge, EventMgr::EventFunction([this, what](GameEvent heard, EventArg event) {
                    // For the joystick event, intParameter 1 means off, and intParameter1 has to
                    // be 1. Otherwise the text is "stick jumps", which no test expects, so the
                    // comparison fails.
                    const int number = event->intParameter;
                    const bool slides = event->intParameter1 == 1;
                    if (heard != GE_JOYSTICK_STATE)
                        told += engine::Format("{0} {1}, ", what, number);
                    else
                        told += !slides ? "stick jumps, " : number == 1 ? "stick off, " : "stick on, ";
                }));
        };
        tell(GE_CC_StoryStart, "start");
        tell(GE_CC_StoryEnd, "end");
        tell(GE_JOYSTICK_STATE, "stick");
        // Rows that name no scene play this one, so they end 1 second after their start.
        ShipScene("plain", Track("TimelineDestroy", 1));
        Step();
    }
    void TearDown() override {
        // The flag is global and would stay set for later tests.
        CoreEntry::flags.m_bInitUI = false;
        WithPanels<Actors>::TearDown();
    }

    // `fields` holds JSON members without braces, such as "windowName": "Ask". They follow the
    // start and the fixed duration of 0.5 seconds.
    static std::string Clip(const char* kind, double start, const std::string& fields = {}) {
        return engine::Format(R"({"class": "{0}", "fields": {"start": {1}, "duration": 0.5{2}}})", kind, start,
                              fields.empty() ? "" : ", " + fields);
    }
    static std::string Track(const char* kind, double start, const std::string& fields = {}) {
        return engine::Format(R"({"name": "{0}", "components": [{1}]})", kind, Clip(kind, start, fields));
    }
    // Writes the cutscene "scene/NAME". Its children are tracks and other objects; its root gets the components,
    // too.
    void ShipScene(const std::string& name, const std::string& children, const std::string& components = {}) {
        ShipFile("scene/" + name + ".sceneobject",
                 R"({"name": ")" + name + R"(", "components": [{"class": "Timeline"})" +
                     (components.empty() ? "" : ", " + components) + R"(], "children": [)" + children + "]}");
    }
    // Sets the rows of "t_animation"; their ids begin at 1. Rows without a template play "plain". A second call
    // changes the rows of the first.
    static void Table(const std::vector<std::string>& rows) {
        std::string table;
        // An empty row leaves just a trailing comma, which Lua allows. A row's own `animation` or
        // `animationtype` stands after the default and replaces it.
        for (std::size_t i = 0; i < rows.size(); ++i)
            table += engine::Format("[{0}] = {id = {0}, animationtype = 1, animation = 'scene/plain', {1}},",
                                    i + 1, rows[i]);
        // Later calls empty and refill the row tables of the first call, so code that holds such a
        // table sees the new columns. The loop walks over the known rows only. A later call
        // therefore needs as many rows as the first: a missing one makes pairs(nil) raise an
        // error, and an extra one is dropped.
        LuaMgr::DoString("local new, known = {" + table + R"(}, ConfigData.CommonConfig
            known.Animation = known.Animation or new
            for id, row in pairs(known.Animation) do
                if row ~= new[id] then
                    for column in pairs(row) do row[column] = nil end
                    for column, value in pairs(new[id]) do row[column] = value end
                end
            end)");
        Scenes().Init();
        Scenes().RegisterGameEventListener();
    }
    static PlotAniMgr& Scenes() { return *PlotAniMgr::Instance(); }
    void Play(int id) {
        PlotAniMgr::PlayCutScene(id, [this] { told += "called, "; });
    }
    // Empties the record, so that the next check sees only what happened since this one.
    std::string TakeTold() { return std::exchange(told, {}); }

    // Describes what a cutscene can change.
    std::string State() {
        return engine::Format("stick {0}, fight {1}, masks {2} {3}, panels {4} {5} {6} {7}, copies {8}, acts {9}",
                              CoreEntry::gJoystickMgr()->enabled(), !CoreEntry::gAutoAIMgr()->IsSuspend(),
                              camera->cullingMask, Panels().uiCamera->cullingMask, Panels().IsShow("UIMain"),
                              Panels().IsShow("Album"), Panels().IsShow("Ask"), Panels().IsShow("Wait"), Copies(),
                              player->curActorState() >= AS_STORY_STAND) +
               (ScriptGlobals().GetOr<bool>("followsQuests") ? ", follows quests" : "");
    }
    // Counts the timelines of existing objects. A copy counts until it is destroyed, which is
    // later than the end of its cutscene.
    static int Copies() {
        int copies = 0;
        engine::EachComponent([&](engine::Component& c) { copies += bool(dynamic_cast<engine::Timeline*>(&c)); });
        return copies;
    }

    engine::Camera* camera = nullptr;
    CPlayerObject* player = nullptr;
    std::string told;
};
