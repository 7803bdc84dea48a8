-- Runs once for each loaded panel, and loads the panel's own script (logicPath in t_MainPanelUI), such as:
--
--     local Bag = {}
--     function Bag:OnShow() self.ui.Title.text = "Bag" end           -- also OnHide, ShowInfo(id), AniCallFun
--     Bag.clicks = {Sort = function(self, button) self:Close() end}  -- for all buttons of that name
--     Bag.events = {[GameEvent.GE_BAG_INFO] = Bag.OnShow}            -- f(self, event), only while it is shown
--     return Bag
--
-- ShowInfo(id) is called by the code that opened the panel, AniCallFun() when the panel's opening animation has ended.
-- `self.panel` is the panel. `self.ui.Title` is the first component of the object "Title", or its node when it has no
-- component. Of several objects with this name it is the first one: `self:Parts("Today").Icon` is the one below "Today".
-- `self:After(5, f)` calls f after five seconds, unless the panel is hidden before. The time of a phone call doesn't count.
-- `self:List("Friends", friends, function(self, row, friend) row.Name.text = friend.name end)` shows an entry for each friend
-- in the list "Friends" (UI/Templates/Parts/List). `row.Name` is a part of the entry, like `self.ui.Title`, and `row.object` its
-- root. Buttons of entries are in `clicks` as well; their functions get the entry: `Invite = function(self, button, friend)`.
-- `self:Close()` closes the panel; a full panel returns to the one before it. A button named "Close" does this
-- without a script. `self` is the panel's `logic`. Other scripts reach it with `panel:GetEnvTable().logic`.
require "Lua/Careful"
local panel, bus = self, CoreEntry.gEventMgr
local listeners = {}
local hidden = 0  -- how often the panel was hidden; `After` compares it

local function Node(name, root)
    return (root or panel.node):DeepFindChild(name) or error(panel.PanelName .. " has no part " .. name, 3)
end

-- Returns a table that finds the parts below a node by their names.
local function PartsOf(root)
    return setmetatable({object = root.object}, {__index = function(found, name)
        local node = Node(name, root)
        found[name] = node.object:Get(Component) or node
        return found[name]
    end})
end
local ui = PartsOf(panel.node)
local function Parts(_, name) return PartsOf(Node(name)) end

-- Lists the buttons on a node and below it, each with its path, such as "/Frame/Row/Learn".
local function FindButtons(node, path, found)
    local button = node.object:Get(Button)
    if button then found[#found + 1] = {path = path, button = button} end
    for i = 0, node.childCount - 1 do
        local child = node:ChildAt(i)
        FindButtons(child, path .. "/" .. child.name, found)
    end
    return found
end

-- Calls the mark of a guide for beginners before `click`, which may open the panel that the guide's next step needs.
local function Bind(entry, click)
    entry.bound = true
    entry.button:AddOnClick(function()
        local mark = entry.button:Get(GuideElement)
        if mark then mark:OnButtonClick() end
        click(logic, entry.button)
    end)
end

-- Binds all buttons whose path ends with `name`: "Learn" or "Row/Learn".
local function BindClick(buttons, name, click)
    local found = false
    for _, entry in ipairs(buttons) do
        if entry.path:sub(-#name - 1) == "/" .. name then
            Bind(entry, click)
            found = true
        end
    end
    if not found and Node(name) then error(name .. " isn't a button", 0) end
end

local lists = {}

-- Keeps the list where the player has scrolled it. Only when the panel opens again with more or fewer entries, the list
-- begins at its top.
local function List(self, name, entries, show)
    local list = lists[name]
    if not list then
        list = {table = Node(name):Child "Rows".object:Get(ReuseTable)}
        lists[name] = list
        list.table:AddItemUpdateListener(function(index, cell)
            local entry = list.entries[index + 1]
            for _, found in ipairs(FindButtons(cell, "", {})) do
                local button = found.button
                local click = (self.clicks or {})[button.object.name]
                button:ClearOnClick()  -- the cell has shown another entry before
                local sound = button:Get(VRN_UIClickSound)
                if sound then button:AddOnClick(function() CoreEntry.gAudioMgr:PlayOneShot(sound.soundID) end) end
                if click then button:AddOnClick(function() click(self, button, entry) end) end
            end
            list.show(self, PartsOf(cell), entry)
        end)
    end
    local rows, isNew = list.table.node, list.hidden ~= hidden
    list.entries, list.show, list.hidden = entries, show, hidden
    if list.table.Count == #entries then return list.table:RefreshAllItem() end
    local scrolled = rows.anchoredPosition.y
    list.table.Count = #entries  -- goes to the top
    local room = rows.size.y - rows.parent.size.y
    if room > 0 and not isNew then list.table:SetNormalized(math.max(1 - scrolled / room, 0)) end
end

local function After(_, seconds, action)
    local left, before = seconds, hidden
    panel:Run(function()
        while hidden == before and left > 0 do
            coroutine.yield()
            left = left - Clock.unscaledDelta
        end
        if hidden == before then action() end
    end)
end

local function Close()
    local panels = MainPanelMgr.Instance
    if panels.CurPanelName == panel.PanelName then panels:ReturnPrePanel() else panel:Close() end
end

-- Even when the panel's script is faulty, the button "Close" works. A faulty button doesn't affect the others.
function OnLoadLogic(path)
    local class = path ~= "" and Read(path) or {}
    logic = setmetatable({panel = panel, ui = ui, Parts = Parts, List = List, After = After, Close = Close}, {__index = class})
    local buttons = FindButtons(panel.node, "", {})
    Guard("The buttons of " .. panel.PanelName, function()
        for name, click in pairs(class.clicks or {}) do
            Guard("A button of " .. panel.PanelName, BindClick, buttons, name, click)
        end
    end)
    for _, entry in ipairs(buttons) do
        if not entry.bound and entry.path:find "/Close$" then Bind(entry, Close) end
    end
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
-- Called by a cutscene that opens the panel. The cutscene usually waits until the panel's script calls
-- `SetJumpToTargetFrame` of `timeLineBehaviour`. An error here closes the panel, and the cutscene goes on at once.
function InitData(id)
    if not logic or not logic.InitData then error(panel.PanelName .. " lacks the function InitData") end
    Tell("InitData", id, timeLineBehaviour)
end
function ShowInfo(id) Tell("ShowInfo", id) end
