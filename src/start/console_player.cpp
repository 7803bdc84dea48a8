#include "start/console_player.h"

#include "assets/update_driver.h"
#include "assets/update_settings.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/objects/scene.h"
#include "engine/screen/screen.h"
#include "engine/services/log.h"
#include "net/manager.h"
#include "net/server_list.h"
#include "start/update_screens.h"

using engine::Clock;
using engine::Format;

namespace {
constexpr double kRetrySeconds = 3;
constexpr double kCheckTime = 20;  // seconds after the arrival on a map: by then a server has sent everything

void Say(const std::string& line) { engine::LogInfo(line); }
std::string Server() {
    const NetMgr& net = *CoreEntry::netMgr();
    return Format("{0}:{1}", net.getSettedHost(), net.getSettedPort());
}
}  // namespace

void ConsolePlayer::OnWake() {
    hasEnteredMap = false;
    engine::SceneLoaded().Add({this, &ConsolePlayer::OnSceneLoaded});
    events_.On(GE_DOWNLOAD_ASSET, this, &ConsolePlayer::OnUpdate);
    events_.On(GE_SERVERLIST_FINISH, this, &ConsolePlayer::OnServerList);
    events_.On(GE_CONNECTINFO, this, &ConsolePlayer::OnConnecting);
    events_.On(GE_CC_CrossConnect, this, &ConsolePlayer::OnConnected);
    events_.On(GE_ConnectedGame, this, &ConsolePlayer::OnConnectResult);
    events_.On(GE_LOADSCENE_FINISH, this, &ConsolePlayer::OnMapEntered);
    events_.On(GE_CONNECT_CLOSE, this, &ConsolePlayer::OnConnectionLost);
}

void ConsolePlayer::OnRemove() { engine::SceneLoaded().Remove({this, &ConsolePlayer::OnSceneLoaded}); }

void ConsolePlayer::OnSceneLoaded(const std::string& name) {
    if (name == "VRN_SceneLua") return Say("Starting the scripts");
    if (name == "VRN_SceneLogin") return Say("The scripts are ready; fetching the list of game servers");
}

// ---- content update

void ConsolePlayer::OnUpdate(EventArg event) {
    const std::string server = ABCommon::Instance()->RootUrl();
    switch (event->intParameter) {
        case UpdateCode::Progress:
            return TellProgress(event->stringParameter, event->floatParameter);
        case UpdateCode::Complete:
            if (!ABUpdateMgr::Instance()->HasCurrentLists())
                return Say(Format(
                    "The lists of version {0} can't be downloaded from {1}; see the errors above. Going on with "
                    "the content on this device.",
                    ABCommon::Instance()->RootUrlVersion, server));
            return Say(Format("The content is up to date: version {0}", ABCommon::Instance()->RootUrlVersion));
        case UpdateCode::Confirm:
            Say(Format("{0} MB to download from {1}", VRN_ABSizeCalc::Instance()->AllFileSize(), server));
            return PressSure(0);
        case UpdateCode::VersionFailed:
            if (server.empty())
                Say(Format("Data/UpSetting names no content server (RootUrl). Trying again in {0} seconds.",
                           kRetrySeconds));
            else
                Say(
                    Format("No version file at {0}. Is the content server running? Its address is RootUrl in "
                           "Data/UpSetting. Trying again in {1} seconds.",
                           server, kRetrySeconds));
            return PressSure(kRetrySeconds);
        case UpdateCode::PacketsFailed:
            Say(Format("Some downloads failed; see the errors above. Trying again in {0} seconds.",
                       kRetrySeconds));
            return PressSure(kRetrySeconds);
        case UpdateCode::NewApplication:
            engine::LogError(Format("The content server requires version {0} of the client, {1}.",
                                    ABCommon::Instance()->NewPkgVersion.value_or(""),
                                    event->objParameter1.IsNone()
                                        ? "but gives no address for it"
                                        : "available at " + event->objParameter1.As<std::string>()));
            lastWatched = Clock::RealTime();
            return;
    }
}

void ConsolePlayer::TellProgress(const std::string& text, float progress) {
    const bool underWay = progress > 0 && progress < 1;
    if (text == progressText || (underWay && Clock::RealTime() - progressTime < 0.5)) return;
    progressText = text;
    progressTime = Clock::RealTime();
    Say(text);
}

void ConsolePlayer::PressSure(double secondsFromNow) {
    pressTime = Clock::RealTime() + secondsFromNow;
    // The dialog appears only after this event, and reacts to its buttons from the next frame on.
    pressFrame = Clock::FrameNumber();
}

void ConsolePlayer::OnTick() {
    if (pressTime > 0 && Clock::RealTime() >= pressTime && Clock::FrameNumber() > pressFrame) {
        pressTime = 0;
        if (auto* dialog = engine::FindAny<VRN_UIUpdateTip>()) dialog->SureBtn->Click();
    }
    if (awaitsHeartBeat) TellHeartBeat();
    if (lastWatched > 0) EndUnwatched();
}

// A player who sees the dialog for a new application presses its button. Without a page the client ends, but a
// page that is open already needs some seconds to notice that the client runs again, and to load itself.
void ConsolePlayer::EndUnwatched() {
    constexpr double kPageReturns = 10;
    if (engine::Screen::IsWatched()) lastWatched = Clock::RealTime();
    if (Clock::RealTime() >= lastWatched + kPageReturns) engine::Quit();
}

// ---- the connection

void ConsolePlayer::OnServerList() {
    Say(Format("Game servers on the list: {0}", ServerList::Instance()->ServersList().size()));
}

void ConsolePlayer::OnConnecting(EventArg event) {
    if (event->intParameter == NetMgr::connectgame) Say("Connecting to the game server");
}

void ConsolePlayer::OnConnected() {
    // The client may also have closed the connection itself before the first heartbeat, for example for an update.
    const bool wasLost = VRN_NetReconnect::CloseReason == -1;
    if (awaitsHeartBeat && wasLost && !hasAnsweredHeartBeat)
        Say("The game server answered no heartbeat (MsgData_cHeartBeat) on the last connection. It doesn't answer "
            "heartbeats, it hangs, or the EncryptKey in the host settings isn't the server's.");
    awaitsHeartBeat = true;
    Say(Format("Connected to the game server {0}", Server()));
}

void ConsolePlayer::OnMapEntered() {
    hasEnteredMap = true;
    RestartCall<&ConsolePlayer::CheckServer>(kCheckTime);
}

void ConsolePlayer::OnConnectResult(EventArg event) {
    if (event->objParameter.As<bool>()) return;
    Say(Format(
        "The game server {0} doesn't answer. Is it running? Its address comes from ServerList.xml on the content "
        "server.",
        Server()));
}

void ConsolePlayer::OnConnectionLost() {
    awaitsHeartBeat = false;
    Say("The connection to the game server is lost");
}

void ConsolePlayer::TellHeartBeat() {
    const auto delays = CoreEntry::netMgr()->HearBeatDelay();
    if (delays.empty()) return;
    Say(Format("The game server answers within {0} ms", delays.back()));
    awaitsHeartBeat = false;
    hasAnsweredHeartBeat = true;
}
