#pragma once
#include <functional>
#include <string>

#include "core/role_model.h"
#include "engine/objects/single.h"

struct MsgData_sMagicWeaponChangeModel;
struct MsgData_sMagicWeaponInfo;

// The local player's magic weapon.
class ShenBingMgr : public engine::Single<ShenBingMgr, RoleModel> {
public:
    std::int64_t Power = 0;
    std::shared_ptr<MsgData_sMagicWeaponInfo> info;  // null until the server sends it

    void Init();

    // These return 0 for an unknown id.
    static int GetShenBingModelId(int magicWeaponId);
    static int GetShenBingSkinModelID(int id);

    // Returns a function that gives "prefix7", "prefix8" and so on, one for each call.
    static std::function<std::string()> SerialMaker(std::string prefix, int sequence);
    static std::string ParseUnitOfByte(std::int64_t size);  // "1.5 MB"

    static void Describe(engine::Class<ShenBingMgr>& c);

private:
    void OnMagicWeaponInfo(EventArg event);
    void OnMagicWeaponChangeModel(const MsgData_sMagicWeaponChangeModel& change);
};
