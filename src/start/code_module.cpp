#include "start/code_module.h"

#include "assets/archives.h"
#include "assets/download_tasks.h"
#include "assets/update_settings.h"
#include "core/md5.h"
#include "engine/services/host_bridge.h"
#include "engine/services/log.h"
#include "engine/services/paths.h"
#include "engine/services/string_table.h"
#include "engine/services/text.h"
#include "engine/services/web.h"
#include "navigation/maps/map_mgr.h"
#include "start/update_screens.h"

namespace {

constexpr const char* kHostTools = "com.mivak.tools.helper";
constexpr const char* kVersionFile = "DllVersion.txt";

std::string DigestLine(const std::string& version) {
    const auto lines = engine::Split(version, '\n');
    return lines.size() < 2 ? "" : std::string(engine::Trim(lines[1]));
}

}  // namespace

void VRN_UIDllUpdate::OnBegin() {
    ShowProgress(0);
    DialogGo->SetActive(false);
    OKButton->onClick.Add({this, &VRN_UIDllUpdate::OnClickOK});
    engine::Host().Call(kHostTools, "init", {engine::Host().Activity()});
    localDllBase = engine::Paths().privateFiles;
    Run(CheckDllVersion());
}

void VRN_UIDllUpdate::OnClickOK() { engine::Host().Call(kHostTools, "restartApplication"); }

void VRN_UIDllUpdate::ShowProgress(float progress) {
    Progress->SetSize({progress * VRN_UIUpdate::kBarWidth, VRN_UIUpdate::kBarHeight});
}

void VRN_UIDllUpdate::GoOn(const char* textId) {
    TipText->text = engine::InterfaceText(textId);
    ShowProgress(1);
    MapMgr::Instance()->EnterUpdateScene();
}

engine::Routine VRN_UIDllUpdate::CheckDllVersion() {
    TipText->text = engine::InterfaceText("1");
    const std::string localDllVersion = engine::ReadFile(localDllBase / kVersionFile)
                                            .value_or(UpSetting::Instance()->GetStringValue("DllVersion"));
    co_await engine::EndOfFrame();

    auto request = engine::WebRequest::Get(ABCommon::Instance()->RootUrl() + "Dll/" + kVersionFile);
    DownLoadTask watch;
    while (!request->Done() && !watch.IsTimeout(request->Progress())) {
        ShowProgress(request->Progress() * 0.3f);
        co_await engine::EndOfFrame();
    }
    remoteDllVerson = request->Text();
    if (!request->Done() || !request->Error().empty() || remoteDllVerson == localDllVersion)
        GoOn("2");
    else
        Run(LoadDll());
}

engine::Routine VRN_UIDllUpdate::LoadDll() {
    TipText->text = engine::InterfaceText("3");
    auto request = engine::WebRequest::Get(ABCommon::Instance()->RootUrl() + "Dll/" + dllFileName);
    DownLoadTask watch;
    while (!request->Done() && !watch.IsTimeout(request->Progress())) {
        ShowProgress(0.3f + request->Progress() * 0.7f);
        co_await engine::EndOfFrame();
    }
    const std::string error = request->Done() ? request->Error() : "the server doesn't answer";
    if (!error.empty())
        engine::LogError(engine::Format("can't download the code module {0}: {1}", request->Url(), error));
    if (!error.empty() || !Install(request->Content())) {
        GoOn("4");
        co_return;
    }
    engine::LogInfo("A new code module is installed: restart the client to use it");
    TipText->text = engine::InterfaceText("4");
    ShowProgress(1);
    co_await engine::EndOfFrame();
    DialogGo->SetActive(true);
}

// Writes the module first and its version last. If something fails in between, the next start downloads the module
// again.
bool VRN_UIDllUpdate::Install(const engine::Bytes& packed) const {
    try {
        const engine::Bytes module = LZMACompTool::UncompressBytes(packed, 0, packed.size());
        if (MD5SumTool::GetMD5(module) != DigestLine(remoteDllVerson)) {
            engine::LogError("the code module doesn't match its digest");
            return false;
        }
        return engine::WriteFileAtomically(localDllBase / dllFileName, module) &&
               engine::WriteFileAtomically(localDllBase / kVersionFile, remoteDllVerson);
    } catch (const std::exception& error) {
        engine::LogError(engine::Format("can't unpack the code module: {0}", error.what()));
        return false;
    }
}
