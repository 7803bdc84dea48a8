-- What a login panel waits for, one thing at a time: `step(panel)` comes after the seconds, unless something else is
-- awaited or the panel is hidden by then.
return function(panel, seconds, step)
    local turn = {}
    panel.turn = turn
    panel:After(seconds, function()
        if panel.turn == turn then step(panel) end
    end)
end
