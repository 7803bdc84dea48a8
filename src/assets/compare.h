#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "assets/bundle_list.h"
#include "assets/download_tasks.h"
#include "assets/packet_list.h"
#include "engine/objects/delegate.h"
#include "engine/objects/ref.h"
#include "engine/services/worker.h"

// `step`: 0 success, 1 the bundle list couldn't be downloaded, 2 the packet list couldn't be downloaded, or the
// lists couldn't be read
using ABCompareHandler = engine::Delegate<void(bool success, int step)>;
using UpdateProgressHandler = std::function<void(const std::string& text, float progress)>;

// Finds out, on its own thread, which download packets are missing on the phone, and stores the result in
// VRN_ABStateMgr and VRN_ABSizeCalc. A packet also counts as missing when one of its files is missing or damaged.
// Lists in the folder `newLists` replace the phone's own lists after they have been read successfully. Both
// callbacks run on the main thread, and never after this object is destroyed.
class VRN_CompareThread : public engine::Object {
public:
    VRN_CompareThread(const std::filesystem::path& newLists, std::function<void(float)> progressCallback,
                      std::function<void(bool success)> finishCallback);

private:
    void DoCompare(engine::Worker& self);
    std::filesystem::path Newest(const std::string& list) const;
    void RemoveLeftovers(const std::vector<PacketPtr>& packets) const;
    std::unordered_set<std::string_view> ChangedFiles(const std::vector<AssetBundleConfig>& files) const;
    std::unordered_set<std::string> DownloadedPackets(const std::vector<PacketPtr>& packets,
                                                      const std::vector<AssetBundleConfig>& files,
                                                      engine::Worker& self);
    void OnMain(std::function<void()> action);

    const std::filesystem::path newLists, rootDir, localCfgPath;
    const bool isFirstDownload;  // true until this run starts to download packets
    const std::function<void(float)> progressCallback;
    const std::function<void(bool)> finishCallback;
    engine::Worker mWorker;  // last member, because its thread uses the others
};

// Downloads the bundle list and the packet list, with three attempts for each, and compares them with the files on
// the phone. If that fails, it compares the phone's old lists instead, and reports the failure.
class VRN_ABCompare : public engine::Object {
public:
    void BeginCompare(const UpdateProgressHandler& progress, const ABCompareHandler& callBack);
    // Checks the downloaded files against the lists on the phone, without downloading new lists. Passes false to
    // `finish` when these lists are missing or damaged.
    void LookThrough(const UpdateProgressHandler& progress, const std::function<void(bool success)>& finish);
    void GetABList(bool reset);  // `reset` restarts the count of attempts
    void GetFileList(bool reset);

private:
    void Fetch(const std::string& url, const std::string& list, int step);
    void OnList(bool success, const engine::Bytes& content, const std::string& list, int step);
    void StartCompare(const std::function<void(bool success)>& finish);
    void GoOnWithOldLists(int failedStep);
    void Finish(bool success, int step);

    UpdateProgressHandler mProgress;
    ABCompareHandler mFinishCallBack;
    std::string mABUrl, mFileUrl;
    int mTryCount = 0;
    std::unique_ptr<VRN_CompareThread> mThread;
};
