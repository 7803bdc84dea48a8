-- Finds mistakes in the content, such as names of things that don't exist, and adds them to `mistakes`. Then scripts.lua looks
-- for those in scripts. It shares all variables without `local`, which the game's own scripts don't see.
--
-- ContentCheck::Names defines these:
--   files    the path of each file of the content, by the same path in lower case
--   texts    the text of each script and table, by its path
--   xmls     the text of each XML file, by its path
--   phrases  the texts of Data/InterfaceTexts.json
--   samples  the samples that belong to the client: their `files`, their `phrases`, and their `texts` with the settings
--   source   the texts of the client's own code
--   names    all names that the client has for scripts: classes, their members (PlayerData:BaseAttr, or static ones and
--            constants: PlayerData.Instance), and scene objects
--   parts    the elements of the XML files and the components of scenes and templates, each with its `file`, its
--            `class` and its `fields`. The class of an "item" is the group around it
--
-- For each table, by the name of the column (a Lua pattern), what its values have to be. One of:
--   t_model          a row of that table
--   *.sceneobject    a file; the value takes the place of the star
--   picture          atlas and picture, "Skill:blade"
--   clip             a clip of any model
--   SkillClassDisplayDesc  a skill in that file of Data/skill
--   panel            a panelName in t_MainPanelUI
--   number           any number
-- "needed" also reports a column that is missing, 0 or "". Elsewhere these mean that there is none. "first": of several
-- values only the first one is checked. A sign such as "," may be between several values.
local columns = {
    t_MainPanelUI = {templatePath = "*.sceneobject needed", logicPath = "*.lua"},
    t_animation = {sceneid = "t_map", positionid = "t_position", questid = "t_maintask t_dailytask", monsterid = "t_monster",
                   animation = "*.sceneobject needed"},
    t_audio = {["fileName_%d"] = "*.sound needed"},
    t_buff = {buff_param3 = "Effect/skill/buff/*.sceneobject", icon = "picture"},
    t_change = {model_id = "t_model needed"},
    t_collect = {modelId = "t_model needed"},
    t_door = {effect = "*.sceneobject"},
    t_equip = {["vmesh%d"] = "t_model", dmeshid = "picture *.sceneobject # needed"},
    t_fashion = {["vmesh%d.*"] = "t_model needed"},
    t_hero = {model = "t_model # needed", skill = "t_skill"},
    t_horse = {["model%d"] = "t_model needed", modelui3 = "t_model needed", sound = "t_audio", run_sound = "t_audio",
               model3 = "t_model needed", consume_item = "t_item first"},
    t_item = {dmeshid = "picture *.sceneobject # needed"},
    t_maintask = {finishNpc = "t_npc needed", monster_id = "t_monster"},
    t_map = {res = "*.scene needed", path = "Data/MapData/*.bytes needed", sound_id = "t_audio", doors = "t_door #",
             picture = "picture"},
    t_model = {skl = "*.sceneobject needed", sklui = "*.sceneobject", skllogin = "*.sceneobject", ui_role_effect = "*.sceneobject",
               head_icon = "picture"},
    t_monster = {modelId = "t_model needed", default_skill_id = "t_skill", skill_id = "t_skill ,", drop = "t_item t_equip",
                 rage = "t_buff", hit_sound = "t_audio", foot_pfx = "*.sceneobject"},
    t_npc = {look = "t_model needed", activityId = "t_activity"},
    t_passiveskill = {icon = "picture needed"},
    t_playerinfo = {dress = "t_equip needed", arm = "t_equip needed", attacks = "t_skill needed", groups = "t_skillgroup"},
    t_portal = {pfx = "*.sceneobject", limitLv = "t_levelup"},
    t_skill = {skillDisplayID = "SkillClassDisplayDesc needed", skill_action = "t_skillaction needed",
               ["effect_%d"] = "t_skilleffect", buff = "t_buff", behit_sound = "t_audio", sound_id = "t_audio", talk_sound_id = "t_audio", icon = "picture",
               pfx_hurt = "*.sceneobject ;"},
    t_skillaction = {["skilleffect2?"] = "*.sceneobject", transfer_skilleffect = "*.sceneobject #", remain = "*.sceneobject"},
    t_status = {nSeatId = "*.sceneobject", nActionId = "clip"},
    t_storytalk = {npc = "t_npc"},
    t_title = {icon = "picture", effect = "*.sceneobject"},
    t_tongjitask = {monster_id = "t_monster needed"},
    t_trap = {model = "*.sceneobject", caster = "*.sceneobject"},
    t_wing = {modelID = "t_model needed"},
}
-- The same for `parts`, by their class. "" is every class.
local fields = {
    [""] = {[".*[pP]refab.*"] = "*.sceneobject", m_Path = "*.sceneobject", modelParentPath = "*.sceneobject",
            LuaPath = "*"},  -- it ends in ".lua"
    server = {port = "number needed"},  -- in Data/ServerList.xml
    skill = {skillID = "t_skill"},
    damage = {prefabPath = "*.sceneobject needed"},
    compose = {[".*SkillID"] = "t_skill"},
    change = {[".*SkillID"] = "t_skill"},
    subSkillDesc = {skillId = "t_skill"},
    monster = {id = "t_monster"},  -- on a map
    npc = {id = "t_npc", npcID = "t_model", buffID = "t_buff"},  -- on a map, and summoned by a skill
    collection = {id = "t_collect"},
    portal = {id = "t_portal"},
    trap = {id = "t_trap"},
    display = {weight = "number needed", body = "number needed"},  -- how fighters react to a hit
    action = {name = "clip"},
    actionCell = {name = "clip"},
    behitAction = {action = "clip"},
    OpenDialog = {windowName = "panel needed"},
    OpenLoading = {windowName = "panel needed"},
    UIStoryTalk = {configID = "t_storytalk needed"},  -- an OpenDialog or OpenLoading that opens this panel
    OpenWindow = {WindowName = "panel needed"},
    CloseWindow = {WondowName = "panel needed"},
    MoveToClip = {ConfigID = "t_npc t_monster", DstPos = "needed"},
    SetPositoinClip = {ConfigID = "t_npc t_monster", DstPos = "needed"},
}

