-- Locked slots of the storage, in their order. autoTime: minutes until the slot opens.
return {
    [1] = {id = 1, autoTime = 5},
    [2] = {id = 2, autoTime = 10},
    [3] = {id = 3, autoTime = 20},
}
