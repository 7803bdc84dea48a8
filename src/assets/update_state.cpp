#include "assets/update_state.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <cstring>
#include <ranges>
#include <stdexcept>

#include "assets/checked_files.h"

using engine::Format;
namespace fs = std::filesystem;

namespace {

std::vector<std::string> Items(std::string_view data) {
    std::string_view line = data.substr(0, data.find_first_of("\r\n"));
    if (line.empty()) return {};
    return engine::Split(line, ',');
}
std::vector<std::string> Items(const fs::path& file) {
    if (!fs::exists(file)) return {};
    return Items(std::string_view(ReadChecked(file)));
}
std::vector<std::string> Items(const engine::Bytes& data) {
    return Items(std::string_view(reinterpret_cast<const char*>(data.data()), data.size()));
}

std::unordered_set<std::string> ToSet(std::vector<std::string> items) {
    return {std::make_move_iterator(items.begin()), std::make_move_iterator(items.end())};
}

std::map<std::string, std::string> ToDict(const std::vector<std::string>& items) {
    std::map<std::string, std::string> dict;
    for (const std::string& item : items)
        if (auto equals = item.find('='); equals != item.npos)
            dict[item.substr(0, equals)] = item.substr(equals + 1);
    return dict;
}

// Appends an entry to the file, or leaves the file as it was: half a name would stay in the list for ever.
void Append(const fs::path& file, std::string text) {
    int handle = ::open(file.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644);
    if (handle < 0) throw std::runtime_error(Format("can't open {0}: {1}", file.string(), std::strerror(errno)));
    const off_t length = ::lseek(handle, 0, SEEK_END);
    if (length > 0) text.insert(text.begin(), ',');
    const bool written = ::write(handle, text.data(), text.size()) == ssize_t(text.size()) && ::fsync(handle) == 0;
    const int reason = errno;
    if (!written && ::ftruncate(handle, length) == 0 && length == 0) ::unlink(file.c_str());
    ::close(handle);
    if (!written) throw std::runtime_error(Format("can't write {0}: {1}", file.string(), std::strerror(reason)));
}

DownLoadType PhaseOf(const VRN_ABPacketData& packet) {
    return packet.Version == 0 && packet.Level > 0 ? DownLoadType::BACKGROUND_PHASE : DownLoadType::FIRST_PHASE;
}

std::string Megabytes(std::int64_t bytes) {
    const float size = float(bytes) * (1.0f / 1048576.0f);
    char text[64];
    auto end = std::to_chars(text, text + sizeof text, std::max(size, 0.01f), std::chars_format::fixed, 2).ptr;
    return std::string(text, end);
}

template <class Map>
auto Find(const Map& map, const std::string& key) {
    auto found = map.find(key);
    return found == map.end() ? typename Map::mapped_type{} : found->second;
}

}  // namespace

void VRN_CSVTool::SaveCSV(const fs::path& file, std::string_view key) { Append(file, std::string(key)); }
void VRN_CSVTool::SaveCSV(const fs::path& file, std::string_view key, std::string_view value) {
    Append(file, Format("{0}={1}", key, value));
}
std::unordered_set<std::string> VRN_CSVTool::LoadCSVHashSet(const fs::path& file) { return ToSet(Items(file)); }
std::unordered_set<std::string> VRN_CSVTool::LoadCSVHashSet(const engine::Bytes& data) {
    return ToSet(Items(data));
}
std::map<std::string, std::string> VRN_CSVTool::LoadCSVDict(const fs::path& file) { return ToDict(Items(file)); }
std::map<std::string, std::string> VRN_CSVTool::LoadCSVDict(const engine::Bytes& data) {
    return ToDict(Items(data));
}

static std::mutex localPackets;

void VRN_LocalPackets::Add(const fs::path& list, const std::string& packet) {
    std::lock_guard guard(localPackets);
    VRN_CSVTool::SaveCSV(list, packet);
}

void VRN_LocalPackets::Remove(const fs::path& list, const std::unordered_set<std::string>& packets) {
    std::lock_guard guard(localPackets);
    std::string left;
    for (const std::string& packet : Items(list))
        if (!packets.contains(packet)) left += (left.empty() ? "" : ",") + packet;
    WriteChecked(list, left);
}

