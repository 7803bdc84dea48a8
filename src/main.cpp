#include <csignal>
#include <cstdio>
#include <cstring>

#include "engine/objects/frame.h"
#include "engine/objects/object.h"
#include "engine/objects/post.h"
#include "engine/objects/single.h"
#include "engine/screen/page_files.h"
#include "engine/screen/screen.h"
#include "engine/services/date_time.h"
#include "engine/services/log_repeats.h"
#include "engine/services/text.h"
#include "start/client.h"
#include "start/console_player.h"

namespace {

constexpr const char* kHelp = R"(Runs the game client. It prints the address of a page that shows the game.

usage: client [options]
  --account NAME      the account to log in with; default: the last one, or a new guest on the first run
  --resources FOLDER  the content that was installed with the client; default: resources
  --data FOLDER       for downloads and saved settings; each running client needs its own; default: run/data
  --host FILE         the settings that a phone's host application would provide; default: host.settings
  --screen PLACE      address and port of the page; default: 127.0.0.1:18090, or the next free port. With
                      0.0.0.0:18090, phones in the same network can play, too; "off" opens no page
  --page FOLDER       takes the page's own scripts from this folder; an open page shows each change at once
  --seconds N         stops after N seconds; the exit code is then 0 if the player entered a map, otherwise 1
  -h, --help          shows this text

./run.sh starts sample servers and a client that connects to them. Ctrl-C stops the client.

To use other servers, copy the resources folder and set RootUrl in the copy's Data/UpSetting.text to your content
server, whose ServerList.xml lists the game servers. With IsTestMode = 1 in the same file, the client downloads nothing
and takes everything from this folder, also the list of game servers (Data/ServerList.xml).
)";

struct Arguments {
    ClientOptions options;
    double seconds = 0;  // 0: until Ctrl-C
    std::string screen = "127.0.0.1:18090";
    bool help = false;
};

Arguments Read(int argc, char** argv) {
    Arguments read;
    for (int i = 1; i < argc; ++i) {
        const std::string_view name = argv[i];
        if (name == "--help" || name == "-h") {
            read.help = true;
            continue;
        }
        const char* value = i + 1 < argc ? argv[++i] : "";
        if (name == "--account" && *value)
            read.options.account = value;
        else if (name == "--resources" && *value)
            read.options.resources = value;
        else if (name == "--data" && *value)
            read.options.data = value;
        else if (name == "--host" && *value)
            read.options.host = value;
        else if (name == "--screen" && *value)
            read.screen = value;
        else if (name == "--page" && *value)
            engine::UsePageFolder(value);
        else if (auto seconds = engine::ParseDouble(value); name == "--seconds" && seconds && *seconds > 0)
            read.seconds = *seconds;
        else
            throw std::invalid_argument(engine::Format("invalid option: {0} {1}. See client --help", name, value));
    }
    return read;
}

volatile std::sig_atomic_t interrupted = 0;  // the number of the signal that ends the client
volatile std::sig_atomic_t resumed = 0;      // the client was stopped, by Ctrl-Z, and runs again

// Ends the client after `seconds` (0: no limit), or after a signal such as Ctrl-C.
class RunTime : public engine::Component {
public:
    double seconds = 0;
    void OnTick() override {
        // For the game this is like a phone call. It can't be told before: a stopped process does nothing.
        if (resumed) engine::Post([] { resumed = 0, engine::SetPaused(true), engine::SetPaused(false); });
        if (interrupted || (seconds > 0 && engine::Clock::RealTime() >= seconds)) engine::Quit();
    }
};

// Prints each log entry with the seconds since the start. Repeated lines appear at most once a second.
class Console {
public:
    Console() {
        engine::SetLogSink(engine::OncePer(1, [this](const engine::LogEntry& entry) { Write(entry); }));
    }
    ~Console() { engine::SetLogSink({}); }

private:
    void Write(const engine::LogEntry& entry) {
        constexpr const char* kKinds[] = {"error: ", "error: ", "warning: ", "", "error: "};
        std::FILE* out = *kKinds[int(entry.kind)] ? stderr : stdout;
        const std::chrono::duration<double> passed = entry.time - begin_;
        std::fprintf(out, "%7.2f  %s%s%s%s\n", passed.count(), kKinds[int(entry.kind)],
                     engine::PlainLines(entry.text).c_str(), entry.trace.empty() ? "" : " ",
                     engine::PlainLines(entry.trace).c_str());
        std::fflush(out);
    }
    const std::chrono::steady_clock::time_point begin_ = std::chrono::steady_clock::now();
};

int Run(const Arguments& arguments) {
    engine::Clock::RealTime();  // the first call starts the clock
    struct sigaction action {};
    action.sa_handler = [](int signal) { interrupted = signal; };
    action.sa_flags = int(SA_RESETHAND);  // the same signal again ends the program at once
    sigaction(SIGINT, &action, nullptr);
    sigaction(SIGTERM, &action, nullptr);
    struct sigaction resume {};
    resume.sa_handler = [](int) { resumed = 1; };
    resume.sa_flags = SA_RESTART;
    sigaction(SIGCONT, &resume, nullptr);
    struct sigaction hangUp {};  // sent when the terminal closes; stays ignored under nohup
    sigaction(SIGHUP, nullptr, &hangUp);
    if (hangUp.sa_handler != SIG_IGN) sigaction(SIGHUP, &action, nullptr);

    Console console;
    engine::LogInfo("Started on " + engine::DateTime::Now().Text("%Y-%m-%d at %H:%M:%S %z"));
    StartClient(arguments.options);
    if (arguments.screen != "off")  // after the start, which sets the folder of the preferences
        engine::LogInfo("To see and play the game, open " + engine::Screen::Open(arguments.screen));
    engine::SceneObject* runTime = engine::NewObject("RunTime");
    engine::Persist(runTime);
    runTime->Add<RunTime>()->seconds = arguments.seconds;
    engine::RunFrames();
    engine::ResetSingles();
    engine::LogInfo(interrupted ? std::string("Ended by a signal: ") + ::strsignal(interrupted) : "Ended");
    return arguments.seconds > 0 && !ConsolePlayer::hasEnteredMap ? 1 : 0;
}

}  // namespace

int main(int argc, char** argv) {
    try {
        const Arguments arguments = Read(argc, argv);
        if (!arguments.help) return Run(arguments);
        std::fputs(kHelp, stdout);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 2;
    }
}
