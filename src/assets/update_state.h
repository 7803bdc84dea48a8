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

enum class DownLoadType { FIRST_PHASE = 0, BACKGROUND_PHASE = 1 };  // before play, during play
enum class FileState { NONE = 0, DOWNLOADED = 1 };                  // DOWNLOADED: fetched and unpacked

// One-line lists of names separated by commas.
struct VRN_CSVTool {
    static void SaveCSV(const std::filesystem::path& file, std::string_view key);
    static void SaveCSV(const std::filesystem::path& file, std::string_view key, std::string_view value);
    static std::unordered_set<std::string> LoadCSVHashSet(const std::filesystem::path& file);
    static std::unordered_set<std::string> LoadCSVHashSet(const engine::Bytes& data);
    static std::map<std::string, std::string> LoadCSVDict(const std::filesystem::path& file);
    static std::map<std::string, std::string> LoadCSVDict(const engine::Bytes& data);
};

// The list of the packets that are on the phone. Safe for all threads.
struct VRN_LocalPackets {
    static void Add(const std::filesystem::path& list, const std::string& packet);
    static void Remove(const std::filesystem::path& list, const std::unordered_set<std::string>& packets);
};

// What is known of each packet and each package file. Safe for all threads; the instance must have been made
// on the main thread before others use it.
class VRN_ABStateMgr : public engine::Single<VRN_ABStateMgr> {
public:
    // The packet of the highest version owns a package file; among those of one version, the last one added.
    void AddConfig(const PacketPtr& packet);
    // All packets of a new list, the last one first. Who owned the files before is forgotten.
    void TakeList(const std::vector<PacketPtr>& packets);
    void SetState(const std::string& packetName, FileState state);
    FileState GetState(const std::string& packetName) const;
    PacketPtr GetConfig(const std::string& packetName) const;         // null when unknown
    std::string GetABFileName(const std::string& packageFile) const;  // the owning packet, or empty
    void SetDigest(const std::string& packageFile, std::string digest);
    std::string GetDigest(const std::string& packageFile) const;  // empty when none is expected

private:
    void Add(const PacketPtr& packet);

    mutable std::mutex mLock;
    std::unordered_map<std::string, PacketPtr> mFileDict;
    std::unordered_map<std::string, FileState> mFileStateDict;
    std::unordered_map<std::string, std::string> mABFileDict;
    std::unordered_map<std::string, std::string> mDigestDict;
};

// The missing packets of each phase, and how far the current phase has come. Safe for all threads.
class VRN_ABSizeCalc : public engine::Single<VRN_ABSizeCalc> {
public:
    void Clear();                             // before they are listed anew
    void AddPacket(const PacketPtr& packet);  // nothing when it is listed already
    bool SetCurrentType(DownLoadType type);   // true when the phase has packets
    std::vector<PacketPtr> GetCurrentList();  // hands it over: the phase has none afterwards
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
