-- Titles that players can wear over their names. They show only on maps with showTitle = 0 (t_map). Scripts find the id
-- of the own player's title in `ModelManager.HeroTitleModel.IDWear`; 0 for none.
--   icon    the picture of the title, as "atlas:picture"
--   effect  an effect around it: the path of a template; "" for none
return {
    [1] = {id = 1, icon = "Title:hero", effect = ""},
}
