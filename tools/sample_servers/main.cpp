#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <regex>

#include "assets/resource_publisher.h"
#include "assets/update_settings.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/objects/frame.h"
#include "engine/objects/single.h"
#include "engine/services/assets.h"
#include "engine/services/files.h"
#include "engine/services/paths.h"
#include "engine/services/text.h"
#include "net/packet.h"
#include "net/server_list.h"
#include "platform/host_settings.h"
#include "sample_servers/game_world.h"
#include "sample_servers/http_server.h"
#include "sample_servers/picture_server.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* kHelp = R"(Runs a content server and a small game server on this machine.

usage: sample_servers <resources> <host settings> <work folder> [-- command ...]

<resources> is the folder whose content the servers offer. It also sets their ports: in RootUrl of Data/UpSetting.text
and in the first game server of Data/ServerList.xml. The files for download are built in <work folder>.

With a command, such as a client, the servers run until the command ends. Without one they run until Ctrl-C.
)";

// Clients find the servers by these addresses, so they must name this machine.
void CheckAddress(const char* setting, const std::string& value, const std::string& pattern, const char* example) {
    if (std::regex_match(value, std::regex(pattern))) return;
    throw std::runtime_error(
        engine::Format("{0} is \"{1}\". The sample servers need an address on this machine, written like {2}",
                       setting, value, example));
}

template <class Server>
std::unique_ptr<Server> Start(int port, const char* setting, auto... more) {
    try {
        return std::make_unique<Server>(std::move(more)..., port);
    } catch (const std::exception&) {
        throw std::runtime_error(engine::Format(
            "can't open port {0}: stop the program that uses it, or set another port in {1}", port, setting));
    }
}

// Reads the servers' ports from the resources, with the client's own code so that both use the same ones.
struct Ports {
    int content, game;
};
Ports ReadPorts(const fs::path& resources, const fs::path& hostSettings) {
    UseHostSettings(hostSettings);
    CommonTools::ReadKeys();
    VRN_PacketUtil::ReadKey();
    engine::Assets::SetFolder(resources);
    engine::Paths().persistentData.clear();  // a client may have downloaded another list to the default folder
    ServerList::Instance()->LoadLocalList();
    if (ServerList::Instance()->ServersList().empty())
        throw std::runtime_error("Data/ServerList.xml lists no game server");
    const std::string url = UpSetting::Instance()->GetStringValue("RootUrl");
    const ServerData& game = *ServerList::Instance()->ServersList()[0];
    const std::string here = R"((127\.0\.0\.1|localhost))";
    CheckAddress("RootUrl in Data/UpSetting.text", url, "http://" + here + ":\\d{1,5}/",
                 "http://127.0.0.1:18080/");
    CheckAddress("The ip of the first server in Data/ServerList.xml", game.ip, here, "127.0.0.1");
    const Ports ports{std::stoi(url.substr(url.rfind(':') + 1)), game.port};
    engine::ResetWorld();
    engine::ResetSingles();
    return ports;
}

void Offer(const fs::path& resources, const fs::path& hostSettings, const fs::path& work) {
    // Small download packets, so that the client's update shows some progress.
    const ResourcePublisher publisher{.resources = resources,
                                      .packages = work / "packages",
                                      .server = work / "server",
                                      .packetBytes = 16 << 10,
                                      .duringPlay = "Scene/allMap/field/ridge",
                                      .hostSettings = hostSettings};
    const std::string version = publisher.Publish();
    std::printf("Content version %s is ready in %s\n", version.c_str(), (work / "server").c_str());
}

pid_t child = 0;

int RunCommand(char** command) {
    // Ctrl-C also reaches the command. The servers ignore it and run until the command has ended.
    std::signal(SIGINT, SIG_IGN);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t defaults;
    sigemptyset(&defaults);
    sigaddset(&defaults, SIGINT);
    posix_spawnattr_setsigdefault(&attributes, &defaults);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGDEF);
    const int failed = posix_spawnp(&child, command[0], nullptr, &attributes, command, environ);
    posix_spawnattr_destroy(&attributes);
    if (failed) throw std::runtime_error(engine::Format("can't start {0}", command[0]));
    std::signal(SIGTERM, [](int) { ::kill(child, SIGTERM); });
    int status = 0;
    while (::waitpid(child, &status, 0) < 0 && errno == EINTR) {
    }
    if (WIFEXITED(status)) return WEXITSTATUS(status);
    std::fprintf(stderr, "%s was ended by a signal: %s\n", command[0], ::strsignal(WTERMSIG(status)));
    return 128 + WTERMSIG(status);
}

void WaitForSignal(const sigset_t& signals) {
    int signal = 0;
    sigwait(&signals, &signal);
}

int Run(int argc, char** argv) {
    const fs::path resources = argv[1], work = argv[3];
    const Ports ports = ReadPorts(resources, argv[2]);
    char** command = argc > 5 ? argv + 5 : nullptr;
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGINT);
    sigaddset(&signals, SIGTERM);
    if (!command) pthread_sigmask(SIG_BLOCK, &signals, nullptr);  // before the servers start threads

    // Open the ports before writing to the work folder: a second instance then fails here and leaves it alone.
    auto content = Start<sample::HttpServer>(ports.content, "RootUrl of Data/UpSetting.text");
    auto game = Start<sample::GameWorld>(ports.game, "Data/ServerList.xml", sample::GameContent(resources));
    game->server.logsUnknown = true;
    Offer(resources, argv[2], work);
    content->ServeFolder(work / "server");
    sample::ServePictures(*content, "/portraits/");
    const std::jthread time([&game](const std::stop_token& stop) {
        for (auto last = std::chrono::steady_clock::now(); !stop.stop_requested();) {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            const auto now = std::chrono::steady_clock::now();
            game->Advance(std::chrono::duration<double>(now - last).count());
            last = now;
        }
    });
    std::printf("Sample servers: content on port %d, game on port %d\n", ports.content, ports.game);
    std::fflush(stdout);
    if (command) return RunCommand(command);
    WaitForSignal(signals);
    return 0;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 4 || (argc > 4 && (std::string_view(argv[4]) != "--" || argc == 5))) {
        std::fputs(kHelp, stderr);
        return 2;
    }
    try {
        return Run(argc, argv);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
