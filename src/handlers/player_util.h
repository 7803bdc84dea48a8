#pragma once
#include <cstdint>
#include <string>

namespace engine {
template <class T>
class Class;
}

// Preferences of the current role. Each role on the device has its own.
struct PlayerUtil {
    static std::int64_t CurRoleID();
    static std::string GetRoleKey(const std::string& key);
    static bool HasKey(const std::string& key);
    static void DeleteKey(const std::string& key);

    static float GetFloat(const std::string& key, float defaultValue);
    static int GetInt(const std::string& key, int defaultValue);
    static bool GetBool(const std::string& key, bool defaultValue);
    static std::string GetString(const std::string& key, const std::string& defaultValue);
    static void SetFloat(const std::string& key, float value);
    static void SetInt(const std::string& key, int value);
    static void SetBool(const std::string& key, bool value);
    static void SetString(const std::string& key, const std::string& value);

    static void Save();
    static void DeleteAll();  // deletes all preferences, also those of other roles and of the application

    static void Describe(engine::Class<PlayerUtil>& c);
};
