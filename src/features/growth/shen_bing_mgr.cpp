/*
 * Keeps the server's information about the player's magic weapon and passes it on as an event.
 * Model ids come from the configuration, while a changed model is recorded in PlayerData and not
 * here. Two text helpers that need no state complete the class.
 */
#include "features/growth/shen_bing_mgr.h"

#include <cmath>

#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/services/text.h"
#include "messages/appearance.h"
#include "script/config/config_data_mgr.h"

void ShenBingMgr::Init() {
    events_.On(GE_SC_MagicWeaponInfo, this, &ShenBingMgr::OnMagicWeaponInfo);
    events_.On(GE_SC_MagicWeaponChangeModel, this, &ShenBingMgr::OnMagicWeaponChangeModel);
}

int ShenBingMgr::GetShenBingModelId(int magicWeaponId) {
    return ConfigDataMgr::Instance()->BagItem().GetShenBingConfig(magicWeaponId).GetOr<int>("model");
}

int ShenBingMgr::GetShenBingSkinModelID(int id) {
    return ConfigDataMgr::Instance()->BagItem().GetShenBingSkinConfig(id).GetOr<int>("model");
}

void ShenBingMgr::OnMagicWeaponInfo(EventArg event) {
    // Without an event, or with a message of another type, info becomes null. The event below
    // fires anyway, so its listeners must accept null.
    info = event ? std::dynamic_pointer_cast<MsgData_sMagicWeaponInfo>(event->msgParameter) : nullptr;
    Fire(GE_CC_MagicWeaponInfo, info);
}

void ShenBingMgr::OnMagicWeaponChangeModel(const MsgData_sMagicWeaponChangeModel& change) {
    // A level of 0 or less keeps the current weapon.
    if (change.level > 0) PlayerData::Instance()->ShenBingId = change.level;
}

// ---- texts

std::function<std::string()> ShenBingMgr::SerialMaker(std::string prefix, int sequence) {
    // The counter lives in the returned function, so a copy of it counts on separately.
    return [prefix = std::move(prefix), sequence = std::int64_t(sequence)]() mutable {
        return prefix + engine::ToText(sequence++);
    };
}

std::string ShenBingMgr::ParseUnitOfByte(std::int64_t size) {
    constexpr struct {
        float scale;
        const char* format;
    } kUnits[] = {{0x1p-30f, "{0} GB"}, {0x1p-20f, "{0} MB"}, {0x1p-10f, "{0} KB"}};
    // Tries the largest unit first and accepts it from 0.6 upwards: 700 bytes become "0.68 KB",
    // but 600 give 0.586 and stay "600 Byte". Negative sizes also end up in bytes.
    for (const auto& unit : kUnits)
        if (const float value = float(size) * unit.scale; value >= 0.6f)
            return engine::Format(unit.format, std::nearbyint(double(value) * 100) / 100);
    return engine::Format("{0} Byte", size);
}
