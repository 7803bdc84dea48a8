-- Texts by number; {0}, {1} … are filled in.
return {
    [1] = "Notice",
    [2] = "OK",
    [3] = "Cancel",
    [1101] = "The connection can't be resumed. Please log in again.",
    [1102] = "The connection to the server is lost, code: ",
    [1103] = "The login has expired. Please log in again.",
    [1104] = "Leave the game?",
    [1109] = "Enter {0}?",
    [1303] = "You are there already",
    [1304] = "Level {0} is needed",
    [1305] = "Realm level {0} is needed",
    [1801] = "The list of bounties can be refreshed again",
    [1414] = "Too far away, by {0} m",
}
