return {
    [1001] = {id = 1001, name = "青云镇", type = 1, path = "Scene/allMap/city/qingyun"},
    [1002] = {id = 1002, name = "幽风谷", type = 1, path = "Scene/allMap/field/youfeng"},
}
