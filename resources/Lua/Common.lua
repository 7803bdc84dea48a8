-- Services that the client's native part asks for by name.
Common = {}

local documents = require "Lua/Config/documents"

-- The text of a document; the parameters, separated by "&", fill its placeholders {0}, {1}, ...
function Common.GetDoc(id, param)
    local text = documents[id]
    if not text then return "doc_" .. id .. "_" .. (param or "") end
    local values = {}
    for value in ((param or "") .. "&"):gmatch("(.-)&") do values[#values + 1] = value end
    return (text:gsub("{(%d+)}", function(index) return values[tonumber(index) + 1] end))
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

-- Dialogs. Nobody sits before this screen: a notice, with one button, is read and closed.
function Common.ShowTipDlg(title, text, onOk, onCancel, ok, cancel)
    print(text)
    if onOk and (cancel or "") == "" then onOk() end
end

function Common.ShowTipSinginDlg(title, text, onOk)
    print(text)
    if onOk then onOk() end
end

function Common.ShowTips(text)
    print(text)
end

-- Texts of the chat, without what only a panel shows.
function Common.PlainText(text)
    return (text:gsub("<.->", ""))
end

-- A banner over everything else.
function Common.ShowNotice(text)
    print(Common.PlainText(text))
end
