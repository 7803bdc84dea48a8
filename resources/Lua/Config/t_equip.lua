return {
    [20001] = {id = 20001, name = "青锋剑", pos = 0, vmesh1 = 3001, vmesh2 = 3001, vmesh3 = 3001, vmesh4 = 3001},
}
