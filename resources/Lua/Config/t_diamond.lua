-- What players can buy with real money.
--   commodity_name  the name in the shop
--   description     what the player gets
--   buy_android     the price in yuan, a whole number
--   code            the id of the same product in the phone's app store
return {
    [1] = {id = 1, commodity_name = "Pouch of diamonds", description = "60 diamonds", buy_android = 6,
           code = "diamonds_60"},
    [2] = {id = 2, commodity_name = "Chest of diamonds", description = "300 diamonds", buy_android = 30,
           code = "diamonds_300"},
}
