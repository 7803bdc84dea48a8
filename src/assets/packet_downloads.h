#pragma once
#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <stop_token>
#include <string>
#include <unordered_set>
#include <vector>

#include "assets/packet_list.h"
#include "assets/update_settings.h"
#include "engine/objects/single.h"
#include "engine/services/worker.h"

// Downloads and unpacks one packet on the calling thread. If an earlier attempt has left a part of the archive,
// downloads only the rest.
class VRN_ABHttpDownloader {
public:
    enum class Result { Failed, Done, Stopped, DiskFull };

    VRN_ABHttpDownloader(const VRN_ABPacketData& packet, const PacketSource& source)
        : mPacket(packet), mSource(source), mArchive(source.rootDir / packet.PacketName) {}

    // `paused` interrupts only the download, `stop` also the unpacking. Both leave the archive on the disk, so
    // that a later run continues with it.
    Result Run(const std::atomic<bool>& paused, const std::stop_token& stop);

private:
    bool Download(const std::atomic<bool>& paused, const std::stop_token& stop);

    const VRN_ABPacketData& mPacket;
    const PacketSource& mSource;
    const std::filesystem::path mArchive;
};

// Downloads packets on up to 5 threads, beginning with the packet that was added last. After each packet, fires
// GE_PACKET_DOWNLOAD on the main thread, with 1 (success) or 0 in `intParameter` and the packet in `objParameter`.
// Retries packets only when the disk was full.
class VRN_ABHttpMgr : public engine::Single<VRN_ABHttpMgr> {
public:
    static constexpr std::size_t maxThread = 5;

    ~VRN_ABHttpMgr() override;
    void AddTask(const PacketPtr& packet) { AddTask(std::vector<PacketPtr>{packet}); }
    void AddTask(const std::vector<PacketPtr>& packets);
    bool IsPause() const { return mIsPause; }
    void SetPause(bool isPause);  // interrupted packets continue before those that haven't begun
    void SetExit();               // ends all threads at the end of the run; there is no restart

private:
    void DownloadThread(engine::Worker& self);
    bool HasWork();
    bool MakeRoom(const VRN_ABPacketData& packet, const std::filesystem::path& rootDir);
    bool HasRoomForSeveral(const VRN_ABPacketData& packet) const;
    void GiveBack(const PacketPtr& packet);
    void Release(const PacketPtr& packet, bool success);
    void OnFinish(const PacketPtr& packet, bool success);

    std::mutex mLock;  // guards the members up to `mSource`
    std::condition_variable_any mChanged;
    std::vector<PacketPtr> mWaitList;
    // Names of the packets that a thread is downloading, or whose result the main thread hasn't processed yet.
    // Such a packet may be in `mWaitList` a second time, but must not be downloaded twice.
    std::unordered_set<std::string> mInWork;
    bool mIsDiskFull = false;   // downloads one packet at a time until the disk has room for several
    bool mHasMadeRoom = false;  // archives were deleted for a packet, and none was completed since
    std::shared_ptr<const PacketSource> mSource;
    std::atomic<bool> mIsPause = false;
    std::atomic<bool> mIsExit = false;
    std::vector<std::unique_ptr<engine::Worker>> mThreads;  // used by the main thread only
};
