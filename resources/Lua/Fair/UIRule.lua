-- The rules of a feature, for buttons with the component ButtonRule.
local Rule = {}

function Rule:ShowInfo(id) self.ui.Rules.text = Common.GetDoc(id) end

return Rule
