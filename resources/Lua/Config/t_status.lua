-- Statues. CommonTools.LoadStatus(id) makes one; Lua/Fair/Statue.lua shows how.
--   nSeatId     what it stands on: the path of a template; "" for nothing
--   posX, posY, posZ  its place below its parent, in tenths of a metre
--   nAngle      the direction in which it looks, in tenths of a degree
--   nHint       its size in tenths; 10 is the normal size
--   nHeight     how high the figure stands over the seat, in tenths of a metre
--   nActionId   the clip that the figure plays
return {
    [1] = {id = 1, nSeatId = "Scene/Fair/Seat", posX = 0, posY = 0, posZ = 0, nAngle = 0, nHint = 15, nHeight = 5,
           nActionId = "stand"},
}
