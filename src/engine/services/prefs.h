#pragma once
#include <string>
#include <string_view>

namespace engine {

// Small settings that outlive the run, by key, in one file below the persistent data. Read on first use. A key
// that is missing or holds another type reads as the caller's default. Main thread only. The frames save what has
// changed about twice a second; a thread of its own waits for the disk.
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

    static void Save();    // begins to write what has changed
    static bool Flush();   // saves, and waits until all is on the disk; false when a file couldn't be written
    static void Forget();  // drops what is in memory: the next use reads the file again
};

}  // namespace engine
