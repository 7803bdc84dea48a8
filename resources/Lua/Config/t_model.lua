-- Models.
--   skl            the template in the world. Its clips lie in the same folder, or in animationPath
--   sklui          the template that panels show
--   type           1 player, 2 monster, 3 boss, 4 character, 13 pet, 0 for things
--   san_walk       the clip for walking
--   beHitPoint     the node of the template over which damage is shown
--   castShadow     the nodes that cast a shadow, with "#" between them
--   scaleSelect    the size of the ring on the ground when it is selected
--   scaleX, scaleY, scaleZ  the size of wings and weapons, and of fighters that are turned into this model
--   head_icon      atlas and picture for the large health bar of a boss
local function Model(id, type, path, castShadow)
    return {id = id, type = type, skl = "Model/" .. path, sklui = "Model/" .. path, animationPath = "",
            beHitPoint = "E_Spine", castShadow = castShadow or "", san_walk = "run", scaleSelect = 1,
            scaleX = 1, scaleY = 1, scaleZ = 1, head_icon = type == 3 and "NewHp:chief" or ""}
end

-- What panels show brings its clips along.
local function Player(id)
    local model = Model(id, 1, "player/swordsman", "Body")
    model.sklui = "Model/player/figure"
    return model
end

return {
    [101] = Player(101),
    [102] = Player(102),
    [201] = Model(201, 2, "wolf/wolf", "Body"),
    [202] = Model(202, 2, "boar/boar", "Body"),
    [203] = Model(203, 3, "bandit/chief", "Body"),
    [301] = Model(301, 4, "elder/elder", "Body"),
    [401] = Model(401, 0, "herb/herb"),
    [4201] = Model(4201, 0, "weapon/sword"),
    [4301] = Model(4301, 0, "deer/deer", "Body"),
    [4302] = Model(4302, 13, "fox/fox", "Body"),
    [4401] = Model(4401, 0, "wing/wing"),
}
