-- Traps. Where they are is entered in Data/MapData, in the group <trap>.
--   model          what players see: the path of a template
--   caster         what the owner of the trap sees instead. Use the same path for traps that belong to nobody
--   faction_limit  "4": hidden at first. With range = 1, a warning on the ground shows for 2 seconds, and then the trap
--                  appears. "": it shows from the start
--   range          1: round. Other traps have no warning, and appear when the server springs them
--   rangepei       the radius in whole metres, as a text
-- Only the server reads attack (how much health it costs).
return {
    [1] = {id = 1, model = "Scene/Fair/Spikes", caster = "Scene/Fair/Spikes", faction_limit = "", range = 1, rangepei = "2",
           attack = 20},
    [2] = {id = 2, model = "Scene/Fair/Spikes", caster = "Scene/Fair/Spikes", faction_limit = "4", range = 1, rangepei = "2",
           attack = 20},
}
