#include "assets/content_builder.h"

#include <algorithm>
#include <climits>
#include <map>
#include <stdexcept>
#include <tuple>

#include "assets/archives.h"
#include "assets/bundle_list.h"
#include "assets/checked_files.h"
#include "assets/packet_list.h"
#include "core/md5.h"
#include "engine/services/json.h"
#include "engine/services/log.h"
#include "engine/services/text.h"

using engine::Format;
namespace fs = std::filesystem;

namespace {

using Digests = std::map<std::string, std::string>;  // MD5 of each file, by relative path

struct ContentFolder {
    int version, level;
    fs::path path;
    Digests files;
};

Digests FindFiles(const fs::path& folder) {
    Digests files;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        const std::string file = entry.path().lexically_relative(folder).generic_string();
        if (file != engine::ToLower(file))
            throw std::runtime_error(Format("{0} is not in lower case", entry.path().string()));
        files[file] = MD5SumTool::GetMD5(ReadBytesChecked(entry.path()));
    }
    return files;
}

std::vector<ContentFolder> FindFolders(const fs::path& source) {
    std::vector<ContentFolder> folders;
    for (const auto& entry : fs::directory_iterator(source)) {
        if (!entry.is_directory()) continue;
        const auto numbers = engine::Split(entry.path().filename().string(), '-');
        auto version = engine::ParseInt(numbers[0]), level = engine::ParseInt(numbers.back());
        if (numbers.size() != 2 || !version || !level)
            throw std::runtime_error(
                Format("the folder {0} isn't named by version and level, such as 0-1", entry.path().string()));
        folders.push_back({*version, *level, entry.path(), FindFiles(entry.path())});
    }
    // The order of the packet list: if several folders contain a path, the first folder provides the file.
    std::sort(folders.begin(), folders.end(), [](const auto& a, const auto& b) {
        return std::tie(b.version, a.level) < std::tie(a.version, b.level);
    });
    return folders;
}

// Returns the packets that were published before. Clients may have them already, so their names must keep their
// content.
std::vector<PacketPtr> Published(const fs::path& target) {
    const fs::path packed = target / "VRN_ABPacketData.bytes_Compress";
    if (!fs::exists(packed)) return {};
    VRN_ABPacket list(target);
    VRN_ZipCompTool::UncompressBytes(ReadBytesChecked(packed), list.BytesFilePath());
    list.LoadDataFromBytes();
    return list.GetPacketData();
}

// Returns the MD5 of each file in the archive; empty for a missing or damaged archive.
Digests DigestsOf(const fs::path& archive) {
    try {
        return fs::exists(archive) ? VRN_ZipCompTool::Digests(archive) : Digests();
    } catch (const std::exception& error) {
        engine::LogWarning(error.what());
        return {};
    }
}

// Derives a packet's number from its content. Thus a name means the same packet even after the server's folder was
// lost and built again.
int PacketIdOf(const Digests& files) {
    std::string text;
    for (const auto& [file, digest] : files) text += file + "\n" + digest + "\n";
    return int(std::stoul(MD5SumTool::GetMD5(engine::Bytes(text.begin(), text.end())).substr(0, 8), nullptr, 16) >>
               1);
}

void WriteArchive(const ContentFolder& folder, const Digests& files, const fs::path& archive) {
    std::vector<fs::path> inFiles;
    std::vector<std::optional<std::string>> inDirs;
    for (const auto& [file, digest] : files) {
        inFiles.push_back(folder.path / file);
        const auto slash = file.rfind('/');
        inDirs.push_back(slash == file.npos ? std::nullopt : std::optional(file.substr(0, slash + 1)));
    }
    VRN_ZipCompTool::CompressFiles(inFiles, inDirs, archive, 9);
}

