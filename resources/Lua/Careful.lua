-- A script that fails costs what stands in it, and nothing else: the log tells of it, and the rest goes on.
--   Read "Lua/Play/Talk"     what the file returns. One that can't be read is told of once, and counts as empty
--   Guard(what, f, ...)      calls f(...) and gives what it returns; nothing after an error
function Guard(what, f, ...)
    local function Tell(fault)
        LogMgr.WriteLog(what .. ": " .. tostring(fault), LogMgr.LOG_TYPE.ERROR_LOG)
    end
    return select(2, xpcall(f, Tell, ...))
end

local unreadable = {}
function Read(file)
    if unreadable[file] then return unreadable[file] end
    local content = Guard(file .. " can't be read", require, file)
    if content == nil then unreadable[file] = {} end
    return content or unreadable[file]
end

-- The next Read reads it anew.
function Forget(file)
    package.loaded[file], unreadable[file] = nil, nil
end
