-- Finds mistakes in scripts: names of things that don't exist, functions that nobody calls, and calls with wrong signs. Uses
-- the variables of checks.lua, which runs before.

-- Loading a panel binds its script to its parts, and logs what doesn't fit. Several panels can share a script.
local manager = MainPanelMgr.Instance
local logicsOf = {}  -- by the path of the script: `logic` of each of its panels
manager:InitBase()
for _, row in pairs(t_MainPanelUI) do
    local panel = Exists((row.templatePath or "") .. ".sceneobject") and manager:GetPanel(row.panelName)
    local logic = panel and (panel:GetEnvTable() or {}).logic
    local path = row.logicPath or ""
    if logic and type(package.loaded[path]) == "table" then
        logicsOf[path] = logicsOf[path] or {}
        table.insert(logicsOf[path], logic)
    end
end

-- ---- what the names in scripts can mean

-- Returns the words that are global variables in the script. Below local variables of the same names, Lua compiles the
-- script to a function that has exactly these as its upvalues. The function's dump ends with their names.
local function Globals(script, words)
    local names, globals, most = {}, "", 150  -- a function can have 200 local variables
    for word in pairs(words) do
        if load("local " .. word) then names[#names + 1] = word end  -- neither a number nor a keyword
    end
    for first = 1, #names, most do
        local locals = table.concat(names, ", ", first, math.min(first + most - 1, #names))
        local compiled = load(("local %s return function(...) %s\nend"):format(locals, script))
        if compiled then globals = globals .. string.dump(compiled()):match ".*\0\0\0(.*)" end
    end
    return Words(globals)
end

-- Calls found(name) for each variable or member that the code gives a value to.
local function EachDefinition(code, found)
    code = code:gsub("%f[%w_]local [%w_, ]+", ";"):gsub("%f[%w_]for [%w_]+ =", ";")
    for left in code:gmatch "%f[%w_.,%s]([%w_.,%s]+)=%f[^=]" do  -- a.Name, b = …
        for name in (left .. ","):gmatch "([%w_.]+)%s*," do found(name) end
    end
    for name in code:gmatch "%f[%w_]function%s+([%w_.:]+)" do found(name) end
end

-- The members that objects may have: those of the client, of Lua's libraries and of the tables that they return, and all
-- that scripts define. The samples' tables count, too: scripts may know columns that this game has no rows for.
local members = Words(names)
for _, library in pairs {_G, string, table, math, coroutine, debug, io, os, utf8, package, os.date "*t", table.pack()} do
    for name in pairs(library) do members[name] = true end
end
local function AddMembers(code)
    -- Nobody can add members to a part of a panel.
    EachDefinition(code:gsub("%f[%w_]ui%.[%w_]+%.[%w_.]+", ""), function(name) members[name:match "[%w_]*$"] = true end)
    for name in code:gmatch "[\"']([%w_]+)[\"']" do members[name] = true end  -- bag["Name"]
end
for path, text in pairs(samples.texts) do
    if path:find "^Lua/Config/" then AddMembers(WithoutComments(text)) end
end

-- The scripts of components have variables of their own, and the client gives them some.
local given = {}
for _, part in pairs(parts) do
    local path = part.fields.LuaPath or ""
    given[path] = (given[path] or "self timeLineBehaviour ") .. (part.fields.Injections or "")
end
-- The global variables that each script uses, those that scripts create, and those of each component's script
local globals, variables, created = {}, {_ENV = true}, {}
for path, code in pairs(scripts) do
    AddMembers(code)
    code = WithoutTexts(code)
    local used, own = Globals(texts[path], Words(code)), given[path] and Words(given[path])
    EachDefinition(code:gsub("%b{}", ""), function(name)
        if used[name] then (own or variables)[name] = true end
    end)
    for name in pairs(own or {}) do used[name] = nil end
    globals[path], created[path] = used, own
end

-- Returns the beginning of the names that an object or a class of the client has: "PlayerData:" or "PlayerData.".
local function Owner(object) return tostring(object):match "[^:]*" .. (type(object) == "table" and "." or ":") end

-- Returns whether an object of the client has the member, and its value, which may be nil now.
local function Member(object, name)
    local isRead, value = pcall(function() return object[name] end)
    return not isRead or value ~= nil or names:find(Owner(object) .. name .. " ", 1, true), isRead and value
end

-- Returns the first part of a name that doesn't exist, "PlayerData.Instance.Levle" of "PlayerData.Instance.Levle.min", and the
-- `Owner` that lacks it. Reads only objects of the client, because others may call functions of the game. `locals` are the
-- script's local variables: after "local MapMgr = MapMgr.Instance", the name means another object.
CoreEntry.gActorMgr.MainPlayer = SceneObject("player"):Add "CPlayerObject"  -- most scripts use it
local function FindMissing(name, globals, locals)
    local first = name:match "^[%w_]*"
    local value = not globals[first] or _G[first]
    if value == nil and not variables[first] then return first end
    if locals[first] then value = nil end
    for step, after in name:gmatch "[.:]([%a_][%w_]*)()" do
        if getmetatable(value) == false then
            local owner, exists = Owner(value)
            exists, value = Member(value, step)
            if not exists then return name:sub(1, after - 1), owner end
        else
            if not members[step] then return step end
            value = nil
        end
    end
end

-- ---- what the author may have meant

-- Returns how alike two names are: the share of letters that both have in the same order.
local function Likeness(a, b)
    a, b = a:lower(), b:lower()
    local same = {}  -- by the length of the beginning of `b`: how many letters it shares with what `a` has so far
    for i = 1, #a do
        local diagonal = 0
        for j = 1, #b do
            local above = same[j] or 0
            same[j] = a:byte(i) == b:byte(j) and diagonal + 1 or math.max(above, same[j - 1] or 0)
            diagonal = above
        end
    end
    return 2 * (same[#b] or 0) / (#a + #b)
end

-- Returns the names, closest first.
local function Closest(missing, names)
    local likeness, sorted = {}, {}
    for name in pairs(names) do
        local isPart = name:lower():find(missing:lower(), 1, true)  -- Gold and BindGold
        likeness[name], sorted[#sorted + 1] = Likeness(missing, name) + (isPart and 1 or 0), name
    end
    table.sort(sorted, function(a, b)
        if likeness[a] ~= likeness[b] then return likeness[a] > likeness[b] end
        return a < b
    end)
    return sorted
end

-- Returns a sentence with the members of the owner, or with the one that the author may have meant.
local function Hint(missing, owner)
    if missing == "self" then return ' Write function(self), or let a template name the script as its "LuaPath".' end
    if owner then
        local own, most = Closest(missing, Words(names, "%f[%w_.]" .. owner:gsub("%p", "%%%0") .. "([%w_]+) ")), 5
        local others = #own > most and (" and %s more"):format(#own - most) or ""
        return (" %s has %s%s."):format(owner:sub(1, -2), table.concat(own, ", ", 1, math.min(#own, most)), others)
    end
    local alike = {}
    for name in pairs(members) do
        if name ~= missing and Likeness(missing, name) >= 0.75 then alike[name] = true end
    end
    return next(alike) and (" Is it %s?"):format(Closest(missing, alike)[1]) or ""
end

-- The log names components and fields of templates that don't exist. ContentCheck::Run adds this advice to each line with
-- such an ending.
advice = {}
local classes = {}
for name in names:gmatch "%f[^%s\"]([%w_.]+) " do classes[name] = true end
for _, part in pairs(parts) do
    local isTemplate, class = part.file:find "%.scene", part.class
    if isTemplate and not classes[class] then advice[" " .. class] = (" Is it %s?"):format(Closest(class, classes)[1]) end
    for field in pairs(isTemplate and classes[class] and part.fields or {}) do
        if not names:find(" " .. class .. ":" .. field .. " ", 1, true) then
            advice[class .. ": there is no field " .. field] = Hint(field, class .. ":")
        end
    end
end

-- The author of a script confirms names that the check can't find: "-- elsewhere: VoiceChat, Price".
local function Elsewhere(path) return Words(texts[path], "%-%- *elsewhere:([^\n]*)") end

-- ---- each script by itself

-- The files that scripts can name, without extensions, and their folders.
local paths = {}
for path in pairs(files) do
    path = path:gsub("%.%w+$", "")
    while path do paths[path], path = true, path:match "(.*)/" end
end
-- Returns whether a text names a file that doesn't exist. Paths of nodes look the same, but each part is the name of an
-- object. The end of a name may follow later: "Model/default/default_".
local function IsWrongPath(text)
    local folder = text:match "^(%w+)/.*%w$"
    if not folder or not paths[folder:lower()] or folder == "Lua" or paths[text:lower()] then return false end
    for part in text:gmatch "[^/]+" do
        if not names:find('"' .. part .. '"', 1, true) then return true end
    end
end

-- Checks the panels, pictures, sounds and files that a script names.
local function CheckContent(path, code)
    local copy = code:match "([%w_.]+) = [%w_.:, ]-MainPanelMgr%.Instance%s"  -- a variable for it
    for object, method, name in code:gmatch "%f[%w_.]([%w_.]+):(%a+) *[\"']([%w_]+)" do
        local isManager = object == "MainPanelMgr.Instance" or object == copy and manager[method]
        if isManager and not panels[name] then Mistake(path, "there is no panel %s", name) end
    end
    for picture in code:gmatch "GetSprite[ (]*[\"']([%w_]+:[%w_]+)[\"'] *[^ .]" do  -- but not "Fair:flame_" .. number
        if not IsPicture(picture) then Mistake(path, "there is no picture %s", picture) end
    end
    for sound in code:gmatch "PlayOneShot%((%d+)[,)]" do
        if not Row("t_audio", sound) then Mistake(path, "there is no row %s in t_audio", sound) end
    end
    if path:find "^Lua/Config/" then return end  -- `columns` has the paths in tables
    local key = "%.%a+[ (]*[\"'][^\"']*[\"']"  -- of a setting, which is no path
    for text in code:gsub("Prefs" .. key, ""):gsub("PlayerUtil" .. key, ""):gmatch "[\"']([%w_/]+)[\"']%s*[^%s.]" do
        local last = text:match "[%w_]*$"
        if IsWrongPath(text) and not Elsewhere(path)[last] then
            Mistake(path, "there is no file %s. If it names something else, say so in the script: -- elsewhere: %s", text, last)
        end
    end
end

local function CheckSigns(path)
    local code = WithoutTexts(WithoutComments(texts[path]), "(TEXT)"):gsub("return ", "=")
    for object, method, first in code:gmatch "%f[%w_.]([%w_]+%.[%w_]+)%.([%w_]+) ?[{(]([%w_.]*)" do
        if names:find(" " .. object .. " ", 1, true) and first ~= object then  -- such as CoreEntry.gAudioMgr
            Mistake(path, "write %s:%s in place of %s.%s", object, method, object, method)
        end
    end
    -- The first pattern lets Count "Wolf" + 1 pass, which adds numbers.
    if code:find "[=(,{.] *%(TEXT%) *%+" or code:find "%+ *%(TEXT%)" then Mistake(path, 'join texts with "..", not with "+"') end
end

-- Reports the functions that use `self` but don't get it, because they are defined with "." instead of ":". Returns whether
-- there are any.
local function CheckSelf(path)
    local script, found = texts[path], false
    local corrected = script:gsub("(function [%w_]+)%.", "%1:")
    for object, dot, name in script:gmatch "function ([%w_]+)()%.([%w_]+)" do
        if Globals(corrected:sub(1, dot - 1) .. "." .. corrected:sub(dot + 1), {self = true}).self then
            Mistake(path, 'function %s.%s uses self. Write ":" instead of "."', object, name)
            found = true
        end
    end
    return found
end

local function CheckNames(path, code)
    code = WithoutTexts(code):gsub("::[%w_]+::", "")
    local locals, elsewhere, found = Words(code, "%f[%w_]local ([%w_, ]+)"), Elsewhere(path), {}
    if globals[path].self and CheckSelf(path) then elsewhere.self = true end
    for name in code:gmatch "[%w_.:]+" do found[name] = true end
    for name in pairs(found) do
        local missing, owner = FindMissing(name, globals[path], locals)
        local last = missing and missing:match "[%w_]*$"
        if missing and not elsewhere[last] then
            Mistake(path, "there is no %s.%s If another program defines it, say so in the script: -- elsewhere: %s", missing,
                    Hint(last, owner), last)
        end
    end
end

for path, code in pairs(scripts) do
    if not load(texts[path]) then Read(path:sub(1, -5)) end  -- logs why Lua can't compile the script
    CheckContent(path, code)
    CheckSigns(path)
end
local ofGame = getmetatable(_G)
setmetatable(_G, nil)  -- reading an unknown variable would call a function of the game
for path, code in pairs(scripts) do CheckNames(path, code) end
setmetatable(_G, ofGame)

-- ---- what somebody has to fire, call or read

-- The events that something fires: all that code names, except where it listens to them.
local fired = {}
local function AddFired(code)
    code = code:gsub("[oO]n%(GE_[%w_]+", ""):gsub("Listen[^,\n]*,", ""):gsub("%[GameEvent%.GE_[%w_]+%]", "")
    for event in code:gmatch "GE_[%w_]+" do fired[event] = true end
end
for path, code in pairs(source) do
    if path ~= "core/game_event.def" then AddFired(code:gsub("//[^\n]*", "")) end
end
for _, code in pairs(scripts) do AddFired(code) end
for path, code in pairs(scripts) do
    for event in code:gmatch "GE_[%w_]+" do
        if GameEvent[event] and not fired[event] then Mistake(path, "nobody fires %s", event) end
    end
end

-- Some functions and tables of a script are found by their names, such as "OnShow": those of panels, of models
-- (Lua/ModelManager.lua) and of things on a map. One that no script uses is misspelt if its name is nearly one of these, or
-- belongs to another kind of script.
local modelManager = scripts["Lua/ModelManager.lua"] or ""
local ofPanel = Words(scripts["Lua/Panel.lua"] or "", "Tell[ (]*[\"'](%w+)", "%f[%w]class%.(%w+)")
local ofModel = Words(modelManager, "Each[ (]*[\"'](%w+)")
local ofThing = Words(source["script/lua_behaviour.cpp"], 'Get<LuaFunction>%("(%w+)"')
local function IsByName(name) return ofPanel[name] or ofModel[name] or ofThing[name] end

-- Returns the code without the names of the functions and variables that it defines.
local function WithoutDefinitions(code)
    return (WithoutTexts(code):gsub("function [%w_.:]+", ""):gsub("%f[%w_.:][%w_.:]+ = ", ""))
end
-- Members that scripts read, those that scripts read which reach the scripts of things, and names in quotation marks
local read, reached, quoted = {}, {}, {}
for text in pairs(inCode) do read[text:match "^ModelManager%.%w+%.(%w+)$" or ""] = true end
for _, code in pairs(scripts) do
    local reachesThings = code:gsub("GetEnvTable%(%)%.logic", ""):find "GetEnvTable"  -- `logic` belongs to a panel
    for name in WithoutDefinitions(code):gmatch "[.:]([%w_]+)" do
        read[name], reached[name] = true, reached[name] or reachesThings
    end
    for name in code:gmatch "[\"']([%w_]+)[\"']" do quoted[name] = not IsByName(name) end
end
local function IsMisspelt(name, right)  -- OnShwo for OnShow, but neither OnHit nor ShowInfoOf
    if name:lower() == right:lower() then return true end
    return Likeness(name, right) > 0.8 and name:sub(1, 1) == right:sub(1, 1) and not name:find(right, 1, true)
end
local function CheckMembers(path, kind, members, called, read)
    local elsewhere = Elsewhere(path)
    for name, value in pairs(members) do
        local isFree = called[name] or elsewhere[name] or read[name] or quoted[name] and type(value) == "function"
        local right = Closest(tostring(name), called)
        if not isFree and (IsByName(name) or IsMisspelt(tostring(name), right[1] or "")) then
            Mistake(path, "nobody uses %s. %s can have %s. If something else uses it, say so in the script: -- elsewhere: %s",
                    name, kind, table.concat(right, ", ", 1, math.min(#right, 6)), name)
        end
    end
end

-- Checks the parts that a panel's script names, and what belongs to them.
local function CheckParts(path, logics)
    local code, elsewhere, found = scripts[path], Elsewhere(path), {}
    if code:find "%f[%w_]ui = {" then return end  -- entries of a list may have a `ui` of their own
    -- A variable `ui` usually is `self.ui`. In some scripts it is a parameter or another table, too.
    local isOther = code:find "function[^\n(]*%([^)]*%f[%w_]ui%f[^%w_]"
    for value in code:gmatch "%f[%w_.]ui%f[^%w_.][%w_, ]* = ([^\n]*)" do
        isOther = isOther or not value:find "self%.ui%f[^%w_.]"
    end
    code = (isOther and code:gsub("%f[%w_.]ui%.", "") or code):gsub("%f[%w_]self%.ui%.", "ui.")
    for name in code:gmatch "%f[%w_.]ui%.([%w_]+) = " do elsewhere[name] = true end  -- the script adds this part
    for name in pairs(Words(code, ":List[ (]*[\"'](%w+)", ":Parts[ (]*[\"'](%w+)", "%f[%w_.]ui%.([%w_]+)")) do
        for _, logic in ipairs(elsewhere[name] and {} or logics) do
            local isThere, part = pcall(function() return logic.ui[name] end)
            found[name] = isThere and part or found[name]
        end
        if not found[name] and members[name] and not elsewhere[name] and not code:find "AddSubChild" then
            Mistake(path, "%s has no part %s", logics[1].panel.PanelName, name)
        end
    end
    for name, member in WithoutTexts(code):gmatch "%f[%w_.]ui%.([%w_]+)[.:]([%a_][%w_]*)" do
        if found[name] and members[member] and not Member(found[name], member) then
            Mistake(path, "%s has no %s.%s", name, member, Hint(member, Owner(found[name])))
        end
    end
end
local function CheckPanels(path, class, logics)
    CheckMembers(path, "Panels", class, ofPanel, read)
    CheckParts(path, logics)
    for name in pairs(class) do
        if rawget(logics[1], name) then Mistake(path, "all panels have a %s of their own. Choose another name", name) end
    end
    for event in pairs(class.events or {}) do
        if math.type(event) ~= "integer" then Mistake(path, "events: write [GameEvent.%s] in place of %s", event, event) end
    end
end
for name, logics in pairs(logicsOf) do Guard(name, CheckPanels, name .. ".lua", package.loaded[name], logics) end
for path in modelManager:gmatch "Add *%(?[\"']%w+[\"'], *Read *%(?[\"']([%w/_]+)" do
    CheckMembers(path .. ".lua", "Models", Read(path), ofModel, read)
end
for _, part in pairs(parts) do
    local path = part.class == "LuaBehaviour" and part.fields.LuaPath
    if scripts[path] then
        local reading = setmetatable(Words(WithoutDefinitions(scripts[path])), {__index = reached})
        CheckMembers(path, "Things on a map", created[path], ofThing, reading)
        for name in pairs(Words(scripts[path], "local function (%w+)")) do
            if ofThing[name] and not reading[name] then Mistake(path, 'nobody calls %s, because it is "local"', name) end
        end
    end
end

-- Scripts set callbacks on a UIEventListener, such as `onDrag`. It takes no other members, so a name that is nearly that of a
-- callback is misspelt. But in another function, a variable of the same name may hold a table of the script, with functions
-- that the script calls itself.
local callbacks = Words(names, "UIEventListener:(on%w+) ")
local function IsMeant(name, callback)  -- onDragBegn, or onClick for onPointerClick
    return Likeness(name, callback) >= 0.75 or callback:lower():find((name:lower():gsub("%w", "%0.*")))
end
for path, code in pairs(scripts) do
    code = WithoutTexts(code):gsub("UIEventListener%.Get *%b()", "UIEventListener")
    local listeners = Words(code, "([%w_, ]+) = [^\n=]-%f[%w_]UIEventListener%f[^%w_.]")
    listeners.UIEventListener = true
    local used = Words((code:gsub("%.[%w_]+ = ", " ")))
    for variable, name in code:gmatch "([%w_]+)%.([%w_]+) = " do
        local right = Closest(name, callbacks)[1]
        if listeners[variable] and not callbacks[name] and not used[name] and IsMeant(name, right) then
            Mistake(path, "nobody calls %s. Is it %s?", name, right)
        end
    end
end
