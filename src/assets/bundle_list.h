#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// The records in the lists of package files. In JSON files, their fields have the names of the members.
struct AssetBundleConfig {
    std::string RelativePath;  // path below the content folder, in lower case
    std::string MD5Value;
    std::int64_t FileSize = 0;
    int Build = 0;
    std::vector<std::string> Depends;  // the packages that it needs directly
};
struct AssetBundleConfigSimple {
    std::string RelativePath;
    std::vector<std::string> Depends;
};
struct ABConfigSimple {
    std::string FileName;
    int state = 0;
};
struct ABFileSimple {
    std::string RelativePath;
    std::string MD5Value;
};

// Converts lists of the four records above from and to JSON: an object whose member "Items" is an array of
// records. `FromJson` throws when the text is not valid JSON.
struct VRN_JsonHelper {
    template <class T>
    static std::vector<T> FromJson(std::string_view json);
    template <class T>
    static std::string ToJson(const std::vector<T>& items, bool prettyPrint = false);
};

struct JsonTool {
    template <class T>
    static std::vector<T> LoadAllABConfig(const std::filesystem::path& file);  // empty when the file is missing
    template <class T>
    static void SaveABConfig(const std::filesystem::path& file, const std::vector<T>& items, bool prettyPrint);
};

// Keeps a list of file states in memory, and writes the whole list to the file with each new entry.
struct VRN_JsonToolEx {
    static std::vector<ABConfigSimple>& LoadAllABConfig(const std::filesystem::path& file);
    static void SaveABConfig(const std::filesystem::path& file, const std::string& name, int state);
};

// Stores AssetBundleConfig records as XML, without `Depends`. Each record's path becomes the name of its element,
// so it must be a legal element name.
struct VRN_XMLTool {
    static void CreateXMLRoot(const std::filesystem::path& file);
    // When the file is missing, returns nullopt if `isStreamPath` is set (a file packed with the application).
    // Otherwise creates an empty list.
    static std::optional<std::vector<AssetBundleConfig>> LoadAllABConfig(const std::filesystem::path& file,
                                                                         bool isStreamPath);
    static void SaveABConfig(const std::filesystem::path& file, const std::vector<AssetBundleConfig>& list);
};

using BundleMap = std::unordered_map<std::string, AssetBundleConfigSimple>;

// Returns all packages that `bundleName` needs, directly or indirectly, nearest first. Returns nullopt when
// `bundles` doesn't contain it.
std::optional<std::vector<std::string>> FindAllDependencies(const BundleMap& bundles,
                                                            const std::string& bundleName);
