-- What has happened to the player, as rich text, the latest line last. Each line also goes to the console.
local Diary = {lines = {}}
local most = 200

function Diary.Tell(line)
    print(Common.PlainText(line))
    table.insert(Diary.lines, line)
    if #Diary.lines > most then table.remove(Diary.lines, 1) end
end

return Diary
