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

// The game servers that the login screen offers. GE_SERVERLIST_FINISH tells that they are there. They are kept for
// the run, unless none of them takes the player: then the next load fetches them anew.
class ServerList : public engine::Single<ServerList> {
public:
    // Tries until it succeeds. The address counts only while the channel's login is used.
    void LoadServerList(const std::string& url);
    const std::vector<std::shared_ptr<ServerData>>& ServersList() const { return mServerList; }
    const std::vector<std::shared_ptr<GroupData>>& ServerGroup() const { return mServerGroup; }
    bool IsSuccess() const { return mFinishLoad; }
    void Distrust() { mDistrusted = true; }  // a server on it didn't answer

    void LoadLocalList();
    void LoadRemoteList();
    bool ReadServerList(const std::string& content);  // false: it can't be read
    void GetRemoteCallback(bool sucess, const std::string& content);

private:
    void Finish();

    std::string mServerUrl;
    std::vector<std::shared_ptr<ServerData>> mServerList;
    std::vector<std::shared_ptr<GroupData>> mServerGroup;
    int mTryCount = 0;
    bool mFinishLoad = false;
    bool mDistrusted = false;
    int mLoad = 0;  // counts the loads: answers to an earlier one don't count
};
