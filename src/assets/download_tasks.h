#pragma once
#include <string>

#include "engine/objects/delegate.h"
#include "engine/services/files.h"

// Downloads of small files on the main thread. Making a task starts it; it calls back exactly once, a frame later
// at the earliest. Nothing is tried again here.
using TextDownloadHandler = engine::Delegate<void(bool sucess, const std::string& content)>;  // "" on failure
using BytesDownloadHandler =
    engine::Delegate<void(bool sucess, const engine::Bytes& content)>;  // empty on failure
using DownloadProgressHandler = engine::Delegate<void(float progress)>;

// Tells when a download has stood still for more than 30 s of real time.
class DownLoadTask {
public:
    DownLoadTask();
    bool IsTimeout(float curProgress);

private:
    static constexpr double mDownLoadTimeOut = 30;
    float mLastProgress = 0;
    double mLastTime;
};

struct TextDownLoadTask {  // adds a query that no cache has seen
    TextDownLoadTask(const std::string& url, const TextDownloadHandler& callBack,
                     const DownloadProgressHandler& progressCallBack = {});
};
class BundleDownLoadTask {
public:
    BundleDownLoadTask(const std::string& url, const BytesDownloadHandler& finishCallBack,
                       const DownloadProgressHandler& progress = {});
    void ReadFile() const;  // takes the address as the path of a local file, and calls back at once
    static bool IsIOSCopyFile(const std::string& url);  // is it such a path?

private:
    std::string mUrl;
    BytesDownloadHandler mFinishCallBack;
};
struct WebDownloadTask {  // waits without a limit
    WebDownloadTask(const std::string& url, const BytesDownloadHandler& callback);
};
