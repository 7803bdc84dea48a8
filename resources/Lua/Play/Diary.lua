-- The story of the player. `lines` holds it as rich text, the latest line last. Each line is also printed.
--   Tell(line)                  adds a line
--   TellFeat(line)              adds a line about something that may bring experience
--   TellFallen(name)            the same for a dead monster
--   Gain(experience)            adds the gain to the line of the feat
--   TellAfter(line)             adds a line that has to follow a feat, even if its event comes before the feat's
-- The server reports a feat and its gain in separate messages, in any order. The diary collects both for a moment, and
-- writes all other lines of this time after them: "A boar dies (50 experience)", then "Level 2".
local Diary = {lines = {}}
local most, moment = 200, 0.3
local due, feats, fallen, experience, later

function Diary.Reset()
    Diary.lines, due, feats, fallen, experience, later = {}, nil, {}, {}, 0, {}
end
Diary.Reset()

local function Write(line)
    print(Common.PlainText(line))
    table.insert(Diary.lines, line)
    if #Diary.lines > most then table.remove(Diary.lines, 1) end
end

function Diary.Tell(line)
    if due then table.insert(later, line) else Write(line) end
end

local function Wait() due = due or Clock.now + moment end

function Diary.TellAfter(line)
    Wait()
    Diary.Tell(line)
end

function Diary.TellFeat(line)
    Wait()
    table.insert(feats, line)
end
function Diary.TellFallen(name)
    Wait()
    table.insert(fallen, name)
end
function Diary.Gain(amount)
    Wait()
    experience = experience + amount
end

-- Adds the article: "a boar", "an iron sword". Names with a capital letter need none.
function Diary.WithArticle(name)
    if name:find "^%u" then return name end
    return (name:find "^[aeiou]" and "an " or "a ") .. name
end

-- Counts equal names: "A boar and 2 grey wolves".
local function Several(names)
    local counts, parts = {}, {}
    for _, name in ipairs(names) do
        if not counts[name] then table.insert(parts, name) end
        counts[name] = (counts[name] or 0) + 1
    end
    for i, name in ipairs(parts) do
        local plural = name:match "wolf$" and name:gsub("f$", "ves") or name .. "s"
        parts[i] = counts[name] == 1 and Diary.WithArticle(name) or counts[name] .. " " .. plural
    end
    return (table.concat(parts, " and "):gsub("^%l", string.upper))
end

local function WriteFeats()
    if #fallen > 0 then table.insert(feats, 1, Several(fallen) .. (#fallen == 1 and " dies" or " die")) end
    local gain = math.floor(experience)
    if gain > 0 then
        feats[#feats] = #feats > 0 and string.format("%s (%d experience)", feats[#feats], gain)
        if #feats == 0 then feats = {"Gains " .. gain .. " experience"} end
    end
    for _, line in ipairs(feats) do Write(line) end
    feats, fallen, experience = {}, {}, 0
end

-- `Leave` is called when the player leaves a map, `Arrive` on the next one. Lines that are added in between belong to
-- the new map, so they are written after the line that `Arrive` adds.
function Diary.Leave()
    WriteFeats()
    due = math.huge
end
function Diary.Arrive(line)
    Write(line)
    due = 0
end

function Diary.Update()
    if not due or Clock.now < due then return end
    WriteFeats()
    for _, line in ipairs(later) do Write(line) end
    due, later = nil, {}
end

return Diary
