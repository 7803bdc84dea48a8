-- Sounds and music. The client plays 200005 and those from 900000 on by itself, so never change their ids. Other tables
-- name the rest.
--   triggerRatio  the chance that the sound is heard, in percent
--   filesNum      the number of files. If there are several, the client chooses one at random each time
--   fileName_0    the first file, without ".sound". The others are fileName_1, fileName_2 and so on
--   VolumeSize    the volume of sounds in panels: 0 is silent, 10000 the full volume
-- Each row below is Sound(id, file in the folder Sound).
local function Sound(id, file)
    return {id = id, triggerRatio = 100, filesNum = 1, fileName_0 = "Sound/" .. file, VolumeSize = 10000}
end

return {
    [100001] = Sound(100001, "hit"),
    [110001] = Sound(110001, "qingyun"),  -- music
    [110002] = Sound(110002, "ridge"),
    [200005] = Sound(200005, "steps"),
    [200101] = Sound(200101, "deer"),
    [200102] = Sound(200102, "hooves"),
    [900000] = Sound(900000, "click"),
    [900003] = Sound(900003, "click"),
    [900007] = Sound(900007, "level"),
    [900009] = Sound(900009, "mount"),
    [900010] = Sound(900010, "mount"),
    [900011] = Sound(900011, "wear"),
    [900014] = Sound(900014, "wear"),
    [900028] = Sound(900028, "change"),
    [900034] = Sound(900034, "change"),
}
