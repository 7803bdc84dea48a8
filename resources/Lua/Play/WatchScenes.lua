-- The player waits while a cutscene runs.
return function() return PlotAniMgr.Instance.CurID ~= 0 end
