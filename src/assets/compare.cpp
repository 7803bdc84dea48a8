#include "assets/compare.h"

#include "assets/archives.h"
#include "assets/packet_list.h"
#include "assets/update_settings.h"
#include "assets/update_state.h"
#include "core/main_handler.h"
#include "engine/log.h"
#include "engine/string_table.h"
#include "engine/text.h"

using engine::Format;
using engine::Ref;
namespace fs = std::filesystem;

namespace {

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

VRN_CompareThread::VRN_CompareThread(std::function<void(float)> progress, std::function<void(bool)> finish)
    : rootDir(ABCommon::Instance()->RootDir()),
      localCfgPath(ABCommon::Instance()->LocalListPath()),
      abListPath(ABCommon::Instance()->ABListPath()),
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
          OnMain([this, success] { finishCallback(success); });
      }) {}

void VRN_CompareThread::OnMain(std::function<void()> action) {
    VRN_MainHandler::AddAction([self = Ref<VRN_CompareThread>(this), action = std::move(action)] {
        if (self) action();
    });
}

void VRN_CompareThread::DoCompare(engine::Worker& self) {
    VRN_ABPacket list(rootDir);
    list.LoadDataFromBytes();
    const auto packets = list.GetPacketData();
    const auto downloaded = VRN_CSVTool::LoadCSVHashSet(localCfgPath);
    VRN_ABStateMgr& states = *VRN_ABStateMgr::Instance();
    for (ABFileSimple& file : JsonTool::LoadAllABConfig<ABFileSimple>(abListPath))
        states.SetDigest(file.RelativePath, std::move(file.MD5Value));

    for (std::size_t done = 1; done <= packets.size() && !self.Stopping(); ++done) {
        const PacketPtr& packet = packets[packets.size() - done];
        OnMain([this, progress = float(done) / float(packets.size())] { progressCallback(progress); });
        states.AddConfig(packet);
        if (downloaded.count(packet->PacketName)) states.SetState(packet->PacketName, FileState::DOWNLOADED);
        // A packet may also have come since the list was read.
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
    GetABList(true);
}

void VRN_ABCompare::GetABList(bool reset) {
    if (reset) mTryCount = 0;
    Fetch(mABUrl, ABCommon::Instance()->ABListPath(), 1);
}

void VRN_ABCompare::GetFileList(bool reset) {
    if (reset) mTryCount = 0;
    Fetch(mFileUrl, ABCommon::Instance()->RootDir() / VRN_ABPacket::BytesFileName, 2);
}

void VRN_ABCompare::Fetch(const std::string& url, const fs::path& file, int step) {
    Ref<VRN_ABCompare> self(this);
    BundleDownLoadTask(
        url,
        [self, file, step](bool success, const engine::Bytes& content) {
            if (self) self->OnList(success, content, file, step);
        },
        [self, step](float progress) {
            if (self && self->mProgress)
                self->mProgress(engine::InterfaceText("9"), float(step - 1) * 0.5f + progress * 0.5f);
        });
}

// An answer that holds no list is a failed try like any other: the old list stays until the new one is complete.
void VRN_ABCompare::OnList(bool success, const engine::Bytes& content, const fs::path& file, int step) {
    if (success && Unpack(content, file)) {
        step == 1 ? GetFileList(true) : StartCompare();
    } else if (mTryCount < 2) {
        ++mTryCount;
        step == 1 ? GetABList(false) : GetFileList(false);
    } else {
        Finish(false, step);
    }
}

void VRN_ABCompare::StartCompare() {
    auto report = [this](float progress) {
        if (mProgress) mProgress(engine::InterfaceText("10"), progress);
    };
    report(0);
    mThread = std::make_unique<VRN_CompareThread>(report, [this, report](bool success) {
        if (success) report(1);
        success ? Finish(true, 0) : Finish(false, 2);
    });
}

void VRN_ABCompare::Finish(bool success, int step) {
    if (mFinishCallBack) mFinishCallBack(success, step);
}
