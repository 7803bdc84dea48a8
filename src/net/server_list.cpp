/*
 * Loads the list of game servers, from a file in test mode and otherwise by download, and
 * announces the result with GE_SERVERLIST_FINISH. Each load gets a number in mLoad. Delayed
 * actions and download callbacks remember the number they began with and compare it when they run,
 * which is how outdated work is dropped. A successful read ends in Finish, which raises the number
 * once more and decides whether the next call may reuse the list.
 */
#include "net/server_list.h"

#include <algorithm>
#include <pugixml.hpp>

#include "assets/download_tasks.h"
#include "assets/package_cache.h"
#include "assets/update_settings.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/main_handler.h"
#include "core/missing_content.h"
#include "core/text_asset.h"
#include "engine/objects/frame.h"
#include "engine/objects/routine.h"
#include "engine/services/log.h"
#include "engine/services/text.h"

void ServerList::LoadServerList(const std::string& url) {
    if (mFinishLoad && !mDistrusted) return Fire(GE_SERVERLIST_FINISH);
    ++mLoad;  // earlier downloads go on, but are no longer repeated
    mTryCount = 0;
    if (ABMgr::IsTestMode()) {
        // LoadLocalList reads a fixed path. The name stored here appears in the parse error, and
        // it makes late remote downloads fail the address check in LoadRemoteList.
        mServerUrl = "Data/ServerList";
        return LoadLocalList();
    }
    const UpSetting& settings = *UpSetting::Instance();
    mServerUrl = url;
    if (!settings.GetBoolValue("useThirdPartyLogin")) {
        const std::string own = settings.GetStringValue("ServerUrl");
        // The file name is appended directly, so the base address must bring its own trailing
        // slash.
        mServerUrl = (own.empty() ? ABCommon::Instance()->RootUrl() : own) + "ServerList.xml";
    }
    LoadRemoteList();
    // The content server may be down while the game servers work. Then the last list must do.
    if (std::ranges::any_of(mServerList, &ServerData::show)) After(5, [] { Fire(GE_SERVERLIST_FINISH); });
}

// Calls the action after the seconds, unless the list has been loaded by then or a newer load has begun.
void ServerList::After(double seconds, void (*action)()) {
    const double due = engine::Clock::RealTime() + seconds;
    // Checks once per frame. The load number is compared before the time, so an action that is due
    // in the same frame in which the list finished is still dropped.
    VRN_FrameHelper::Instance()->Run([load = mLoad, due, action]() -> std::optional<engine::Wait> {
        if (load != Instance()->mLoad) return std::nullopt;
        if (engine::Clock::RealTime() < due) return engine::NextFrame();
        action();
        return std::nullopt;
    });
}

void ServerList::Finish() {
    // If load 3 finishes, mFinished becomes 3 and mLoad 4. Retries and timers of load 3 then no
    // longer match, and a second download from load 3 is ignored because 3 isn't greater than 3.
    mFinished = mLoad++;
    mFinishLoad = true;
    // When all servers are closed, for example for maintenance, the next call loads the list again.
    mDistrusted = std::ranges::none_of(mServerList, &ServerData::show);
    // Fired last, so that a listener that calls LoadServerList again finds the flags settled.
    Fire(GE_SERVERLIST_FINISH);
}

void ServerList::LoadLocalList() {
    const auto text = LoadText("Data/ServerList");
    if (!text) {
        TellMissing("no file Data/ServerList");
        // A missing file still ends the load, so the login screen isn't left waiting for the
        // event. If the list is empty, none_of yields true and the next call tries again.
        return Finish();
    }
    // Cuts the text at the first NUL. Without one, find returns npos and the whole text is kept.
    ReadServerList(text->substr(0, text->find('\0')));
}

// ---- download

// Scripts load the list again after a while. On a slow network, the download that they began before may arrive
// first.
void ServerList::LoadRemoteList() {
    // A download of load 4 that arrives during load 5 is still used if it succeeded, nothing has
    // finished since and the address is the same. If it failed, it is dropped, because only the
    // current load repeats its download.
    TextDownLoadTask(mServerUrl, [load = mLoad, url = mServerUrl](bool sucess, const std::string& content) {
        ServerList& list = *Instance();
        if (load == list.mLoad)
            list.GetRemoteCallback(sucess, content);
        else if (sucess && load > list.mFinished && url == list.mServerUrl)
            list.ReadServerList(content);
    });
}

void ServerList::GetRemoteCallback(bool sucess, const std::string& content) {
    if (sucess && ReadServerList(content)) return;
    ++mTryCount;
    // Text that can't be parsed counts as a failure too. The wait grows by a second each time: 1
    // second after the first failure, 2 after the second, and 10 from the tenth on.
    After(std::min(mTryCount, 10), [] { Instance()->LoadRemoteList(); });
}

// ---- the document

namespace {

int Number(pugi::xml_node node, const char* name) {
    // A missing attribute reads as empty text in pugixml. Whatever ParseInt can't read becomes 0.
    return engine::ParseInt(node.attribute(name).value()).value_or(0);
}
bool IsOne(pugi::xml_node node, const char* name) { return node.attribute(name).value() == std::string_view("1"); }
std::optional<std::string> Param(pugi::xml_node node) {
    const pugi::xml_attribute param = node.attribute("param");
    // Keeps a missing attribute apart from an empty one.
    return param ? std::optional<std::string>(param.value()) : std::nullopt;
}

std::shared_ptr<ServerData> ReadServer(pugi::xml_node node) {
    auto server = std::make_shared<ServerData>();
    server->id = Number(node, "id");
    server->show = IsOne(node, "show");
    server->state = Number(node, "state");
    server->name = node.attribute("name").value();
    server->ip = node.attribute("ip").value();
    server->port = Number(node, "port");
    server->group = Number(node, "group");
    server->advice = IsOne(node, "advice");
    server->param = Param(node);
    return server;
}

std::shared_ptr<GroupData> ReadGroup(pugi::xml_node node) {
    auto group = std::make_shared<GroupData>();
    group->id = Number(node, "id");
    group->name = node.attribute("name").value();
    group->show = IsOne(node, "show");
    group->param = Param(node);
    return group;
}

}  // namespace

bool ServerList::ReadServerList(const std::string& content) {
    pugi::xml_document document;
    const pugi::xml_parse_result result = document.load_buffer(content.data(), content.size());
    const pugi::xml_node root = document.child("Root");
    // pugixml may leave a partial tree after a parse error, so finding the root alone isn't
    // enough.
    if (!result || !root) {
        engine::LogError(engine::Format("The server list {0} can't be read: {1}, at byte {2}", mServerUrl,
                                        result ? "it has no element Root" : result.description(), result.offset));
        return false;
    }
    auto elements = [](pugi::xml_node node, auto&& visit) {  // skips comments and texts
        for (const pugi::xml_node child : node.children())
            if (child.type() == pugi::node_element) visit(child);
    };
    // The old entries go only after the new text has parsed. A failed reload therefore leaves them
    // for the five-second fallback in LoadServerList.
    if (mDistrusted) mServerList.clear(), mServerGroup.clear();
    // The names "server" and "group" belong to the containers. Each element inside them becomes
    // one entry, whatever its own name is.
    elements(root, [&](pugi::xml_node list) {
        const std::string_view name = list.name();
        if (name == "server") elements(list, [&](auto node) { mServerList.push_back(ReadServer(node)); });
        if (name == "group") elements(list, [&](auto node) { mServerGroup.push_back(ReadGroup(node)); });
    });
    // Must follow the filling of the list, because Finish checks whether any server is shown.
    Finish();
    return true;
}
