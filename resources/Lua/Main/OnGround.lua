-- Lifts each object below this one by the height of the ground there. Not earlier: while a scene loads, the last map's ground is
-- still there.
function OnBegin()
    for i = 0, self.node.childCount - 1 do
        local thing = self.node:ChildAt(i)
        local place = thing.position
        local height = place.y - self.node.position.y  -- this object may have been lifted itself
        thing.position = Vector3(place.x, CommonTools.GetTerrainHeight(place) + height, place.z)
    end
end
