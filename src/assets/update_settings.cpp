#include "assets/update_settings.h"

#include <chrono>
#include <cmath>
#include <random>

#include "assets/checked_files.h"
#include "core/common_tools.h"
#include "core/setting_file.h"
#include "engine/services/assets.h"
#include "engine/services/device.h"
#include "engine/services/log.h"
#include "engine/services/paths.h"
#include "engine/services/text.h"

using engine::Format;
namespace fs = std::filesystem;

namespace {

// Prepares the first line of the CDN flag for an address. "=" and "&" stay as they are. Only characters that an
// address can't contain are written as "%XX".
std::string QueryName(std::string_view flag) {
    std::string out;
    for (const unsigned char c : flag.substr(0, flag.find_first_of("\r\n"))) {
        if (c > ' ' && c < 0x7F && c != '#') {
            out += char(c);
        } else {
            out += '%';
            out += "0123456789ABCDEF"[c >> 4];
            out += "0123456789ABCDEF"[c & 15];
        }
    }
    return out;
}

// Returns "?" and the whole seconds since 1970. Thread-safe.
std::string TimeQuery() {
    const std::chrono::duration<double> now = std::chrono::system_clock::now().time_since_epoch();
    return Format("?{0}", std::llrint(now.count()));
}

bool IsEditor() { return engine::Device().platform == engine::Platform::Editor; }

}  // namespace

std::string PacketSource::UrlOf(const std::string& packetName) const {
    const std::string address = remoteUrl + packetName;
    if (!cdnFlag) return isEditor ? address : address + TimeQuery();
    return ABCommon::WithQuery(address, cdnFlag->substr(0, cdnFlag->find_first_of("\r\n")) + "ZIP",
                               ABCommon::RandomNumber());
}

UpSetting* UpSetting::Instance() { return LoadedSettings<UpSetting>(); }

void UpSetting::ReLoadClientSettingData() {
    auto asset = engine::Assets::Builtin<engine::TextAsset>("Data/UpSetting");
    if (!asset) return;
    std::string text = asset->Text();
    mData = ReadSettings("Data/UpSetting", CommonTools::TextDecode(text));
}

std::string ABCommon::GetRandomUrl() { return IsEditor() ? "" : TimeQuery(); }

std::string ABCommon::WithQuery(const std::string& address, const std::string& name, int value) {
    return Format("{0}{1}{2}={3}", address, address.find('?') == address.npos ? "?" : "&", QueryName(name), value);
}

int ABCommon::RandomNumber() {
    thread_local std::minstd_rand random(std::random_device{}());
    return std::uniform_int_distribution(11, 999998)(random);
}

std::string ABCommon::RootUrl() {
    if (mRootUrl.empty()) {
        mRootUrl = UpSetting::Instance()->GetStringValue("RootUrl");
        if (engine::StartsWithIgnoreCase(mRootUrl, "http://") && !mRootUrl.starts_with("http://127.0.0.1:"))
            engine::LogWarning(
                "RootUrl uses http without encryption: anybody on the network can change the downloads");
    }
    return mRootUrl;
}

std::string ABCommon::RemoteUrl() { return Format("{0}Assets/Android/", RootUrl()); }

std::string ABCommon::ResVersion() {
    if (mResVersion.empty()) {
        mResVersion = UpSetting::Instance()->GetStringValue("resversion");
        if (mResVersion.empty()) {
            engine::LogError("ReSetting contains no key:resversion");
            mResVersion = "0.0.0";
        }
        engine::LogInfo("res version:" + mResVersion);
    }
    return mResVersion;
}

fs::path ABCommon::VersionDir() { return engine::Paths().persistentData / ResVersion(); }
// Returns `name` if it is a plain file name, otherwise `otherwise`. Scripts may set the names, and these must not
// lead to other folders.
static fs::path PlainName(const std::string& name, const char* otherwise) {
    const bool isPlain = !name.empty() && name != "." && name != ".." && name.find_first_of("/\\") == name.npos &&
                         name.find('\0') == name.npos;
    return isPlain ? name : otherwise;
}
fs::path ABCommon::LocalVersionFilePath() {
    return VersionDir() / PlainName(RootUrlVersionFileName, "Version.txt");
}
fs::path ABCommon::ForceVersionFilePath() { return VersionDir() / PlainName(ForceVersionFileName, "Force.txt"); }
fs::path ABCommon::RootDir() { return VersionDir() / "Out"; }
std::optional<fs::path> ABCommon::FileOf(const std::string& package) {
    return engine::SafeJoin(RootDir(), package);
}
bool ABCommon::HasFile(const std::string& package) {
    const auto file = FileOf(package);
    std::error_code ignored;
    return file && fs::exists(*file, ignored);
}
fs::path ABCommon::ABListPath() { return RootDir() / "ABList"; }
fs::path ABCommon::LocalListPath() { return RootDir() / "LocalList"; }

std::string ABCommon::LocalVersion() {
    if (!mLocalVersion) mLocalVersion = engine::ReadFile(LocalVersionFilePath()).value_or(ResVersion());
    return *mLocalVersion;
}
std::string ABCommon::ForceVersion() {
    if (!mForceVersion) mForceVersion = engine::ReadFile(ForceVersionFilePath()).value_or(ResVersion());
    return *mForceVersion;
}

// The new version counts in this run even if its file can't be written.
void ABCommon::WriteLocalVersion(const std::string& version) {
    mLocalVersion = version;
    if (engine::ReadFile(LocalVersionFilePath()) != version) WriteChecked(LocalVersionFilePath(), version);
}
void ABCommon::WriteForceVersion(const std::string& version) {
    mForceVersion = version;
    if (engine::ReadFile(ForceVersionFilePath()) != version) WriteChecked(ForceVersionFilePath(), version);
}

std::shared_ptr<const PacketSource> ABCommon::Source() {
    auto flag = IsEnableCDNFlag ? std::optional(CDNFlagContent) : std::nullopt;
    return std::make_shared<PacketSource>(PacketSource{RootDir(), LocalListPath(), RemoteUrl(), flag, IsEditor()});
}

void ABCommon::GetVersion(const TextDownloadHandler& callback) {
    TextDownLoadTask(RootUrl() + RootUrlVersionFileName, callback);
}
