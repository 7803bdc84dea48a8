/*
 * Publishes a resources folder into a release folder and then reports what players will connect
 * to. The host settings and keys are read first, then `Publish` fills the server folder and
 * returns the version, which the optional code module and the closing messages need. The addresses
 * are printed last, because the server list is read back from the published folder.
 */
#include <cstdio>
#include <exception>

#include "assets/content_builder.h"
#include "assets/resource_publisher.h"
#include "assets/update_settings.h"
#include "core/common_tools.h"
#include "engine/services/assets.h"
#include "net/server_list.h"
#include "platform/host_settings.h"

namespace {

// Prints the addresses that players will use, as the client's own code reads them.
void PrintAddresses(const ResourcePublisher& published) {
    engine::Assets::SetFolder(published.resources);
    const UpSetting& settings = *UpSetting::Instance();
    std::printf("Players will use these addresses:\n  %sVersion.txt (content)\n",
                ABCommon::Instance()->RootUrl().c_str());
    // Without a readable list, nothing is loaded here and the rest is still printed.
    if (const auto list = engine::ReadFile(published.server / "ServerList.xml"))
        ServerList::Instance()->ReadServerList(*list);
    for (const auto& game : ServerList::Instance()->ServersList())
        std::printf("  %s:%d (%s)\n", game->ip.c_str(), game->port, game->name.c_str());
    // This comes in addition to the servers printed above, which are those of the published list.
    if (const std::string url = settings.GetStringValue("ServerUrl"); !url.empty())
        std::printf("ServerUrl is set: they take another list of game servers, %sServerList.xml\n", url.c_str());
    if (settings.GetBoolValue("IsTestMode"))
        std::printf("IsTestMode is set: clients that are installed with these settings download nothing\n");
}

}  // namespace

int main(int argc, char** argv) {
    // The last two arguments belong together: either both are given or neither.
    if (argc != 4 && argc != 6) {
        std::fprintf(stderr,
                     "usage: %s <resources> <host settings> <release folder> [<code module> <module version>]\n"
                     "Makes everything that a content server offers from a folder like resources/, in\n"
                     "<release folder>/server, and prints the addresses that players will use. Keep the release\n"
                     "folder: next time, only the changes are added.\n"
                     "Clients also download the code module if their start scene has a VRN_UIDllUpdate with\n"
                     "\"enabled\": false. It is switched on once the client is ready. The module's file needs\n"
                     "the name in this component's \"dllFileName\", which is client_module.bin by default.\n",
                     argv[0]);
        return 2;
    }
    try {
        UseHostSettings(argv[2]);
        CommonTools::ReadKeys();
        const std::filesystem::path release = argv[3];
        // Packages and server files sit side by side in the release folder, and the builder below
        // must get the same two paths.
        const ResourcePublisher publisher{.resources = argv[1],
                                          .packages = release / "packages",
                                          .server = release / "server",
                                          .hostSettings = argv[2]};
        const std::string version = publisher.Publish();
        // Runs after `Publish`, since the module is added under the version that it returned.
        if (argc == 6)
            ContentBuilder{release / "packages", release / "server", version}.AddCodeModule(argv[4], argv[5]);
        std::printf("Content version %s is ready in %s\n", version.c_str(), (release / "server").c_str());
        PrintAddresses(publisher);
    } catch (const std::exception& error) {
        // An exception from any step ends up here, so the ready message appears only if publishing
        // and adding the module succeeded.
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
