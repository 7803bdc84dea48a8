-- The shape that the player takes (t_change); the client loads its model ahead.
return {GetAngelID = function() return 1 end}
