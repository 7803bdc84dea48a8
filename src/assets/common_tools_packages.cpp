#include "assets/package_cache.h"
#include "assets/update_driver.h"
#include "core/common_tools.h"
#include "core/main_handler.h"
#include "engine/services/web.h"

bool CommonTools::TemplateIsReady(const std::string& resPath) {
    return ABMgr::Instance()->TemplateIsReady(resPath);
}
std::vector<std::string> CommonTools::GetTemplateUnfinishAssetBundles(const std::string& resPath) {
    return ABMgr::Instance()->GetTemplateUnfinishAssetBundles(resPath);
}
bool CommonTools::SceneIsReady(const std::string& resPath) { return ABMgr::Instance()->SceneIsReady(resPath); }
std::vector<std::string> CommonTools::GetSceneUnfinishAssetBundles(const std::string& resPath) {
    return ABMgr::Instance()->GetSceneUnfinishAssetBundles(resPath);
}
int CommonTools::GetABReadyNum(const std::vector<std::string>& abNames) {
    return ABMgr::Instance()->GetReadyNum(abNames);
}
void CommonTools::TopDownloadAsset(const std::vector<std::string>& abNames) {
    for (const std::string& name : abNames) ABUpdateMgr::Instance()->TopDownloadAsset(name);
}

namespace {
engine::Routine WebText(std::string url, CommonTools::WebTextCallback callback) {
    auto request = engine::WebRequest::Get(url);
    co_await request;
    if (!callback) co_return;
    callback(request->Error().empty() ? std::optional(request->Text()) : std::nullopt);
}
}  // namespace

void CommonTools::ReqWebText(const std::string& url, const WebTextCallback& callback) {
    VRN_FrameHelper::Instance()->Run(WebText(url, callback));
}
