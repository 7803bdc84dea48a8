-- The button that ends a cutscene. UIMain opens it with each cutscene in which the player only looks on.
return {
    clicks = {Skip = function() PlotAniMgr.Instance:SkipCutScene() end},
    events = {
        [GameEvent.GE_JOYSTICK_STATE] = function(self)
            if CoreEntry.gJoystickMgr.IsShow then self:Close() end
        end,
    },
}
