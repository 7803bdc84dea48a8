#include "assets/resource_publisher.h"

#include <algorithm>
#include <map>
#include <pugixml.hpp>
#include <set>

#include "assets/archives.h"
#include "assets/checked_files.h"
#include "assets/content_builder.h"
#include "core/common_tools.h"
#include "core/md5.h"
#include "engine/services/json.h"
#include "engine/services/log.h"
#include "engine/services/package.h"
#include "engine/services/unicode.h"
#include "engine/show/model_file.h"

using engine::AssetKind;
using engine::Format;
using engine::Json;
using engine::ToText;
namespace fs = std::filesystem;

namespace {

AssetKind KindOfFile(const fs::path& file) {
    const std::string extension = engine::ToLower(file.extension().string());
    for (int kind = 0; kind <= int(AssetKind::Model); ++kind)
        if (ExtensionOf(AssetKind(kind)) == extension) return AssetKind(kind);
    return AssetKind::Text;
}

// Returns the package name for a path as the game writes it: without an extension, except for scripts.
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

// Adds the packages of all assets that a scene or template refers to.
void FindNeeds(const Json& part, std::set<std::string>& needs) {
    if (const auto* fields = part.If<Json::Object>()) {
        if (const Json* path = part.Find("template"))
            needs.insert(PackageName(path->As<std::string>(), AssetKind::Template));
        if (const Json* path = part.Find("asset"))
            needs.insert(PackageName(path->As<std::string>(), engine::AssetKindOf(part.Get("kind", "other"))));
        for (const auto& [name, inner] : *fields) FindNeeds(inner, needs);
    } else if (const auto* items = part.If<Json::Array>()) {
        for (const Json& inner : *items) FindNeeds(inner, needs);
    }
}

// Adds the packages that another asset refers to: the motion of a clip, the artist's file of a mesh, the figure
// whose animations clothes share, the pictures of a sprite, a texture or a material, the file with a sound or a
// font, or the next font.
void FindAssetNeeds(const Json& asset, std::set<std::string>& needs) {
    for (const auto& [key, kind] : {std::pair("motion", AssetKind::Motion),
                                    {"file", AssetKind::Model},
                                    {"animations", AssetKind::Mesh},
                                    {"image", AssetKind::Text},
                                    {"audio", AssetKind::Text},
                                    {"font", AssetKind::Text},
                                    {"next", AssetKind::Font},
                                    {"texture", AssetKind::Texture}})
        if (const Json* path = asset.Find(key); path && path->If<std::string>())
            needs.insert(PackageName(path->As<std::string>(), kind));
    if (const Json* values = asset.Find("values"))  // of a material: its texts are paths of textures
        for (const auto& [name, value] : values->Fields())
            if (const auto* path = value.If<std::string>()) needs.insert(PackageName(*path, AssetKind::Texture));
}

// Adds the packages of an artist's pictures. `path`: that of the model.
void FindPictures(const std::string& content, const std::string& path, const fs::path& file,
                  std::set<std::string>& needs) {
    const auto model = engine::ModelFile::Read({content.begin(), content.end()}, "", file.string());
    for (const std::string& name : model->PictureFiles())
        needs.insert(PackageName(engine::ModelFile::PathOfPicture(path, name), AssetKind::Text));
}

// Throws when clients would refuse the file.
void CheckForClients(const engine::Bytes& package) {
    // Clients accept a larger package, too, unless it packs so well that it looks like an attack.
    constexpr std::size_t kAlwaysAccepted = 64 << 20;
    if (package.size() > kAlwaysAccepted)
        VRN_ZipCompTool::UncompressBytes(VRN_ZipCompTool::CompressBytes(package));
}

std::vector<fs::path> FilesIn(const fs::path& folder) {
    std::vector<fs::path> files;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file()) files.push_back(entry.path());
    engine::Assets::Sort(files);
    return files;
}

// Hidden files aren't content. They may hold passwords.
bool IsHidden(const fs::path& file) {
    return std::ranges::any_of(file, [](const fs::path& part) { return part.native().starts_with('.'); });
}

using Folders = std::vector<fs::path>;  // folders of the versions published so far, oldest first

std::optional<engine::Bytes> Published(const Folders& folders, const std::string& name) {
    for (auto folder = folders.rbegin(); folder != folders.rend(); ++folder)
        if (fs::exists(*folder / name)) return engine::ReadFileBytes(*folder / name);
    return std::nullopt;
}

// Deletes packages whose resources no longer exist. Their packets then disappear from the server's lists, too.
void Withdraw(const fs::path& folder, const std::map<std::string, std::string>& offered) {
    for (const fs::path& file : FilesIn(folder))
        if (!offered.contains(file.lexically_relative(folder).generic_string())) fs::remove(file);
}

// Returns the list of game servers, if there is one: `ServerUrl` may name another server that offers it. Clients
// read it as it is, while the one in the resources may be scrambled.
std::optional<std::string> ReadServers(const fs::path& resources) {
    const fs::path file = resources / "Data/ServerList.xml";
    if (!fs::exists(file)) return std::nullopt;
    std::string servers = ReadChecked(file);
    if (servers.find("<Root") == servers.npos) CommonTools::TextDecode(servers);
    if (servers.find("<Root") == servers.npos)
        throw std::runtime_error(
            Format("{0} has no element Root. If it is scrambled, the host settings need "
                   "textEncode = 1 and the right luaKey",
                   file.string()));
    pugi::xml_document document;
    if (const auto read = document.load_buffer(servers.data(), servers.size()); !read || !document.child("Root"))
        throw std::runtime_error(Format("{0} can't be read: {1} at line {2}", file.string(),
                                        read ? "no element Root" : read.description(),
                                        1 + std::count(servers.begin(), servers.begin() + read.offset, '\n')));
    return servers;
}

}  // namespace

