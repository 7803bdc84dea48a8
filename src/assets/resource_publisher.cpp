#include "assets/resource_publisher.h"

#include <map>
#include <nlohmann/json.hpp>
#include <set>
#include <stdexcept>

#include "assets/content_builder.h"
#include "engine/files.h"
#include "engine/package.h"
#include "engine/text.h"

using engine::AssetKind;
using engine::Format;
namespace fs = std::filesystem;

namespace {

AssetKind KindOfFile(const fs::path& file) {
    const std::string extension = engine::ToLower(file.extension().string());
    for (int kind = 0; kind <= int(AssetKind::Scene); ++kind)
        if (ExtensionOf(AssetKind(kind)) == extension) return AssetKind(kind);
    return AssetKind::Text;
}

// `path` as the game writes it: without an extension, but scripts keep theirs.
std::string PackageName(std::string path, AssetKind kind) {
    path = engine::ToLower(path);
    if (kind == AssetKind::Scene) return Format("assets/{0}.scene", path);
    return Format("assets/resources/{0}{1}", path, ExtensionOf(kind));
}

std::string PathOf(const fs::path& file) {
    fs::path path = file;
    if (engine::ToLower(file.extension().string()) != ".lua") path.replace_extension();
    return path.generic_string();
}

// The packages of the assets that a scene or template names.
void FindNeeds(const nlohmann::json& part, std::set<std::string>& needs) {
    if (part.is_object()) {
        if (part.contains("template")) needs.insert(PackageName(part["template"], AssetKind::Template));
        if (part.contains("asset"))
            needs.insert(PackageName(part["asset"], engine::AssetKindOf(part.value("kind", std::string("other")))));
    }
    if (part.is_structured())
        for (const auto& inner : part) FindNeeds(inner, needs);
}

using Folders = std::vector<fs::path>;  // of the versions published so far, oldest first

std::optional<engine::Bytes> Published(const Folders& folders, const std::string& name) {
    for (auto folder = folders.rbegin(); folder != folders.rend(); ++folder)
        if (fs::exists(*folder / name)) return engine::ReadFileBytes(*folder / name);
    return std::nullopt;
}

void Write(const fs::path& file, const auto& content) {
    if (!engine::WriteFileAtomically(file, content)) throw std::runtime_error(Format("can't write {0}", file.string()));
}

}  // namespace

std::string ResourcePublisher::Publish() const {
    auto folderOf = [this](std::size_t version) { return packages / Format("{0}-0", version); };
    Folders folders;
    while (fs::exists(folderOf(folders.size()))) folders.push_back(folderOf(folders.size()));

    std::map<std::string, engine::Bytes> changed;
    std::map<std::string, std::set<std::string>> depends;
    for (const auto& entry : fs::recursive_directory_iterator(resources)) {
        if (!entry.is_regular_file()) continue;
        const auto content = engine::ReadFileBytes(entry.path());
        if (!content) throw std::runtime_error(Format("can't read {0}", entry.path().string()));
        const AssetKind kind = KindOfFile(entry.path());
        const std::string name = PackageName(PathOf(entry.path().lexically_relative(resources)), kind);
        if (kind == AssetKind::Scene || kind == AssetKind::Template)
            FindNeeds(nlohmann::json::parse(*content, nullptr, true, true), depends[name]);
        engine::PackageWriter package;
        package.Add(name, kind, *content);
        engine::Bytes bytes = package.Finish();
        if (Published(folders, name) != bytes) changed[name] = std::move(bytes);
    }

    // The folder appears whole: what was published must stay as it is.
    if (!changed.empty()) {
        const fs::path unfinished = packages.string() + ".new";
        fs::remove_all(unfinished);
        for (const auto& [name, bytes] : changed) Write(unfinished / name, bytes);
        fs::create_directories(packages);
        fs::rename(unfinished, folderOf(folders.size()));
        folders.push_back(folderOf(folders.size()));
    }
    const std::string version = Format("1.0.{0}", folders.size());
    if (engine::ReadFile(server / "Version.txt") != version) {
        Write(packages / "depends.json", nlohmann::json(depends).dump());
        ContentBuilder{packages, server, version, packetBytes}.Build();
    }
    return version;
}
