#include "assets/content_builder.h"

#include <map>
#include <stdexcept>
#include <tuple>

#include "assets/archives.h"
#include "assets/bundle_list.h"
#include "assets/checked_files.h"
#include "core/md5.h"
#include "assets/packet_list.h"
#include "engine/json.h"
#include "engine/text.h"

using engine::Format;
namespace fs = std::filesystem;

namespace {

struct ContentFolder {
    int version, level;
    fs::path path;
};

std::vector<ContentFolder> FindFolders(const fs::path& source) {
    std::vector<ContentFolder> folders;
    for (const auto& entry : fs::directory_iterator(source)) {
        if (!entry.is_directory()) continue;
        const auto numbers = engine::Split(entry.path().filename().string(), '-');
        auto version = engine::ParseInt(numbers[0]), level = engine::ParseInt(numbers.back());
        if (numbers.size() != 2 || !version || !level)
            throw std::runtime_error(Format("{0} is not named by version and level", entry.path().string()));
        folders.push_back({*version, *level, entry.path()});
    }
    // The order of the packet list: whoever comes first owns a path.
    std::sort(folders.begin(), folders.end(), [](const auto& a, const auto& b) {
        return std::tie(b.version, a.level) < std::tie(a.version, b.level);
    });
    return folders;
}

std::vector<std::string> FindFiles(const fs::path& folder) {
    std::vector<std::string> files;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        files.push_back(entry.path().lexically_relative(folder).generic_string());
        if (files.back() != engine::ToLower(files.back()))
            throw std::runtime_error(Format("{0} is not in lower case", entry.path().string()));
    }
    std::sort(files.begin(), files.end());
    return files;
}

PacketPtr WritePacket(const ContentFolder& folder, int id, const std::vector<std::string>& files,
                      const fs::path& target) {
    auto packet = std::make_shared<VRN_ABPacketData>(folder.version, folder.level, id);
    std::vector<fs::path> inFiles;
    std::vector<std::optional<std::string>> inDirs;
    for (const std::string& file : files) {
        inFiles.push_back(folder.path / file);
        const auto slash = file.rfind('/');
        inDirs.push_back(slash == file.npos ? std::nullopt : std::optional(file.substr(0, slash + 1)));
    }
    VRN_ZipCompTool::CompressFiles(inFiles, inDirs, target / packet->PacketName, 9);
    packet->AddFile(files);
    packet->UpdatePacketSize(std::int64_t(fs::file_size(target / packet->PacketName)));
    return packet;
}

void WritePackets(const ContentFolder& folder, std::int64_t packetBytes, const fs::path& target,
                  std::vector<PacketPtr>& packets) {
    std::vector<std::string> group;
    std::int64_t bytes = 0;
    int id = 0;
    auto finish = [&] {
        if (!group.empty()) packets.push_back(WritePacket(folder, ++id, group, target));
        group.clear();
        bytes = 0;
    };
    for (const std::string& file : FindFiles(folder.path)) {
        const auto size = std::int64_t(fs::file_size(folder.path / file));
        if (bytes + size > packetBytes) finish();
        group.push_back(file);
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
        for (const std::string& file : FindFiles(folder.path)) {
            if (bundles.count(file)) continue;
            const auto content = ReadBytesChecked(folder.path / file);
            bundles[file] = {file, MD5SumTool::GetMD5(content), std::int64_t(content.size()), folder.version,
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
    for (const ContentFolder& folder : folders) WritePackets(folder, packetBytes, assets, packets);

    VRN_ABPacket list(assets);
    list.UpdatePacketData(packets);
    list.SaveDataToBytes();
    WriteChecked(assets / "VRN_ABPacketData.bytes_Compress",
                 VRN_ZipCompTool::CompressBytes(ReadBytesChecked(list.BytesFilePath())));
    fs::remove(list.BytesFilePath());
    WriteChecked(
        assets / "ABList_Compress",
        VRN_ZipCompTool::CompressBytes(ToBytes(VRN_JsonHelper::ToJson(DescribeBundles(source, folders)))));
    WriteChecked(target / "Version.txt", std::string_view(version));  // last: clients that see it find the rest
}

void ContentBuilder::AddCodeModule(const fs::path& module, const std::string& moduleVersion) const {
    const auto code = ReadBytesChecked(module);
    WriteChecked(target / "Dll" / module.filename(), LZMACompTool::CompressBytes(code));
    WriteChecked(target / "Dll/DllVersion.txt", Format("{0}\n{1}", moduleVersion, MD5SumTool::GetMD5(code)));
}
