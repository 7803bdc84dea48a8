#pragma once
#include <functional>
#include <string>
#include <unordered_set>
#include <vector>

#include "assets/compare.h"
#include "assets/packet_list.h"
#include "assets/update_state.h"
#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/object.h"
#include "engine/objects/single.h"

class ABUpdateMgr;

// The values of `intParameter` in GE_DOWNLOAD_ASSET.
struct UpdateCode {
    static constexpr int Progress = 0;
    static constexpr int Complete = 9999;  // the update is complete: the game can start
    static constexpr int Confirm = 10000;  // the player must confirm the download of packets
    // The version file, or the lists of a first download, didn't arrive.
    static constexpr int VersionFailed = 10001;
    // Packets failed; the function in `objParameter` starts the next attempt.
    static constexpr int PacketsFailed = 20001;
    // A new application is required; `objParameter1` is its address, if there is one.
    static constexpr int NewApplication = 30000;
};

// Downloads the packets of a phase, and calls back when all of them have arrived.
class VRN_ABDownloader : public engine::Object {
public:
    VRN_ABDownloader();
    // Downloads the packets of the current phase in VRN_ABSizeCalc. If there are none, calls `finishCallBack` at
    // once.
    void BeginDownLoadAsset(const UpdateProgressHandler& progress, const std::function<void()>& finishCallBack);
    // Packets of the last batch may still arrive, but no longer end a phase.
    void ForgetBatch() { mAwaited.clear(); }
    void TopDownloadAsset(const std::string& packageFile);  // downloads the packet of this file next
    void OnPacketDownload(EventArg event);

private:
    void DownLoadAsset(const std::vector<PacketPtr>& packets);
    void OnSuccess(const PacketPtr& packet, bool counts);
    void OnFailure(const PacketPtr& packet, bool counts);
    void EndBatch();
    void DoFirstLoadError();

    UpdateProgressHandler mProgress;
    std::function<void()> mFinishCallBack;
    DownLoadType mCurType = DownLoadType::FIRST_PHASE;
    std::unordered_set<std::string> mAwaited;  // names of queued packets that have no result yet
    std::vector<PacketPtr> mErrorList;
    int mFailures = 0;  // failed batches in this phase
    Listeners events_;
};

// Queues failed background packets again every 30 s of game time.
class VRN_ABErrorTaskHandler : public engine::Component {
public:
    static VRN_ABErrorTaskHandler* Instance();
    void AddErrorTask(const PacketPtr& packet);
    void ReDoErrorTask();
    int GetErrorNum() const { return int(mErrorList.size()); }
    void OnTick() override;

private:
    double mLastCheckTime = 30;
    std::vector<PacketPtr> mErrorList;
};

// For hosts that look up the content server's address before the update. The host reports its progress and the
// result to this class, which passes them on.
class VRN_ABUrl {
public:
    void GetRemoteDownloadUrl(const TextDownloadHandler& finishCallback, ABUpdateMgr* parent);
    void GetUrlCallback(bool success, const std::string& content) const;
    void UpdateGetUrlProgress(float progress) const;

private:
    engine::Ref<ABUpdateMgr> mParent;
    TextDownloadHandler mFinishCallback;
};

// Updates the asset packages before the game starts, and downloads the remaining ones while the player is in the
// game. Fires GE_DOWNLOAD_ASSET with an `UpdateCode` at each step.
class ABUpdateMgr : public engine::Single<ABUpdateMgr> {
public:
    ABUpdateMgr();

    void BeginUpdate();
    void OnDownLoadVersion();
    // Compares the phone with the server's lists. `step` 0 begins at the start, 1 with the download of the bundle
    // list, 2 with the download of the packet list.
    void CompareFile(int step);
    void ConfirmUpdate();
    void UpdateProgress(const std::string& desInfo, float progress);
    std::int64_t GetTotalDownloadSize() const;
    std::int64_t GetCurrentDownloadSize() const;
    int GetTotalDownloadNum() const;
    int GetCurrentDownloadNum() const;
    bool IsPause() const;
    void SetPause();
    void SetContinue();
    void TopDownloadAsset(const std::string& relativePath);
    // Reports a package file that can't be opened. If its packet was downloaded before, marks the packet as
    // missing and calls `contentLost`, which starts an update. Returns false when the packet is unknown or
    // hasn't been downloaded yet, or when downloading it again didn't help.
    bool TellLost(const std::string& packageFile);
    static inline std::function<void()> contentLost;
    // Reports a package file with unreadable content. If it differs from the published file, handles it like a
    // lost one.
    void TellFault(const std::string& packageFile);
    // False when the lists of the server's current version couldn't be downloaded. The game then uses older
    // content.
    bool HasCurrentLists() const { return mHasCurrentLists; }

    static void Describe(engine::Class<ABUpdateMgr>& c);

private:
    void OnGetCDNFlag(bool success, const std::string& content);
    void OnGetVersion(bool success, const std::string& content);
    void OnCompareCallBack(bool success, int step);
    void AskForNextTry();
    void BeginFirstPhase();
    void OnDownLoadAssetComplete();
    void CompleteDownload();
    void AskForNewApplication(const std::string& addresses);
    void Fire(int code);
    void OnPacketDownload(EventArg event);
    void OnInitDataLoad() { SetContinue(); }
    void OnCleanupUserData() { SetPause(); }

    bool mHasCurrentLists = true;
    bool mLostSince = false;  // a package file was lost since the update began
    std::unordered_set<std::string> mMissing, mUnreadable, mFaulty;  // package files reported during this run
    VRN_ABCompare mAssetVersionCompare;
    VRN_ABDownloader mAssetDownload;
    // Used for all events of this class: fields that a step doesn't set keep their last value.
    EventParameterPtr mUpdateEventParam;
    Listeners events_;
};
