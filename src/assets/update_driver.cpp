#include "assets/update_driver.h"

#include <algorithm>

#include "assets/checked_files.h"
#include "assets/packet_downloads.h"
#include "assets/update_settings.h"
#include "core/common_setting.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/main_handler.h"
#include "core/platform_tool.h"
#include "engine/objects/frame.h"
#include "engine/objects/routine.h"
#include "engine/services/assets.h"
#include "engine/services/base64.h"
#include "engine/services/log.h"
#include "engine/services/string_table.h"
#include "engine/services/text.h"

using engine::Format;

namespace {

bool IsDownloaded(const PacketPtr& packet) {
    return VRN_ABStateMgr::Instance()->GetState(packet->PacketName) == FileState::DOWNLOADED;
}

std::string AddressFrom(const std::string& base64) {
    try {
        return CommonTools::BytesToString(engine::FromBase64(engine::Trim(base64)));
    } catch (const std::invalid_argument&) {
        return {};
    }
}

// Accepts only addresses of the web and of app stores. The address comes from the server, and the platform would
// open anything, even a program.
bool IsWebOrStore(const std::string& address) {
    for (const char* scheme : {"https://", "http://", "market://", "itms-apps://"})
        if (engine::StartsWithIgnoreCase(address, scheme)) return true;
    return false;
}

// Returns the address for this build's tag from a text like "tag:address,tag:address", in which each address is in
// Base64. Returns an empty text when there is none.
std::string ApplicationAddress(const std::string& addresses) {
    const std::string tag = PlatformTool::GetConfig("PacketTag");
    for (const std::string& entry : engine::Split(addresses, ',')) {
        const auto parts = engine::Split(entry, ':');
        if (parts.size() != 2 || parts[0] != tag) continue;
        const std::string address = AddressFrom(parts[1]);
        if (IsWebOrStore(address)) return address;
        engine::LogWarning("the address of the new application is no web or app store address");
        return {};
    }
    return {};
}

// True when the content is a web page: a public network may answer every request with its login page.
bool IsWebPage(const std::string& content) { return content.find('<') != content.npos; }

bool HasDownloads() { return std::filesystem::exists(ABCommon::Instance()->ABListPath()); }
// False when the application was installed without scripts, which must then be downloaded.
bool HasInstalledContent() {
    const bool isScrambled = CommonSetting::Instance()->GetBoolValue("IS_Lua");
    return engine::Assets::Builtin<engine::TextAsset>(isScrambled ? "Bin/Lua/main" : "Lua/main") != nullptr;
}

// Saves the server's version with the given function. If that fails, for example because the disk is full, the
// game goes on, and the next start compares again.
void Record(void (ABCommon::*write)(const std::string&)) {
    engine::Guard("version record",
                  [write] { (ABCommon::Instance()->*write)(ABCommon::Instance()->RootUrlVersion); });
}

}  // namespace

// ---- VRN_ABDownloader: the packets of a phase --------------------------------------------------------------

VRN_ABDownloader::VRN_ABDownloader() { events_.On(GE_PACKET_DOWNLOAD, this, &VRN_ABDownloader::OnPacketDownload); }

void VRN_ABDownloader::BeginDownLoadAsset(const UpdateProgressHandler& progress,
                                          const std::function<void()>& finishCallBack) {
    mProgress = progress;
    mFinishCallBack = finishCallBack;
    mCurType = VRN_ABSizeCalc::Instance()->CurrType();
    mErrorList.clear();
    mFailures = 0;
    const auto packets = VRN_ABSizeCalc::Instance()->GetCurrentList();
    if (!packets.empty() && mCurType == DownLoadType::FIRST_PHASE) mProgress(engine::InterfaceText("11"), 0);
    DownLoadAsset(packets);
}