PacketPtr MakePacket(const ContentFolder& folder, const Digests& files, const fs::path& target) {
    PacketPtr packet;
    for (int id = PacketIdOf(files);; id = id == INT_MAX ? 0 : id + 1) {
        packet = std::make_shared<VRN_ABPacketData>(folder.version, folder.level, id);
        const fs::path archive = target / packet->PacketName;
        if (fs::exists(archive) && DigestsOf(archive) != files) continue;  // another content has this name
        if (!fs::exists(archive)) WriteArchive(folder, files, archive);
        break;
    }
    for (const auto& [file, digest] : files) packet->AddFile(file);
    packet->UpdatePacketSize(std::int64_t(fs::file_size(target / packet->PacketName)));
    return packet;
}

// Keeps each published packet whose files are all unchanged in the folder, and puts the other files into new
// packets.
void MakePackets(const ContentFolder& folder, const std::vector<PacketPtr>& published, std::int64_t packetBytes,
                 const fs::path& target, std::vector<PacketPtr>& packets) {
    Digests left = folder.files;
    for (const PacketPtr& packet : published) {
        if (packet->Version != folder.version || packet->Level != folder.level) continue;
        const Digests files = DigestsOf(target / packet->PacketName);
        if (files.empty() || !std::includes(left.begin(), left.end(), files.begin(), files.end())) continue;
        packets.push_back(packet);
        for (const auto& [file, digest] : files) left.erase(file);
    }
    Digests group;
    std::int64_t bytes = 0;
    auto finish = [&] {
        if (!group.empty()) packets.push_back(MakePacket(folder, group, target));
        group.clear();
        bytes = 0;
    };
    for (const auto& file : left) {
        const auto size = std::int64_t(fs::file_size(folder.path / file.first));
        if (bytes + size > packetBytes) finish();
        group.insert(file);
        bytes += size;
    }
    finish();
}

std::vector<AssetBundleConfig> DescribeBundles(const fs::path& source, const std::vector<ContentFolder>& folders) {
    std::map<std::string, std::vector<std::string>> depends;
    if (auto text = engine::ReadFile(source / "depends.json")) {
        const auto json = engine::Json::Parse(*text);
        for (const auto& [file, needs] : json.Fields()) depends[file] = needs.As<std::vector<std::string>>();
    }
    std::map<std::string, AssetBundleConfig> bundles;
    for (const ContentFolder& folder : folders) {
        for (const auto& [file, digest] : folder.files) {
            if (bundles.count(file)) continue;
            bundles[file] = {file, digest, std::int64_t(fs::file_size(folder.path / file)), folder.version,
                             depends[file]};
        }
    }
    std::vector<AssetBundleConfig> list;
    for (auto& [path, bundle] : bundles) list.push_back(std::move(bundle));
    return list;
}

engine::Bytes ToBytes(std::string_view text) { return engine::Bytes(text.begin(), text.end()); }

}  // namespace

void ContentBuilder::Build() const {
    const fs::path assets = target / "Assets/Android";
    fs::create_directories(assets);
    const auto folders = FindFolders(source);
    std::vector<PacketPtr> packets;
    const auto published = Published(assets);
    for (const ContentFolder& folder : folders) MakePackets(folder, published, packetBytes, assets, packets);

    VRN_ABPacket list(assets);
    list.UpdatePacketData(packets);
    list.SaveDataToBytes();
    WriteChecked(assets / "VRN_ABPacketData.bytes_Compress",
                 VRN_ZipCompTool::CompressBytes(ReadBytesChecked(list.BytesFilePath())));
    fs::remove(list.BytesFilePath());
    WriteChecked(
        assets / "ABList_Compress",
        VRN_ZipCompTool::CompressBytes(ToBytes(VRN_JsonHelper::ToJson(DescribeBundles(source, folders)))));
    // Write the version last, so that clients that see the new version find all of its files.
    WriteChecked(target / "Version.txt", std::string_view(version));
}

void ContentBuilder::AddCodeModule(const fs::path& module, const std::string& moduleVersion) const {
    const auto code = ReadBytesChecked(module);
    WriteChecked(target / "Dll" / module.filename(), LZMACompTool::CompressBytes(code));
    WriteChecked(target / "Dll/DllVersion.txt", Format("{0}\n{1}", moduleVersion, MD5SumTool::GetMD5(code)));
}
