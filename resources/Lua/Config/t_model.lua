-- Models.
--   skl            the template that shows in the world, without ".sceneobject"
--   sklui          the template that shows in panels
--   skllogin       the template that shows where players choose or create a role
--   animationPath  the folder of its animation clips; "" for the folder of the template. All but things need "stand"
--                  and "run". Monsters and bosses also need "hit001" and "die001", and the clips of their skills
--                  (t_skillaction). A boss drops a chest when its "die001" makes the call "TimeScaleEnd": see
--                  Model/bandit/die001.asset. Players, in each of their shapes (t_change), also need "attack_stand" and
--                  "attack_run", which they play for a while after an attack. With wings, they also need "fly_stand",
--                  "fly_run" and "fly_hit001".
--                  The template names "stand" as the "defaultClip" of its ClipPlayer: models in most panels play no
--                  other clip by themselves
--   type           1 player, 2 monster, 3 boss, 4 character, 13 pet, 0 for things. The node with the mesh of a player,
--                  or of clothes, must be named "body"
--   san_walk       the clip for walking; "" for "run"
--   beHitPoint     the node of the template over which damage is shown
--   castShadow     the nodes of the template that cast a shadow, with "#" between them; "" for none
--   scaleSelect    the size of the ring on the ground when the model is selected; 1 is the normal size
--   scaleX, scaleY, scaleZ  the size of wings, and of fighters whom a buff turns into this model; 1 is normal. Weapons
--                           in a hand keep the size of their mesh
--   scaleX1, scaleY1, scaleZ1  the size of mounts in panels; 1 is normal
--   posX, posY, posZ, rotateX, rotateY, rotateZ  the place of mounts in panels, and their turn in degrees; 0 when left
--                           out. A MagicKeyDrag shows any model there when a script calls SetCfgPosition
--   san_idle       the clip for standing in a MagicKeyDrag, which shows models in panels; "" for "stand"
--   san_born       the clip with which the model enters a MagicKeyDrag, and which it repeats every 10 seconds. With "",
--                  it repeats "idle" instead, if the template has this clip
--   ui_role_effect  the template of an effect that a MagicKeyDrag shows with the model; "" for none
--   head_icon      for bosses: the picture beside the large health bar, as "atlas:picture"
--
-- Each row below is Model(id, type, template in the folder Model, castShadow). The other columns get the values that
-- follow here. To change those, write the whole row, as in t_item.
local function Model(id, type, path, castShadow)
    return {id = id, type = type, skl = "Model/" .. path, sklui = "Model/" .. path, skllogin = "Model/" .. path,
            animationPath = "", beHitPoint = "E_Spine", castShadow = castShadow or "", san_walk = "run", scaleSelect = 1,
            scaleX = 1, scaleY = 1, scaleZ = 1, scaleX1 = 1, scaleY1 = 1, scaleZ1 = 1,
            head_icon = type == 3 and "NewHp:chief" or ""}
end

-- Panels and the screens for choosing a role show players with other templates, which have clips of their own.
local function Player(id)
    local model = Model(id, 1, "player/swordsman", "body")
    model.sklui, model.skllogin = "Model/player/figure", "Model/player/swordsman_DL"
    return model
end

local spirit = Player(102)  -- a shape into which players change (t_change)
spirit.skl = "Model/player/spirit"

local festive = Player(103)
festive.skl, festive.sklui = "Model/player/festive", "Model/player/festive"

return {
    [101] = Player(101),
    [102] = spirit,
    [103] = festive,
    [201] = Model(201, 2, "wolf/wolf", "Body"),
    [202] = Model(202, 2, "boar/boar", "Body"),
    [203] = Model(203, 3, "bandit/chief", "Body"),
    [301] = Model(301, 4, "elder/elder", "Body"),
    -- At the fairground
    [302] = Model(302, 4, "elder/guide", "Body"),
    [303] = Model(303, 4, "elder/dancer", "Body"),
    [304] = Model(304, 4, "elder/actor", "Body"),
    [305] = Model(305, 4, "elder/juggler", "Body"),
    [401] = Model(401, 0, "herb/herb"),
    [402] = Model(402, 0, "chest/chest"),
    [403] = Model(403, 0, "lantern/lantern"),
    [4201] = Model(4201, 0, "weapon/sword"),
    [4202] = Model(4202, 0, "weapon/steel_sword"),
    [4301] = Model(4301, 0, "deer/deer", "Body"),
    [4302] = Model(4302, 13, "fox/fox", "Body"),
    [4401] = Model(4401, 0, "wing/wing"),
}
