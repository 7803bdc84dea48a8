-- Activities of the day.
return {
    [1] = {id = 1, name = "Frost cave"},
}
