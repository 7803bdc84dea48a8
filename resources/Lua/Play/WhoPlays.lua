-- The sample player plays until somebody touches the screen, and goes on a minute after the last touch.
local WhoPlays = {}
local patience, warning = 60, 15  -- seconds

-- Returns whether it is the sample player's turn. Games without it (Lua/ModelManager) wait for the player.
function WhoPlays.Sample() return ModelManager.AutoPlay ~= nil and Input.idle >= patience end

-- Says on the main panel that the sample player plays, or soon will, and how to change that.
function WhoPlays.Tell()
    local main, left = Common.MainPanel(), patience - Input.idle
    if not main then return end
    main.ui.WhoPlays.text = left <= 0 and "The sample player plays.\nTouch the screen to play yourself." or
        left <= warning and "The sample player goes on in " .. math.ceil(left) .. " s.\nTouch the screen to stay in control." or
        ""
end

return WhoPlays