void VRN_ABStateMgr::AddConfig(const PacketPtr& packet) {
    std::lock_guard lock(mLock);
    Add(packet);
}

void VRN_ABStateMgr::TakeList(const std::vector<PacketPtr>& packets) {
    std::lock_guard lock(mLock);
    mABFileDict.clear();
    for (auto packet = packets.rbegin(); packet != packets.rend(); ++packet) Add(*packet);
}

void VRN_ABStateMgr::Add(const PacketPtr& packet) {
    mFileDict[packet->PacketName] = packet;
    mFileStateDict.try_emplace(packet->PacketName, FileState::NONE);
    for (const std::string& file : packet->Files) {
        std::string& owner = mABFileDict[file];
        auto known = mFileDict.find(owner);
        if (known == mFileDict.end() || packet->Version >= known->second->Version) owner = packet->PacketName;
    }
}

void VRN_ABStateMgr::SetState(const std::string& packetName, FileState state) {
    std::lock_guard lock(mLock);
    mFileStateDict[packetName] = state;
}
FileState VRN_ABStateMgr::GetState(const std::string& packetName) const {
    std::lock_guard lock(mLock);
    return Find(mFileStateDict, packetName);
}
PacketPtr VRN_ABStateMgr::GetConfig(const std::string& packetName) const {
    std::lock_guard lock(mLock);
    return Find(mFileDict, packetName);
}
std::string VRN_ABStateMgr::GetABFileName(const std::string& packageFile) const {
    std::lock_guard lock(mLock);
    return Find(mABFileDict, packageFile);
}
void VRN_ABStateMgr::SetDigest(const std::string& packageFile, std::string digest) {
    std::lock_guard lock(mLock);
    mDigestDict[packageFile] = std::move(digest);
}
std::string VRN_ABStateMgr::GetDigest(const std::string& packageFile) const {
    std::lock_guard lock(mLock);
    return Find(mDigestDict, packageFile);
}

void VRN_ABSizeCalc::Clear() {
    std::lock_guard lock(mLock);
    mPackets.clear();
}

void VRN_ABSizeCalc::AddPacket(const PacketPtr& packet) {
    std::lock_guard lock(mLock);
    auto& list = mPackets[PhaseOf(*packet)];
    auto same = [&](const PacketPtr& other) { return other->PacketName == packet->PacketName; };
    if (std::none_of(list.begin(), list.end(), same)) list.push_back(packet);
}

bool VRN_ABSizeCalc::SetCurrentType(DownLoadType type) {
    std::lock_guard lock(mLock);
    mCurrType = type;
    mTotals = {};
    const auto& list = mPackets[type];
    mTotals.num = int(list.size());
    for (const PacketPtr& packet : list) mTotals.size += packet->PacketSize;
    return !list.empty();
}

std::vector<PacketPtr> VRN_ABSizeCalc::GetCurrentList() {
    std::lock_guard lock(mLock);
    return std::exchange(mPackets[mCurrType], {});
}

void VRN_ABSizeCalc::OnAssetDownLoad(const VRN_ABPacketData& packet) {
    std::lock_guard lock(mLock);
    mTotals.downloadSize += packet.PacketSize;
    ++mTotals.downloadNum;
}

DownLoadType VRN_ABSizeCalc::CurrType() const {
    std::lock_guard lock(mLock);
    return mCurrType;
}
VRN_ABSizeCalc::Totals VRN_ABSizeCalc::Now() const {
    std::lock_guard lock(mLock);
    return mTotals;
}
int VRN_ABSizeCalc::TotalNum() const { return Now().num; }
int VRN_ABSizeCalc::TotalDownloadNum() const { return Now().downloadNum; }
std::int64_t VRN_ABSizeCalc::TotalSize() const { return Now().size; }
std::int64_t VRN_ABSizeCalc::TotalDownloadSize() const { return Now().downloadSize; }
std::string VRN_ABSizeCalc::CurrentDownLoadFileSize() const { return Megabytes(TotalDownloadSize()); }
std::string VRN_ABSizeCalc::AllFileSize() const { return Megabytes(TotalSize()); }
