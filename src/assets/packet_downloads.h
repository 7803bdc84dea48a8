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

// Fetches one packet on the calling thread: its archive, from where an earlier try ended, then its files.
class VRN_ABHttpDownloader {
public:
    enum class Result { Failed, Done, Stopped };

    VRN_ABHttpDownloader(const VRN_ABPacketData& packet, const PacketSource& source)
        : mPacket(packet), mSource(source), mArchive(source.rootDir / packet.PacketName) {}

    // `paused` interrupts the transfer, `stop` also the unpacking. Either leaves the archive for a later run.
    Result Run(const std::atomic<bool>& paused, const std::stop_token& stop);

private:
    bool Download(const std::atomic<bool>& paused, const std::stop_token& stop);

    const VRN_ABPacketData& mPacket;
    const PacketSource& mSource;
    const std::filesystem::path mArchive;
};

// Fetches packets on up to 5 threads, the one that was added last first. Each result arrives on the main thread as
// GE_PACKET_DOWNLOAD: 1 or 0 in `intParameter`, the packet in `objParameter`. Failed packets are not tried again.
class VRN_ABHttpMgr : public engine::Single<VRN_ABHttpMgr> {
public:
    static constexpr std::size_t maxThread = 5;

    ~VRN_ABHttpMgr() override;
    void AddTask(const PacketPtr& packet) { AddTask(std::vector<PacketPtr>{packet}); }
    void AddTask(const std::vector<PacketPtr>& packets);
    bool IsPause() const { return mIsPause; }
    void SetPause(bool isPause);  // interrupted packets are the first to go on
    void SetExit();               // for good, at the end of the run

private:
    void DownloadThread(engine::Worker& self);
    bool HasWork();
    void GiveBack(const PacketPtr& packet);
    void Release(const PacketPtr& packet);
    void OnFinish(const PacketPtr& packet, bool success);

    std::mutex mLock;  // guards the lists and the source
    std::condition_variable_any mChanged;
    std::vector<PacketPtr> mWaitList;
    // Packets that a thread has in hand, or whose result the main thread hasn't seen yet: they may wait in the
    // list once more, and must not be fetched twice.
    std::unordered_set<std::string> mInWork;
    std::shared_ptr<const PacketSource> mSource;
    std::atomic<bool> mIsPause = false;
    std::atomic<bool> mIsExit = false;
    std::vector<std::unique_ptr<engine::Worker>> mThreads;  // main thread only
};
