#pragma once
#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "assets/packet_list.h"
#include "engine/objects/single.h"
#include "engine/services/files.h"

// Phases of the download: before play, and during play.
enum class DownLoadType { FIRST_PHASE = 0, BACKGROUND_PHASE = 1 };
enum class FileState { NONE = 0, DOWNLOADED = 1 };  // DOWNLOADED: fetched and unpacked

// Lists of names, or of "name=value" pairs, on one line and separated by commas. `SaveCSV` appends an entry to the
// file.
struct VRN_CSVTool {
    static void SaveCSV(const std::filesystem::path& file, std::string_view key);
    static void SaveCSV(const std::filesystem::path& file, std::string_view key, std::string_view value);
    static std::unordered_set<std::string> LoadCSVHashSet(const std::filesystem::path& file);
    static std::unordered_set<std::string> LoadCSVHashSet(const engine::Bytes& data);
    static std::map<std::string, std::string> LoadCSVDict(const std::filesystem::path& file);
    static std::map<std::string, std::string> LoadCSVDict(const engine::Bytes& data);
};

// The file that lists the packets on the phone. Thread-safe.
struct VRN_LocalPackets {
    static void Add(const std::filesystem::path& list, const std::string& packet);
    static void Remove(const std::filesystem::path& list, const std::unordered_set<std::string>& packets);
};

// Holds the state of each packet, and the owning packet and digest of each package file. Thread-safe, but the main
// thread must create the instance before other threads use it.
class VRN_ABStateMgr : public engine::Single<VRN_ABStateMgr> {
public:
    // Adds a packet. If several packets contain the same package file, the packet with the highest version owns
    // it; if the versions are equal, the packet that was added last.
    void AddConfig(const PacketPtr& packet);
    // Adds all packets of a new list, beginning with the last one, and forgets which packets owned the files
    // before.
    void TakeList(const std::vector<PacketPtr>& packets);
    void SetState(const std::string& packetName, FileState state);
    FileState GetState(const std::string& packetName) const;
    PacketPtr GetConfig(const std::string& packetName) const;  // null when the packet is unknown
    // Returns the name of the packet that owns the file, or an empty text.
    std::string GetABFileName(const std::string& packageFile) const;
    void SetDigest(const std::string& packageFile, std::string digest);
    // Returns an empty text when the bundle list has no digest for the file.
    std::string GetDigest(const std::string& packageFile) const;

private:
    void Add(const PacketPtr& packet);

    mutable std::mutex mLock;
    std::unordered_map<std::string, PacketPtr> mFileDict;
    std::unordered_map<std::string, FileState> mFileStateDict;
    std::unordered_map<std::string, std::string> mABFileDict;
    std::unordered_map<std::string, std::string> mDigestDict;
};

// Counts the missing packets of each phase, and the progress of the current phase. Thread-safe.
class VRN_ABSizeCalc : public engine::Single<VRN_ABSizeCalc> {
public:
    void Clear();  // removes all packets, before a comparison lists the missing ones again
    void AddPacket(const PacketPtr& packet);  // ignores a packet that is already listed
    bool SetCurrentType(DownLoadType type);   // true when the phase has packets
    std::vector<PacketPtr> GetCurrentList();  // also removes them: the phase has no packets afterwards
    void OnAssetDownLoad(const VRN_ABPacketData& packet);

    DownLoadType CurrType() const;
    int TotalNum() const;
    int TotalDownloadNum() const;
    std::int64_t TotalSize() const;
    std::int64_t TotalDownloadSize() const;
    std::string CurrentDownLoadFileSize() const;  // megabytes with two decimals, at least "0.01"
    std::string AllFileSize() const;

private:
    struct Totals {
        int num = 0, downloadNum = 0;
        std::int64_t size = 0, downloadSize = 0;
    };
    Totals Now() const;

    mutable std::mutex mLock;
    DownLoadType mCurrType = DownLoadType::FIRST_PHASE;
    Totals mTotals;
    std::map<DownLoadType, std::vector<PacketPtr>> mPackets;
};
