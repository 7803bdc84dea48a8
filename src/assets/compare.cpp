#include "assets/compare.h"

#include <string_view>
#include <unordered_map>

#include "assets/archives.h"
#include "assets/checked_files.h"
#include "assets/packet_downloads.h"
#include "assets/packet_list.h"
#include "assets/update_settings.h"
#include "assets/update_state.h"
#include "core/main_handler.h"
#include "engine/services/log.h"
#include "engine/services/string_table.h"
#include "engine/services/text.h"

using engine::Format;
using engine::Ref;
namespace fs = std::filesystem;

namespace {

constexpr const char* kBundleList = "ABList";

fs::path NewLists() { return ABCommon::Instance()->RootDir() / "NewLists"; }
void DropNewLists() {
    std::error_code ignored;
    fs::remove_all(NewLists(), ignored);
}

bool Unpack(const engine::Bytes& list, const fs::path& file) {
    try {
        fs::create_directories(file.parent_path());
        VRN_ZipCompTool::UncompressBytes(list, file);
        return true;
    } catch (const std::exception& error) {
        engine::LogError(Format("can't unpack {0}: {1}", file.filename().string(), error.what()));
        return false;
    }
}

}  // namespace

VRN_CompareThread::VRN_CompareThread(const fs::path& newLists, std::function<void(float)> progress,
                                     std::function<void(bool)> finish)
    : newLists(newLists),
      rootDir(ABCommon::Instance()->RootDir()),
      localCfgPath(ABCommon::Instance()->LocalListPath()),
      isFirstDownload(!VRN_ABHttpMgr::Exists()),
      progressCallback(std::move(progress)),
      finishCallback(std::move(finish)),
      mWorker("compare", [this](engine::Worker& self) {
          bool success = true;
          try {
              DoCompare(self);
          } catch (const std::exception& error) {
              engine::LogError(Format("can't compare the packet lists: {0}", error.what()));
              success = false;
          }
          OnMain([this, success] {
              // A copy, because the call may replace this object with the next comparison.
              const auto finish = finishCallback;
              finish(success);
          });
      }) {}

void VRN_CompareThread::OnMain(std::function<void()> action) {
    VRN_MainHandler::AddAction([self = Ref<VRN_CompareThread>(this), action = std::move(action)] {
        if (self) action();
    });
}

fs::path VRN_CompareThread::Newest(const std::string& list) const {
    return fs::exists(newLists / list) ? newLists / list : rootDir / list;
}

// Deletes the partly unpacked files of a killed run, and all archives but those whose download can be continued.
void VRN_CompareThread::RemoveLeftovers(const std::vector<PacketPtr>& packets) const {
    std::unordered_set<std::string> missing;
    for (const PacketPtr& packet : packets) missing.insert(packet->PacketName);
    for (const std::string& packet : VRN_CSVTool::LoadCSVHashSet(localCfgPath)) missing.erase(packet);
    std::error_code ignored;
    for (const auto& entry : fs::recursive_directory_iterator(rootDir, ignored)) {
        const fs::path& file = entry.path();
        const bool isArchive = file.parent_path() == rootDir && file.extension() == ".zip";
        if (file.native().ends_with(".zip.part") || (isArchive && !missing.contains(file.filename())))
            fs::remove(file, ignored);
    }
}

namespace {

// Checks a downloaded file against the bundle list. Normally the size is enough. The digest decides when the size
// differs, because publishers may list a wrong size, and when the file has changed in a new list, because both
// versions may have the same size.
bool IsSound(const fs::path& rootDir, const AssetBundleConfig& file, bool hasChanged) {
    const auto path = engine::SafeJoin(rootDir, file.RelativePath);
    std::error_code error;
    const auto size = path ? fs::file_size(*path, error) : 0;
    if (!path || error) return false;
    const bool fits = file.FileSize <= 0 || std::int64_t(size) == file.FileSize;
    // Always read scripts, also scrambled ones, because they can't be replaced once they run.
    const bool isScript = file.RelativePath.starts_with("assets/resources/lua/") ||
                          file.RelativePath.starts_with("assets/resources/bin/lua/");
    const bool mustBeRead = !fits || hasChanged || isScript;
    return mustBeRead && !file.MD5Value.empty() ? HasDigest(*path, file.MD5Value) : fits;
}

}  // namespace

