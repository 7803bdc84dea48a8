-- Functions that run scripts safely: an error in one script is logged, and the others go on.
--   Read "Lua/Play/Talk"     returns the file's result. When the file fails or returns nothing, it logs that once and
--                            returns an empty table
--   Run "Lua/Greeting"       runs a file once; it needn't return anything
--   Need "Lua/Connection"    like Read, but raises an error when the file fails or returns nothing
--   Guard(what, f, ...)      calls f(...) and returns what f returns. Logs an error with `what` before it, and then
--                            returns nil
function Guard(what, f, ...)
    local function Tell(fault)
        if tostring(fault):find "^table: " then  -- logged without its address, which differs each time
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
    local kind = type(content)
    if kind == "table" or kind == "function" then return content end
    package.loaded[file] = nil  -- allows another attempt: a corrected file may be downloaded by then
    error(file .. " returns " .. (content == true and "nothing" or "a " .. kind), 0)
end

local unreadable = {}
function Read(file)
    if unreadable[file] then return unreadable[file] end
    local content = Guard(file .. " can't be read", Need, file)
    if content == nil then unreadable[file] = {} end
    return unreadable[file] or content
end

-- Makes the next `Read` load the file again.
function Forget(file)
    package.loaded[file], unreadable[file] = nil, nil
end

-- Called after an update, which may have replaced damaged or faulty files.
function ForgetUnreadable()
    for file in pairs(unreadable) do Forget(file) end
end
