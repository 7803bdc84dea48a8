#include "handlers/player_util.h"

#include "actor/player_data.h"
#include "engine/services/prefs.h"
#include "engine/services/text.h"

using engine::Prefs;

std::int64_t PlayerUtil::CurRoleID() { return PlayerData::Instance()->RoleID; }
std::string PlayerUtil::GetRoleKey(const std::string& key) { return engine::Format("{0}_{1}", CurRoleID(), key); }
bool PlayerUtil::HasKey(const std::string& key) { return Prefs::Has(GetRoleKey(key)); }
void PlayerUtil::DeleteKey(const std::string& key) { Prefs::Delete(GetRoleKey(key)); }

float PlayerUtil::GetFloat(const std::string& key, float defaultValue) {
    return Prefs::GetFloat(GetRoleKey(key), defaultValue);
}
int PlayerUtil::GetInt(const std::string& key, int defaultValue) {
    return Prefs::GetInt(GetRoleKey(key), defaultValue);
}
bool PlayerUtil::GetBool(const std::string& key, bool defaultValue) {
    return GetInt(key, defaultValue ? 1 : 0) != 0;
}
std::string PlayerUtil::GetString(const std::string& key, const std::string& defaultValue) {
    return Prefs::GetText(GetRoleKey(key), defaultValue);
}
void PlayerUtil::SetFloat(const std::string& key, float value) { Prefs::SetFloat(GetRoleKey(key), value); }
void PlayerUtil::SetInt(const std::string& key, int value) { Prefs::SetInt(GetRoleKey(key), value); }
void PlayerUtil::SetBool(const std::string& key, bool value) { SetInt(key, value ? 1 : 0); }
void PlayerUtil::SetString(const std::string& key, const std::string& value) {
    Prefs::SetText(GetRoleKey(key), value);
}

void PlayerUtil::Save() { Prefs::Save(); }
void PlayerUtil::DeleteAll() { Prefs::DeleteAll(); }
