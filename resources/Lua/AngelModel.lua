-- Returns the id of the row in t_change whose model the client preloads, so that the transformation starts without a
-- delay.
return {GetAngelID = function() return 1 end}
