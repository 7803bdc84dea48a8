#pragma once
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "kit/client.h"
#include "lua/script_fn.h"
#include "script/lua_mgr.h"
#include "ui/panels/panel_mgr.h"

// A world with the roots of the interface, the script that all panels share, and panels that the test defines.
// `story` records which panels open and close: "+Bag -Bag ".
template <class World>
class WithPanels : public World {
protected:
    void SetUp() override {
        World::SetUp();
        for (const char* file : {"UI/Templates/root/uUIRoot.sceneobject", "UI/Templates/root/UIRoot3D.sceneobject",
                                 "UI/Templates/root/Canvas.sceneobject", "UI/Templates/root/Dialog.sceneobject",
                                 "UI/Templates/root/Panel.sceneobject", "Lua/Panel.lua", "Lua/Careful.lua"})
            this->ShipSample(file);
        this->ShipSample("UI/Templates/Parts");
        this->ShipFile("ui/plain.sceneobject", R"({"template": "UI/Templates/root/Panel"})");
        CoreEntry::gEventMgr()->AddListener(GE_UI_OPEN, EventMgr::EventFunction([this](GameEvent, EventArg event) {
                                                story += "+" + event->stringParameter + " ";
                                            }));
        CoreEntry::gEventMgr()->AddListener(
            GE_UI_CLOSE, EventMgr::EventFunction(
                             [this](GameEvent, EventArg event) { story += "-" + event->stringParameter + " "; }));
    }

    // Each row defines a panel. "Bag" is a panel that covers the screen; "Bag type = 2, cache = true" sets more
    // fields. Rows without a `templatePath` use a plain template.
    void Start(const std::vector<std::string>& rows, const std::string& script = {}) {
        std::string table;
        for (const std::string& row : rows) {
            const std::size_t space = std::min(row.find(' '), row.size());
            table += "{panelName = '" + row.substr(0, space) + "', type = 1, templatePath = 'ui/plain', " +
                     row.substr(space) + "},";
        }
        // The fields of `rows` replace the defaults before them: Lua uses the last value of a field.
        this->ShipScript(script + "\nt_MainPanelUI = {" + table + "}");
        Panels().InitBase();
    }
    static MainPanelMgr& Panels() { return *MainPanelMgr::Instance(); }
    std::string TakeStory() { return std::exchange(story, {}); }
    static std::string History() {
        std::string names;
        for (const std::string& name : Panels().PanelNameStack()) names += name + " ";
        return names;
    }

    std::string story;
};
using PanelWorld = WithPanels<Client>;