void VRN_ABDownloader::DownLoadAsset(const std::vector<PacketPtr>& packets) {
    std::vector<PacketPtr> missing;
    std::remove_copy_if(packets.begin(), packets.end(), std::back_inserter(missing), IsDownloaded);
    for (const PacketPtr& packet : missing) mAwaited.insert(packet->PacketName);
    if (mAwaited.empty()) return EndBatch();
    VRN_ABHttpMgr::Instance()->AddTask(missing);
}

void VRN_ABDownloader::OnPacketDownload(EventArg event) {
    const auto packet = event->objParameter.Need<PacketPtr>();
    if (!packet) return;
    // Results also arrive for packets that were queued outside of the batch. In the first phase, these don't
    // count.
    const bool counts = mCurType == DownLoadType::BACKGROUND_PHASE || mAwaited.count(packet->PacketName) > 0;
    event->intParameter == 1 ? OnSuccess(packet, counts) : OnFailure(packet, counts);
    if (mAwaited.erase(packet->PacketName) && mAwaited.empty()) EndBatch();
}

void VRN_ABDownloader::OnSuccess(const PacketPtr& packet, bool counts) {
    VRN_ABSizeCalc& sizes = *VRN_ABSizeCalc::Instance();
    VRN_ABStateMgr::Instance()->SetState(packet->PacketName, FileState::DOWNLOADED);
    if (counts) sizes.OnAssetDownLoad(*packet);
    if (counts && mCurType == DownLoadType::FIRST_PHASE && mProgress)
        mProgress(Format(engine::InterfaceText("12"), sizes.CurrentDownLoadFileSize(), sizes.AllFileSize()),
                  float(sizes.TotalDownloadSize()) / float(sizes.TotalSize()));
    Fire(GE_ASSET_DOWNLOAD_COMPLETE, EventParameter::Get());
}

void VRN_ABDownloader::OnFailure(const PacketPtr& packet, bool counts) {
    if (counts) mErrorList.push_back(packet);
    if (mCurType == DownLoadType::BACKGROUND_PHASE) VRN_ABErrorTaskHandler::Instance()->AddErrorTask(packet);
    Fire(GE_ASSET_DOWNLOAD_ERROR, [&](EventParameter& p) { p.objParameter = packet; });
}

void VRN_ABDownloader::EndBatch() {
    if (mErrorList.empty()) {
        if (mFinishCallBack) mFinishCallBack();
    } else if (mCurType == DownLoadType::FIRST_PHASE) {
        DoFirstLoadError();
    }
}

void VRN_ABDownloader::DoFirstLoadError() {
    // The lists may belong to another version than the packets on the server. So after the second failure, compare
    // again instead of retrying.
    auto retry = [self = engine::Ref<VRN_ABDownloader>(this), again = ++mFailures < 2] {
        if (!again) return ABUpdateMgr::Instance()->CompareFile(0);
        if (self) self->DownLoadAsset(std::exchange(self->mErrorList, {}));
    };
    Fire(GE_DOWNLOAD_ASSET, [&](EventParameter& p) {
        p.intParameter = UpdateCode::PacketsFailed;
        p.objParameter = std::function<void()>(retry);
    });
}

void VRN_ABDownloader::TopDownloadAsset(const std::string& packageFile) {
    const auto packet =
        VRN_ABStateMgr::Instance()->GetConfig(VRN_ABStateMgr::Instance()->GetABFileName(packageFile));
    if (packet && !IsDownloaded(packet)) VRN_ABHttpMgr::Instance()->AddTask(packet);
}

// ---- failed background packets -----------------------------------------------------------------------------

VRN_ABErrorTaskHandler* VRN_ABErrorTaskHandler::Instance() {
    return CoreEntry::CoreRootObj()->GetOrAdd<VRN_ABErrorTaskHandler>();
}

void VRN_ABErrorTaskHandler::AddErrorTask(const PacketPtr& packet) {
    // When a listed packet fails again, it was requested in between: the player is waiting for it.
    const bool isAwaited = std::erase(mErrorList, packet) > 0;
    mErrorList.insert(isAwaited ? mErrorList.begin() : mErrorList.end(), packet);
}

