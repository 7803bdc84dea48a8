#include "assets/packet_list.h"

#include <algorithm>
#include <stdexcept>
#include <tuple>
#include <unordered_set>

#include "assets/checked_files.h"
#include "engine/services/byte_reader.h"
#include "engine/services/log.h"
#include "engine/services/text.h"

using engine::Format;
namespace fs = std::filesystem;

VRN_ABPacketData::VRN_ABPacketData(int version, int level, int packetId)
    : PacketName(Format("{0}-{1}-{2}-{3}.zip", version != 0 ? "update" : "base", version, level, packetId)),
      Version(version),
      Level(level),
      PacketId(packetId) {}

static void ReportRepeated(const std::string& relativePath) {
    engine::LogError(Format("Packet is repeat add the same file, relativePath:{0}", relativePath));
}

void VRN_ABPacketData::AddFile(const std::string& relativePath) {
    if (std::find(Files.begin(), Files.end(), relativePath) == Files.end())
        Files.push_back(relativePath);
    else
        ReportRepeated(relativePath);
}

void VRN_ABPacketData::AddFile(const std::vector<std::string>& files) {
    Files.insert(Files.end(), files.begin(), files.end());
}

void VRN_ABPacketData::RemoveFile(const std::string& relativePath) {
    auto file = std::find(Files.begin(), Files.end(), relativePath);
    if (file != Files.end()) Files.erase(file);
}

namespace {

template <class T>
void Put(std::string& out, T value) {
    out.append(reinterpret_cast<const char*>(&value), sizeof value);
}

// Adds files to a new packet, without repeated ones. Compares them through a hash set, because a packet may
// contain tens of thousands of files.
class NewFiles {
public:
    explicit NewFiles(VRN_ABPacketData& packet) : packet_(packet) {}
    void Add(std::string path) {
        if (!seen_.insert(path).second) return ReportRepeated(path);
        packet_.Files.push_back(std::move(path));
    }

private:
    VRN_ABPacketData& packet_;
    std::unordered_set<std::string> seen_;
};

int ReadCount(engine::ByteReader& in) {
    const int count = in.Read<std::int32_t>();
    if (count < 0) throw std::runtime_error("the packet list contains a negative count");
    return count;
}

PacketPtr ReadPacket(engine::ByteReader& in) {
    const auto version = in.Read<std::int32_t>();
    const auto level = in.Read<std::int32_t>();
    const auto packetId = in.Read<std::int32_t>();
    auto packet = std::make_shared<VRN_ABPacketData>(version, level, packetId);
    packet->PacketSize = in.Read<std::int64_t>();
    NewFiles added(*packet);
    for (int files = ReadCount(in); files > 0; --files) {
        std::string_view path = in.ReadBytes(in.Read<std::uint16_t>());
        added.Add(std::string(path.substr(0, path.find('\0'))));
    }
    return packet;
}

std::string ValueOf(const std::vector<std::string>& fields, std::size_t index) {
    const std::string& field = fields.at(index);
    const auto colon = field.find(':');
    if (colon == field.npos)
        throw std::runtime_error(Format("the packet list contains a field without a value: {0}", field));
    return field.substr(colon + 1);
}

template <class T>
T Number(std::optional<T> number) {
    if (!number) throw std::runtime_error("the packet list contains text in place of a number");
    return *number;
}

PacketPtr ReadPacketLine(const std::string& line) {
    const auto fields = engine::Split(line, ';');
    auto number = [&](std::size_t index) { return Number(engine::ParseInt(ValueOf(fields, index))); };
    auto packet = std::make_shared<VRN_ABPacketData>(number(0), number(1), number(2));
    packet->PacketSize = Number(engine::ParseInt64(ValueOf(fields, 3)));
    NewFiles added(*packet);
    if (std::string files = ValueOf(fields, 4); !files.empty())
        for (const std::string& file : engine::Split(files, ',')) added.Add(file);
    return packet;
}

std::string PacketLine(const VRN_ABPacketData& packet) {
    std::string files;
    for (const std::string& file : packet.Files) files += (files.empty() ? "" : ",") + file;
    return Format("Version:{0};Level:{1};PacketId:{2};PacketSize:{3};Files:{4};\n", packet.Version, packet.Level,
                  packet.PacketId, packet.PacketSize, files);
}

}  // namespace

VRN_ABPacket::VRN_ABPacket(fs::path fileDir) : mFileDir(std::move(fileDir)) {}

void VRN_ABPacket::UpdatePacketData(std::vector<PacketPtr> packetData) {
    mPacketData = std::move(packetData);
    SortPacketData();
}

void VRN_ABPacket::AppendPacketData(const PacketPtr& packetData) {
    for (const PacketPtr& packet : mPacketData)
        if (packet->PacketName == packetData->PacketName)
            return engine::LogError("Append same abPacket data,check version");
    mPacketData.push_back(packetData);
    SortPacketData();
}

void VRN_ABPacket::SortPacketData() {
    std::stable_sort(mPacketData.begin(), mPacketData.end(), [](const PacketPtr& a, const PacketPtr& b) {
        return std::tie(b->Version, a->Level, a->PacketId, a->PacketName) <
               std::tie(a->Version, b->Level, b->PacketId, b->PacketName);
    });
}

void VRN_ABPacket::LoadDataFromBytes() {
    mPacketData.clear();
    if (!fs::exists(BytesFilePath())) return;
    const std::string content = ReadChecked(BytesFilePath());
    engine::ByteReader in(content);
    for (int count = ReadCount(in); count > 0; --count) mPacketData.push_back(ReadPacket(in));
}

void VRN_ABPacket::LoadDataFromText() {
    mPacketData.clear();
    if (!fs::exists(TextFilePath())) return;
    for (const std::string& line : engine::Split(ReadChecked(TextFilePath()), '\n'))
        if (!engine::Trim(line).empty()) mPacketData.push_back(ReadPacketLine(line));
}

void VRN_ABPacket::SaveDataToBytes() const {
    std::string out;
    Put(out, std::int32_t(mPacketData.size()));
    for (const PacketPtr& packet : mPacketData) {
        Put(out, std::int32_t(packet->Version));
        Put(out, std::int32_t(packet->Level));
        Put(out, std::int32_t(packet->PacketId));
        Put(out, packet->PacketSize);
        Put(out, std::int32_t(packet->Files.size()));
        for (const std::string& file : packet->Files) {
            if (file.size() > 0xFFFF) throw std::runtime_error(Format("the path is too long: {0}", file));
            Put(out, std::uint16_t(file.size()));
            out += file;
        }
    }
    WriteChecked(BytesFilePath(), out);
}

void VRN_ABPacket::SaveDataToText() const {
    std::string out;
    for (const PacketPtr& packet : mPacketData) out += PacketLine(*packet);
    WriteChecked(TextFilePath(), out);
}
