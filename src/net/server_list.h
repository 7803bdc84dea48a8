#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/objects/shared.h"
#include "engine/objects/single.h"

struct ServerData : engine::Shared {
    int id = 0;
    bool show = false;
    int state = 0;
    std::string name;
    std::string ip;
    int port = 0;
    int group = 0;
    bool advice = false;
    std::optional<std::string> param;
};

struct GroupData : engine::Shared {
    int id = 0;
    std::string name;
    bool show = false;
    std::optional<std::string> param;
};

// The game servers that the login screen offers. GE_SERVERLIST_FINISH is fired when the list is loaded. Later
// calls of `LoadServerList` use the same list, unless all its servers are closed, or one didn't answer or refused
// the player: then it is loaded again.
class ServerList : public engine::Single<ServerList> {
public:
    // Repeats the download until it succeeds. Uses `url` only when players log in through the phone's channel.
    // Otherwise the address comes from the settings. In test mode, reads the file Data/ServerList instead.
    void LoadServerList(const std::string& url);
    const std::vector<std::shared_ptr<ServerData>>& ServersList() const { return mServerList; }
    const std::vector<std::shared_ptr<GroupData>>& ServerGroup() const { return mServerGroup; }
    bool IsSuccess() const { return mFinishLoad; }
    void Distrust() { mDistrusted = true; }  // call it when a server doesn't answer, or refuses

    void LoadLocalList();
    void LoadRemoteList();
    bool ReadServerList(const std::string& content);  // returns false when the text isn't a server list
    void GetRemoteCallback(bool sucess, const std::string& content);

private:
    void After(double seconds, void (*action)());
    void Finish();

    std::string mServerUrl;
    std::vector<std::shared_ptr<ServerData>> mServerList;
    std::vector<std::shared_ptr<GroupData>> mServerGroup;
    int mTryCount = 0;
    bool mFinishLoad = false;
    bool mDistrusted = false;
    int mLoad = 0;       // number of the current load
    int mFinished = -1;  // the load after which the list was last read: earlier downloads are ignored
};
