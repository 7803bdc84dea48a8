return {
    [3001] = {id = 3001, type = 1, skl = "Model/player/player_01", sklui = "Model/player/player_01_ui",
              skllogin = "Model/player/player_01_login", san_idle = "idle", san_born = "", san_walk = "walk",
              scaleX = 1, scaleY = 1, scaleZ = 1, posX = 0, posY = 0, posZ = 0, rotateX = 0, rotateY = 0, rotateZ = 0,
              scale = 1, castShadow = true},
    [4001] = {id = 4001, type = 2, skl = "Model/monster/wolf", sklui = "Model/monster/wolf_ui", skllogin = "",
              san_idle = "idle", san_born = "born", san_walk = "walk", scaleX = 1, scaleY = 1, scaleZ = 1, posX = 0,
              posY = 0, posZ = 0, rotateX = 0, rotateY = 0, rotateZ = 0, scale = 1, castShadow = true},
}
