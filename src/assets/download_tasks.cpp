#include "assets/download_tasks.h"

#include <algorithm>

#include "assets/update_settings.h"
#include "core/log_mgr.h"
#include "core/main_handler.h"
#include "engine/objects/frame.h"
#include "engine/objects/routine.h"
#include "engine/services/device.h"
#include "engine/services/web.h"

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

DownLoadTask::DownLoadTask() : mLastTime(engine::Clock::RealTime()), mLastLook(mLastTime) {}

bool DownLoadTask::IsTimeout(float curProgress) {
    constexpr double kPause = 2;  // seconds; frames are shorter
    const double now = engine::Clock::RealTime(), frame = now - std::exchange(mLastLook, now);
    if (frame > kPause) mLastTime += frame;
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
                                       const DownloadProgressHandler& progress)
    : mUrl(WithSlashes(url)), mFinishCallBack(finishCallBack) {
    Start(Download(mUrl, mUrl, GiveBytes(finishCallBack), progress, true));
}

void BundleDownLoadTask::ReadFile() const {
    const auto content = engine::ReadFileBytes(mUrl);
    LogMgr::LogError("ReadIOSFile:{0},IsSucess:{1}", mUrl, content.has_value());
    if (mFinishCallBack) mFinishCallBack(content.has_value(), content.value_or(engine::Bytes()));
}

bool BundleDownLoadTask::IsIOSCopyFile(const std::string& url) {
    return engine::Device().platform == engine::Platform::IOS && !url.starts_with("http:");
}

WebDownloadTask::WebDownloadTask(const std::string& url, const BytesDownloadHandler& callback) {
    Start(Download(url, url, GiveBytes(callback), {}, false));
}
