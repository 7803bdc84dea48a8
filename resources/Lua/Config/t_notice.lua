-- pos: where it shows, each digit for itself: 1 and 2 as a banner, 4 as a line of the channel, 5 as a tip.
return {
    [1] = {id = 1, text = "{1} has reached level {2}", channel = 1, pos = "14"},
}