void VRN_ABErrorTaskHandler::ReDoErrorTask() {
    std::vector<PacketPtr> packets = std::exchange(mErrorList, {});
    std::erase_if(packets, IsDownloaded);
    // The packet that failed first is needed first. `AddTask` downloads the last one first.
    std::ranges::reverse(packets);
    if (!packets.empty()) VRN_ABHttpMgr::Instance()->AddTask(packets);
}

void VRN_ABErrorTaskHandler::OnTick() {
    mLastCheckTime -= engine::Clock::Delta();
    if (mLastCheckTime > 0) return;
    mLastCheckTime = 30;
    ReDoErrorTask();
}

// ---- the address of the content server ---------------------------------------------------------------------

void VRN_ABUrl::GetRemoteDownloadUrl(const TextDownloadHandler& finishCallback, ABUpdateMgr* parent) {
    mFinishCallback = finishCallback;
    mParent = parent;
}
void VRN_ABUrl::GetUrlCallback(bool success, const std::string& content) const {
    if (mFinishCallback) mFinishCallback(success, content);
}
void VRN_ABUrl::UpdateGetUrlProgress(float progress) const {
    mParent->UpdateProgress(engine::InterfaceText("18"), progress);
}

// ---- ABUpdateMgr: the steps of the update ------------------------------------------------------------------

ABUpdateMgr::ABUpdateMgr() : mUpdateEventParam(EventParameter::Get()) {
    mUpdateEventParam->autoRecycle = false;
    events_.On(GE_PACKET_DOWNLOAD, this, &ABUpdateMgr::OnPacketDownload);
    events_.On(GE_INIT_DATA_LOAD, this, &ABUpdateMgr::OnInitDataLoad);
    events_.On(GE_CLEANUP_USER_DATA, this, &ABUpdateMgr::OnCleanupUserData);
    VRN_ABStateMgr::Instance();
    VRN_ABSizeCalc::Instance();
}

void ABUpdateMgr::Fire(int code) {
    mUpdateEventParam->intParameter = code;
    ::Fire(GE_DOWNLOAD_ASSET, mUpdateEventParam);
}

void ABUpdateMgr::UpdateProgress(const std::string& desInfo, float progress) {
    mUpdateEventParam->stringParameter = desInfo;
    mUpdateEventParam->floatParameter = progress;
    Fire(UpdateCode::Progress);
}

void ABUpdateMgr::BeginUpdate() {
    mLostSince = false;
    mAssetDownload.ForgetBatch();  // or the rest of a background download would end the new first phase
    ABCommon& common = *ABCommon::Instance();
    TextDownLoadTask(common.RootUrl() + common.RootUrlCDNFlagFileName, {this, &ABUpdateMgr::OnGetCDNFlag},
                     [](float progress) { Instance()->UpdateProgress(engine::InterfaceText("19"), progress); });
}

void ABUpdateMgr::OnGetCDNFlag(bool success, const std::string& content) {
    if (success && !IsWebPage(content)) {
        ABCommon::Instance()->CDNFlagContent = content;
        ABCommon::Instance()->IsEnableCDNFlag = !content.empty();
    }
    OnDownLoadVersion();
}

void ABUpdateMgr::OnDownLoadVersion() {
    ABCommon& common = *ABCommon::Instance();
    TextDownLoadTask(common.RootUrl() + common.RootUrlVersionFileName, {this, &ABUpdateMgr::OnGetVersion},
                     [](float progress) { Instance()->UpdateProgress(engine::InterfaceText("19"), progress); });
}

