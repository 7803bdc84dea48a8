-- The locked slots of the bag, in their order. autoTime: the minutes until the slot opens by itself; 0: it doesn't.
return {
    [1] = {id = 1, autoTime = 5},
    [2] = {id = 2, autoTime = 10},
    [3] = {id = 3, autoTime = 20},
}
