#include "assets/packet_downloads.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstring>
#include <stdexcept>

#include "assets/archives.h"
#include "assets/update_state.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/main_handler.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "engine/services/web.h"

using engine::Format;
namespace fs = std::filesystem;

namespace {

class ArchiveFile {
public:
    ArchiveFile(const fs::path& file, std::int64_t listedSize)
        : mHandle(::open(file.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0644)), mListedSize(listedSize) {
        if (mHandle < 0) Fail("open");
        mSize = ::lseek(mHandle, 0, SEEK_END);
    }
    ArchiveFile(const ArchiveFile&) = delete;
    ~ArchiveFile() { ::close(mHandle); }

    std::int64_t Size() const { return mSize; }
    void Write(std::int64_t offset, std::string_view data) {
        // The server may send the whole file instead of the missing rest: then empty the file first.
        if (offset == 0 && mSize > 0 && ::ftruncate(mHandle, 0) != 0) Fail("empty");
        // The listed size may be wrong, because publishers pack archives again. Refuse only more than twice as
        // much: it could fill the disk.
        if (offset / 2 + std::int64_t(data.size()) / 2 > mListedSize)
            throw ZipException(ZipException::Failed, "the server sends far more bytes than the packet list names");
        while (!data.empty()) {
            ssize_t n = ::pwrite(mHandle, data.data(), data.size(), offset);
            if (n < 0 && errno == EINTR) continue;
            if (n <= 0) Fail("write");
            data.remove_prefix(std::size_t(n));
            offset += n;
        }
        mSize = offset;
    }

private:
    [[noreturn]] static void Fail(const char* what) {
        const std::error_code reason(errno, std::generic_category());
        const std::string error = Format("can't {0} the archive: {1}", what, reason.message());
        if (IsDiskFull(reason)) throw ZipException(ZipException::DiskFull, error);
        throw std::runtime_error(error);
    }
    int mHandle;
    const std::int64_t mListedSize;
    std::int64_t mSize = 0;
};

}  // namespace

// Returns false when the download was interrupted.
bool VRN_ABHttpDownloader::Download(const std::atomic<bool>& paused, const std::stop_token& stop) {
    ArchiveFile file(mArchive, mPacket.PacketSize);
    if (file.Size() >= mPacket.PacketSize) return true;
    auto result = engine::HttpGet(
        mSource.UrlOf(mPacket.PacketName), file.Size(),
        [&](std::int64_t offset, std::string_view data) { file.Write(offset, data); },
        [&] { return paused || stop.stop_requested(); });
    if (result.stopped) return false;
    // Status 416: the part on the disk is at least as long as the server's archive, so it is wrong. Delete it, and
    // the next attempt downloads the whole archive.
    if (result.status == 416) fs::remove(mArchive);
    if (!result.Ok()) throw std::runtime_error(result.error);
    return true;
}

VRN_ABHttpDownloader::Result VRN_ABHttpDownloader::Run(const std::atomic<bool>& paused,
                                                       const std::stop_token& stop) {
    try {
        if (!Download(paused, stop)) return Result::Stopped;
        if (!VRN_ZipCompTool::UncompressToDirEx(mSource.rootDir, mPacket.PacketName, mSource.rootDir, stop))
            return Result::Stopped;
        // Record the packet before deleting its archive, or a failure in between would cause a new download.
        VRN_LocalPackets::Add(mSource.localList, mPacket.PacketName);
        std::error_code ignored;
        fs::remove(mArchive, ignored);
        return Result::Done;
    } catch (const ZipException& error) {
        engine::LogError(Format("{0}: {1}", mPacket.PacketName, error.what()));
        if (error.Code == ZipException::DiskFull) return Result::DiskFull;
        std::error_code ignored;
        fs::remove(mArchive, ignored);  // the next attempt downloads the whole archive
    } catch (const std::exception& error) {
        engine::LogError(Format("{0}: {1}", mPacket.PacketName, error.what()));
    }
    return Result::Failed;
}

VRN_ABHttpMgr::~VRN_ABHttpMgr() { SetExit(); }

void VRN_ABHttpMgr::AddTask(const std::vector<PacketPtr>& packets) {
    {
        std::lock_guard guard(mLock);
        mSource = ABCommon::Instance()->Source();
        mWaitList.insert(mWaitList.end(), packets.begin(), packets.end());
    }
    // Start one more thread for each new packet, because the existing threads may be busy for long.
    const std::size_t threads = std::min(maxThread, mThreads.size() + packets.size());
    while (!mIsExit && mThreads.size() < threads)
        mThreads.push_back(
            std::make_unique<engine::Worker>("download", [this](engine::Worker& self) { DownloadThread(self); }));
    mChanged.notify_all();
}

void VRN_ABHttpMgr::SetPause(bool isPause) {
    {
        std::lock_guard guard(mLock);
        mIsPause = isPause;
    }
    mChanged.notify_all();
}