// Reads the version file: "version#version of a new application#address of the new application". The last two
// parts are optional.
void ABUpdateMgr::OnGetVersion(bool success, const std::string& content) {
    if (!success || IsWebPage(content)) return AskForNextTry();
    ABCommon& common = *ABCommon::Instance();
    const auto fields = engine::Split(content, '#');
    common.RootUrlVersion = fields[0];
    if (fields.size() >= 2) {
        common.NewPkgVersion = fields[1];
        return AskForNewApplication(fields.size() >= 3 ? fields[2] : "");
    }
    mHasCurrentLists = true;
    // Check both records, because the server may withdraw a version that is only partly downloaded. LocalVersion,
    // the last complete version, then equals the server's version again. Only ForceVersion shows that newer files
    // are on the phone.
    if (fields[0] != common.LocalVersion() || fields[0] != common.ForceVersion()) return CompareFile(0);
    // The application was installed with this version, and nothing has been downloaded since.
    const bool isInstalled = fields[0] == common.ResVersion() && !HasDownloads() && HasInstalledContent();
    if (isInstalled) return CompleteDownload();
    mAssetVersionCompare.LookThrough(
        [this](const std::string& text, float progress) { UpdateProgress(text, progress); },
        [this](bool success) { success ? BeginFirstPhase() : CompareFile(0); });
}

void ABUpdateMgr::AskForNextTry() {
    UpdateProgress(engine::InterfaceText("14"), 0);
    Fire(UpdateCode::VersionFailed);
}

void ABUpdateMgr::TellFault(const std::string& packageFile) {
    const auto file = ABCommon::Instance()->FileOf(packageFile);
    const std::string published = VRN_ABStateMgr::Instance()->GetDigest(packageFile);
    // `mFaulty` contains the files that were already checked in this run.
    if (!file || published.empty() || !mFaulty.insert(packageFile).second) return;
    if (!HasDigest(*file, published)) TellLost(packageFile);
}

bool ABUpdateMgr::TellLost(const std::string& packageFile) {
    VRN_ABStateMgr& states = *VRN_ABStateMgr::Instance();
    const std::string packet = states.GetABFileName(packageFile);
    if (packet.empty() || states.GetState(packet) != FileState::DOWNLOADED) return false;
    auto& lost = ABCommon::Instance()->HasFile(packageFile) ? mUnreadable : mMissing;
    if (!lost.insert(packageFile).second) return false;  // reported before: downloading it again didn't help
    mLostSince = true;
    engine::LogError(Format("{0} is missing or damaged: {1} is fetched again", packageFile, packet));
    states.SetState(packet, FileState::NONE);
    std::error_code ignored;
    if (const auto file = ABCommon::Instance()->FileOf(packageFile)) std::filesystem::remove(*file, ignored);
    engine::Guard("updating the list of downloaded packets",
                  [&] { VRN_LocalPackets::Remove(ABCommon::Instance()->LocalListPath(), {packet}); });
    if (contentLost) contentLost();
    return true;
}

// Forgets the loss of files that have been downloaded again. They may be lost once more, because a phone that is
// short of space deletes files repeatedly.
void ABUpdateMgr::OnPacketDownload(EventArg event) {
    const auto packet = event->objParameter.Need<PacketPtr>();
    if (!packet || mMissing.empty()) return;
    for (const std::string& file : packet->Files)
        if (ABCommon::Instance()->HasFile(file)) mMissing.erase(file);
}

void ABUpdateMgr::AskForNewApplication(const std::string& addresses) {
    const std::string address = ApplicationAddress(addresses);
    mUpdateEventParam->floatParameter = 1;
    mUpdateEventParam->stringParameter.clear();
    mUpdateEventParam->objParameter1 = {};
    if (!address.empty()) mUpdateEventParam->objParameter1 = address;
    Fire(UpdateCode::NewApplication);
}

void ABUpdateMgr::CompareFile(int step) {
    if (step == 0)
        mAssetVersionCompare.BeginCompare(
            [this](const std::string& text, float progress) { UpdateProgress(text, progress); },
            {this, &ABUpdateMgr::OnCompareCallBack});
    if (step == 1) mAssetVersionCompare.GetABList(true);
    if (step == 2) mAssetVersionCompare.GetFileList(true);
}

