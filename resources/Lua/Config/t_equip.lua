-- vmesh1 … vmesh4: the model for each profession.
return {
    [20001] = {id = 20001, name = "青锋剑", pos = 0, quality = 1, vmesh1 = 4201, vmesh2 = 4201, vmesh3 = 4201, vmesh4 = 4201},
}
