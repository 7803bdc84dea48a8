#pragma once
#include <string>
#include <string_view>

namespace engine {

// Small settings that outlive the run, by key, in one file below the persistent data. Read on first use. A key
// that is missing or holds another type reads as the caller's default. Main thread only.
struct Prefs {
    static int GetInt(std::string_view key, int missing = 0);
    static float GetFloat(std::string_view key, float missing = 0);
    static std::string GetText(std::string_view key, std::string_view missing = {});
    static void SetInt(std::string_view key, int value);
    static void SetFloat(std::string_view key, float value);
    static void SetText(std::string_view key, std::string_view value);
    static bool Has(std::string_view key);
    static void Delete(std::string_view key);
    static void DeleteAll();

    static bool Save();    // does nothing when nothing changed; false when the file can't be written
    static void Forget();  // drops what is in memory: the next use reads the file again
};

}  // namespace engine
