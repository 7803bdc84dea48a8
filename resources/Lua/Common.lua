-- Services that the client's native part asks for by name.
Common = {}

local documents = Read "Lua/Config/documents"

-- The text of a document; the parameters, separated by "&", fill its placeholders {0}, {1}, ... Without any, the
-- caller fills them.
function Common.GetDoc(id, param)
    local text = documents[id]
    if not text then return "doc_" .. id .. "_" .. (param or "") end
    if not param or param == "" then return text end
    local values = {}
    for value in ((param or "") .. "&"):gmatch("(.-)&") do values[#values + 1] = value end
    return (text:gsub("{(%d+)}", function(index) return values[tonumber(index) + 1] end))
end

-- What shows while a model is still being downloaded: for a weapon, a wing, a mount, and for whoever walks.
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

-- 12345 -> "1.2万"
function Common.PowerToText(value)
    if value < 10000 then return string.format("%d", math.floor(value)) end
    if value < 100000000 then return string.format("%.1f万", math.floor(value / 1000) / 10) end
    return string.format("%.1f亿", math.floor(value / 10000000) / 10)
end

-- A question; without a caption for `cancel` it is a notice with one button.
function Common.ShowTipDlg(title, text, onOk, onCancel, ok, cancel)
    print(text)
    local dialog = MainPanelMgr.Instance:ShowDialog "UICommonTk"
    if dialog then dialog:GetEnvTable().logic:Ask(title, text, onOk, onCancel, ok, cancel) end
end

function Common.ShowTipSinginDlg(title, text, onOk)
    Common.ShowTipDlg(title, text, onOk)
end

-- Into the picture.
local function Show(text)
    local panels = MainPanelMgr.Instance
    local hint = panels:IsShow "UIHint" and panels:GetDialog "UIHint" or panels:ShowDialog "UIHint"
    if hint then hint:GetEnvTable().logic:Say(text) end
end

-- Each time it is asked for. The console tells the same one, again and again, every few seconds.
local lastTip, tipTime = nil, 0
function Common.ShowTips(text)
    if text ~= lastTip or Clock.realTime > tipTime + 5 then
        lastTip, tipTime = text, Clock.realTime
        print(text)
    end
    Show(text)
end

-- Texts of the chat and names, without what only a panel shows. Nothing that is left makes a tag again.
function Common.PlainText(text)
    local plain = text:gsub("<[^<>]*>", "")
    return plain:find "<[^<>]*>" and plain:gsub("[<>]", "") or plain
end

-- A banner over everything else.
function Common.ShowNotice(text)
    print(Common.PlainText(text))
    Show(Common.PlainText(text))
end

-- The templates that hold the curves of panels' animations.
local animations = {[1] = "UI/Templates/Animation/Popup", [20] = "UI/Templates/Animation/SlideIn"}
function GetAnimationCfg(kind)
    return animations[kind] or ""
end
