-- Finds what the content names and nobody has made. Gives a list of mistakes.
--
-- The test defines these globals:
--   files    every file of the content: its path in lower case is true
--   sources  the text of each table in Lua/Config
--   parts    the elements of the XML files and the components of scenes and templates, each with its `file`, its
--            `class` and its `fields`. The class of an "item" is the group around it
--
-- For each table, by the name of the column (a Lua pattern), what its values have to be. One of:
--   t_model          a row of that table
--   *.sceneobject    a file; the value takes the place of the star
--   picture          atlas and picture, "Skill:blade"
--   clip             a clip of any model
--   display          a skill in Data/skill/SkillClassDisplayDesc.xml
--   panel            a panelName in t_MainPanelUI
-- "needed" also reports a column that is missing, 0 or "". Elsewhere these mean that there is none. "first": of several
-- values only the first one is checked.
local columns = {
    t_MainPanelUI = {templatePath = "*.sceneobject needed", logicPath = "*.lua"},
    t_animation = {sceneid = "t_map", positionid = "t_position", questid = "t_maintask t_dailytask", monsterid = "t_monster",
                   animation = "*.sceneobject needed"},
    t_audio = {["fileName_%d"] = "*.sound needed"},
    t_buff = {buff_param3 = "Effect/skill/buff/*.sceneobject", icon = "picture"},
    t_change = {model_id = "t_model needed"},
    t_collect = {modelId = "t_model needed"},
    t_door = {effect = "*.sceneobject"},
    t_equip = {["vmesh%d"] = "t_model", dmeshid = "picture *.sceneobject needed"},
    t_fashion = {["vmesh%d.*"] = "t_model needed"},
    t_hero = {model = "t_model needed", skill = "t_skill"},
    t_horse = {["model%d"] = "t_model needed", modelui3 = "t_model needed", sound = "t_audio", run_sound = "t_audio",
               consume_item = "t_item first"},
    t_item = {dmeshid = "picture *.sceneobject needed"},
    t_maintask = {finishNpc = "t_npc needed", monster_id = "t_monster"},
    t_map = {res = "*.scene needed", path = "Data/MapData/*.bytes needed", sound_id = "t_audio", doors = "t_door"},
    t_model = {skl = "*.sceneobject needed", sklui = "*.sceneobject", head_icon = "picture"},
    t_monster = {modelId = "t_model needed", default_skill_id = "t_skill", skill_id = "t_skill", drop = "t_item t_equip",
                 rage = "t_buff", foot_pfx = "*.sceneobject"},
    t_npc = {look = "t_model needed", activityId = "t_activity"},
    t_playerinfo = {dress = "t_equip needed", arm = "t_equip needed", attacks = "t_skill needed", groups = "t_skillgroup"},
    t_portal = {targetMap = "t_map", pfx = "*.sceneobject", targetActivity = "t_activity"},
    t_skill = {skillDisplayID = "display needed", skill_action = "t_skillaction needed", ["effect_%d"] = "t_skilleffect",
               buff = "t_buff", behit_sound = "t_audio", sound_id = "t_audio", talk_sound_id = "t_audio", icon = "picture",
               pfx_hurt = "*.sceneobject"},
    t_skillaction = {["skilleffect2?"] = "*.sceneobject", transfer_skilleffect = "*.sceneobject", remain = "*.sceneobject"},
    t_storytalk = {npc = "t_npc needed"},
    t_title = {icon = "picture", effect = "*.sceneobject"},
    t_tongjitask = {monster_id = "t_monster needed"},
    t_wing = {modelID = "t_model needed"},
}
-- The same for `parts`, by their class. "" is every class.
local fields = {
    [""] = {[".*[pP]refab.*"] = "*.sceneobject"},
    skill = {skillID = "t_skill"},
    compose = {[".*SkillID"] = "t_skill"},
    change = {[".*SkillID"] = "t_skill"},
    subSkillDesc = {skillId = "t_skill"},
    monster = {id = "t_monster"},  -- on a map
    npc = {id = "t_npc", npcID = "t_monster", buffID = "t_buff"},  -- on a map, and summoned by a skill
    collection = {id = "t_collect"},
    portal = {id = "t_portal"},
    action = {name = "clip"},
    actionCell = {name = "clip"},
    behitAction = {action = "clip"},
    OpenDialog = {windowName = "panel needed"},
    UIStoryTalk = {configID = "t_storytalk needed"},  -- an OpenDialog that opens this panel
    MoveToClip = {ConfigID = "t_npc t_monster"},
    SetPositoinClip = {ConfigID = "t_npc t_monster"},
}

