-- The panels of the interface, one row each.
--   panelName      the name by which scripts open the panel, at least three letters
--   type           1: a full panel; opening it hides the one before. 2: a dialog, which shows over the full panel
--   templatePath   the panel's template, without ".sceneobject"
--   logicPath      its script, without ".lua"; leave it out when the panel needs none
--   enumLayerType  the layer: panels with a higher number are further back. 0 when left out
--   subTypeLayer   the order within the layer: panels with a higher number are further in front. 0 when left out
--                  Of dialogs with the same order, the one that was opened last is in front
--   fullview       true: the panel fills the screen, so the scene behind it isn't drawn
--   ignoreguide    true: the guides for beginners don't notice when the panel opens or closes
--   preload        true: the panel is loaded after the login, before it is first opened
--   cache          true: the panel stays in memory after it is closed
--   AnimationType  how a dialog appears: 1 pops up, 2 slides in, 0 without an animation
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
    {panelName = "NPCCommonTkPanel", type = 1, templatePath = "UI/Templates/NPC/NPCCommonTkPanel",
     logicPath = "Lua/Npc/NPCCommonTkPanel"},
    {panelName = "UIArenaFight", type = 1, templatePath = "UI/Templates/Arena/UIArenaFight", logicPath = "Lua/Arena/UIArenaFight"},
    {panelName = "UIArenaSuccess", type = 1, templatePath = "UI/Templates/Arena/UIArenaSuccess",
     logicPath = "Lua/Arena/ArenaResult"},
    {panelName = "UIArenaFail", type = 1, templatePath = "UI/Templates/Arena/UIArenaFail", logicPath = "Lua/Arena/ArenaResult"},

    -- In front of questions, which may hold all taps
    {panelName = "UIRevive", type = 2, subTypeLayer = 55, ignoreguide = true, cache = true, templatePath = "UI/Templates/Main/UIRevive",
     logicPath = "Lua/Main/UIRevive"},
    {panelName = "UIHint", type = 2, subTypeLayer = 60, ignoreguide = true, cache = true, templatePath = "UI/Templates/Main/UIHint",
     logicPath = "Lua/Main/UIHint"},
    {panelName = "UINotice", type = 2, subTypeLayer = 60, ignoreguide = true, cache = true,
     templatePath = "UI/Templates/Main/UINotice"},
    {panelName = "UIResDownload", type = 2, ignoreguide = true, cache = true, templatePath = "UI/Templates/Main/UIResDownload",
     logicPath = "Lua/Main/UIResDownload"},
    {panelName = "UIWaitDialog", type = 2, ignoreguide = true, cache = true, templatePath = "UI/Templates/Common/UIWaitDialog"},
    {panelName = "UICommonTk", type = 2, subTypeLayer = 50, cache = true, AnimationType = 1,
     templatePath = "UI/Templates/Common/UICommonTk", logicPath = "Lua/Main/UICommonTk"},
    {panelName = "VRN_TipsDialog", type = 2, subTypeLayer = 50, templatePath = "UI/Templates/Common/VRN_TipsDialog"},
    {panelName = "TipAutoClose", type = 2, templatePath = "UI/Templates/Common/TipAutoClose"},
    {panelName = "TipSwitchPKNote", type = 2, ignoreguide = true, templatePath = "UI/Templates/Common/TipSwitchPKNote",
     logicPath = "Lua/Main/TipSwitchPKNote"},
    {panelName = "VRN_UIGM", type = 2, templatePath = "UI/Templates/Tools/VRN_UIGM"},

    {panelName = "UIStoryTalk", type = 2, ignoreguide = true, templatePath = "UI/Templates/Story/UIStoryTalk",
     logicPath = "Lua/Story/UIStoryTalk"},
    {panelName = "UISkip", type = 2, ignoreguide = true, cache = true, templatePath = "UI/Templates/Story/UISkip",
     logicPath = "Lua/Story/UISkip"},
    {panelName = "UIRole", type = 2, enumLayerType = 2, AnimationType = 1,
     templatePath = "UI/Templates/Role/UIRole", logicPath = "Lua/Role/UIRole"},
    {panelName = "Bag", type = 2, enumLayerType = 2, AnimationType = 1,
     templatePath = "UI/Templates/Bag/Bag", logicPath = "Lua/Bag/Bag"},
    {panelName = "Team", type = 2, enumLayerType = 2, AnimationType = 1,
     templatePath = "UI/Templates/Team/Team", logicPath = "Lua/Team/Team"},
    {panelName = "Letters", type = 2, enumLayerType = 2, AnimationType = 1,
     templatePath = "UI/Templates/Letters/Letters", logicPath = "Lua/Letters/Letters"},
    {panelName = "Skills", type = 2, enumLayerType = 2, AnimationType = 1,
     templatePath = "UI/Templates/Skills/Skills", logicPath = "Lua/Skills/Skills"},
    {panelName = "Arena", type = 2, enumLayerType = 2, AnimationType = 1,
     templatePath = "UI/Templates/Arena/Arena", logicPath = "Lua/Arena/Arena"},
    {panelName = "Settings", type = 2, enumLayerType = 2, AnimationType = 1,
     templatePath = "UI/Templates/Main/Settings", logicPath = "Lua/Main/Settings"},
    {panelName = "UIChapter", type = 1, templatePath = "UI/Templates/Fair/UIChapter", logicPath = "Lua/Fair/UIChapter"},
    {panelName = "UIRule", type = 2, subTypeLayer = 10, templatePath = "UI/Templates/Fair/UIRule", logicPath = "Lua/Fair/UIRule"},
    {panelName = "UIShowroom", type = 2, templatePath = "UI/Templates/Fair/UIShowroom", logicPath = "Lua/Fair/UIShowroom"},
    {panelName = "UIFigures", type = 2, templatePath = "UI/Templates/Fair/UIFigures", logicPath = "Lua/Fair/UIFigures"},
    {panelName = "UIWidgets", type = 2, templatePath = "UI/Templates/Fair/UIWidgets", logicPath = "Lua/Fair/UIWidgets"},
    {panelName = "UIRoleFigures", type = 2, templatePath = "UI/Templates/Fair/UIRoleFigures",
     logicPath = "Lua/Fair/UIRoleFigures"},
}