namespace {
engine::Routine After(double seconds, std::function<void()> action) {
    co_await engine::Seconds(seconds);
    action();
}
}  // namespace

void ABUpdateMgr::OnCompareCallBack(bool success, int) {
    mHasCurrentLists = success;
    if (success) {
        // The phone contains files of two versions until the first phase is complete. Clear the recorded version,
        // so that an update that is interrupted before then compares again, whichever version the server offers.
        engine::Guard("version record", [] { ABCommon::Instance()->WriteForceVersion(""); });
        return BeginFirstPhase();
    }
    if (!HasDownloads() && !HasInstalledContent()) return AskForNextTry();
    VRN_FrameHelper::Instance()->Run(After(1, [self = engine::Ref<ABUpdateMgr>(this)] {
        if (self) self->BeginFirstPhase();
    }));
}

void ABUpdateMgr::BeginFirstPhase() {
    const bool hasPackets = VRN_ABSizeCalc::Instance()->SetCurrentType(DownLoadType::FIRST_PHASE);
    if (!hasPackets) return ConfirmUpdate();
    SetContinue();  // an earlier update in this run may have paused the downloads
    mUpdateEventParam->floatParameter = 0;
    Fire(UpdateCode::Confirm);
    mUpdateEventParam->intParameter = UpdateCode::Progress;
}

void ABUpdateMgr::ConfirmUpdate() {
    mAssetDownload.BeginDownLoadAsset(
        [this](const std::string& text, float progress) { UpdateProgress(text, progress); },
        [this] { OnDownLoadAssetComplete(); });
}

// Records the version only if its lists could be downloaded. Otherwise the next start compares again.
void ABUpdateMgr::OnDownLoadAssetComplete() {
    const bool isFirst = VRN_ABSizeCalc::Instance()->CurrType() == DownLoadType::FIRST_PHASE;
    // The phone may have deleted the lists during the download, to free space.
    const bool hasLostLists = mHasCurrentLists && !HasDownloads();
    if (isFirst && (std::exchange(mLostSince, false) || hasLostLists)) return CompareFile(0);
    if (mHasCurrentLists) Record(isFirst ? &ABCommon::WriteForceVersion : &ABCommon::WriteLocalVersion);
    if (isFirst) CompleteDownload();
}

void ABUpdateMgr::CompleteDownload() {
    if (mHasCurrentLists) mUpdateEventParam->stringParameter = engine::InterfaceText("17");
    Fire(UpdateCode::Complete);  // starts the game
    mUpdateEventParam->intParameter = UpdateCode::Progress;
    SetPause();
    VRN_ABSizeCalc::Instance()->SetCurrentType(DownLoadType::BACKGROUND_PHASE);
    ConfirmUpdate();
}

std::int64_t ABUpdateMgr::GetTotalDownloadSize() const { return VRN_ABSizeCalc::Instance()->TotalSize(); }
std::int64_t ABUpdateMgr::GetCurrentDownloadSize() const {
    return VRN_ABSizeCalc::Instance()->TotalDownloadSize();
}
int ABUpdateMgr::GetTotalDownloadNum() const { return VRN_ABSizeCalc::Instance()->TotalNum(); }
int ABUpdateMgr::GetCurrentDownloadNum() const { return VRN_ABSizeCalc::Instance()->TotalDownloadNum(); }
bool ABUpdateMgr::IsPause() const { return VRN_ABHttpMgr::Instance()->IsPause(); }
void ABUpdateMgr::SetPause() { VRN_ABHttpMgr::Instance()->SetPause(true); }
void ABUpdateMgr::SetContinue() { VRN_ABHttpMgr::Instance()->SetPause(false); }
void ABUpdateMgr::TopDownloadAsset(const std::string& relativePath) {
    if (!ABCommon::Instance()->HasFile(relativePath) && TellLost(relativePath)) return;
    mAssetDownload.TopDownloadAsset(relativePath);
}
