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

// What GE_DOWNLOAD_ASSET carries in `intParameter`.
struct UpdateCode {
    static constexpr int Progress = 0;
    static constexpr int Complete = 9999;         // start the game
    static constexpr int Confirm = 10000;         // packets wait for the player's word
    static constexpr int VersionFailed = 10001;   // the version file did not arrive
    static constexpr int PacketsFailed = 20001;   // `objParameter` tries them again
    static constexpr int NewApplication = 30000;  // `objParameter1` is its address, if there is one
};

// Queues the packets of a phase and tells when all of them have arrived.
class VRN_ABDownloader : public engine::Object {
public:
    VRN_ABDownloader();
    // The phase is the size calculator's current one. `finishCallBack` may come at once.
    void BeginDownLoadAsset(const UpdateProgressHandler& progress, const std::function<void()>& finishCallBack);
    void TopDownloadAsset(const std::string& packageFile);  // its packet becomes the next one to be fetched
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
    std::unordered_set<std::string> mAwaited;  // packets of the batch without a result
    std::vector<PacketPtr> mErrorList;
    int mFailures = 0;  // of the whole phase, one after the other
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

// For hosts that look up the content server's address before the update: hands on the result and the progress.
class VRN_ABUrl {
public:
    void GetRemoteDownloadUrl(const TextDownloadHandler& finishCallback, ABUpdateMgr* parent);
    void GetUrlCallback(bool success, const std::string& content) const;
    void UpdateGetUrlProgress(float progress) const;

private:
    engine::Ref<ABUpdateMgr> mParent;
    TextDownloadHandler mFinishCallback;
};

// Brings the asset packages up to date before play, and fetches the rest while the player is in the game. Each
// step is told as GE_DOWNLOAD_ASSET with an `UpdateCode`.
class ABUpdateMgr : public engine::Single<ABUpdateMgr> {
public:
    ABUpdateMgr();

    void BeginUpdate();
    void OnDownLoadVersion();
    void CompareFile(int step);  // 0: everything; 1, 2: fetch the bundle list or the packet list again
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
    // A package file can't be opened. Was it here once, its packet is fetched again, and `contentLost` leads to
    // the update; false while it is on its way.
    bool TellLost(const std::string& packageFile);
    static inline std::function<void()> contentLost;
    // Something in it can't be read. Is it no longer what was published, it is lost.
    void TellFault(const std::string& packageFile);
    // False when the lists of the server's version can't be had: the game then goes on with older ones.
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
    bool mLostSince = false;                                         // something was lost since the update began
    std::unordered_set<std::string> mMissing, mUnreadable, mFaulty;  // package files of this run
    VRN_ABCompare mAssetVersionCompare;
    VRN_ABDownloader mAssetDownload;
    EventParameterPtr mUpdateEventParam;  // one for all events: what a step doesn't set stays from the last
    Listeners events_;
};
