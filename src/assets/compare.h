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

// step: 0 compared, 1 no bundle list, 2 no packet list
using ABCompareHandler = engine::Delegate<void(bool success, int step)>;
using UpdateProgressHandler = std::function<void(const std::string& text, float progress)>;

// Works out on a thread of its own which packets the phone still lacks, and fills the state manager and the size
// calculator. A packet whose files have gone or are damaged is missing, too. Lists in `newLists` take the place of
// the phone's own once they could be read. Both callbacks come on the main thread, and none after this object is
// gone.
class VRN_CompareThread : public engine::Object {
public:
    VRN_CompareThread(const std::filesystem::path& newLists, std::function<void(float)> progressCallback,
                      std::function<void(bool success)> finishCallback);

private:
    void DoCompare(engine::Worker& self);
    std::filesystem::path Newest(const std::string& list) const;
    void RemoveLeftovers() const;
    std::unordered_set<std::string_view> ChangedFiles(const std::vector<AssetBundleConfig>& files) const;
    std::unordered_set<std::string> DownloadedPackets(const std::vector<PacketPtr>& packets,
                                                      const std::vector<AssetBundleConfig>& files) const;
    void OnMain(std::function<void()> action);

    const std::filesystem::path newLists, rootDir, localCfgPath;
    const bool isFirstDownload;  // of this run
    const std::function<void(float)> progressCallback;
    const std::function<void(bool)> finishCallback;
    engine::Worker mWorker;  // last: it uses the others
};

// Fetches the bundle list and the packet list, three tries for each, then compares them with what is on the phone.
// When they can't be had it compares the lists that are on the phone, and tells that it failed.
class VRN_ABCompare : public engine::Object {
public:
    void BeginCompare(const UpdateProgressHandler& progress, const ABCompareHandler& callBack);
    // Only with the lists that are on the phone: are all files still there? False without sound lists.
    void LookThrough(const UpdateProgressHandler& progress, const std::function<void(bool success)>& finish);
    void GetABList(bool reset);  // `reset` begins a fresh count of tries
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
