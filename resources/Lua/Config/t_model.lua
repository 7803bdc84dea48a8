-- skl: the template in the world, sklui: in panels; castShadow: the nodes that throw a shadow.
local function Model(id, type, path, castShadow)
    return {id = id, type = type, skl = "Model/" .. path, sklui = "Model/" .. path .. "_ui", skllogin = "",
            animationPath = "", beHitPoint = "E_Spine", head_icon = "", ui_role_effect = "", castShadow = castShadow,
            san_born = "", san_idle = "idle", san_walk = "walk", scaleSelect = 1, scaleX = 1, scaleY = 1, scaleZ = 1,
            scaleX1 = 1, scaleY1 = 1, scaleZ1 = 1, posX = 0, posY = 0, posZ = 0, rotateX = 0, rotateY = 0, rotateZ = 0}
end

return {
    [3001] = Model(3001, 1, "player/player_01", "body#head"),
    [3002] = Model(3002, 1, "player/player_02", "body#head"),
    [4001] = Model(4001, 2, "monster/wolf", "body"),
    [4101] = Model(4101, 4, "collection/herb", ""),
    [4201] = Model(4201, 3, "weapon/sword_01", ""),
    [4202] = Model(4202, 3, "weapon/staff_01", ""),
    [4301] = Model(4301, 6, "mount/deer", "body"),
    [4401] = Model(4401, 5, "wing/wing_01", ""),
    [4501] = Model(4501, 7, "npc/healer", "body"),
}
