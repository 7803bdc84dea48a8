-- Functions that native code calls by name.
Common = {}

-- Returns a text of Lua/Config/documents. The parameters, separated by "&", replace its placeholders {0}, {1}, ...
-- Without parameters the placeholders stay, and the caller replaces them.
function Common.GetDoc(id, param)
    local text = Read "Lua/Config/documents"[id]
    if not text then return "doc_" .. id .. "_" .. (param or "") end
    if not param or param == "" then return text end
    local values = {}
    for value in ((param or "") .. "&"):gmatch("(.-)&") do values[#values + 1] = value end
    return (text:gsub("{(%d+)}", function(index) return values[tonumber(index) + 1] end))
end

-- The models (t_model) to show while the real one is missing, for example because it is still being downloaded: for a
-- weapon, a wing and a mount. Everything else uses model 101.
local standIns = {[9] = 4201, [10] = 4401, [11] = 4301}
function Common.GetDefaultModelId(actorType)
    return standIns[actorType] or 101
end

function Common.GetDefaultModelPath(actorType)
    return "Model/default/default_" .. actorType
end

function Common.GetDebugTraceback()
    return debug.traceback()
end

-- Shortens a player's power: 12345 becomes "1.2万" (万 stands for 10,000, 亿 for 100 million).
function Common.PowerToText(value)
    if value < 10000 then return string.format("%d", math.floor(value)) end
    if value < 100000000 then return string.format("%.1f万", math.floor(value / 1000) / 10) end
    return string.format("%.1f亿", math.floor(value / 10000000) / 10)
end

-- Opens a dialog with a question. `ok` and `cancel` are the captions of its buttons. Without `cancel` it is a notice
-- with one button. Taps beside it reach what is there, because the player may be fighting when it appears. With
-- `holdsTaps` they do nothing: use it when the player's own tap leads to the question.
function Common.ShowTipDlg(title, text, onOk, onCancel, ok, cancel, holdsTaps)
    print(text)
    local dialog = MainPanelMgr.Instance:ShowDialog "UICommonTk"
    if dialog then dialog:GetEnvTable().logic:Ask(title, text, onOk, onCancel, ok, cancel, holdsTaps) end
end

function Common.ShowTipSinginDlg(title, text, onOk)
    Common.ShowTipDlg(title, text, onOk)
end

-- Shows a tip, without printing it.
function Common.ShowHint(text)
    local panels = MainPanelMgr.Instance
    local hint = panels:IsShow "UIHint" and panels:GetDialog "UIHint" or panels:ShowDialog "UIHint"
    if hint then hint:GetEnvTable().logic:Say(text) end
end

-- Shows a tip each time. A tip that repeats within 5 seconds is printed only once.
local lastTip, tipTime = nil, 0
function Common.ShowTips(text)
    text = Common.PlainText(text)
    if text ~= lastTip or Clock.realTime > tipTime + 5 then
        lastTip, tipTime = text, Clock.realTime
        print(text)
    end
    -- Native code reports each failed attempt to connect, in words for developers. Players read only what it means.
    Common.ShowHint(ModelManager.Connection:IsMissing() and Common.GetDoc(1105) or text)
end

-- Shows a text in a panel with a strip (UI/Templates/Parts/Strip).
function Common.ShowOnStrip(ui, text)
    ui.Note.text = text
    ui.Strip.node.size = Vector2(ui.Strip.node.size.x, math.max(52, ui.Note.preferredHeight + 16))
end

-- Removes the tags of rich text, for example from names and chat messages. Other words in angle brackets lose only the
-- brackets: "<Boss> The <b>wolf</b>" becomes "Boss The wolf". One pattern for the tag and its word would be shorter, but
-- takes seconds for a "<" with thousands of letters after it, and players choose these texts.
local tags = {color = true, size = true, b = true, i = true, material = true, href = true, image = true}
function Common.PlainText(text)
    local plain = tostring(text):gsub("<[^<>]*>", function(tag)
        local word, rest = tag:match "^</?(%a+)(.*)>"
        return tags[word] and (rest == "" or rest:find "=") and "" or nil
    end)
    return plain:find "<[^<>]*>" and plain:gsub("[<>]", "") or plain
end

-- Returns the script of the main panel (Lua/Main/UIMain), or nil while another panel covers the main panel.
function Common.MainPanel()
    local panels = MainPanelMgr.Instance
    return panels:IsShow "UIMain" and panels:GetPanel "UIMain":GetEnvTable().logic or nil
end

-- The templates with the animation curves of panels. The keys are numbers that native code passes.
local animations = {[1] = "UI/Templates/Animation/Popup", [20] = "UI/Templates/Animation/SlideIn"}
function GetAnimationCfg(kind)
    return animations[kind] or ""
end