mistakes = {}
function Mistake(where, text, ...) mistakes[#mistakes + 1] = where .. ": " .. text:format(...) end
local function Missing(where)
    local isTable = where:find "^t_"  -- there, a word without quotation marks is a variable, which has no value
    Mistake(where, "it is missing or empty%s", isTable and ", or a text without quotation marks" or "")
end

local function Source(name) return "Lua/Config/" .. name .. ".lua" end
local function Sample(name) return load(samples.texts[Source(name)])() end
function Exists(path) return files[path:lower()] end
function Row(name, id) return (_G[name] or {})[math.tointeger(tonumber(id))] end

local listed = {t_MainPanelUI = true}
for _, name in pairs(ConfigData.TableNames) do
    listed[name] = true
    if not texts[Source(name)] then Mistake("tables.lua", "there is no file %s", Source(name)) end
end

-- Nothing is said of tables that can't be read, because the log names them.
local function IsUnreadable(name) return listed[name] and not package.loaded["Lua/Config/" .. name] end

-- The texts in quotation marks in the client's code: the names by which it finds things. Names of classes don't count.
inCode = {}
for _, code in pairs(source) do
    code = code:gsub("%s//[^\n]*", ""):gsub('Name%("%w+"', "")
    for text in code:gmatch '"([^"\n]*)"' do inCode[text] = true end
end

panels = {}  -- true for each panelName
local clips, displays = {}, {}
for path in pairs(files) do
    local clip = path:match "^model/.*/([^/]+)%.asset$"
    if clip and not path:find "^model/motions/" then clips[clip] = true end
end
for _, part in pairs(parts) do
    if part.class == "skill" then displays[part.fields.skillID] = true end
end
for i, row in pairs(t_MainPanelUI) do
    if panels[row.panelName] then Mistake(("t_MainPanelUI[%s]"):format(i), "another row is named %s, too", row.panelName) end
    panels[row.panelName or ""] = true
end

local none = AtlasManager.Instance:GetSprite "ItemIco:Default"
function IsPicture(value)
    local sprite = value:find ":" and AtlasManager.Instance:GetSprite(value)  -- nil without the atlas
    return value == "ItemIco:Default" or sprite and sprite ~= none
end
local named = {
    picture = IsPicture,
    clip = function(value) return clips[value:lower()] end,
    SkillClassDisplayDesc = function(value) return displays[value] end,
    panel = function(value) return panels[value] end,
    number = tonumber,
}
-- Whether it is there, and what to call it otherwise.
local function Find(value, wanted)
    if named[wanted] then return named[wanted](value), wanted .. " " .. value end
    if not wanted:find "%*" then
        return Row(wanted, value) or IsUnreadable(wanted), ("row %s in %s"):format(value, wanted)
    end
    local path = wanted:gsub("%*", (value:gsub("%%", "%%%%")))
    return Exists(path), "file " .. path
end

-- A cell may have several values: a list, or a text with a sign between them.
local function Check(where, cell, wanted)
    local isNamed, between = false, wanted:match "[#,;]"
    local sign = between or "\n"
    for value in (type(cell) == "table" and table.concat(cell, sign) or tostring(cell)):gmatch("[^" .. sign .. "]+") do
        if value ~= "0" then
            isNamed = true
            local found, names = value:find "://" or value:find "^[%[{]", {}  -- a video, or a reference that the log checks
            for name in wanted:gsub("needed", ""):gsub("first", ""):gmatch "[^%s#,;]+" do
                local isThere, called = Find(value, name)
                found, names[#names + 1] = found or isThere, called
            end
            local hint = not value:find "[#,;]" and "" or
                between and ('. Several values need "%s" between them'):format(between) or ". Only one value is possible"
            if not found then Mistake(where, "there is no %s%s", table.concat(names, " or "), hint) end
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
        if not isNamed and wanted:find "needed" then Missing(where .. "." .. pattern) end
    end
end

local function EachRow(name, visit)
    for id, row in pairs(_G[name] or {}) do
        local where = ("%s[%q]"):format(name, id)
        if type(row) == "table" then Guard(where, visit, where, row, id) else Mistake(where, "a row needs braces") end
    end
end

for name, wanted in pairs(columns) do
    EachRow(name, function(where, row) CheckAll(where, row, wanted) end)
end
for _, part in pairs(parts) do
    local where = part.file .. ": " .. part.class
    CheckAll(where, part.fields, fields[""])
    CheckAll(where, part.fields, fields[part.class] or {})
    CheckAll(where, part.fields, fields[part.fields.windowName] or {})
end

-- Cutscenes jump back to a marker while they wait for the player.
local markers = {}
for _, part in pairs(parts) do markers[part.file .. ":" .. (part.fields.markerLabel or "")] = true end
for _, part in pairs(parts) do
    local marker = part.fields.markerToJumpTo
    if marker and not markers[part.file .. ":" .. marker] then
        Mistake(part.file, 'markerToJumpTo: there is no markerLabel "%s"', marker)
    end
    if marker and part.fields.action ~= "3" and part.fields.action ~= "4" then
        Mistake(part.file, 'a %s jumps to the marker "%s" only with "action": 3', part.class, marker)
    end
end

-- While a panel is open, a TimeMachineClip jumps back again and again. When the player closes the panel, the playhead has to
-- jump past that clip.
local function Span(clip)
    local start = tonumber(clip.fields.start) or 0
    return start, start + (tonumber(clip.fields.duration) or 1)
end
local function CheckPanelClip(part)
    local own, first, last = part.fields, Span(part)
    local least, target = first, tonumber(own.timeToJumpTo)
    for _, other in pairs(parts) do
        local start, ending = Span(other)
        local jumpsBack = other.class == "TimeMachineClip" and (other.fields.action == "2" or other.fields.action == "3")
        if other.file == part.file and jumpsBack and start >= first and start < last then least = math.max(least, ending) end
    end
    if own.action == "2" and (target or 0) < least - 0.001 or not own.action and target then
        Mistake(part.file, 'the %s at %g seconds needs "action": 2 and a "timeToJumpTo" of at least %g, or the cutscene never goes on',
                part.class, first, least)
    end
end
for _, part in pairs(parts) do
    if part.class == "OpenDialog" or part.class == "OpenLoading" then CheckPanelClip(part) end
end

-- Returns the words in all places of the text that fit one of the patterns, or all words when there is no pattern.
function Words(text, ...)
    local words = {}
    for _, pattern in ipairs(... and {...} or {".+"}) do
        for place in text:gmatch(pattern) do
            for word in place:gmatch "[%w_]+" do words[word] = true end
        end
    end
    return words
end

-- The client ignores elements and attributes of maps and skills that it doesn't know. They are misspelt, or the author
-- confirms that another program needs them: "<!-- elsewhere: region, boss -->".
local elsewhere = {}
for path, text in pairs(xmls) do elsewhere[path] = Words(text, "<!%-%- *elsewhere:([^\n]*)") end
local function CheckXmlName(part, name, what)
    if inCode[name] or elsewhere[part.file][name] then return end
    Mistake(part.file, "there is no %s %s. If another program needs it, say so in the file: <!-- elsewhere: %s -->", what, name, name)
end
for _, part in pairs(parts) do
    if part.file:find "^Data/%a+/.*%.xml$" then
        if not fields[part.class] then CheckXmlName(part, part.class, "element") end
        for name in pairs(part.fields) do CheckXmlName(part, name, "attribute") end
    end
end

-- ---- the tables as such

-- A "--" in a text in quotation marks begins no comment.
function WithoutComments(text)
    text = text:gsub("\\.", ""):gsub("(([\"'])[^\n]-%2)", function(quoted) return (quoted:gsub("%-%-", "")) end)
    return (text:gsub("%f[-]%-%-%[(=*)%[.-%]%1%]", ""):gsub("%-%-[^\n]*", ""))
end
scripts = {}
for path, text in pairs(texts) do
    -- Writes Open("Bag") as Open "Bag", a=b as a = b, and Get "Button" as Get.Button, because the text names a class.
    local code = WithoutComments(text):gsub("%( *([\"'][%w_]*[\"']) *([,)])", " %1%2"):gsub("([%w_])=([^=])", "%1 = %2")
    scripts[path] = code:gsub(":Get *[\"'](%u[%w_]*)[\"']", ":Get.%1")
end
-- Replaces the texts in quotation marks, which may contain anything, and writes a..b as a .. b, because b is no member of a.
function WithoutTexts(code, by)
    by = by or "0"
    return (code:gsub("%[(=*)%[.-%]%1%]", by):gsub("([\"'])[^\n]-%1", by):gsub("[\"'][^\n]*", ""):gsub("%.%.+", " .. "))
end

-- `%b{}` is everything from a brace to its partner. Lists within a row may have numbers of their own.
local function CheckNumbers(name, code)
    for braces in WithoutTexts(code):gmatch "%b{}" do
        local seen = {}
        for id in braces:sub(2, -2):gsub("%b{}", ""):gmatch "%[(%d+)%]%s*=" do
            if seen[id] then Mistake(("%s[%s]"):format(name, id), "two rows have this number, and only the last one counts") end
            seen[id] = true
        end
    end
end

-- A column that the comment at the top doesn't explain is misspelt, or nobody will know what it is.
local function CheckNames(name, text)
    local head, unknown = "", {}
    for line in text:gmatch "[^\n]*\n" do
        if not line:find "^%-%-" then break end
        head = head .. line:gsub("%d+", "0")
    end
    EachRow(head ~= "" and name, function(where, row)
        for column, cell in pairs(row) do
            if type(column) == "number" then
                Mistake(where, "%s belongs to no column. Are quotation marks missing, or is it a decimal comma?", cell)
            elseif column ~= "id" and column ~= "name" and not unknown[column] and
                not head:find("%f[%w_]" .. column:gsub("%d+", "0") .. "%f[^%w_]") then
                unknown[column] = true
                Mistake(where .. "." .. column,
                        "the comment at the top of the table doesn't explain this column. Is it misspelt?")
            end
        end
    end)
end

-- Returns the sentence in which the head of a samples' table lists the columns that only the server reads.
local function ServerColumns(text)
    local sentence = text:match "Only the server reads (.*)" or ""
    return sentence:gsub("\n%-%-", ""):gsub("%b()", ""):match "[^.:]*"
end

-- Compares a row with those of the samples: a value of another type is a mistake, and so is a missing one if all samples
-- have it, unless only the server reads it.
local described = {number = "a number, without quotation marks", string = "a text in quotation marks",
                   boolean = "true or false, without quotation marks", table = "a list in braces"}
local function Compare(where, row, samples, serverColumns)
    local types, counts, total = {}, {}, 0
    for _, sample in pairs(samples) do
        total = total + 1
        for column, cell in pairs(sample) do
            types[column], counts[column] = type(cell), (counts[column] or 0) + 1
        end
    end
    for column, wanted in pairs(types) do
        local own = type(row[column])
        if own ~= wanted and own ~= "nil" then Mistake(where .. "." .. column, "it has to be %s", described[wanted]) end
        -- Of columns such as vmesh1 and vmesh2, a row may need only one.
        local isNeeded = counts[column] == total and not column:find "%d" and
                         not serverColumns:find("%f[%w_]" .. column .. "%f[^%w_]")
        if own == "nil" and isNeeded then Missing(where .. "." .. column) end
    end
end

local function CheckSize(where, size)
    if (tonumber(size) or 0) <= 0 then Mistake(where, "%s is no size, so nobody would see it. 1 is the normal size", size) end
end
EachRow("t_buff", function(where, row)
    if row.action_type == 1 then CheckSize(where .. ".buff_param", row.buff_param) end
end)

for path, text in pairs(texts) do
    local name = path:match "^Lua/Config/([^/]+)%.lua$"
    if name then CheckNumbers(name, scripts[path]) end
    if listed[name] then
        CheckNames(name, text)
        local sample = samples.texts[path] and Sample(name) or {}
        local serverColumns = ServerColumns(samples.texts[path] or "")
        EachRow(name, function(where, row, id)
            Compare(where, row, sample, serverColumns)
            if row.id and row.id ~= id then Mistake(where .. ".id", "it is %q, but the row has the number %q", row.id, id) end
            for column, cell in pairs(row) do
                if tostring(column):find "^scale_?[xyzXYZ]?1?$" then CheckSize(where .. "." .. column, cell) end
            end
        end)
    elseif name and name:find "^t_" then
        Mistake("tables.lua", "%s isn't in the list", name)
    end
end

-- A settings file is like a single row.
for name, settings in pairs {CommonSetting = CommonSetting.Instance, UpSetting = UpSetting.Instance} do
    local path, sample, own = "Data/" .. name .. ".text", {}, {}
    for name, value in samples.texts[path]:gmatch "\n([%w_]+) = ([^\n]*)" do
        local text = settings:GetStringValue(name)
        sample[name], own[name] = tonumber(value) or value, tonumber(text) or text ~= "" and text or nil
    end
    Compare(path, own, {sample}, "")
end
if UpSetting.Instance:GetStringValue "RootUrl":find "[^/]$" then
    Mistake("Data/UpSetting.text.RootUrl", 'it has to end in "/"')
end

-- ---- what the client finds by its name or number

-- Panels that only some games need, with the component or the type of map (t_map) that uses them.
local openers = {UIArenaFight = 9, UIArenaSuccess = 9, UIArenaFail = 9, UIRule = "ButtonRule", VRN_UIGM = "VRN_UIGM"}
local isUsed = {}
for _, part in pairs(parts) do isUsed[part.class] = true end
EachRow("t_map", function(_, row) isUsed[row.type or 0] = true end)

local ofPanels = {}
for _, row in pairs(Sample "t_MainPanelUI") do
    ofPanels[row.templatePath] = true
    local opener = openers[row.panelName]
    if inCode[row.panelName] and not panels[row.panelName] and (not opener or isUsed[opener]) then
        Mistake("t_MainPanelUI", "the client needs the panel %s", row.panelName)
    end
end
-- The code names a file by its path, also in two parts, or a scene by its name alone. The sound or picture in such a file
-- may have another format than in the samples.
local ofOtherFiles = {mp3 = true, png = true, svg = true, glb = true}
for key, path in pairs(samples.files) do
    local bare = path:gsub("%.%w+$", "")
    local folder, name = bare:match "(.*/)(.*)"
    local isNamed = inCode[path] or inCode[bare] or inCode[name] and (inCode[folder] or path:find "%.scene$")
    local isOptional = ofPanels[bare] or ofOtherFiles[path:match "%w+$"] or path == "UI/game.asset"
    if isNamed and not isOptional and not files[key] then Mistake(path, "the client needs this file") end
end
for _, name in ipairs {"t_camp", "t_consts"} do
    for id in pairs(not IsUnreadable(name) and Sample(name) or {}) do
        if not Row(name, id) then Mistake(name, "the client needs the row %s", id) end
    end
end

local function Placeholders(text)
    local found = {}
    for name in text:gmatch "{%d+}" do found[name] = true end
    return found
end
-- Compares texts with those of the samples. `explained` has further placeholders that some of them may use.
local function CompareTexts(file, own, samples, explained)
    for id, sample in pairs(next(own) and samples or {}) do
        local where, text, known = ("%s[%s]"):format(file, id), tostring(own[id] or ""), Placeholders(sample)
        if text == "" then Mistake(where, "the client needs this text") end
        for name in pairs(Placeholders(text)) do
            if not known[name] and not (explained[id] or {})[name] then
                Mistake(where, "the client puts nothing in the place of %s", name)
            end
        end
        if text ~= "" and sample:find "^%w+:%w+$" and not IsPicture(text) then
            Mistake(where, "there is no picture %s", text)
        end
    end
end
local comments, explained = "", {}
for line in samples.texts["Lua/Config/documents.lua"]:gmatch "%-%-([^\n]*)" do comments = comments .. line end
for sentence in comments:gmatch "[^.]+" do
    for id in sentence:gmatch "%d%d%d%d" do explained[tonumber(id)] = Placeholders(sentence) end
end
CompareTexts("documents", Read "Lua/Config/documents", Sample "documents", explained)
CompareTexts("Data/InterfaceTexts.json", phrases, samples.phrases, {})

-- ---- what is needed besides what a column names

-- The clips that a model needs for its casts.
local function CheckClip(where, model, clip)
    if not model or not model.skl or not clip or clip == "" then return end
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
-- The skills that bosses cast. Others may follow one of them, so they count, too.
local ofBosses = {}
local function AddSkills(ids)
    for id in tostring(ids):gmatch "%d+" do ofBosses[tonumber(id)] = true end
end
for _, part in pairs(parts) do
    for name, id in pairs(part.file:find "^Data/skill/" and part.fields or {}) do
        if name == "skillId" or name == "dstSkillID" or name == "composeSkillID" then AddSkills(id) end
    end
end
EachRow("t_monster", function(where, row)
    if row.hp == 0 then Mistake(where .. ".hp", "nobody can kill a monster without health") end
    local skills, model = ("%s,%s"):format(row.default_skill_id, row.skill_id), Row("t_model", row.modelId)
    CheckCasts(where, model, skills)
    if (row.hpCount or 0) < 1 then return end
    AddSkills(skills)
    for id in tostring(row.condition_skills):gmatch "%d+" do AddSkills((Row("t_monsterskill", id) or {}).skill_id) end
    if model and (model.head_icon or "") == "" then
        Mistake(("t_model[%s].head_icon"):format(row.modelId), "%s is a boss and needs a picture beside its health bar", where)
    end
end)
local marked = {}  -- the rows of t_skillaction with which a boss can mark the ground
EachRow("t_skill", function(_, skill, id)
    if ofBosses[id] then marked[tonumber(skill.skill_action) or 0] = true end
end)
EachRow("t_skillaction", function(where, row, id)
    if next(t_monster or {}) and (row.skillWarning or 0) > 0 and not marked[id] then
        Mistake(where .. ".skillWarning", "only bosses mark the ground, and none has this skill. hpCount = 1 in t_monster makes a boss")
    end
end)
local professions = #(t_playerinfo or {})
EachRow("t_hero", function(where, row)
    local models = 0
    for model in tostring(row.model):gmatch "%d+" do
        models = models + 1
        CheckCasts(where, Row("t_model", model), row.skill)
    end
    if models < professions then
        Mistake(where .. ".model", 'each of the %s professions needs a model, with "#" between them', professions)
    end
end)
EachRow("t_animation", function(where, row)  -- without all of these, a script starts the cutscene
    local isOfTable = row.sceneid or row.questid or row.monsterid or row.dungeonid
    if isOfTable and not (row.scene or row.quest or row.monster or row.dungeontype) then
        Mistake(where, "it never starts. It needs scene, quest, monster or dungeontype")
    end
end)
EachRow("t_funcopen", function(where, row)
    if not row.defaultOpen and not row.hint then Mistake(where .. ".hint", "players learn nothing when the feature opens") end
end)
EachRow("t_model", function(where, row)
    local fights = row.type == 2 or row.type == 3
    local clips = {"stand", fights and "hit001", fights and "die001", row.san_walk}
    for _, clip in ipairs(row.type ~= 0 and clips or {}) do CheckClip(where, row, clip) end
end)

-- What the kinds of quests ask for. Other kinds need no goals. The client finds a quest by its number alone, so the tables
-- must not share one.
local monsters, quests = "t_monster , first", {}
local goals = {[2] = monsters, [3] = monsters, [4] = "t_collect , first", [10] = monsters, [13] = monsters}
for _, name in ipairs {"t_maintask", "t_dailytask"} do
    EachRow(name, function(where, row, id)
        if quests[id] then Mistake(where, "%s has this number, too", quests[id]) end
        quests[id] = where
        local form, example, wanted = "^%d+,[1-9]%d*$", "2001,4", goals[row.kind or 2]
        if row.kind == 14 then form, example = "^%d+$", "1" end
        if (wanted or row.kind == 14) and not tostring(row.questGoals):find(form) then
            Mistake(where .. ".questGoals", 'with this kind, it has to look like "%s"', example)
        elseif wanted then
            Check(where .. ".questGoals", row.questGoals, wanted)
        end
    end)
end
EachRow("t_maintask", function(_, row)
    local npc = Row("t_npc", row.finishNpc)
    if npc and npc.open_dialog == 0 then
        Mistake(("t_npc[%s].open_dialog"):format(row.finishNpc), "it has to be 1, because the character is the finishNpc of a quest")
    end
end)
for _, name in ipairs {"t_maintask", "t_collect"} do
    EachRow(name, function(where, row)
        for id, count in pairs(type(row.items) == "table" and row.items or {}) do
            local isItem = math.type(id) == "integer" and (Row("t_item", id) or Row("t_equip", id))
            if not isItem or math.type(count) ~= "integer" or count < 1 then
                Mistake(where .. ".items", "there is no item %s, or its number is missing. Two potions are {[10001] = 2}", id)
            end
        end
    end)
end
local toActivity = {targetActivity = "t_activity needed"}
local leads = {[1] = {targetMap = "t_map needed"}, [3] = toActivity, [8] = toActivity}  -- by the type of the portal
EachRow("t_portal", function(where, row) CheckAll(where, row, leads[row.type] or {}) end)
-- A walk ends at the corner of the goal's cell, up to 1.5 m from the goal.
for name, nearest in pairs {t_skill = {min_dis = 1.5}, t_collect = {distance = 2}} do
    local column, least = next(nearest)
    EachRow(name, function(where, row)
        if (tonumber(row[column]) or least) < least then
            Mistake(where .. "." .. column, "players can't go that near to everything. Use at least %s", least)
        end
    end)
end

-- Equipment that players see on one profession, but not on another. With 0, the author says that there is no such model.
local function CheckGear(name, vmesh, profession)
    EachRow(name, function(where, row)
        for column in pairs(row) do
            if not row[vmesh] and column:find "^vmesh%d$" then
                return Mistake(where .. "." .. vmesh, "%s needs a model, too, or 0 if this profession never wears it", profession)
            end
        end
    end)
end

-- The equipment and the skills of players. Other players' casts show simpler effects.
EachRow("t_playerinfo", function(where, info, profession)
    local vmesh = "vmesh" .. profession
    CheckGear("t_equip", vmesh, info.name)
    CheckGear("t_fashion", vmesh, info.name)
    for _, column in ipairs {"dress", "arm"} do
        local row = Row("t_equip", info[column])
        if row and (row[vmesh] or 0) == 0 then
            Mistake(where .. "." .. column, "t_equip[%s] has no %s, the model for this profession", info[column], vmesh)
        end
    end
    local model, own = Row("t_model", (Row("t_equip", info.dress) or {})[vmesh]), {}
    for _, id in ipairs(info.attacks) do own[id] = true end
    for _, group in ipairs(info.groups) do own[group] = true end
    EachRow("t_skill", function(_, skill, id)
        if not own[id] and not own[skill.group_id] then return end
        CheckCasts(("t_playerinfo[%s]"):format(profession), model, id)
        local action = Row("t_skillaction", skill.skill_action) or {}
        for _, effect in ipairs {action.skilleffect or "", action.skilleffect2 or ""} do
            if Exists(effect .. ".sceneobject") and not Exists(effect .. "_S.sceneobject") then
                Mistake(("t_skillaction[%s]"):format(id), "other players need a simpler effect, %s_S.sceneobject", effect)
            end
        end
    end)
end)
