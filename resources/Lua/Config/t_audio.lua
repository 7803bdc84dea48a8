-- Sounds and music. The client plays 200005 and those from 900000 on by itself, so never change their ids. Other tables and
-- Lua/Main/Sounds name the rest.
--   triggerRatio  the chance that the sound is heard, in percent
--   filesNum      the number of files. If there are several, the client chooses one at random each time: a sound that
--                 comes often gets on one's nerves when it is always the same
--   fileName_0    the first file, without ".sound". The others are fileName_1, fileName_2 and so on
--   VolumeSize    the volume of sounds in panels: 0 is silent, 10000 the full volume
-- Each row below is Sound(id, files in the folder Sound).
local function Sound(id, ...)
    local row = {id = id, triggerRatio = 100, filesNum = select("#", ...), VolumeSize = 10000}
    for i, file in ipairs {...} do row["fileName_" .. i - 1] = "Sound/" .. file end
    return row
end

local sounds = {
    -- Blows: on players, on beasts, and on people with armour
    [100001] = Sound(100001, "hit1", "hit2", "hit3", "pain1", "pain2", "pain3"),
    [100002] = Sound(100002, "hit1", "hit2", "hit3", "hit4"),
    [100003] = Sound(100003, "clash1", "clash2", "clash3"),
    -- Casts
    [100101] = Sound(100101, "swing1", "swing2", "swing3"),
    [100102] = Sound(100102, "bite1", "bite2", "bite3"),
    [100103] = Sound(100103, "whirl"),
    [100104] = Sound(100104, "charge"),
    [100105] = Sound(100105, "light"),
    [100106] = Sound(100106, "roar"),
    [100107] = Sound(100107, "quake"),
    [100108] = Sound(100108, "thunder"),
    [100109] = Sound(100109, "smoke"),
    [100110] = Sound(100110, "howl"),
    -- Music
    [110001] = Sound(110001, "qingyun"),
    [110002] = Sound(110002, "ridge"),
    [110003] = Sound(110003, "danger"),
    [110004] = Sound(110004, "fair"),
    [200005] = Sound(200005, "steps"),
    [200101] = Sound(200101, "breath1", "breath2"),
    [200102] = Sound(200102, "hooves"),
    -- What happens to the player (Lua/Main/Sounds)
    [300001] = Sound(300001, "accept"),
    [300002] = Sound(300002, "ready"),
    [300003] = Sound(300003, "reward"),
    [300004] = Sound(300004, "pick"),
    [300005] = Sound(300005, "drink"),
    [300006] = Sound(300006, "gather"),
    [300007] = Sound(300007, "victory"),
    [300008] = Sound(300008, "defeat"),
    [300009] = Sound(300009, "letter"),
    [300010] = Sound(300010, "count"),
    [300011] = Sound(300011, "begin"),
    [900000] = Sound(900000, "click"),
    [900003] = Sound(900003, "click"),
    [900007] = Sound(900007, "level"),
    [900009] = Sound(900009, "mount"),
    [900010] = Sound(900010, "mount"),
    [900011] = Sound(900011, "wear"),
    [900014] = Sound(900014, "coins"),
    [900028] = Sound(900028, "power"),
    [900034] = Sound(900034, "change"),
    -- The player leaves a map, and arrives on another one
    [970010] = Sound(970010, "leave"),
    [970011] = Sound(970011, "arrive"),
}
sounds[100102].triggerRatio = 60  -- a pack of wolves bites often
return sounds