local mistakes = {}
local function Mistake(where, text, ...) mistakes[#mistakes + 1] = where .. ": " .. text:format(...) end

local function Exists(path) return files[path:lower()] end
local function Row(name, id) return (_G[name] or {})[math.tointeger(tonumber(id))] end

local clips, displays, panels = {}, {}, {}
for path in pairs(files) do
    local clip = path:match "^model/.*/([^/]+)%.asset$"
    if clip then clips[clip] = true end
end
for _, part in pairs(parts) do
    if part.class == "skill" then displays[part.fields.skillID] = true end
end
for _, panel in pairs(t_MainPanelUI) do panels[panel.panelName] = true end

local none = AtlasManager.Instance:GetSprite "ItemIco:Default"
local named = {
    picture = function(value)
        return value == "ItemIco:Default" or value:find ":" and AtlasManager.Instance:GetSprite(value) ~= none
    end,
    clip = function(value) return clips[value:lower()] end,
    display = function(value) return displays[value] end,
    panel = function(value) return panels[value] end,
}
-- Whether it is there, and what to call it otherwise.
local function Find(value, wanted)
    if named[wanted] then return named[wanted](value), wanted .. " " .. value end
    if not wanted:find "%*" then return Row(wanted, value), ("row %s in %s"):format(value, wanted) end
    local path = wanted:gsub("%*", (value:gsub("%%", "%%%%")))
    return Exists(path), "file " .. path
end

-- Several values in one cell are a list, or joined by "#", "," or ";".
local function Check(where, cell, wanted)
    local isNamed = false
    for value in (type(cell) == "table" and table.concat(cell, ",") or tostring(cell)):gmatch "[^#,;]+" do
        if value ~= "0" then
            isNamed = true
            local found, names = value:find "://", {}  -- a video
            for name in wanted:gsub("needed", ""):gsub("first", ""):gmatch "%S+" do
                local isThere, called = Find(value, name)
                found, names[#names + 1] = found or isThere, called
            end
            if not found then Mistake(where, "there is no %s", table.concat(names, " or ")) end
            if wanted:find "first" then break end
        end
    end
    return isNamed
end

local function CheckAll(where, cells, columns)
    for pattern, wanted in pairs(columns) do
        local isNamed = false
        for column, cell in pairs(cells) do
            if tostring(column):find("^" .. pattern .. "$") then
                isNamed = Check(where .. "." .. column, cell, wanted) or isNamed
            end
        end
        if not isNamed and wanted:find "needed" then Mistake(where .. "." .. pattern, "it is missing or empty") end
    end
end

local function EachRow(name, visit)
    for id, row in pairs(_G[name] or {}) do visit(("%s[%s]"):format(name, id), row, id) end
end

for name, wanted in pairs(columns) do
    EachRow(name, function(where, row) CheckAll(where, row, wanted) end)
end
for _, part in pairs(parts) do
    local where = part.file .. ": " .. part.class
    CheckAll(where, part.fields, fields[""])
    CheckAll(where, part.fields, fields[part.class] or {})
    if part.class == "OpenDialog" then CheckAll(where, part.fields, fields[part.fields.windowName] or {}) end
end

-- ---- the tables as such

local listed = {t_MainPanelUI = true}
for _, name in pairs(ConfigData.TableNames) do
    listed[name] = true
    if not sources[name] then Mistake("tables.lua", "there is no file Lua/Config/%s.lua", name) end
end
for name, source in pairs(sources) do
    if name:find "^t_" and not listed[name] then Mistake("tables.lua", "%s isn't in the list", name) end
    local seen = {}
    for id in source:gmatch "\n    %[(%d+)%] =" do
        if seen[id] then Mistake(("%s[%s]"):format(name, id), "two rows have this number, and only the last one counts") end
        seen[id] = true
    end
    -- A column that the comment at the top doesn't explain is misspelt, or nobody will know what it is.
    local head = ""
    for line in source:gmatch "[^\n]*\n" do
        if not line:find "^%-%-" then break end
        head = head .. line:gsub("%d+", "0")
    end
    local unknown = {}
    EachRow(name:find "^t_" and head ~= "" and name, function(where, row, id)
        if (row.id or id) ~= id then Mistake(where .. ".id", "it is %s", row.id) end
        for column in pairs(row) do
            local known = head:find("%f[%w_]" .. tostring(column):gsub("%d+", "0") .. "%f[^%w_]")
            if column ~= "id" and column ~= "name" and not known and not unknown[column] then
                unknown[column] = true
                Mistake(where .. "." .. column,
                        "the comment at the top of the table doesn't explain this column. Is it misspelt?")
            end
        end
    end)
end

-- ---- what is needed besides what a column names

-- The clips that a model needs for its casts.
local function CheckClip(where, model, clip)
    if not model or not clip or clip == "" then return end
    local folder = model.animationPath ~= "" and model.animationPath or model.skl:match "(.*)/"
    if not Exists(("%s/%s.asset"):format(folder, clip)) then Mistake(where, "there is no clip %s/%s.asset", folder, clip) end
end
local function CheckCasts(where, model, skills)
    for id in tostring(skills):gmatch "%d+" do
        local skill = Row("t_skill", id)
        local action = skill and Row("t_skillaction", skill.skill_action)
        local column = ("t_skillaction[%s].animation, for %s"):format(skill and skill.skill_action, where)
        if action then CheckClip(column, model, action.animation) end
    end
end
EachRow("t_monster", function(where, row)
    CheckCasts(where, Row("t_model", row.modelId), ("%s,%s"):format(row.default_skill_id, row.skill_id))
end)
EachRow("t_hero", function(where, row) CheckCasts(where, Row("t_model", tostring(row.model):match "%d+"), row.skill) end)
EachRow("t_model", function(where, row)
    if row.type ~= 0 then CheckClip(where .. ".san_walk", row, row.san_walk) end
end)

-- Other players' casts show simpler effects, and some maps simpler models.
local function CheckSimple(where, path, suffix)
    if path and path ~= "" and Exists(path .. ".sceneobject") and not Exists(path .. suffix .. ".sceneobject") then
        Mistake(where, "other players need a simpler one, %s%s.sceneobject", path, suffix)
    end
end
EachRow("t_playerinfo", function(where, info, profession)
    local dress = Row("t_equip", info.dress) or {}
    local model = Row("t_model", dress["vmesh" .. profession])
    EachRow("t_skill", function(_, skill, id)
        if skill.showtype == 93 or not Row("t_skillgroup", skill.group_id) then return end
        CheckCasts(where, model, id)
        local action = Row("t_skillaction", skill.skill_action) or {}
        for _, column in ipairs {"skilleffect", "skilleffect2"} do
            CheckSimple(("t_skillaction[%s].%s"):format(skill.skill_action, column), action[column], "_S")
        end
    end)
end)
local showsSimpleModels = false
EachRow("t_map", function(_, map) showsSimpleModels = showsSimpleModels or map.show_pvp end)
local worn = {t_equip = "^vmesh", t_fashion = "^vmesh", t_wing = "^modelID$", t_horse = "^model3$", t_hero = "^model$"}
for name, pattern in pairs(showsSimpleModels and worn or {}) do
    EachRow(name, function(_, row)
        for column, cell in pairs(row) do
            for id in (column:find(pattern) and tostring(cell) or ""):gmatch "%d+" do
                CheckSimple(("t_model[%s].skl"):format(id), (Row("t_model", id) or {}).skl, "_pvp")
            end
        end
    end)
end

table.sort(mistakes)
return mistakes
