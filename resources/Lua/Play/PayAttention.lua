-- Waits while a cutscene runs, or a question isn't answered yet.
return function() return PlotAniMgr.Instance.CurID ~= 0 or MainPanelMgr.Instance:IsShow "UICommonTk" end