std::string ResourcePublisher::Publish() const {
    // Publishing a wrong folder would withdraw the content from all clients.
    if (!fs::exists(resources / "Lua/main.lua") && !fs::exists(resources / "Bin/Lua/main.lua"))
        throw std::runtime_error(Format("{0} isn't published: it has no Lua/main.lua", resources.string()));
    const std::optional<std::string> servers = ReadServers(resources);
    enum Level { BeforePlay, DuringPlay };
    auto folderOf = [this](std::size_t version, Level level) {
        return packages / Format("{0}-{1}", version, int(level));
    };
    std::size_t versions = 0;
    Folders folders;
    for (; fs::exists(folderOf(versions, BeforePlay)); ++versions)
        for (const Level level : {BeforePlay, DuringPlay})
            if (fs::exists(folderOf(versions, level))) folders.push_back(folderOf(versions, level));

    std::map<std::string, std::string> digests;
    std::map<std::string, engine::Bytes> changed;
    std::map<std::string, std::set<std::string>> depends;
    std::map<std::string, std::string> damaged;  // models, with the reason
    for (const fs::path& file : FilesIn(resources)) {
        const fs::path inside = file.lexically_relative(resources);
        if (IsHidden(inside)) continue;
        if (const std::string readable = engine::ValidUtf8(inside.string()); readable != inside)
            throw std::runtime_error(Format("{0} needs another name, because this one isn't UTF-8", readable));
        const std::string content = ReadChecked(file);
        // Most host settings contain this key, also in a backup or a renamed copy.
        if (file.filename() == hostSettings.filename() || content.find("EncryptKey") != content.npos)
            throw std::runtime_error(
                Format("{0} has the name or a key of the host settings. Players could read the keys, because "
                       "this folder is installed with the clients. Keep the file elsewhere, and delete it here "
                       "and in the folder that this one was copied from",
                       file.string()));
        const AssetKind kind = KindOfFile(file);
        const std::string path = PathOf(inside), name = PackageName(path, kind);
        // "a.xml" and an editor's copy "a.xml~" have the same name. Installed clients use the first one, too.
        if (digests.contains(name)) continue;
        engine::PackageWriter package;
        package.Add(name, kind, {content.begin(), content.end()});
        engine::Bytes bytes = package.Finish();
        try {
            if (kind == AssetKind::Scene || kind == AssetKind::Template)
                FindNeeds(Json::Parse(content), depends[name]);
            else if (kind == AssetKind::Model)
                FindPictures(content, path, file, depends[name]);
            else if (kind != AssetKind::Text)
                FindAssetNeeds(Json::Parse(content), depends[name]);
            CheckForClients(bytes);
        } catch (const std::exception& error) {
            const std::string why = Format("{0} can't be read: {1}", file.string(), error.what());
            if (kind != AssetKind::Model) throw std::runtime_error(why);
            depends.erase(name);
            damaged[name] = why;
            continue;
        }
        digests[name] = MD5SumTool::GetMD5(bytes);
        if (Published(folders, name) != bytes) changed[name] = std::move(bytes);
    }

    // Drop dependencies that don't exist, or clients would wait for their packages forever.
    for (auto& [name, needs] : depends)
        std::erase_if(needs, [&, &name = name](const std::string& need) {
            if (digests.contains(need)) return false;
            if (damaged.contains(need)) throw std::runtime_error(damaged[need]);
            engine::LogWarning(Format("{0} refers to a missing file: {1}", name, need));
            return true;
        });
    for (const auto& [name, why] : damaged) engine::LogWarning(why + ". Nothing needs it, so it isn't published");

    // Write the new version to a temporary folder and rename it at the end: an incomplete version couldn't be
    // completed later, because published packages must stay as they are.
    if (!changed.empty()) {
        const fs::path unfinished = packages.string() + ".new";
        fs::remove_all(unfinished);
        for (const auto& [name, bytes] : changed) {
            const bool later =
                versions == 0 && !duringPlay.empty() && name.find("/" + engine::ToLower(duringPlay)) != name.npos;
            WriteChecked(unfinished / (later ? "1" : "0") / name, bytes);
        }
        fs::create_directories(packages);
        // BeforePlay last: its folder makes the version count as published.
        for (const Level level : {DuringPlay, BeforePlay})
            if (const fs::path made = unfinished / ToText(int(level)); fs::exists(made))
                fs::rename(made, folderOf(versions, level));
        fs::remove(unfinished);
        ++versions;
    }
    for (const fs::path& folder : folders) Withdraw(folder, digests);
    // Add a digest of the content to the version. If the folders are lost, the count begins at 1 again, but
    // clients with the old content must still see a different version.
    std::string all;
    for (const auto& [name, digest] : digests) all += name + digest;
    const std::string version = Format("1.0.{0}-{1}", versions, MD5SumTool::GetMD5(all).substr(0, 6));
    if (engine::ReadFile(server / "Version.txt") != version) {
        Json::Object needs;
        for (const auto& [name, packages] : depends)
            needs.emplace_back(name, std::vector<std::string>(packages.begin(), packages.end()));
        WriteChecked(packages / "depends.json", Json(std::move(needs)).Dump());
        ContentBuilder{packages, server, version, packetBytes}.Build();
    }
    if (servers) WriteChecked(server / "ServerList.xml", std::string_view(*servers));
    // Empty: downloads need no CDN flag. Operators may write their own flag into the file.
    if (const fs::path flag = server / "CDNFlag.txt"; !fs::exists(flag)) WriteChecked(flag, std::string_view());
    return version;
}
