#include "start/client.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <stdexcept>

#include "engine/objects/object.h"
#include "engine/objects/scene.h"
#include "engine/services/assets.h"
#include "engine/services/device.h"
#include "engine/services/files.h"
#include "engine/services/paths.h"
#include "engine/services/prefs.h"
#include "engine/services/text.h"
#include "platform/host_settings.h"
#include "start/console_player.h"
#include "start/register_classes.h"

// Locks the data folder: two clients would overwrite each other's files.
static void TakeFolder(const std::filesystem::path& data) {
    static int held = -1;  // stays locked until this process ends
    if (held >= 0) ::close(held);
    held = ::open((data / ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    if (held >= 0 && ::flock(held, LOCK_EX | LOCK_NB) == 0) return;
    throw std::runtime_error(
        engine::Format("{0} {1}", data.string(),
                       held < 0 ? "can't be written" : "is in use by another client: choose one with --data"));
}

void StartClient(const ClientOptions& options) {
    if (const auto settings = options.resources / "Data/UpSetting.text"; !engine::ReadFile(settings))
        throw std::runtime_error(engine::Format("can't read {0}: is {1} a resources folder?", settings.string(),
                                                options.resources.string()));
    // For its owner only: it holds the account.
    if (std::filesystem::create_directories(options.data))
        std::filesystem::permissions(options.data, std::filesystem::perms::owner_all);
    TakeFolder(options.data);
    engine::RemoveHalfWritten(options.data);
    UseHostSettings(options.host);
    engine::Paths().persistentData = options.data;
    engine::Paths().privateFiles = options.data / "private";
    engine::Assets::SetFolder(options.resources);
    engine::Device().icon = engine::Assets::Builtin<engine::Sprite>(kGameIcon);
    if (!options.account.empty()) engine::Prefs::SetText("account", options.account);  // the login panel reads it
    RegisterClasses();

    engine::SceneObject* console = engine::NewObject("Console");
    engine::Persist(console);
    console->Add<ConsolePlayer>();
    engine::LoadScene("VRN_SceneStart");
}
