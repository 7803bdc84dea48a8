#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "assets/download_tasks.h"
#include "engine/delegate.h"
#include "engine/ref.h"
#include "engine/worker.h"

// step: 0 compared, 1 no bundle list, 2 no packet list
using ABCompareHandler = engine::Delegate<void(bool success, int step)>;
using UpdateProgressHandler = std::function<void(const std::string& text, float progress)>;

// Works out on a thread of its own which packets the phone still lacks, and fills the state manager and the size
// calculator. Both callbacks come on the main thread, and none after this object is gone.
class VRN_CompareThread : public engine::Object {
public:
    VRN_CompareThread(std::function<void(float)> progressCallback,
                      std::function<void(bool success)> finishCallback);

private:
    void DoCompare(engine::Worker& self);
    void OnMain(std::function<void()> action);

    const std::filesystem::path rootDir, localCfgPath, abListPath;
    const std::function<void(float)> progressCallback;
    const std::function<void(bool)> finishCallback;
    engine::Worker mWorker;  // last: it uses the others
};

// Fetches the bundle list and the packet list, three tries for each, then compares them with what is on the phone.
class VRN_ABCompare : public engine::Object {
public:
    void BeginCompare(const UpdateProgressHandler& progress, const ABCompareHandler& callBack);
    void GetABList(bool reset);  // `reset` begins a fresh count of tries
    void GetFileList(bool reset);

private:
    void Fetch(const std::string& url, const std::filesystem::path& file, int step);
    void OnList(bool success, const engine::Bytes& content, const std::filesystem::path& file, int step);
    void StartCompare();
    void Finish(bool success, int step);

    UpdateProgressHandler mProgress;
    ABCompareHandler mFinishCallBack;
    std::string mABUrl, mFileUrl;
    int mTryCount = 0;
    std::unique_ptr<VRN_CompareThread> mThread;
};
