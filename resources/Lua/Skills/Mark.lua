-- Lays the mark that warns of an attack flat on the ground: skills and traps put their marks at different heights.
function OnBegin()
    local place = self.node.position
    place.y = CommonTools.GetTerrainHeight(place) + 0.06  -- above the paths
    self.node.position = place
end
