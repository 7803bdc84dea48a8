-- Shows over a portal where it leads. The effects of portals (pfx in t_portal) contain it.
local sign

function OnBegin()
    local portal = self.node.parent.parent.object:Get(VRN_CPortalObject)
    local row = portal and ConfigData.Table "t_portal"[portal.ConfigID]
    local map = row and ConfigData.Table "t_map"[row.targetMap]
    if not map then return end
    sign = CommonTools.AddSubChild(UiUtil.GetHPBarRoot(), "UI/Templates/HPBar/ItemPortalInfo")
    sign:Get(VRN_CollectionInfo):Init(self.object, map.name)
end

function OnRemove()
    if sign then SceneObject.Destroy(sign) end
end
