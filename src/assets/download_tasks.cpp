#include "assets/download_tasks.h"

#include <algorithm>

#include "assets/update_settings.h"
#include "core/log_mgr.h"
#include "core/main_handler.h"
#include "engine/frame.h"
#include "engine/routine.h"
#include "engine/web.h"

namespace {

using FinishHandler = std::function<void(bool success, const engine::WebRequest& request)>;

engine::Routine Download(std::string name, std::string url, FinishHandler finish, DownloadProgressHandler progress,
                         bool hasTimeout) {
    DownLoadTask watch;
    auto request = engine::WebRequest::Get(url);
    while (!request->Done()) {
        if (progress) progress(request->Progress());
        if (hasTimeout && watch.IsTimeout(request->Progress())) {
            LogMgr::ConsoleError(name + ":download timeout!!!");
            break;
        }
        co_await engine::NextFrame();
    }
    const bool success = request->Done() && request->Error().empty();
    if (!success) {
        LogMgr::ConsoleError(name + ":download fail!!!");
        LogMgr::ConsoleError("error info:" + request->Error());
    }
    finish(success, *request);
}

void Start(engine::Routine routine) { VRN_FrameHelper::Instance()->Run(std::move(routine)); }

std::string WithSlashes(std::string url) {
    std::replace(url.begin(), url.end(), '\\', '/');
    return url;
}

FinishHandler GiveBytes(const BytesDownloadHandler& callback) {
    return [callback](bool success, const engine::WebRequest& request) {
        if (callback) callback(success, success ? request.Content() : engine::Bytes());
    };
}

}  // namespace

DownLoadTask::DownLoadTask() : mLastTime(engine::Clock::RealTime()) {}

bool DownLoadTask::IsTimeout(float curProgress) {
    const double now = engine::Clock::RealTime();
    if (now - mLastTime > mDownLoadTimeOut) return true;
    if (curProgress != mLastProgress) {
        mLastProgress = curProgress;
        mLastTime = now;
    }
    return false;
}

TextDownLoadTask::TextDownLoadTask(const std::string& url, const TextDownloadHandler& callBack,
                                   const DownloadProgressHandler& progressCallBack) {
    const std::string address = WithSlashes(url);
    const ABCommon& common = *ABCommon::Instance();
    const std::string query = common.IsEnableCDNFlag ? common.CDNFlagContent : "random_name";
    auto finish = [callBack](bool success, const engine::WebRequest& request) {
        if (callBack) callBack(success, success ? request.Text() : std::string());
    };
    Start(Download(address, ABCommon::WithQuery(address, query, ABCommon::RandomNumber()), finish,
                   progressCallBack, true));
}

BundleDownLoadTask::BundleDownLoadTask(const std::string& url, const BytesDownloadHandler& finishCallBack,
                                       const DownloadProgressHandler& progress) {
    const std::string address = WithSlashes(url);
    Start(Download(address, address, GiveBytes(finishCallBack), progress, true));
}

WebDownloadTask::WebDownloadTask(const std::string& url, const BytesDownloadHandler& callback) {
    Start(Download(url, url, GiveBytes(callback), {}, false));
}
