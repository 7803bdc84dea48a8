#pragma once
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/services/assets.h"

namespace engine {

// A file with named assets. It stays open as long as something holds it. Assets loaded from it stay valid
// afterwards.
class Package : public Shared {
public:
    // Logs an error and returns null when the file is missing, truncated or damaged.
    static std::shared_ptr<Package> Open(const std::filesystem::path& file);

    const std::vector<std::string>& Names() const { return names_; }  // in the order of the file
    // Throws for a name that isn't in `Names`.
    AssetKind KindOf(const std::string& name) const { return entries_.at(name).kind; }
    // Returns the same asset each time while the package is open. Null for an unknown name, another kind or
    // damaged data.
    std::shared_ptr<Shared> Load(std::string_view name, AssetKind kind);

    // Loads from the first open package that has the entry. References between assets are resolved in this way.
    static std::shared_ptr<Shared> LoadFromOpen(std::string_view name, AssetKind kind);
    static std::optional<std::string> SceneText(std::string_view sceneName, std::string& file);

private:
    struct Entry {
        AssetKind kind;
        std::uint64_t offset, size;
        std::shared_ptr<Shared> asset;
        bool tried = false;
    };
    Bytes BytesOf(const Entry& entry) const;
    std::string file_;
    Bytes bytes_;
    std::vector<std::string> names_;
    std::unordered_map<std::string, Entry> entries_;
};

class PackageWriter {
public:
    void Add(std::string name, AssetKind kind, Bytes bytes);
    Bytes Finish() const;
    bool Save(const std::filesystem::path& file) const { return WriteFileAtomically(file, Finish()); }

private:
    struct Item {
        std::string name;
        AssetKind kind;
        Bytes bytes;
    };
    std::vector<Item> items_;
};

}  // namespace engine
