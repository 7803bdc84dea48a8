#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/shared.h"

namespace engine {
template <class T>
class Class;
}

// One packet: a zip archive on the content server that carries a group of package files.
struct VRN_ABPacketData : engine::Shared {
    VRN_ABPacketData(int version, int level, int packetId);

    void UpdatePacketSize(std::int64_t packetSize) { PacketSize = packetSize; }
    void AddFile(const std::string& relativePath);  // a repeated path is dropped and logged
    void AddFile(const std::vector<std::string>& files);
    void RemoveFile(const std::string& relativePath);
    int FileCount() const { return int(Files.size()); }

    static void Describe(engine::Class<VRN_ABPacketData>& c);

    std::string PacketName;  // from the three numbers; later changes of them don't alter it
    int Version;             // content version that brought it; 0 for the base content
    int Level;
    int PacketId;
    std::int64_t PacketSize = 0;     // bytes of the archive
    std::vector<std::string> Files;  // also the names of the archive's entries
};
using PacketPtr = std::shared_ptr<VRN_ABPacketData>;

// The list of all packets, in the compact form that the client reads and a text form for people.
class VRN_ABPacket {
public:
    explicit VRN_ABPacket(std::filesystem::path fileDir);

    static constexpr const char* BytesFileName = "VRN_ABPacketData.bytes";
    static constexpr const char* TextFileName = "VRN_ABPacketData.txt";
    std::filesystem::path BytesFilePath() const { return mFileDir / BytesFileName; }
    std::filesystem::path TextFilePath() const { return mFileDir / TextFileName; }

    void UpdatePacketData(std::vector<PacketPtr> packetData);
    void AppendPacketData(const PacketPtr& packetData);
    void SortPacketData();  // newest version first, then by level and number
    std::vector<PacketPtr> GetPacketData() const { return mPacketData; }

    // A missing file gives an empty list. Damage raises an error; the records before it stay.
    void LoadDataFromBytes();
    void LoadDataFromText();
    void SaveDataToBytes() const;
    void SaveDataToText() const;

private:
    std::filesystem::path mFileDir;
    std::vector<PacketPtr> mPacketData;
};