// Returns the names of the files whose content differs from the phone's last list. Empty when there is no new
// list.
std::unordered_set<std::string_view> VRN_CompareThread::ChangedFiles(
    const std::vector<AssetBundleConfig>& files) const {
    std::unordered_set<std::string_view> changed;
    if (!fs::exists(newLists / kBundleList)) return changed;
    std::unordered_map<std::string, std::string> lastDigests;
    engine::Guard("reading the last bundle list", [&] {
        for (ABFileSimple& file : JsonTool::LoadAllABConfig<ABFileSimple>(rootDir / kBundleList))
            lastDigests[file.RelativePath] = std::move(file.MD5Value);
    });
    for (const AssetBundleConfig& file : files) {
        const auto last = lastDigests.find(file.RelativePath);
        if (last == lastDigests.end() || last->second != file.MD5Value) changed.insert(file.RelativePath);
    }
    return changed;
}

// Returns the names of the packets on the phone, without those that have missing or damaged files. Doesn't check
// packets that aren't in `packets`, nor their files.
std::unordered_set<std::string> VRN_CompareThread::DownloadedPackets(const std::vector<PacketPtr>& packets,
                                                                     const std::vector<AssetBundleConfig>& files,
                                                                     engine::Worker& self) {
    auto downloaded = VRN_CSVTool::LoadCSVHashSet(localCfgPath);
    std::unordered_map<std::string_view, const AssetBundleConfig*> byName;
    for (const AssetBundleConfig& file : files) byName[file.RelativePath] = &file;
    const auto changed = ChangedFiles(files);
    VRN_ABStateMgr& states = *VRN_ABStateMgr::Instance();
    std::unordered_set<std::string> damaged;
    for (std::size_t done = 1; done <= packets.size() && !self.Stopping(); ++done) {
        const PacketPtr& packet = packets[packets.size() - done];
        OnMain([this, progress = float(done) / float(packets.size())] { progressCallback(progress); });
        // The phone may have deleted the list of downloaded packets together with the files: then the state in
        // memory counts.
        if (!downloaded.contains(packet->PacketName) &&
            states.GetState(packet->PacketName) != FileState::DOWNLOADED)
            continue;
        for (const std::string& name : packet->Files) {
            const auto file = byName.find(name);
            if (file == byName.end() || states.GetABFileName(name) != packet->PacketName) continue;
            if (IsSound(rootDir, *file->second, changed.contains(name))) continue;
            engine::LogWarning(
                Format("{0} is missing or damaged: {1} is fetched again", name, packet->PacketName));
            damaged.insert(packet->PacketName);
            break;
        }
    }
    if (damaged.empty()) return downloaded;
    VRN_LocalPackets::Remove(localCfgPath, damaged);
    for (const std::string& packet : damaged) {
        states.SetState(packet, FileState::NONE);
        downloaded.erase(packet);
    }
    return downloaded;
}

