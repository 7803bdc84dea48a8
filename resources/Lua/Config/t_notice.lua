-- Messages from the server to all players.
--   text     what it says; {1}, {2} … are filled in
--   pos      where it shows. Each digit counts: 1 or 2 as a banner, 4 in the chat, 5 as a tip. "14" is both
--   channel  the channel of the chat
return {
    [1] = {id = 1, text = "{1} has reached level {2}", channel = 1, pos = "14"},
}
