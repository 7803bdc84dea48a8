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

// A download packet: a zip archive on the content server that contains a group of package files.
struct VRN_ABPacketData : engine::Shared {
    VRN_ABPacketData(int version, int level, int packetId);

    void UpdatePacketSize(std::int64_t packetSize) { PacketSize = packetSize; }
    void AddFile(const std::string& relativePath);  // ignores a repeated path and logs it
    void AddFile(const std::vector<std::string>& files);
    void RemoveFile(const std::string& relativePath);
    int FileCount() const { return int(Files.size()); }

    static void Describe(engine::Class<VRN_ABPacketData>& c);

    // Made from the next three numbers by the constructor; later changes of them don't alter it.
    std::string PacketName;
    int Version;  // content version that introduced the packet; 0 for the base content
    int Level;
    int PacketId;
    std::int64_t PacketSize = 0;     // bytes of the archive
    std::vector<std::string> Files;  // paths of the package files, also used as entry names in the archive
};
using PacketPtr = std::shared_ptr<VRN_ABPacketData>;

// The list of all download packets. The client reads the compact binary file; the text file is for people.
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

    // A missing file gives an empty list. A damaged file throws, and the records before the damage stay in the
    // list.
    void LoadDataFromBytes();
    void LoadDataFromText();
    void SaveDataToBytes() const;
    void SaveDataToText() const;

private:
    std::filesystem::path mFileDir;
    std::vector<PacketPtr> mPacketData;
};
