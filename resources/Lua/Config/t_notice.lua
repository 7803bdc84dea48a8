-- Announcements of the server to all players.
--   text     the announcement. The server fills in {1}, {2} …
--   pos      where it shows, each digit is a place: 1 or 2 a banner, 4 the chat, 5 a tip. "14" shows a banner and a
--            line in the chat
--   channel  the channel of the chat: 1 system, 2 world, 3 the map, 4 the camp, 5 the guild, 6 the team
-- The row 10000 is for announcements that operators write, such as "The server closes in 5 minutes". The server sends their
-- whole text.
return {
    [1] = {id = 1, text = "{1} has reached level {2}", channel = 1, pos = "4"},
    [2] = {id = 2, text = "This team has no free seat", channel = 1, pos = "5"},
    [3] = {id = 3, text = "{1} doesn't join your team", channel = 1, pos = "5"},
    [10000] = {id = 10000, text = "", channel = 1, pos = "14"},
}
