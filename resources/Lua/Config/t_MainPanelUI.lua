-- The panels, one row each.
--   panelName      the name by which scripts open it
--   type           1 full panels: only one of them shows at a time. 2 dialogs: they show over the full panel
--   templatePath   the template in UI/Templates. logicPath: its script; without one the template has all it needs
--   enumLayerType  a higher number lies further back. subTypeLayer: a higher number lies further in front within it
--   fullview       true hides the scene while the panel shows
--   ignoreguide    true: guides for beginners ignore the panel
--   preload        true loads the panel before it is first opened. cache: true keeps it in memory
--   AnimationType  how a dialog appears: 1 pops up, 2 slides in
return {
    {panelName = "LoginPanel", type = 1, templatePath = "UI/Templates/Login/LoginPanel", logicPath = "Lua/Login/LoginPanel"},
    {panelName = "UIRoleSelect", type = 1, templatePath = "UI/Templates/Login/UIRoleSelect", logicPath = "Lua/Login/UIRoleSelect"},
    {panelName = "UIMain", type = 1, enumLayerType = 4, preload = true,
     templatePath = "UI/Templates/Main/UIMain", logicPath = "Lua/Main/UIMain"},
    {panelName = "UIGamePad", type = 2, enumLayerType = 4, subTypeLayer = 10, ignoreguide = true, cache = true,
     templatePath = "UI/Templates/Main/UIGamePad"},
    {panelName = "UISkillOpenTips", type = 2, ignoreguide = true,
     templatePath = "UI/Templates/Main/UISkillOpenTips", logicPath = "Lua/Main/UISkillOpenTips"},
    {panelName = "PanelLoadingWindow", type = 1, fullview = true, ignoreguide = true, cache = true,
     templatePath = "UI/Templates/Main/PanelLoadingWindow", logicPath = "Lua/Main/PanelLoadingWindow"},
    {panelName = "NPCCommonTkPanel", type = 1, templatePath = "UI/Templates/Npc/NPCCommonTkPanel",
     logicPath = "Lua/Npc/NPCCommonTkPanel"},
    {panelName = "UIArenaFight", type = 1, templatePath = "UI/Templates/Arena/UIArenaFight", logicPath = "Lua/Arena/UIArenaFight"},
    {panelName = "UIArenaSuccess", type = 1, templatePath = "UI/Templates/Arena/UIArenaSuccess",
     logicPath = "Lua/Arena/ArenaResult"},
    {panelName = "UIArenaFail", type = 1, templatePath = "UI/Templates/Arena/UIArenaFail", logicPath = "Lua/Arena/ArenaResult"},

    {panelName = "UIRevive", type = 2, ignoreguide = true, cache = true, templatePath = "UI/Templates/Main/UIRevive",
     logicPath = "Lua/Main/UIRevive"},
    {panelName = "UIHint", type = 2, subTypeLayer = 60, ignoreguide = true, cache = true, templatePath = "UI/Templates/Main/UIHint",
     logicPath = "Lua/Main/UIHint"},
    {panelName = "UIResDownload", type = 2, ignoreguide = true, cache = true, templatePath = "UI/Templates/Main/UIResDownload",
     logicPath = "Lua/Main/UIResDownload"},
    {panelName = "UIWaitDialog", type = 2, ignoreguide = true, cache = true, templatePath = "UI/Templates/Common/UIWaitDialog"},
    {panelName = "UICommonTk", type = 2, subTypeLayer = 50, cache = true, AnimationType = 1,
     templatePath = "UI/Templates/Common/UICommonTk", logicPath = "Lua/Main/UICommonTk"},
    {panelName = "VRN_TipsDialog", type = 2, subTypeLayer = 50, templatePath = "UI/Templates/Common/VRN_TipsDialog"},
    {panelName = "TipAutoClose", type = 2, templatePath = "UI/Templates/Common/TipAutoClose"},
    {panelName = "VRN_UIGM", type = 2, templatePath = "UI/Templates/Tools/VRN_UIGM"},

    {panelName = "UIStoryTalk", type = 2, ignoreguide = true, templatePath = "UI/Templates/Story/UIStoryTalk",
     logicPath = "Lua/Story/UIStoryTalk"},
    {panelName = "UIRole", type = 2, enumLayerType = 2, AnimationType = 1,
     templatePath = "UI/Templates/Role/UIRole", logicPath = "Lua/Role/UIRole"},
}
