-- skl: the template in the world; its clips lie beside it, or in animationPath. type: 1 player, 2 monster, 3 boss,
-- 4 NPC, 13 pet, 0 what is no actor. castShadow: the nodes that throw a shadow. san_walk: how it walks.
-- head_icon: on the large bar of a boss.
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
