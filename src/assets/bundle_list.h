#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// The lists of package files. The members' names are also the names in the files.
struct AssetBundleConfig {
    std::string RelativePath;  // below the content folder, lower case
    std::string MD5Value;
    std::int64_t FileSize = 0;
    int Build = 0;
    std::vector<std::string> Depends;  // direct ones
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

// One object with the member "Items", an array of records. Works for the four records above. Text that
// doesn't parse raises an error.
struct VRN_JsonHelper {
    template <class T>
    static std::vector<T> FromJson(std::string_view json);
    template <class T>
    static std::string ToJson(const std::vector<T>& items, bool prettyPrint = false);
};

struct JsonTool {
    template <class T>
    static std::vector<T> LoadAllABConfig(const std::filesystem::path& file);  // empty when it is missing
    template <class T>
    static void SaveABConfig(const std::filesystem::path& file, const std::vector<T>& items, bool prettyPrint);
};

// A list of file states that is kept in memory and written whole with each new entry.
struct VRN_JsonToolEx {
    static std::vector<ABConfigSimple>& LoadAllABConfig(const std::filesystem::path& file);
    static void SaveABConfig(const std::filesystem::path& file, const std::string& name, int state);
};

// The same records as XML elements named by their path, which must therefore be a legal element name.
struct VRN_XMLTool {
    static void CreateXMLRoot(const std::filesystem::path& file);
    // Without a file: none when it is packed with the application, else it is made.
    static std::optional<std::vector<AssetBundleConfig>> LoadAllABConfig(const std::filesystem::path& file,
                                                                         bool isStreamPath);
    static void SaveABConfig(const std::filesystem::path& file, const std::vector<AssetBundleConfig>& list);
};

using BundleMap = std::unordered_map<std::string, AssetBundleConfigSimple>;

// All packages that `bundleName` needs, nearest first; none when the list doesn't hold it.
std::optional<std::vector<std::string>> FindAllDependencies(const BundleMap& bundles,
                                                            const std::string& bundleName);
