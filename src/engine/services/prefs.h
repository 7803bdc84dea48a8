#pragma once
#include <string>
#include <string_view>

namespace engine {

// Preferences: small settings that are kept between runs, in one file in the persistent data folder. The file is
// read on first use. For a key that is missing or holds another type, the getters return `missing`. Main thread
// only. `Frame` saves changes about twice a second, without waiting for the disk.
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

    static void Save();    // starts to write the changes, and returns at once
    static bool Flush();   // saves, and waits until everything is on disk; false when the last write failed
    static void Forget();  // drops the settings in memory: the next use reads the file again
};

}  // namespace engine
