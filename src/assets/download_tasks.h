#pragma once
#include <string>

#include "engine/objects/delegate.h"
#include "engine/services/files.h"

// Tasks that download small files, for the main thread. Creating a task starts its download. The task calls back
// exactly once, in the next frame at the earliest. It doesn't retry after a failure.
using TextDownloadHandler = engine::Delegate<void(bool sucess, const std::string& content)>;  // "" on failure
using BytesDownloadHandler =
    engine::Delegate<void(bool sucess, const engine::Bytes& content)>;  // empty on failure
using DownloadProgressHandler = engine::Delegate<void(float progress)>;

// Detects when a download has made no progress for more than 30 s of real time. While the application is paused,
// no time counts.
class DownLoadTask {
public:
    DownLoadTask();
    bool IsTimeout(float curProgress);

private:
    static constexpr double mDownLoadTimeOut = 30;
    float mLastProgress = 0;
    double mLastTime;  // of the last progress
    double mLastLook;
};

struct TextDownLoadTask {  // adds a random number to the address, so that no cache answers
    TextDownLoadTask(const std::string& url, const TextDownloadHandler& callBack,
                     const DownloadProgressHandler& progressCallBack = {});
};
class BundleDownLoadTask {
public:
    BundleDownLoadTask(const std::string& url, const BytesDownloadHandler& finishCallBack,
                       const DownloadProgressHandler& progress = {});
    void ReadFile() const;  // reads `url` as the path of a local file, and calls back at once
    static bool IsIOSCopyFile(const std::string& url);  // true on iOS unless `url` begins with "http:"

private:
    std::string mUrl;
    BytesDownloadHandler mFinishCallBack;
};
struct WebDownloadTask {  // no timeout of its own, only that of engine::WebRequest
    WebDownloadTask(const std::string& url, const BytesDownloadHandler& callback);
};
