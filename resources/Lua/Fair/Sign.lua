-- Shows the name of its object while the player is near.
local near = 16  -- metres

local sign
local function Hide()
    if sign then SceneObject.Destroy(sign) end
    sign = nil
end

function OnTick()
    local player = CoreEntry.gActorMgr.MainPlayer
    if not player or Vector3.Distance(player:GetPosition(), self.node.position) > near then return Hide() end
    if sign then return end
    sign = CommonTools.AddSubChild(UiUtil.GetHPBarRoot(), "UI/Templates/HPBar/ItemPortalInfo")
    sign:Get(VRN_CollectionInfo):Init(self.object, self.object.name)
end

OnRemove = Hide
