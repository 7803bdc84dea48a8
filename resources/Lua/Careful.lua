-- A script that fails costs what stands in it, and nothing else: the log tells of it, and the rest goes on.
--   Read "Lua/Play/Talk"     what the file returns. One that can't be read, or returns nothing, is told of once, and
--                            counts as empty
--   Run "Lua/Greeting"       a file that returns nothing, and by right
--   Need "Lua/Connection"    like Read, but a file that can't be read, or returns nothing, is an error for the caller
--   Guard(what, f, ...)      calls f(...) and gives what it returns; nothing after an error
function Guard(what, f, ...)
    local function Tell(fault)
        if tostring(fault):find "^table: " then  -- its address would be another one each time
            fault = (debug.traceback("", 2):match "[^\n\t]+:%d+: " or "") .. "an error that is a table"
        end
        LogMgr.WriteLog(what .. ": " .. tostring(fault), LogMgr.LOG_TYPE.ERROR_LOG)
    end
    return select(2, xpcall(f, Tell, ...))
end

function Run(file)
    return Guard(file .. " can't be read", require, file)
end

function Need(file)
    local content = require(file)
    if content ~= true then return content end
    package.loaded[file] = nil  -- a fixed version may be downloaded before the next try
    error(file .. " returns nothing", 0)
end

local unreadable = {}
function Read(file)
    if unreadable[file] then return unreadable[file] end
    local content = Guard(file .. " can't be read", Need, file)
    if content == nil then unreadable[file] = {} end
    return unreadable[file] or content
end

-- The next Read reads it anew.
function Forget(file)
    package.loaded[file], unreadable[file] = nil, nil
end

-- Newer or whole files have come.
function ForgetUnreadable()
    for file in pairs(unreadable) do Forget(file) end
end