void VRN_CompareThread::DoCompare(engine::Worker& self) {
    VRN_ABPacket list(Newest(VRN_ABPacket::BytesFileName).parent_path());
    list.LoadDataFromBytes();
    const auto packets = list.GetPacketData();
    const auto files = JsonTool::LoadAllABConfig<AssetBundleConfig>(Newest(kBundleList));

    if (isFirstDownload) RemoveLeftovers(packets);
    VRN_ABStateMgr& states = *VRN_ABStateMgr::Instance();
    for (const AssetBundleConfig& file : files) states.SetDigest(file.RelativePath, file.MD5Value);
    states.TakeList(packets);
    const auto downloaded = DownloadedPackets(packets, files, self);
    if (self.Stopping()) return;
    // Replace the old lists last. If the client is killed before this line, its next start still compares with
    // them.
    for (const char* name : {VRN_ABPacket::BytesFileName, kBundleList})
        if (fs::exists(newLists / name)) fs::rename(newLists / name, rootDir / name);
    VRN_ABSizeCalc::Instance()->Clear();

    for (auto last = packets.rbegin(); last != packets.rend(); ++last) {
        const PacketPtr& packet = *last;
        if (downloaded.count(packet->PacketName)) states.SetState(packet->PacketName, FileState::DOWNLOADED);
        // The packet may have been downloaded since the list was read.
        if (states.GetState(packet->PacketName) != FileState::DOWNLOADED)
            VRN_ABSizeCalc::Instance()->AddPacket(packet);
    }
}

void VRN_ABCompare::BeginCompare(const UpdateProgressHandler& progress, const ABCompareHandler& callBack) {
    mProgress = progress;
    mFinishCallBack = callBack;
    const std::string remote = ABCommon::Instance()->RemoteUrl();
    mABUrl = Format("{0}ABList_Compress{1}", remote, ABCommon::GetRandomUrl());
    mFileUrl = Format("{0}VRN_ABPacketData.bytes_Compress{1}", remote, ABCommon::GetRandomUrl());
    mProgress(engine::InterfaceText("9"), 0);
    DropNewLists();
    GetABList(true);
}

void VRN_ABCompare::LookThrough(const UpdateProgressHandler& progress,
                                const std::function<void(bool success)>& finish) {
    mProgress = progress;
    DropNewLists();
    const fs::path folder = ABCommon::Instance()->RootDir();
    if (!fs::exists(folder / kBundleList) || !fs::exists(folder / VRN_ABPacket::BytesFileName))
        return finish(false);
    StartCompare(finish);
}

void VRN_ABCompare::GetABList(bool reset) {
    if (reset) mTryCount = 0;
    Fetch(mABUrl, kBundleList, 1);
}

void VRN_ABCompare::GetFileList(bool reset) {
    if (reset) mTryCount = 0;
    Fetch(mFileUrl, VRN_ABPacket::BytesFileName, 2);
}

void VRN_ABCompare::Fetch(const std::string& url, const std::string& list, int step) {
    Ref<VRN_ABCompare> self(this);
    BundleDownLoadTask(
        url,
        [self, list, step](bool success, const engine::Bytes& content) {
            if (self) self->OnList(success, content, list, step);
        },
        [self, step](float progress) {
            if (self && self->mProgress)
                self->mProgress(engine::InterfaceText("9"), float(step - 1) * 0.5f + progress * 0.5f);
        });
}

// Handles a downloaded list. An answer that can't be unpacked counts as a failed attempt. The old lists stay in
// use until both new ones have arrived.
void VRN_ABCompare::OnList(bool success, const engine::Bytes& content, const std::string& list, int step) {
    if (success && Unpack(content, NewLists() / list)) {
        if (step == 1) return GetFileList(true);
        StartCompare([this](bool success) { success ? Finish(true, 0) : GoOnWithOldLists(2); });
    } else if (mTryCount < 2) {
        ++mTryCount;
        step == 1 ? GetABList(false) : GetFileList(false);
    } else {
        GoOnWithOldLists(step);
    }
}

void VRN_ABCompare::GoOnWithOldLists(int failedStep) {
    DropNewLists();
    StartCompare([this, failedStep](bool) { Finish(false, failedStep); });
}

void VRN_ABCompare::StartCompare(const std::function<void(bool success)>& finish) {
    auto report = [this](float progress) {
        if (mProgress) mProgress(engine::InterfaceText("10"), progress);
    };
    report(0);
    mThread = std::make_unique<VRN_CompareThread>(NewLists(), report, [report, finish](bool success) {
        if (success) report(1);
        finish(success);
    });
}

void VRN_ABCompare::Finish(bool success, int step) {
    if (mFinishCallBack) mFinishCallBack(success, step);
}
