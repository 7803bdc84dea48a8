-- Await(panel, seconds, step) calls `step(panel)` after the seconds. A newer call for the same panel replaces it, and
-- hiding the panel cancels it.
return function(panel, seconds, step)
    local turn = {}
    panel.turn = turn
    panel:After(seconds, function()
        if panel.turn == turn then step(panel) end
    end)
end