void VRN_ABHttpMgr::SetExit() {
    mIsExit = true;
    for (auto& thread : mThreads) thread->RequestStop();
}

void VRN_ABHttpMgr::DownloadThread(engine::Worker& self) {
    while (true) {
        PacketPtr packet;
        std::shared_ptr<const PacketSource> source;
        {
            std::unique_lock lock(mLock);
            if (!mChanged.wait(lock, self.Token(), [this] { return HasWork(); }) || self.Stopping()) return;
            packet = std::move(mWaitList.back());
            mWaitList.pop_back();
            mInWork.insert(packet->PacketName);
            source = mSource;
        }
        using Result = VRN_ABHttpDownloader::Result;
        const Result result = VRN_ABHttpDownloader(*packet, *source).Run(mIsPause, self.Token());
        if (result == Result::Stopped || (result == Result::DiskFull && MakeRoom(*packet, source->rootDir))) {
            GiveBack(packet);
            continue;
        }
        VRN_MainHandler::AddAction([mgr = engine::Ref<VRN_ABHttpMgr>(this), packet, result] {
            if (mgr) mgr->OnFinish(packet, result == Result::Done);
        });
    }
}

// Returns true when a packet can be downloaded now. Removes packets from the end of the wait list if they are
// already downloaded or being downloaded. The caller must hold `mLock`.
bool VRN_ABHttpMgr::HasWork() {
    if (mIsPause || (mIsDiskFull && !mInWork.empty())) return false;
    auto isSettled = [this](const PacketPtr& packet) {
        return mInWork.count(packet->PacketName) ||
               VRN_ABStateMgr::Instance()->GetState(packet->PacketName) == FileState::DOWNLOADED;
    };
    while (!mWaitList.empty() && isSettled(mWaitList.back())) mWaitList.pop_back();
    return !mWaitList.empty();
}

// Called when the disk is full: the archives of several packets may leave no room to complete one of them. Returns
// true if it is worth trying the packet again: after the other downloads, or once all files that it can do without
// are deleted.
bool VRN_ABHttpMgr::MakeRoom(const VRN_ABPacketData& packet, const fs::path& rootDir) {
    {
        std::lock_guard guard(mLock);
        mIsDiskFull = true;
        if (mInWork.size() > 1) return true;
        // Without a success since the last time, deleting archives would only cause the same downloads again.
        if (std::exchange(mHasMadeRoom, true)) return false;
    }
    // No other download begins meanwhile, because the disk is full.
    std::error_code ignored;
    for (const auto& entry : fs::directory_iterator(rootDir, ignored))
        if (entry.path().extension() == ".zip" && entry.path().filename() != packet.PacketName)
            fs::remove(entry.path(), ignored);
    // Each version of the application has a content folder of its own. Those of replaced versions aren't needed.
    const fs::path version = rootDir.parent_path();
    for (const auto& entry : fs::directory_iterator(version.parent_path(), ignored))
        if (entry.path() != version && fs::exists(entry.path() / rootDir.filename(), ignored))
            fs::remove_all(entry.path(), ignored);
    return true;
}

// Returns whether the disk has room for `maxThread` packets, each as large as the largest among this packet and
// the waiting ones. The caller must hold `mLock`.
bool VRN_ABHttpMgr::HasRoomForSeveral(const VRN_ABPacketData& packet) const {
    constexpr std::uintmax_t kWithFiles = 4;  // an archive with its unpacked files takes about 4 times its size
    std::int64_t largest = packet.PacketSize;
    for (const PacketPtr& waiting : mWaitList) largest = std::max(largest, waiting->PacketSize);
    std::error_code error;
    const fs::space_info disk = fs::space(mSource->rootDir, error);
    return !error && disk.available / maxThread / kWithFiles > std::uintmax_t(largest);
}

void VRN_ABHttpMgr::GiveBack(const PacketPtr& packet) {
    std::lock_guard guard(mLock);
    mInWork.erase(packet->PacketName);
    mWaitList.push_back(packet);
}

void VRN_ABHttpMgr::Release(const PacketPtr& packet, bool success) {
    {
        std::lock_guard guard(mLock);
        mInWork.erase(packet->PacketName);
        if (success) mHasMadeRoom = false;
        // The player may have deleted other files since the disk was full.
        if (success && mIsDiskFull) mIsDiskFull = !HasRoomForSeveral(*packet);
    }
    mChanged.notify_all();
}

void VRN_ABHttpMgr::OnFinish(const PacketPtr& packet, bool success) {
    // After a success, release the packet last: until a listener has marked it as downloaded, no thread may
    // download it again. After a failure, release it first, because a listener may queue it again at once.
    if (!success) Release(packet, false);
    Fire(GE_PACKET_DOWNLOAD,
         [&](EventParameter& p) { p.intParameter = success ? 1 : 0, p.objParameter = packet; });
    if (success) Release(packet, true);
}
