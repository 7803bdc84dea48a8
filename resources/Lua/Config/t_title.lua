-- Titles that players wear over their names, on maps with showTitle = 0.
--   icon    atlas and picture of the title
--   effect  an effect around it: a template; "" for none
return {
    [1] = {id = 1, icon = "Title:hero", effect = ""},
}
