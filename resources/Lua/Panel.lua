-- The script of every panel: it gives life to the logic that the panel's row names.
--
--     local Bag = {}
--     function Bag:OnShow() self.ui.Title.text = "Bag" end           -- OnHide, ShowInfo(id) and AniCallFun, too
--     Bag.clicks = {Sort = function(self) self:Close() end}          -- by the button's name
--     Bag.events = {[GameEvent.GE_BAG_INFO] = Bag.OnShow}            -- heard while it is shown: f(self, event)
--     return Bag
--
-- `self.panel` is the panel; `self.ui.Title` is the first component of the object of that name, or its node when it
-- has none. `self:After(5, f)` calls f five real seconds later, unless the panel is hidden meanwhile. `self:Close()`
-- leads back to what a full panel has covered; a button "Close" does so by itself. Each panel that is loaded has a
-- `logic` of its own, which others reach with `panel:GetEnvTable().logic`.
require "Lua/Careful"
local panel, bus = self, CoreEntry.gEventMgr
local listeners = {}
local hidden = 0  -- how often

local function Node(name)
    return panel.node:DeepFindChild(name) or error(panel.PanelName .. " has no part " .. name, 3)
end

local ui = setmetatable({}, {__index = function(found, name)
    local node = Node(name)
    found[name] = node.object:Get(Component) or node
    return found[name]
end})

local function BindClick(name, click)
    local button = Node(name).object:Get(Button) or error(panel.PanelName .. ": " .. name .. " is no button")
    button:AddOnClick(function() click(logic) end)
end

local function After(_, seconds, action)
    local due, before = Clock.realTime + seconds, hidden
    panel:Run(function()
        while hidden == before and Clock.realTime < due do coroutine.yield() end
        if hidden == before then action() end
    end)
end

local function Close()
    local panels = MainPanelMgr.Instance
    if panels.CurPanelName == panel.PanelName then panels:ReturnPrePanel() else panel:Close() end
end

-- Whatever is wrong with the script: the way back is there, and each button for itself.
function OnLoadLogic(path)
    local class = path ~= "" and Read(path) or {}
    logic = setmetatable({panel = panel, ui = ui, After = After, Close = Close}, {__index = class})
    local clicks = class.clicks or {}
    local close = panel.node:DeepFindChild "Close"
    if close and close.object:Get(Button) and not clicks.Close then BindClick("Close", Close) end
    for name, click in pairs(clicks) do Guard("A button of " .. panel.PanelName, BindClick, name, click) end
    for event, hear in pairs(class.events or {}) do
        listeners[event] = function(_, carried) hear(logic, carried) end
    end
end

local function Tell(name, ...)
    if logic and logic[name] then return logic[name](logic, ...) end
end

function OnShow()
    for event, listener in pairs(listeners) do bus:AddListener(event, listener, false) end
    Tell "OnShow"
end

function OnHide()
    hidden = hidden + 1
    for event, listener in pairs(listeners) do bus:RemoveListener(event, listener) end
    Tell "OnHide"
end

function AniCallFun() Tell "AniCallFun" end
-- By a cutscene, which waits for the behaviour unless this fails.
function InitData(id)
    if not logic or not logic.InitData then error(panel.PanelName .. " can't play its part") end
    Tell("InitData", id, timeLineBehaviour)
end
function ShowInfo(id) Tell("ShowInfo", id) end
